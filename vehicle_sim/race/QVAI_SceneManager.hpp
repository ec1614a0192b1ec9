#pragma once
#include <optional>

#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/QVAI_Resources.hpp"
#include "vehicle_sim/common/RaceGame.hpp"
#include "vehicle_sim/controller/QVC_CanvasSceneManager.hpp"
#include "vehicle_sim/race/QVAI_CanvasSceneManager.hpp"
#include "vehicle_sim/race/QVAI_VehicleSettings.hpp"
#include "vehicle_sim/race/RaceCamera.hpp"

namespace vehicle_sim {

class QVC_Main;

/// Race control, one per track: spawns the cars on the grid, runs the start lights and ranks the cars.
///
/// Fill vehicleList, adjust Rules and call StartGame. Cars are indexed by grid slot; the followed car is the player's.
class QVAI_SceneManager : public Component {
 public:
  FIELDS(QVAI_SceneManager)
  FIELD(std::vector<QVAI_VehicleSettings>, vehicleList);
  FIELD(int, instanceIndex, 0);       ///< the path whose grid is used
  FIELD(int, cameraVehicleIndex, 1);  ///< 1-based grid slot of the followed car
  FIELD(bool, shuffleVehiclePositions, true);
  FIELD(int, currentWeather, 0);
  FIELD(Ref<QVC_CanvasSceneManager>, qvc_CanvasSceneManager);
  FIELD(Ref<QVAI_CanvasSceneManager>, qvai_canvasSceneManager);
  FIELD(Ref<QVAI_CircuitCamera>, qvai_circuitCamera);
  FIELD(Ref<Object>, qvsCamera);

  // ---- start lights ----
  FIELD(bool, show2DSemaphore, true);
  FIELD(Ref<Object>, Semaphore2D);  ///< on the HUD; each of Lights2D is a VehicleLamp
  FIELD(std::vector<Ref<Object>>, Lights2D);
  FIELD(std::vector<Ref<Object>>,
        Semaphores3D);  ///< trackside gantries; the lamps are children of their child "Lights"

  // ---- keys and cameras ----
  FIELD(bool, enableChangeVehicleKeys, true);
  FIELD(std::string, changeVehicleDn, "Z");
  FIELD(std::string, changeVehicleUp, "X");
  FIELD(std::string, toggleTVCamera, "H");
  FIELD(bool, tvCameraActive, true);
  FIELD(bool, useAutoThirdPersonCameras);  ///< camera kinds that automatic switching may pick
  FIELD(bool, useAutoFirstPersonCameras);
  FIELD(bool, useAutoExternalFixedCameras);
  FIELD(bool, useAutoExternalFloatingCameras);
  FIELD(bool, useAutoDetachedFixedCamera);
  FIELD(bool, useAutoDetachedFixedOrientedCamera);
  FIELD(float, slowMotionValue, 0.2f);
  FIELD(bool, enableSlowMotion, false);

  // ---- per grid slot ----
  std::vector<Ref<Object>> spawnedVehicles;
  std::vector<QVAI_VehicleDisplaySettings> vehicleDisplaySettingsList;
  std::vector<std::string> driverNames;
  std::vector<std::string> driverSurnames;
  std::vector<std::string> worldFlags;
  std::vector<std::string> teamLogos;
  std::vector<int> driverScores;
  std::vector<int> indexShaffledList;     ///< slot to entry
  std::vector<int> indexShaffledInvList;  ///< entry to slot
  std::vector<float> listTotalMeter;      ///< race distance from the start line, m
  std::vector<int> listVehiclePosition;   ///< slots in race order

  bool semaphoreActive = false;
  SemaphoreStatus mySemaphoreStatus = SemaphoreStatus::Start;
  bool raceFinished = false;  ///< makes the followed car's row in the standings blink
  bool autoChangeVehicleCamera = false;
  bool autoChangeTVCamera = false;
  bool autoChangeVehicle = false;
  float changeTVCameraTimeRemain = 0;       ///< s
  float changeVehicleCameraTimeRemain = 0;  ///< s
  float changeVehicleTimeRemain = 0;        ///< s

  // ---- the race (Spawn.cpp, StartLights.cpp, Ranking.cpp) ----
  /// This race's own settings, copied from the shared asset at first use.
  QVAI_Resources& Rules();
  /// Returns false, and logs why, when a car could not be spawned.
  bool StartGame();
  QVAI_Main* Driver(size_t slot) const;
  float GetTotalMeters(const QVAI_Main& driver) const;
  void GetRanking();
  static std::string CalcMSTime(float seconds);

  // ---- toggles (Cameras.cpp) ----
  void ChangeVehicle(bool up);
  void ToggleTVCamera();
  void PressTVButton();  ///< toggles the TV camera, applies it and restarts its timer
  void ToggleHelpArrows();
  void ToggleInfoStrip();
  void ToggleRanking();
  void ToggleAutoChangeCamera();

  void Frame() override;

  // The game doesn't use these yet.
  int GetVehiclePosition(int slot);  ///< race position, 1-based
  int GetPlayerPosition() { return GetVehiclePosition(cameraVehicleIndex - 1); }
  void EnableSlowMotion();
  void SetSlowMotion();
  void ChangeWeather();

 private:
  // ---- Spawn.cpp ----
  struct Entry {
    QVAI_VehicleSettings* settings;
    int number;  ///< 1-based, among all cars of the race
  };
  void ListEntries();
  void NameDrivers();
  bool StartSpawn();
  bool SpawnVehicle(size_t slot, Entry& entry);
  bool FindStartPose(size_t slot, const QVAI_WaypointManager& paths, Pose& pose) const;
  float DrawRank(size_t slot) const;  ///< see RoleSettings::AtRank
  const QVAI_VehicleSettings& PlayersEntry() const;
  float RelativeTopSpeed(const QVAI_VehicleSettings& entry) const;  ///< to the player's car
  float TuningToMatch(const QVAI_VehicleSettings& entry) const;     ///< of the player's car
  void SetUpDriver(QVAI_Main& driver, size_t slot, QVAI_VehicleSettings& entry);
  void SetUpRole(QVAI_Main& driver, bool isFollowed);
  void ShowDisplays(size_t slot, const QVC_Main& car);
  void SetVehicleTags(bool firstActivation);
  void SetVehicleTagRecursive(Object& root);

  // ---- StartLights.cpp ----
  void StartSmaphoreSystem();
  void SemaphoreSystem();
  void SetLamp(int number, bool on);

  // ---- Ranking.cpp ----
  void SetRanking();
  std::string Gap(size_t place, int slot) const;
  void DriverInfoStrip();

  // ---- Cameras.cpp ----
  void ReadKeys();
  void AutoSwitchCamera();
  RaceCamera* Camera() const;

  double Now() const { return GetWorld().Time(); }

  std::optional<QVAI_Resources> rules_;
  std::vector<Entry> entries_;
  double semaphoreTimeStart_ = 0;
  double lastRankingTime_ = 0;
  double colorTime_ = 0;
  double autoChangeVehicleCameraLastTime_ = 0;
  double autoChangeTVCameraLastTime_ = 0;
  double autoChangeVehicleLastTime_ = 0;
  int currentTVCameraInstance_ = 0;
  size_t colorIndex_ = 0;
  bool isRankingShown_ = false;
};

}  // namespace vehicle_sim
