#pragma once
#include <asio.hpp>
#include <chrono>

#include "server/Game.hpp"

namespace server {

/// Polls until the condition holds or the server closes. A timer for the whole wait wouldn't do: tests advance the
/// game's clock manually.
template <class Condition>
asio::awaitable<void> WaitUntil(const Game& game, std::chrono::milliseconds interval, Condition condition) {
  const auto executor = co_await asio::this_coro::executor;
  asio::steady_timer timer(executor);
  while (!game.isClosing && !condition()) {
    timer.expires_after(interval);
    co_await timer.async_wait(asio::use_awaitable);
  }
}

}  // namespace server
