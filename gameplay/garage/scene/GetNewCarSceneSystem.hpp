#pragma once
#include "gameplay/base/scenes/SceneSystem.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// The car that the new-car scene reveals.
class GetNewCarModel : public framework::ModelSingleton<GetNewCarModel> {
 public:
  void SetNewCarConfig(int vehicleID);
  void SetCurrentVehicleGameObject(engine::Object& car) { VehicleGameObject = car; }

  const records::VehicleConfig* NewCarConfig = nullptr;  ///< null for an unknown ID
  engine::Ref<engine::Object> VehicleGameObject;
};

class IGetNewCarSceneComponent : public SceneComponent {
 public:
  virtual void OnLeaveGetNewCarScene() {}
};

class GetNewCarSceneVehicleManagermentComponent : public IGetNewCarSceneComponent {
 public:
  void InitEntity() override;
};

/// Runs the scene that shows GetNewCarModel's car alone.
class GetNewCarSceneSystem : public SceneSystem<IGetNewCarSceneComponent>,
                             public framework::Singleton<GetNewCarSceneSystem> {
 public:
  /// The close callback runs when the player continues, and must load the next scene.
  void EnterGetNewCarScene(framework::Callback closeSceneCallback, framework::Callback loadSceneFinishCallback = {});

 private:
  void OnSceneExit() override { ForEachComponent(&IGetNewCarSceneComponent::OnLeaveGetNewCarScene); }
};

}  // namespace gameplay
