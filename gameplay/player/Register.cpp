#include "gameplay/FeatureList.hpp"
#include "gameplay/player/PlayerDataModel.hpp"
#include "gameplay/player/PlayerDataProxy.hpp"
#include "gameplay/player/PlayerInfoModel.hpp"
#include "gameplay/player/PropertyManager.hpp"

namespace gameplay {

void RegisterPlayer(FeatureList& features) {
  features.Provide<PlayerDataModel, PlayerInfoModel, PlayerDataProxy, PropertyProxy, CloudSaveProxy>();
  features.ProvideManager<PropertyManager>("PropertyManager");
}

}  // namespace gameplay
