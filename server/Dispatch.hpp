#pragma once
#include "server/CommandContext.hpp"

namespace server {

/// Dispatches one frame to its handler and sends the response. Never throws: errors become rejections.
asio::awaitable<void> Handle(Game& game, Session& session, const protocol::Frame& frame);

}  // namespace server
