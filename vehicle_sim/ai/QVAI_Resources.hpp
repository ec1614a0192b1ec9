#pragma once
#include "engine/objects/Templates.hpp"
#include "vehicle_sim/ai/QVAICore_VehicleSettings.hpp"

namespace vehicle_sim {

/// Race-wide settings. The cached asset holds the defaults and is never written; each race works on its own copy,
/// QVAI_SceneManager::Rules.
class QVAI_Resources : public AssetBase {
 public:
  static constexpr const char* kPath = "Assets/QVAI_Resources";
  FIELDS(QVAI_Resources)
  FIELD(std::vector<QVAICore_VehicleSettings>, qvai_vehicleSettings);  ///< driver presets to author cars from

  // ---- autopilot, driving assist and race length ----
  FIELD(bool, activeAIControl, true);
  FIELD(bool, maximumPilotSteeringAI, true);  ///< for the followed car
  FIELD(bool, maximumPilotThrottleAI, true);
  FIELD(float, steeringDrivingLevelHelp, 0.75f);
  FIELD(float, throttleBrakeDrivingLevelHelp, 0.75f);
  FIELD(int, lapNumber, 4);
  FIELD(float, waitTime, 5);  ///< s of revving before the start

  // ---- display ----
  FIELD(bool, showHelpArrows, true);
  FIELD(bool, showInfoStripOnVehicles, true);
  FIELD(bool, rankingActive, false);  ///< shows the built-in standings panel
  FIELD(bool, enableVehicleDeformation, false);

  // ---- automatic camera switching ----
  FIELD(bool, tvCameraActive, true);
  FIELD(bool, tvCameraStartActive, true);
  FIELD(bool, autoChangeVehicleCamera, false);
  FIELD(bool, autoChangeTVCamera, false);
  FIELD(bool, autoChangeVehicle, false);
  FIELD(float, autoChangeVehicleCameraTimeInterval, 90);  ///< s
  FIELD(float, autoChangeTVCameraTimeInterval, 180);
  FIELD(float, autoChangeVehicleTimeInterval, 180);

  // ---- driver names, flags and teams ----
  FIELD(std::vector<std::string>, QVAI_CompetitorNames);
  FIELD(std::vector<std::string>, QVAI_CompetitorSurnames);
  FIELD(std::vector<std::string>, QVAI_WorldFlags);  ///< sprite paths
  FIELD(std::vector<std::string>, QVAI_TeamLogos);   ///< sprite paths; the file name is the team's name

  // ---- paths of templates and materials; optional in a headless race ----
  FIELD(std::vector<std::string>, QVAI_WaypointArrows);
  FIELD(std::vector<std::string>, QVAI_WaypointArrowMaterials);
  FIELD(int, selectedArrow, 1);  ///< 1-based
  FIELD(std::string, QVAI_StartingFlag);
  FIELD(std::string, QVAI_CoreGrid);
  FIELD(std::string, QVAI_PitstopSignal);
  FIELD(std::string, QVAI_RankingLine);
  FIELD(std::string, QVAI_DriverInfoStrip);
  FIELD(std::string, SemaphoreLightOFF);
  FIELD(std::string, SemaphoreLightON);
};

/// Loads an optional template: null, without an error, when the file doesn't exist.
inline Asset<Template> FindTemplate(World& world, const std::string& path) {
  Resources& resources = world.Get<Resources>();
  return !path.empty() && resources.Has<Template>(path) ? resources.Load<Template>(path) : nullptr;
}
/// Instantiates an optional template.
inline Object* InstantiateTemplate(World& world, const std::string& path, Object* parent) {
  const Asset<Template> found = FindTemplate(world, path);
  return found ? &world.Copy(found->Root(), parent) : nullptr;
}

}  // namespace vehicle_sim
