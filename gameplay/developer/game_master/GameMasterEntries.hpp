#pragma once
#include "gameplay/developer/game_master/GameMasterManager.hpp"

namespace gameplay {

/// The entries of both lists, in display order.
std::vector<GameMasterInfo> BuildGameMasterEntries();

}  // namespace gameplay
