#pragma once
#include "engine/objects/Templates.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// What all races share: "Assets/QVAI_Resources". The game and the switches of a race write into it, and what they
/// write stays for later races.
class QVAI_Resources : public AssetBase {
 public:
  static constexpr const char* kPath = "Assets/QVAI_Resources";
  FIELDS(QVAI_Resources)

  // ---- who drives, and how ----
  FIELD(bool, activeAIControl, true);
  FIELD(bool, maximumPilotSteeringAI, true);  ///< of the followed car
  FIELD(bool, maximumPilotThrottleAI, true);
  FIELD(float, steeringDrivingLevelHelp, 0.75f);
  FIELD(float, throttleBrakeDrivingLevelHelp, 0.75f);
  FIELD(int, lapNumber, 4);
  FIELD(float, waitTime, 5);  ///< s in which engines are revved before the start

  // ---- what is shown ----
  FIELD(bool, showHelpArrows, true);
  FIELD(bool, showInfoStripOnVehicles, true);
  FIELD(bool, rankingActive, false);  ///< the kit's own list of places
  FIELD(bool, enableVehicleDeformation, false);

  // ---- cameras that change by themselves ----
  FIELD(bool, tvCameraActive, true);
  FIELD(bool, tvCameraStartActive, true);
  FIELD(bool, autoChangeVehicleCamera, false);
  FIELD(bool, autoChangeTVCamera, false);
  FIELD(bool, autoChangeVehicle, false);
  FIELD(float, autoChangeVehicleCameraTimeInterval, 90);  ///< s
  FIELD(float, autoChangeTVCameraTimeInterval, 180);
  FIELD(float, autoChangeVehicleTimeInterval, 180);

  // ---- names and signs of the drivers ----
  FIELD(std::vector<std::string>, QVAI_CompetitorNames);
  FIELD(std::vector<std::string>, QVAI_CompetitorSurnames);
  FIELD(std::vector<std::string>, QVAI_WorldFlags);  ///< paths of pictures
  FIELD(std::vector<std::string>, QVAI_TeamLogos);   ///< ... whose names are those of the teams

  // ---- what a race puts up: paths of templates and materials, which a race that nobody sees can do without ----
  FIELD(std::vector<std::string>, QVAI_WaypointArrows);
  FIELD(std::vector<std::string>, QVAI_WaypointArrowMaterials);
  FIELD(int, selectedArrow, 1);  ///< counts from 1
  FIELD(std::string, QVAI_StartingFlag);
  FIELD(std::string, QVAI_CoreGrid);
  FIELD(std::string, QVAI_PitstopSignal);
  FIELD(std::string, QVAI_RankingLine);
  FIELD(std::string, QVAI_DriverInfoStrip);
  FIELD(std::string, SemaphoreLightOFF);
  FIELD(std::string, SemaphoreLightON);
};

/// One of those templates; none when there is no such file.
inline Asset<Template> FindTemplate(World& world, const std::string& path) {
  Resources& resources = world.Get<Resources>();
  return !path.empty() && resources.Has<Template>(path) ? resources.Load<Template>(path) : nullptr;
}
/// A copy of it.
inline Object* InstantiateTemplate(World& world, const std::string& path, Object* parent) {
  const Asset<Template> found = FindTemplate(world, path);
  return found ? &world.Copy(found->Root(), parent) : nullptr;
}

}  // namespace vehicle_sim
