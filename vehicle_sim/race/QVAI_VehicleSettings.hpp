#pragma once
#include <optional>

#include "engine/core/Random.hpp"
#include "vehicle_sim/ai/RandomBehavior.hpp"
#include "vehicle_sim/ai/SpeedPreset.hpp"
#include "vehicle_sim/controller/RaceValues.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_sim {

class QVAI_Main;

/// A strength, the same for all cars or drawn for each.
struct RandomLevel {
  FIELDS(RandomLevel)
  FIELD(float, value, 1);
  FIELD(bool, randomize, false);
  FIELD(float, minRandom, 0.7f);
  FIELD(float, maxRandom, 1.2f);

  float Draw(engine::Random& random) const { return randomize ? random.Range(minRandom, maxRandom) : value; }
};

/// What a car is given in one role: as an opponent, or as the followed car.
struct RoleSettings {
  FIELDS(RoleSettings)
  FIELD(RandomLevel, aiLevel);  ///< times the speeds that its driver aims at
  FIELD(RandomLevel, enginePower);
  FIELD(RandomLevel, steeringHelper);
  FIELD(RandomLevel, grip);
  FIELD(RandomBehavior, behavior);
};

/// Panels of the driving screen that show while a car is followed.
struct QVAI_VehicleDisplaySettings {
  FIELDS(QVAI_VehicleDisplaySettings)
  FIELD(bool, showLedDisplay, false);
  FIELD(bool, showNeedleDisplay, false);
  FIELD(bool, showLightButtonsDisplay, false);
  FIELD(bool, showWarningButtonsDisplay, false);
  FIELD(bool, showInputsDisplay, false);
};

/// Something that is switched on or off for a race.
struct ExtraElement {
  FIELDS(ExtraElement)
  FIELD(engine::Ref<engine::Object>, object);
  FIELD(bool, isShown, true);
};

/// One entry of a race: which car, how many of it, and how strong its drivers are.
struct QVAI_VehicleSettings : QVAI_VehicleDisplaySettings {
  FIELDS_FROM(QVAI_VehicleSettings, QVAI_VehicleDisplaySettings)
  FIELD(bool, isActive, true);
  FIELD(engine::Ref<QVAI_Main>, vehiclePrefab);  ///< the driver in the car's template
  FIELD(int, numberOfVehicles, 1);
  FIELD(int, vehiclePositionIndex, 1);  ///< counts the cars made from it
  FIELD(engine::Ref<QVAI_WaypointManager>, qvaiWaypointManager);
  FIELD(bool, activePitstopSystem, false);
  FIELD(engine::Vec3, infoStripLocalPosition, 0, 1.5f, 0);

  // ---- paint ----
  FIELD(bool, changeColors, false);
  FIELD(std::vector<std::string>, VehicleMaterials);  ///< that take the colour
  FIELD(bool, randomColors, false);
  FIELD(std::vector<engine::Color>, VehicleColors);  ///< in turn

  // ---- its way, for each path ----
  FIELD(std::vector<int>, speedPresetIndexPathList);
  FIELD(std::vector<int>, navigatorPresetIndexPathList);
  FIELD(PathSwitches, randomSpeedPresetArray, {});
  FIELD(PathSwitches, randomNavigatorPresetArray, {});
  FIELD(SpeedPresets, automaticSpeed);
  FIELD(SpeedPresets, manualSpeed);
  FIELD(float, circuitSpeed, 1);

  // ---- strength ----
  std::optional<RaceValues> raceValues;  ///< what the tables say about the car; none: as its template has it
  FIELD(RoleSettings, opponent);
  FIELD(RoleSettings, player);
  FIELD(bool, useMagneticForce, false);
  FIELD(bool, useUphillHelperForce, false);

  // ---- the grid, when this is the only entry ----
  FIELD(bool, changeStartingGridRelativeDistance, false);
  FIELD(float, startingGridDistanceFromCenter, 5);  ///< m
  FIELD(float, startingGridRelativeDistance, 10);   ///< m
  FIELD(float, coreGridSize, 1);

  FIELD(std::vector<ExtraElement>, extraElementsList);

  QVAI_VehicleSettings();
  /// What an ordinary race takes, for a car of this top speed.
  void DefaultSettingsValues(float maximumSpeed_kph);
};

}  // namespace vehicle_sim
