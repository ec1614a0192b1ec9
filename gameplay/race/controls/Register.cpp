/*
 * Registers the control buttons' component for the first step group, and provides the controls'
 * model through its module.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/controls/VehicleControls.hpp"
#include "gameplay/race/controls/VehicleControlsModel.hpp"

namespace gameplay {

void RegisterRaceControls(FeatureList& features) {
  features.AddComponents<VehicleControlsButton>(StepOrder::First);
  features.Provide<VehicleControlsModel, VehicleControlsModule>();
}

}  // namespace gameplay
