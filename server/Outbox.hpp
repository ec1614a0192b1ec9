#pragma once
#include <asio.hpp>
#include <memory>
#include <vector>

namespace server {

class Session;
class Store;

/// Lets answers out once the disk holds what they tell. Waiting for the disk takes longer than anything else here, so
/// one wait serves all commands that came in the meantime, each a transaction of its own.
class Outbox {
 public:
  Outbox(asio::io_context& io, Store& store) : io_(io), store_(store) {}

  /// This session has new output.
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
