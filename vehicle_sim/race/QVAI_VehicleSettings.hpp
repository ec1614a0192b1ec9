#pragma once
#include <optional>

#include "engine/core/Random.hpp"
#include "vehicle_sim/ai/RandomBehavior.hpp"
#include "vehicle_sim/ai/SpeedPreset.hpp"
#include "vehicle_sim/controller/RaceValues.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_sim {

class QVAI_Main;

/// A multiplier that is either fixed or drawn at random for each car.
struct RandomLevel {
  FIELDS(RandomLevel)
  FIELD(float, value, 1);
  FIELD(bool, randomize, false);
  FIELD(float, minRandom, 0.7f);
  FIELD(float, maxRandom, 1.2f);

  float Draw(engine::Random& random) const { return randomize ? random.Range(minRandom, maxRandom) : value; }
};

/// The multipliers of one role: opponent or player.
struct RoleSettings {
  FIELDS(RoleSettings)
  FIELD(RandomLevel, aiLevel);  ///< skill: multiplies the target speed
  FIELD(RandomLevel, enginePower);
  FIELD(RandomLevel, steeringHelper);
  FIELD(RandomLevel, grip);
  FIELD(RandomBehavior, behavior);

  /// One driver of a field whose skill is randomised: rank 0 is the best and steadiest, with the most power, and rank 1
  /// the slowest, whose pace varies by the full amount. With a fixed skill all drivers are alike.
  RoleSettings AtRank(float rank) const;
  /// That driver on a track with this `opponentPace`. It applies fully to the best one, and not at all to the slowest.
  RoleSettings AtPace(float pace) const;
  /// That driver in a car with this top speed, relative to the player's. Skill and power make up for the car, as far
  /// as they go, so that a field of different models stays together and the first car can win. `playersTuning` is the
  /// player's engine power relative to the stock car's. It counts as pace of the player's car, and this driver's engine
  /// is tuned as well where skill isn't enough.
  RoleSettings InCar(float relativeTopSpeed, float playersTuning) const;
};

/// HUD panels that are shown while this car is followed.
struct QVAI_VehicleDisplaySettings {
  FIELDS(QVAI_VehicleDisplaySettings)
  FIELD(bool, showLedDisplay, false);
  FIELD(bool, showNeedleDisplay, false);
  FIELD(bool, showLightButtonsDisplay, false);
  FIELD(bool, showWarningButtonsDisplay, false);
  FIELD(bool, showInputsDisplay, false);
};

/// A scene object that is activated or deactivated for the race.
struct ExtraElement {
  FIELDS(ExtraElement)
  FIELD(engine::Ref<engine::Object>, object);
  FIELD(bool, isShown, true);
};

/// One spawn entry of a race: the car model, how many to spawn, and how strong their drivers are.
struct QVAI_VehicleSettings : QVAI_VehicleDisplaySettings {
  FIELDS_FROM(QVAI_VehicleSettings, QVAI_VehicleDisplaySettings)
  FIELD(bool, isActive, true);
  FIELD(engine::Ref<QVAI_Main>, vehiclePrefab);  ///< the driver in the car's template
  FIELD(int, numberOfVehicles, 1);
  FIELD(int, vehiclePositionIndex, 1);  ///< counts the cars spawned from this entry
  FIELD(engine::Ref<QVAI_WaypointManager>, qvaiWaypointManager);
  FIELD(bool, activePitstopSystem, false);
  FIELD(engine::Vec3, infoStripLocalPosition, 0, 1.5f, 0);

  // ---- paint ----
  FIELD(bool, changeColors, false);
  FIELD(std::vector<std::string>, VehicleMaterials);  ///< materials that are tinted
  FIELD(bool, randomColors, false);
  FIELD(std::vector<engine::Color>, VehicleColors);  ///< used round-robin

  // ---- speed and racing line presets, per path ----
  FIELD(std::vector<int>, speedPresetIndexPathList);
  FIELD(std::vector<int>, navigatorPresetIndexPathList);
  FIELD(PerPathFlags, randomSpeedPresetArray, {});
  FIELD(PerPathFlags, randomNavigatorPresetArray, {});
  FIELD(SpeedPresets, automaticSpeed);
  FIELD(SpeedPresets, manualSpeed);
  FIELD(float, circuitSpeed, 1);

  // ---- performance ----
  std::optional<RaceValues> raceValues;  ///< values from the tables; without them the template's apply
  float matchedPartsShare = 0;  ///< how much of the engine power that the player's parts add these drivers make up for
  FIELD(RoleSettings, opponent);
  FIELD(RoleSettings, player);
  FIELD(bool, useMagneticForce, false);
  FIELD(bool, useUphillHelperForce, false);

  // ---- grid layout; applies when this is the only entry ----
  FIELD(bool, changeStartingGridRelativeDistance, false);
  FIELD(float, startingGridDistanceFromCenter, 5);  ///< m
  FIELD(float, startingGridRelativeDistance, 10);   ///< m
  FIELD(float, coreGridSize, 1);

  FIELD(std::vector<ExtraElement>, extraElementsList);

  QVAI_VehicleSettings();
  /// Sets the defaults of an ordinary race for a car with this top speed.
  void DefaultSettingsValues(float maximumSpeed_kph);
};

}  // namespace vehicle_sim
