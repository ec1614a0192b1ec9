#pragma once
#include <optional>
#include <string>
#include <vector>

#include "gameplay/race/flow/FinishLineTriggerObject.hpp"
#include "gameplay/race/flow/IRaceSceneComponent.hpp"
#include "gameplay/race/flow/RaceScenePlayer.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace gameplay {

/// Loads the event's level map and hands it to RaceQVCComponent.
class RaceLevelMapComponent : public IRaceSceneComponent {
 public:
  void OnSceneLoadFinish() override;

  engine::Ref<engine::Object> CurrentLevelMap;
};

/// Sets the vehicle simulation up for the event: chooses the field, and has race control spawn it on the grid.
class RaceQVCComponent : public IRaceSceneComponent {
 public:
  void OnLevelMapLoaded(engine::Object& levelMap);
  void OnRaceStart() override;
  void OnSelfFinishRace() override { SetSelfVehicleAIControl(true); }

  void SetSelfVehicleAIControl(bool isAIDrive);  ///< autopilot, or only the usual driving assist
  float RaceProgress() const;                    ///< fraction of the race distance; below 0 on the grid

  engine::Ref<vehicle_sim::QVAI_WaypointManager> QVAIWaypointManager;
  engine::Ref<vehicle_sim::QVAI_SceneManager> QVAISceneManager;
  engine::Ref<vehicle_sim::QVC_CanvasSceneManager> QVCCanvasSceneManager;
  framework::EntityRef<FinishLineTriggerObject> FinishLine;
  std::vector<engine::Ref<RaceScenePlayer>> Players;  ///< by grid slot; the player's car is the first

 private:
  void SpawnField(const records::RaceEventConfig& event);
  void AddQVAIVehicleSettings(const records::VehicleConfig& car, bool isAI);
  void RefreshDrivingAids(const framework::MessageParams& parameters = {});
  void FitGearbox();

  std::optional<bool> fittedAutomaticGears_;  ///< what the settings asked for last
};

}  // namespace gameplay
