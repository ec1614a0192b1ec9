/*
 * Checks over a loopback socket that a full queue holds the server back, that reading resumes once
 * frames are taken, and that a connection can be destroyed while its reader waits.
 */
#include "gameplay/base/connection/Connection.hpp"

#include <gmock/gmock.h>

#include <asio.hpp>

#include "protocol/Commands.hpp"

namespace gameplay {
namespace {

using asio::ip::tcp;

TEST(Connection, MakesTheServerWaitWhileMuchIsQueued) {
  constexpr size_t kTooMuch = 64 << 20;  // many times what the system buffers for both ends
  asio::io_context io;
  tcp::acceptor acceptor(io, tcp::endpoint(asio::ip::address_v4::loopback(), 0));
  std::optional<Connection> connection;
  connection.emplace("127.0.0.1", acceptor.local_endpoint().port());
  tcp::socket server = acceptor.accept();
  server.non_blocking(true);

  const std::string frame = protocol::WriteFrame(protocol::EFriendChat_Server2Client, 0, std::string(993, 'x'));
  size_t sent = 0;
  const auto pushUntilItWaits = [&] {
    // Ends after 20 fruitless writes in a row, about 200 ms without progress.
    for (int idle = 0; idle < 20 && sent < kTooMuch;) {
      asio::error_code error;
      // A write may stop inside a frame; the remainder tells where to go on, so the byte stream
      // stays intact even across both calls.
      const size_t offset = sent % frame.size();
      const size_t count = server.write_some(asio::buffer(frame.data() + offset, frame.size() - offset), error);
      sent += count;
      idle = count > 0 ? 0 : idle + 1;
      if (count == 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  };
  pushUntilItWaits();
  EXPECT_LT(sent, kTooMuch);

  size_t taken = 0;
  // The division drops a last frame that was sent only in part, since TakeFrame can't deliver it
  // yet.
  for (int idle = 0; idle < 200 && taken < sent / frame.size();) {
    const std::optional<protocol::Frame> next = connection->TakeFrame();
    if (next) ++taken;
    idle = next ? 0 : idle + 1;
    if (!next) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_EQ(taken, sent / frame.size()) << "it reads on once there is room";

  pushUntilItWaits();
  connection.reset();  // also while it waits
}

}  // namespace
}  // namespace gameplay
