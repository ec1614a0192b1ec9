#pragma once
#include <string>

#include "server/Game.hpp"

namespace server {

/// Does what a line of the operator says, and answers in words.
std::string Operate(Game& game, const std::string& line);

/// Tells a player in the game when maintenance begins, if it is planned.
void AnnounceMaintenance(const Game& game, Session& session);

/// Sends everybody home.
void EndForMaintenance(Game& game);

}  // namespace server
