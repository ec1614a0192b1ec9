#pragma once
#include <asio.hpp>
#include <memory>
#include <vector>

namespace server {

class Session;
class Store;

/// Group commit: holds back responses until the transactions behind them are on disk. An fsync takes longer than
/// anything else here, so one fsync covers all commands that ran since the previous one.
class Outbox {
 public:
  Outbox(asio::io_context& io, Store& store) : io_(io), store_(store) {}

  /// Registers a session that has queued output.
  void Add(std::shared_ptr<Session> session);

 private:
  void Deliver();

  asio::io_context& io_;
  Store& store_;
  std::vector<std::shared_ptr<Session>> waiting_;
  bool isBusy_ = false;
  asio::thread_pool disk_{1};
};

}  // namespace server
