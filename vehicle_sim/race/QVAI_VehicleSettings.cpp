#include "vehicle_sim/race/QVAI_VehicleSettings.hpp"

#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace vehicle_sim {

QVAI_VehicleSettings::QVAI_VehicleSettings() {
  opponent.aiLevel.value = 0.85f;
  opponent.enginePower.value = 0.97f;
}

void QVAI_VehicleSettings::DefaultSettingsValues(float maximumSpeed_kph) {
  isActive = showNeedleDisplay = showWarningButtonsDisplay = true;
  showLedDisplay = showLightButtonsDisplay = showInputsDisplay = false;
  numberOfVehicles = vehiclePositionIndex = 1;
  changeColors = randomColors = activePitstopSystem = changeStartingGridRelativeDistance = false;
  useMagneticForce = useUphillHelperForce = false;
  infoStripLocalPosition = {0, 1.7f, 0};
  startingGridDistanceFromCenter = 5;
  startingGridRelativeDistance = 10;
  coreGridSize = circuitSpeed = 1;

  randomSpeedPresetArray = randomNavigatorPresetArray = {};
  SpeedPreset preset = SpeedPreset::Default(maximumSpeed_kph);
  preset.changeSpeedAtEdge = true;
  automaticSpeed.fill(preset);
  manualSpeed.fill(preset);
  for (std::vector<int>* list : {&speedPresetIndexPathList, &navigatorPresetIndexPathList})
    std::fill(list->begin(), list->end(), 0);

  RandomBehavior calm;
  calm.randomizeSpeedBehaviorActive = false;
  calm.randomizeSpeedBehaviorThrottleRaycastAmount = 0.1f;
  calm.randomizeSpeedBehaviorThrottleNavigatorAmount = 0.05f;
  // Without changes of pace, cars of similar skill would follow each other for the whole race.
  RandomBehavior varying = calm;
  varying.randomizeSpeedBehaviorActive = true;
  varying.randomizeSpeedBehaviorThrottleNavigatorAmount = 0.06f;
  opponent = {.aiLevel = {0.92f, true, 0.8f, 1.05f},
              .enginePower = {0.97f, false, 0.91f, 0.99f},
              .steeringHelper = {1, false, 0.98f, 1},
              .grip = {1, false, 0.98f, 1},
              .behavior = varying};
  calm.randomizeSpeedBehaviorThrottleNavigatorAmount = 0.051f;
  player = {.aiLevel = {1, false, 0.97f, 1.01f},
            .enginePower = {1, false, 0.98f, 1.01f},
            .steeringHelper = {1, false, 0.98f, 1.01f},
            .grip = {1, false, 0.98f, 1.01f},
            .behavior = calm};
}

}  // namespace vehicle_sim
