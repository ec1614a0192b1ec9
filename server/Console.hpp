#pragma once
#include <string>

#include "server/Game.hpp"

// The operator's console: maintenance, table reload, mail to players and balance corrections.
namespace server {

/// Runs one command line and returns its output.
asio::awaitable<std::string> RunConsoleCommand(Game& game, std::string line);

/// Pushes the start time of the planned maintenance. If it has been cancelled, ends the client's countdown to it.
void AnnounceMaintenance(const Game& game, Session& session);

void KickAllForMaintenance(Game& game);

}  // namespace server
