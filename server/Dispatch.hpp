#pragma once
#include "server/Turn.hpp"

namespace server {

/// Handles one frame of a session and answers it. Everything wrong with it ends here.
asio::awaitable<void> Handle(Game& game, Session& session, const protocol::Frame& frame);

}  // namespace server
