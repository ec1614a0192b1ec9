#pragma once
#include <functional>

#include "engine/audio/AudioListener.hpp"
#include "engine/physics/Collider.hpp"
#include "framework/registry/Feature.hpp"
#include "gameplay/race/flow/VehicleOdometerPart.hpp"
#include "records/Tables.pb.h"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/sound/LayeredEngineSound.hpp"

namespace gameplay {

class QVS_Camera;

/// The phases of a race. The start lights run in Loading.
enum class RaceSceneState { NotInScene = 0, Loading, Ready, Racing, Pause, RaceEnd };

/// What all parts of a race share: its state, event and car, the player's spawned car and the camera that follows it.
/// It outlives every race; references to a car or camera that is gone read as absent.
class RaceSceneModel : public framework::ModelSingleton<RaceSceneModel> {
 public:
  static constexpr engine::ReverbPreset DefaultReverbPreset = engine::ReverbPreset::City;

  RaceSceneState CurrentState = RaceSceneState::NotInScene;
  bool IsFreeDrive = false;  ///< no start request, no last lap, no result
  bool IsQuickRace = false;
  bool IsOffline = false;             ///< started with --drive: no login, no server and no menu to return to
  bool EnableVehicleControl = false;  ///< the player's inputs reach the car
  const records::VehicleConfig* CurrentDrivingVehicleConfig = nullptr;
  const records::VehiclePerformanceConfig* CurrentDrivingVehiclePerformanceConfig = nullptr;
  const records::RaceEventConfig* CurrentRaceEventConfig = nullptr;

  engine::Ref<engine::Object> PlayerVehicle;
  engine::Ref<vehicle_sim::QVC_Main> PlayerQVCMain;
  engine::Ref<vehicle_sim::QVAI_Main> PlayerQVAIMain;
  engine::Ref<VehicleOdometerPart> OdometerPart;
  engine::Ref<QVS_Camera> PlayerQVCCamera;
  engine::Ref<engine::AudioListener> PlayerCameraAudioListener;
  engine::Ref<vehicle_view::LayeredEngineSound> ExteriorEngineSound;
  engine::Ref<vehicle_view::LayeredEngineSound> InteriorEngineSound;
  float CurrentMiniMapCameraHeight = 0;  ///< m above the player's car
  int CurrentRaceCollisionCount = 0;

  int CurrentLap() const;      ///< 0 on the grid, 1 from the first crossing of the line
  float CurrentTimer() const;  ///< s since the start; stops at the finish

  void ChangeState(RaceSceneState state);
  void Flush();  ///< before each race
  void SetRaceEventConfig(const records::RaceEventConfig* event) { CurrentRaceEventConfig = event; }
  void SetDrivingVehicleConfig(const records::VehicleConfig* car);
  void SetIsFreeDrive(bool value) { IsFreeDrive = value; }
  void SetIsQuickRace(bool value) { IsQuickRace = value; }
  void SetEnableVehicleControl(bool enabled) { EnableVehicleControl = enabled; }
  void UpdateCameraHeight(float height) { CurrentMiniMapCameraHeight = height; }

  void SetPlayerVehicle(engine::Object& car);
  void DestroyPlayerVehicle();
  bool IsColliderFromPlayerVehicle(const engine::Collider& collider) const;
  void ChangeEngineSoundReverb(engine::ReverbPreset preset);
  void AppendCollisionCount();  ///< counts at most one in two seconds
  /// Binds the camera to the player's car and chooses the view that the player chose last, if it is for driving.
  void SetQVCCamera(QVS_Camera& camera);
  void SaveCameraType() const;  ///< for the next race

 private:
  double nextCollisionTime_ = 0;  ///< World::Time
};

}  // namespace gameplay
