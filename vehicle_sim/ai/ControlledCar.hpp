/*
 * Declares the adapter through which driver code reaches a QVC_Main without depending on its
 * definition. It overrides the whole interface, including the methods that have defaults there, so
 * a real car never falls back on the constant grip or the empty pit stop actions.
 */
#pragma once
#include "vehicle_sim/ai/DrivenCar.hpp"

namespace vehicle_sim {

class QVC_Main;

/// Adapts QVC_Main to the DrivenCar interface.
class ControlledCar : public DrivenCar {
 public:
  explicit ControlledCar(QVC_Main& main) : main_(main) {}

  CarState State() const override;
  void HoldNeutral() override;
  void Engine() override;
  void ApplySteeringInputToVehicle(float steer) override;
  void ApplyThrottleAndBrakeInputToVehicle(const Pedals& pedals) override;
  void StartEngine() override;
  void Reset() override;
  float Grip() const override;
  float Braking() const override;
  float SlipThrottleReductor(float& reductor, float damper, float amount) override;

  float CaptureUserSteerInput() override;
  float DampSteering(float steer) override;
  Pedals CaptureUserThrottleAndBrakeInputs() override;
  void SetBoost(float input) override;
  bool IsAutoThrottle(bool before) const override;
  bool IsFollowedByCamera() const override;

  std::vector<WheelModel> Wheels() const override;
  TrailerInfo Trailer() const override;

  CarWear Wear() const override;
  bool Refuel(float litres) override;
  void FitTyresForWeather() override;
  void ToggleTireSelector(bool open) override;

 private:
  // Not owned: the QVC_Main has to outlive this adapter, and since a reference can't be reseated,
  // each car needs its own.
  QVC_Main& main_;
};

}  // namespace vehicle_sim
