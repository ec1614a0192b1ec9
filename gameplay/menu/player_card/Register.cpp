#include "gameplay/FeatureList.hpp"
#include "gameplay/menu/player_card/PlayerInfoPanel.hpp"

namespace gameplay {

void RegisterMenuPlayerCard(FeatureList& features) {
  features.Provide<PlayerInfoModule>();
}

}  // namespace gameplay
