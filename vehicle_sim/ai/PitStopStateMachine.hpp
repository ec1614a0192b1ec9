#pragma once
#include <optional>

#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace vehicle_sim {

/// The finite state machine over WaypointStatus: from the race track into the pit lane, to the box, and out again.
/// A short-lived view of a driver; the state itself is in QVAICore.
class PitStopStateMachine {
 public:
  explicit PitStopStateMachine(QVAI_Main& driver)
      : driver_(driver), core_(driver.qvaiCore), settings_(driver.Settings()) {}

  /// Takes the transition out of the current state when it is due.
  void Advance();
  /// None while the car stands in its box.
  std::optional<Vec3> SteeringTarget();
  /// km/h, given the speed that the path alone allows. In the box it also holds the car in neutral.
  float TargetSpeed(float pathSpeed);

 private:
  // ---- transitions ----
  void HeadForEntryWhenClose();
  void EnterPitLaneOrGiveUp();
  void ApproachBox();
  void StopInBox();
  void LeaveGarage();
  void RejoinTrack();

  // ---- speeds, km/h ----
  float RaceSpeed(float pathSpeed) const;
  float EntryApproachSpeed(float pathSpeed) const;
  float BoxApproachSpeed(float pathSpeed) const;
  float PitLaneSpeed(float pathSpeed) const;
  bool IsSpeedLimited() const;

  bool IsAISteeringIn() const { return driver_.IsControlledOnlyByAI(true); }
  float DistanceTo(const Vec3& point) const { return Distance(driver_.GetObject().Position(), point); }
  float DistanceToEntry() const { return driver_.DistanceFromPitstopEntrance(core_.enterPitstopInstanceIndex); }
  void HoldInNeutral(const Pedals& pedals);

  QVAI_Main& driver_;
  QVAICore& core_;
  const QVAICore_VehicleSettings& settings_;
};

}  // namespace vehicle_sim
