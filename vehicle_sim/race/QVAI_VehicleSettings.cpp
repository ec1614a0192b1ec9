/*
 * Turns the multipliers of a role into those of one driver, and sets the starting values of an
 * entry. AtRank, AtPace and InCar each return a changed copy and leave their object as it was, so
 * they can be chained. Rank picks a point in the random ranges, pace then scales it, and the car
 * comes last, because AtPace reads skill from where the level lies in its range.
 */
#include "vehicle_sim/race/QVAI_VehicleSettings.hpp"

#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace vehicle_sim {

RoleSettings RoleSettings::AtRank(float rank) const {
  // With a fixed skill this returns early, so engine power keeps its own randomize flag and can
  // still be drawn.
  constexpr float kBestDriversVariation = 0.03f;  // fraction of the slowest one's
  constexpr float kFullVariationRank = 0.45f;
  if (!aiLevel.randomize) return *this;
  RoleSettings driver = *this;
  // Clearing the flag makes a later Draw return this value instead of a new random one.
  for (RandomLevel* level : {&driver.aiLevel, &driver.enginePower})
    if (std::exchange(level->randomize, false)) level->value = Lerp(level->maxRandom, level->minRandom, rank);
  // Squaring keeps the front of the field steady: rank 0.225 gives 0.25 and so about 27% of the
  // variation, and from rank 0.45 on it is the full amount.
  const float unsteadiness = Square(Clamp01(rank / kFullVariationRank));
  driver.behavior.randomizeSpeedBehaviorThrottleNavigatorAmount *= Lerp(kBestDriversVariation, 1.0f, unsteadiness);
  return driver;
}

RoleSettings RoleSettings::AtPace(float pace) const {
  // For example, level 0.98 in the range 0.94 to 1.02 is skill 0.5, so a pace of 0.9 becomes a
  // factor of 0.95.
  const float skill = InverseLerp(aiLevel.minRandom, aiLevel.maxRandom, aiLevel.value);
  const float factor = Lerp(1.0f, pace, skill);
  RoleSettings driver = *this;
  driver.aiLevel.value *= factor;
  driver.enginePower.value *= factor;
  return driver;
}

RoleSettings RoleSettings::InCar(float relativeTopSpeed, float playersTuning) const {
  constexpr float kSpeedExponent = 1.15f;  // a faster car also accelerates and corners better
  constexpr float kTuningExponent = 0.2f;  // what a stronger engine adds to the pace of a lap
  // playersTuning must be at least 1, as this gain is the upper bound of the clamp below, whose
  // lower bound is 1.
  const float playersGain = std::pow(playersTuning, kTuningExponent);
  const float relativePace = relativeTopSpeed / playersGain;
  const float advantage = std::pow(relativePace, kSpeedExponent);
  RoleSettings driver = *this;
  // A weaker car raises both levels, but not past maxRandom or a value already above it; a
  // stronger car lowers them without a floor.
  for (RandomLevel* level : {&driver.aiLevel, &driver.enginePower})
    level->value = std::min(level->value / advantage, std::max(level->value, level->maxRandom));
  const float missingPace = std::clamp(1 / relativePace, 1.0f, playersGain);
  // The inverse exponent turns pace back into power. In equal cars with a tuning of 1.5 the gain
  // is about 1.084, and its fifth power restores the full 1.5. This comes after the cap, so power
  // may exceed maxRandom.
  driver.enginePower.value *= std::pow(missingPace, 1 / kTuningExponent);
  return driver;
}

QVAI_VehicleSettings::QVAI_VehicleSettings() {
  opponent.aiLevel.value = 0.85f;
  opponent.enginePower.value = 0.97f;
}

// Overwrites both roles, including the constructor's levels, but leaves the prefab, raceValues and
// matchedPartsShare alone.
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
  // Keeps the length of each list; an empty one stays empty.
  for (std::vector<int>* list : {&speedPresetIndexPathList, &navigatorPresetIndexPathList})
    std::fill(list->begin(), list->end(), 0);

  RandomBehavior calm;
  calm.randomizeSpeedBehaviorActive = false;
  calm.randomizeSpeedBehaviorThrottleRaycastAmount = 0.1f;
  calm.randomizeSpeedBehaviorThrottleNavigatorAmount = 0.05f;
  // The slower drivers have good and bad spells, in which they pass a beginner and are passed again. Above a skill
  // of 1.02 drivers run wide and gain nothing.
  RandomBehavior varying = calm;
  varying.randomizeSpeedBehaviorActive = true;
  varying.randomizeSpeedBehaviorThrottleNavigatorAmount = 0.7f;
  opponent = {.aiLevel = {0.92f, true, 0.94f, 1.02f},
              .enginePower = {0.97f, true, 1, 1.05f},
              .steeringHelper = {1, false, 0.98f, 1},
              .grip = {1, false, 0.98f, 1},
              .behavior = varying};
  // Affects the player only, as varying was copied earlier.
  calm.randomizeSpeedBehaviorThrottleNavigatorAmount = 0.051f;
  player = {.aiLevel = {1, false, 0.97f, 1.01f},
            .enginePower = {1, false, 0.98f, 1.01f},
            .steeringHelper = {1, false, 0.98f, 1.01f},
            .grip = {1, false, 0.98f, 1.01f},
            .behavior = calm};
}

}  // namespace vehicle_sim
