#include "gameplay/FeatureList.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerDataProxy.hpp"
#include "gameplay/base/player/PlayerInfoModel.hpp"
#include "gameplay/base/player/PropertyManager.hpp"

namespace gameplay {

void RegisterBasePlayer(FeatureList& features) {
  features.Provide<PlayerDataModel, PlayerInfoModel, PlayerDataProxy, PropertyProxy, CloudSaveProxy>();
  features.ProvideManager<PropertyManager>("PropertyManager");
}

}  // namespace gameplay
