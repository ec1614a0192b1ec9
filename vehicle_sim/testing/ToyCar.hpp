/*
 * Stands in for a real vehicle behind the DrivenCar interface. The input setters only store
 * values, which Engine later turns into motion and a new `state`; the public fields let a test set
 * conditions such as wear and read back what the driver asked for.
 */
#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/ai/DrivenCar.hpp"

namespace vehicle_sim {

/// A fake car for AI driver tests: a kinematic bicycle model that never slides.
class ToyCar : public Component, public DrivenCar {
 public:
  FIELDS(ToyCar)
  CarState state{.currentGear = 1};
  CarWear wear;
  float steer = 0;  ///< the last applied input
  Pedals pedals;
  float boost = 0;
  Ref<Object> trailer;
  bool isFollowedByCamera = false;
  float top = 200;  ///< km/h
  int starts = 0;
  int refuelSteps = 0;

  CarState State() const override { return state; }
  void HoldNeutral() override { state.currentGear = 0; }
  void Engine() override;
  void ApplySteeringInputToVehicle(float input) override { steer = std::clamp(input, -1.0f, 1.0f); }
  void ApplyThrottleAndBrakeInputToVehicle(const Pedals& input) override { pedals = input; }
  void SetBoost(float input) override { boost = input; }
  TrailerInfo Trailer() const override { return {trailer.Get(), trailer.Get(), {}, {}}; }
  void StartEngine() override { ++starts; }
  bool IsFollowedByCamera() const override { return isFollowedByCamera; }
  CarWear Wear() const override { return wear; }
  // Ignores the amount and counts calls: the first 50 return false, and the 51st and later ones
  // return true.
  bool Refuel(float) override { return ++refuelSteps > 50; }
};

}  // namespace vehicle_sim
