#pragma once
#include "vehicle_sim/ai/DrivenCar.hpp"
#include "vehicle_sim/ai/QVAICore_ExposedElements.hpp"

namespace vehicle_sim {

class QVAI_Main;

/// Joins driver and car: runs the car's physics step after the driver's, and blends the driver's hands with the
/// player's. Each driver brings its own.
class QVAI_ControllerInterface : public Component {
 public:
  FIELDS(QVAI_ControllerInterface)

  QVAI_Main* qvaiMain = nullptr;
  DrivenCar* car = nullptr;  ///< none: there is nothing to drive

  /// By the driver, when it wakes.
  void Link(QVAI_Main& driver);

  void Physics() override;
  void Frame() override { Controller(); }

 private:
  void Controller();
  float BlendSteering(float share);
  Pedals BlendPedals(float share);
  Task StartEngineEnumerator();

  std::unique_ptr<DrivenCar> own_;  ///< around a QVC_Main
  QVAICore_ExposedElements* exposed_ = nullptr;
  float steering_ = 0;  ///< of the driver's last step
  Pedals pedals_;
  bool engineStarting_ = false;
};

}  // namespace vehicle_sim
