#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

struct Pedals {
  float throttle = 0;   ///< 0 to 1
  float brake = 0;      ///< 0 to 1
  float handbrake = 0;  ///< 0 to 1
};

/// The state of the car that the AI driver reads in each step.
struct CarState {
  float rigidSpeed_kph = 0;
  float normalizedSpeed = 0;  ///< fraction of the top speed
  float steeringAngle = 0;    ///< degrees
  float averageWheelRPM = 0;
  int currentGear = 1;  ///< negative in reverse
  int numWheelGrounded = 4;
  int minNumWheels = 4;
  float spawnQuote = 0;  ///< ride height: m from the ground to the car's origin
  bool engineRunning = true;
  bool driverLost = false;

  bool IsOffItsWheels() const { return numWheelGrounded < (minNumWheels == 2 ? 1 : minNumWheels); }
};

/// Tyre wear and fuel state, which decide whether a pit stop is needed.
struct CarWear {
  float grip = 1;           ///< fraction of the grip of new tyres; the product over all wheels
  float tireIntegrity = 1;  ///< the same, counting wear only
  bool wrongTyres = false;  ///< for the current weather
  bool lowFuel = false;
  bool canChooseTyres = false;
};

/// A wheel's visible model.
struct WheelModel {
  Ref<Object> model;
  float radius = 0;  ///< m
};

/// The towed trailer, if any.
struct TrailerInfo {
  Object* trailer = nullptr;
  Object* controller = nullptr;
  Vec3 centre;  ///< of its trigger box, which other drivers' sensors detect
  Vec3 size;    ///< m, of that box
  bool isDetaching = false;
};

/// The interface through which an AI driver controls a car. ControlledCar implements it for QVC_Main; tests put a
/// ToyCar on the driver's object.
class DrivenCar {
 public:
  virtual ~DrivenCar() = default;

  virtual CarState State() const = 0;
  virtual void HoldNeutral() {}
  virtual void Engine() = 0;  ///< runs the car's physics step
  virtual void ApplySteeringInputToVehicle(float steer) = 0;
  virtual void ApplyThrottleAndBrakeInputToVehicle(const Pedals& pedals) = 0;
  virtual void StartEngine() {}
  virtual void Reset() {}  ///< after a teleport

  /// Peak lateral acceleration on dry asphalt, m/s².
  virtual float Grip() const { return 10; }
  /// Peak deceleration on dry asphalt, m/s².
  virtual float Braking() const { return Grip(); }
  /// Traction control: the fraction of throttle that the driven wheels can take. `reductor` is state kept between
  /// steps.
  virtual float SlipThrottleReductor(float& /*reductor*/, float /*damper*/, float /*amount*/) { return 1; }

  // ---- player input ----
  virtual float CaptureUserSteerInput() { return 0; }
  virtual float DampSteering(float steer) { return steer; }  ///< low-pass filters digital steering
  virtual Pedals CaptureUserThrottleAndBrakeInputs() { return {}; }
  virtual void SetBoost(float /*input*/) {}
  virtual bool IsAutoThrottle(bool before) const { return before; }

  virtual bool IsFollowedByCamera() const {
    return false;
  }  ///< the race camera follows this car in a chase or cockpit view

  // ---- wheels and trailer, for the sensors ----
  virtual std::vector<WheelModel> Wheels() const { return {}; }
  virtual TrailerInfo Trailer() const { return {}; }

  // ---- pit stops ----
  virtual CarWear Wear() const { return {}; }
  virtual bool Refuel(float /*litres*/) { return true; }  ///< true when the tank is full
  virtual void FitTyresForWeather() {}
  virtual void ToggleTireSelector(bool /*open*/) {}  ///< shows or hides the player's tyre menu
};

}  // namespace vehicle_sim
