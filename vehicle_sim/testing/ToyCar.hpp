#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/ai/DrivenCar.hpp"

namespace vehicle_sim {

/// Stands in for a car in tests of drivers: goes where it is steered, as fast as its pedals say, and never slides.
class ToyCar : public Component, public DrivenCar {
 public:
  FIELDS(ToyCar)
  CarFeel feel{.currentGear = 1};
  CarWear wear;
  float steer = 0;  ///< as applied last
  Pedals pedals;
  bool isSeenFromCar = false;
  float top = 200;  ///< km/h
  int starts = 0, refuelSteps = 0;

  CarFeel Feel() const override { return feel; }
  void HoldNeutral() override { feel.currentGear = 0; }
  void Engine() override;
  void ApplySteeringInputToVehicle(float input) override { steer = std::clamp(input, -1.0f, 1.0f); }
  void ApplyThrottleAndBrakeInputToVehicle(const Pedals& input) override { pedals = input; }
  void StartEngine() override { ++starts; }
  bool IsSeenFromCar() const override { return isSeenFromCar; }
  CarWear Wear() const override { return wear; }
  bool Refuel(float) override { return ++refuelSteps > 50; }
};

}  // namespace vehicle_sim
