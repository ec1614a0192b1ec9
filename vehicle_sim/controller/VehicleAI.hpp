#pragma once

namespace vehicle_sim {

/// The controller's view of its AI driver, which registers through QVC_Main::SetAI.
class VehicleAI {
 public:
  virtual ~VehicleAI() = default;
  virtual bool EnableDefaultController() const = 0;  ///< the car reads input devices directly
  virtual bool IsPlayer() const = 0;
  virtual bool IsHeldAtStart() const = 0;  ///< the start lights are on
  virtual bool IsInPitStop() const = 0;
  virtual bool HasFinishedPitStop() const = 0;      ///< ... and not driven off yet
  virtual bool MaximumPilotThrottleAI() const = 0;  ///< the AI has full control of the pedals
  virtual bool IsAutoThrottle() const = 0;
  virtual void ResetQVAI(bool atOnce) = 0;  ///< puts the car back on its path
};

}  // namespace vehicle_sim
