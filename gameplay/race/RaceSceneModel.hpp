#pragma once
#include <functional>

#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

class QVS_Camera;

/// The steps of a race, from loading its track to the finish.
enum class RaceSceneState { NotInScene = 0, Loading, Ready, Racing, Pause, RaceEnd };

/// What all parts of a race share: its state, the player's car and the camera that follows it. It outlives every race;
/// references to a car or camera that is gone read as absent.
class RaceSceneModel : public framework::ModelSingleton<RaceSceneModel> {
 public:
  RaceSceneState CurrentState = RaceSceneState::NotInScene;
  bool EnableVehicleControl = false;  ///< the player's inputs reach the car
  const records::VehicleConfig* CurrentDrivingVehicleConfig = nullptr;

  engine::Ref<engine::Object> PlayerVehicle;
  engine::Ref<vehicle_sim::QVC_Main> PlayerQVCMain;
  engine::Ref<QVS_Camera> PlayerQVCCamera;

  void ChangeState(RaceSceneState state);
  void SetEnableVehicleControl(bool enabled) { EnableVehicleControl = enabled; }
  void SetPlayerVehicle(engine::Object& car);
  /// Binds the camera to the player's car and chooses the view that the player chose last, if it follows the car.
  void SetQVCCamera(QVS_Camera& camera);
};

}  // namespace gameplay
