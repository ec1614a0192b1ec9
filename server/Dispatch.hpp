#pragma once
#include "server/CommandContext.hpp"

namespace server {

/// Dispatches one frame to its handler and sends the response. Never throws: errors become rejections.
asio::awaitable<void> Handle(Game& game, Session& session, const protocol::Frame& frame);

// Only tests use this.

/// Whether any function handles this command number.
bool HasHandler(int request);

}  // namespace server
