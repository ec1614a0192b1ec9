#pragma once
#include "engine/physics/BuiltinWheel.hpp"
#include "vehicle_sim/ai/DrivenCar.hpp"
#include "vehicle_sim/ai/QVAICore_ExposedElements.hpp"

namespace vehicle_sim {

class QVAI_Main;
class RaceGame;

/// Connects an AI driver to its car: runs the car's physics step after the driver's, and blends the driver's inputs
/// with the player's (the driving assist). All player input in a race reaches the car through this blend.
class QVAI_ControllerInterface : public Component {
 public:
  FIELDS(QVAI_ControllerInterface)
  FIELD(std::vector<Ref<engine::BuiltinWheel>>, wheelColliders);  ///< optional; only for GetNumWheelGrounded

  QVAI_Main* qvaiMain = nullptr;
  DrivenCar* car = nullptr;  ///< null when the object has no car

  /// Called from QVAI_Main::Wake.
  void Link(QVAI_Main& driver);

  void Physics() override;
  void Frame() override { Controller(); }

  // The game doesn't use this yet.
  int GetNumWheelGrounded() const;

 private:
  void Controller();
  const RaceGame* GameOfPlayer() const;
  float PlayerSteering() const;
  Pedals PlayerPedals();
  float BlendSteering(float fade);
  Pedals BlendPedals(float fade);
  Task StartEngineEnumerator();

  std::unique_ptr<DrivenCar> adapter_;  ///< adapter for a QVC_Main
  QVAICore_ExposedElements* exposed_ = nullptr;
  float steering_ = 0;  ///< the AI's output from its last step
  Pedals pedals_;
  bool engineStarting_ = false;
  bool isPlayerBoosting_ = false;
};

}  // namespace vehicle_sim
