/*
 * Delivers the sessions' queued output in rounds: Deliver holds it, syncs on the disk thread if
 * there are unsynced writes, and then releases it or closes the sessions back on io_.
 */
#include "server/Outbox.hpp"

#include "engine/core/Log.hpp"
#include "server/Session.hpp"
#include "server/Store.hpp"

namespace server {

void Outbox::Add(std::shared_ptr<Session> session) {
  waiting_.push_back(std::move(session));
  if (isBusy_) return;
  isBusy_ = true;
  asio::post(io_, [this] { Deliver(); });  // after the current command has queued all its output
}

void Outbox::Deliver() {
  // Sessions added during a sync wait for the next round, which `finish` starts; isBusy_ prevents
  // two rounds at once.
  auto sessions = std::exchange(waiting_, {});
  for (const auto& session : sessions) session->Hold();
  const auto finish = [this, sessions = std::move(sessions)](bool isSaved) {
    if (!isSaved) engine::LogError("syncing the database failed; closing the connections that wait for it");
    for (const auto& session : sessions) {
      if (isSaved) {
        session->Release();
      } else {
        session->Close();
      }
    }
    isBusy_ = !waiting_.empty();
    if (isBusy_) asio::post(io_, [this] { Deliver(); });
  };
  if (!store_.HasUnsyncedWrites()) return finish(true);
  // The work guard keeps io_ running until the result is posted.
  asio::post(disk_, [this, finish, sync = store_.Sync(), work = asio::make_work_guard(io_)] {
    asio::post(io_, [finish, isSaved = sync()] { finish(isSaved); });
  });
}

}  // namespace server
