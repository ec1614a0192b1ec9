#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

struct Pedals {
  float throttle = 0, brake = 0, handbrake = 0;  ///< 0 to 1
};

/// What a driver feels of the car.
struct CarFeel {
  float rigidSpeed_kph = 0;
  float normalizedSpeed = 0;  ///< of its top speed
  float steeringAngle = 0;    ///< degrees
  float averageWheelRPM = 0;
  int currentGear = 1;  ///< below 0: reverse
  int numWheelGrounded = 4, minNumWheels = 4;
  float spawnQuote = 0;  ///< m from the ground to its origin
  bool engineRunning = true;
  bool driverLost = false;
};

/// How worn and loaded a car is: what decides about a stop in the pit lane.
struct CarWear {
  float grip = 1;           ///< of new tyres, all wheels multiplied
  float tireIntegrity = 1;  ///< the same, for their wear alone
  bool wrongTyres = false;  ///< for this weather
  bool lowFuel = false;
  bool canChooseTyres = false;
};

/// One wheel as it is seen.
struct SeenWheel {
  Ref<Object> model;
  float radius = 0;  ///< m
};

/// What a car tows.
struct SeenTrailer {
  Object* trailer = nullptr;
  Object* controller = nullptr;
  Vec3 centre, size;  ///< of the box that others see
  bool isComingLoose = false;
};

/// A car as an AI driver knows it. QVC_Main is the real one; a test may bring a toy, on the driver's object.
class DrivenCar {
 public:
  virtual ~DrivenCar() = default;

  virtual CarFeel Feel() const = 0;
  virtual void HoldNeutral() {}
  virtual void Engine() = 0;  ///< the car's own physics step
  virtual void ApplySteeringInputToVehicle(float steer) = 0;
  virtual void ApplyThrottleAndBrakeInputToVehicle(const Pedals& pedals) = 0;
  virtual void StartEngine() {}
  virtual void Reset() {}  ///< it was put somewhere else

  /// m/s² that its tyres hold in a bend on a good road.
  virtual float Grip() const { return 10; }
  /// Share of the throttle that its driven wheels can take; `reductor` is kept from step to step.
  virtual float SlipThrottleReductor(float& /*reductor*/, float /*damper*/, float /*amount*/) { return 1; }

  // ---- the player's own hands ----
  virtual float CaptureUserSteerInput() { return 0; }
  virtual float DampSteering(float steer) { return steer; }  ///< as a hand turns the wheel
  virtual Pedals CaptureUserThrottleAndBrakeInputs() { return {}; }
  virtual void SetBoost(float /*input*/) {}
  virtual bool IsAutoThrottle(bool before) const { return before; }

  virtual bool IsSeenFromCar() const { return false; }  ///< the race camera follows it, from its seat or behind it

  // ---- wheels and trailer, for the sensors ----
  virtual std::vector<SeenWheel> Wheels() const { return {}; }
  virtual SeenTrailer Trailer() const { return {}; }

  // ---- in the pit lane ----
  virtual CarWear Wear() const { return {}; }
  virtual bool Refuel(float /*litres*/) { return true; }  ///< whether the tank is full
  virtual void FitTyresForWeather() {}
  virtual void ToggleTireSelector(bool /*open*/) {}  ///< the player's choice of tyres
};

}  // namespace vehicle_sim
