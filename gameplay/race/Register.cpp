#include "gameplay/FeatureList.hpp"
#include "gameplay/race/HUDSpeedometerModel.hpp"
#include "gameplay/race/RaceSceneModel.hpp"
#include "gameplay/race/VehicleControlsModel.hpp"

namespace gameplay {

void RegisterRace(FeatureList& features) {
  features.Provide<DashboardModel, EngineSoundModel, HUDSpeedometerModel, RaceSceneModel, VehicleControlsModel>();
  features.AddComponents<VehicleOdometerPart>();
}

}  // namespace gameplay
