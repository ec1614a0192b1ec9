#pragma once
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/common/QVC_CanvasSceneManager.hpp"
#include "vehicle_sim/race/QVAI_CanvasSceneManager.hpp"
#include "vehicle_sim/race/QVAI_Resources.hpp"
#include "vehicle_sim/race/QVAI_VehicleSettings.hpp"
#include "vehicle_sim/race/RaceCamera.hpp"
#include "vehicle_sim/race/RaceGame.hpp"

namespace vehicle_sim {

class QVC_Main;

/// Race control, one on each track: puts the cars on the grid, runs the start lights, and ranks the cars.
///
/// Fill vehicleList and call StartGame. Cars are numbered by their grid slot; the followed car is the player's.
class QVAI_SceneManager : public Component {
 public:
  FIELDS(QVAI_SceneManager)
  FIELD(std::vector<QVAI_VehicleSettings>, vehicleList);
  FIELD(int, instanceIndex, 0);       ///< path on whose grid they start
  FIELD(int, cameraVehicleIndex, 1);  ///< slot of the followed car, from 1
  FIELD(bool, shuffleVehiclePositions, true);
  FIELD(int, currentWeather, 0);
  FIELD(Ref<QVC_CanvasSceneManager>, qvc_CanvasSceneManager);
  FIELD(Ref<QVAI_CanvasSceneManager>, qvai_canvasSceneManager);
  FIELD(Ref<QVAI_CircuitCamera>, qvai_circuitCamera);
  FIELD(Ref<Object>, qvsCamera);

  // ---- start lights ----
  FIELD(bool, show2DSemaphore, true);
  FIELD(Ref<Object>, Semaphore2D);  ///< on the screen; each lamp below is a VehicleLamp
  FIELD(std::vector<Ref<Object>>, Lights2D);
  FIELD(std::vector<Ref<Object>>, Semaphores3D);  ///< beside the track; the lamps are below their child "Lights"

  // ---- keys and cameras ----
  FIELD(bool, enableChangeVehicleKeys, true);
  FIELD(std::string, changeVehicleDn, "Z");
  FIELD(std::string, changeVehicleUp, "X");
  FIELD(std::string, toggleTVCamera, "H");
  FIELD(bool, tvCameraActive, true);
  FIELD(bool, useAutoThirdPersonCameras);  ///< kinds that the camera may choose by itself
  FIELD(bool, useAutoFirstPersonCameras);
  FIELD(bool, useAutoExternalFixedCameras);
  FIELD(bool, useAutoExternalFloatingCameras);
  FIELD(bool, useAutoDetachedFixedCamera);
  FIELD(bool, useAutoDetachedFixedOrientedCamera);
  FIELD(float, slowMotionValue, 0.2f);
  FIELD(bool, enableSlowMotion, false);

  // ---- the cars, by slot ----
  std::vector<Ref<Object>> spawnedVehicles;
  std::vector<QVAI_VehicleDisplaySettings> vehicleDisplaySettingsList;
  std::vector<std::string> driverNames, driverSurnames, worldFlags, teamLogos;
  std::vector<int> driverScores;
  std::vector<int> indexShaffledList, indexShaffledInvList;  ///< slot to entry, and back
  std::vector<float> listTotalMeter;                         ///< m driven since the line
  std::vector<int> listVehiclePosition;                      ///< slots by place

  bool semaphoreActive = false;
  SemaphoreStatus mySemaphoreStatus = SemaphoreStatus::Start;
  bool raceFinished = false;  ///< the followed car's line in the list blinks
  bool autoChangeVehicleCamera = false, autoChangeTVCamera = false, autoChangeVehicle = false;
  float changeTVCameraTimeRemain = 0, changeVehicleCameraTimeRemain = 0, changeVehicleTimeRemain = 0;  ///< s

  // ---- the race (Spawn.cpp, StartLights.cpp, Ranking.cpp) ----
  /// False when a car is missing: the log says why, and the race shouldn't go on.
  bool StartGame();
  QVAI_Main* Driver(size_t slot) const;
  float GetTotalMeters(const QVAI_Main& driver) const;
  void GetRanking();
  int GetVehiclePosition(int slot);  ///< place, from 1
  int GetPlayerPosition() { return GetVehiclePosition(cameraVehicleIndex - 1); }
  static std::string CalcMSTime(float seconds);

  // ---- switches (Cameras.cpp) ----
  void ChangeVehicle(bool up);
  void ToggleTVCamera();
  void PressTVButton();  ///< toggles, shows the new view, and gives it its full time
  void ToggleHelpArrows();
  void ToggleInfoStrip();
  void ToggleRanking();
  void ToggleAutoChangeCamera();
  void EnableSlowMotion();
  void SetSlowMotion();
  void ChangeWeather();

  void Wake() override;
  void Frame() override;

 private:
  // ---- Spawn.cpp ----
  struct Entry {
    QVAI_VehicleSettings* settings;
    int number;  ///< among all cars of the race, from 1
  };
  void ListEntries();
  void NameDrivers();
  bool StartSpawn();
  bool SpawnVehicle(size_t slot, Entry& entry);
  bool StartPlace(size_t slot, const QVAI_WaypointManager& paths, Pose& pose) const;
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
  void ChangeByItself();
  RaceCamera* Camera() const;

  double Now() const { return GetWorld().Time(); }

  std::shared_ptr<QVAI_Resources> resources_;
  std::vector<Entry> entries_;
  double semaphoreTimeStart_ = 0, lastRankingTime_ = 0, colorTime_ = 0;
  double autoChangeVehicleCameraLastTime_ = 0, autoChangeTVCameraLastTime_ = 0, autoChangeVehicleLastTime_ = 0;
  int currentTVCameraInstance_ = 0;
  size_t colorIndex_ = 0;
  bool isRankingShown_ = false;
};

}  // namespace vehicle_sim
