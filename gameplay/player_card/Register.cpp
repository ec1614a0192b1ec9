#include "gameplay/FeatureList.hpp"
#include "gameplay/player_card/PlayerInfoPanel.hpp"

namespace gameplay {

void RegisterPlayerCard(FeatureList& features) {
  features.Provide<PlayerInfoModule>();
}

}  // namespace gameplay
