#pragma once
#include "vehicle_sim/ai/QVAICore_VehicleSettings.hpp"

/// Small things that stand beside a track or above a car.
namespace vehicle_sim {

enum class TrackObjectType { ramp, ring, barrier };
constexpr auto NamesOf(TrackObjectType) {
  return std::to_array<const char*>({"ramp", "ring", "barrier"});
}

/// A barrier swings across the road and back; the other kinds only stand there.
class QVAI_TrackObject : public Component {
 public:
  FIELDS(QVAI_TrackObject)
  FIELD(TrackObjectType, trackObjectType, TrackObjectType::ramp);
  FIELD(Ref<Object>, triggerCollider);  ///< stays where it is
  FIELD(float, translation, 6);         ///< m to the right
  FIELD(float, barrierSpeed, 0.5f);     ///< of the way, each second
  float positionIndex = 0;              ///< 0 to 1 of the way
  float sign = 0;                       ///< 1 there, -1 back

  void Start() override;
  void Physics() override;

 private:
  Vec3 triggerOriginalPosition_, originalPosition_, finalPosition_;
};

/// Lamps at a pit box, and a mark where to stop.
class QVAI_PitStopSignal : public Component {
 public:
  FIELDS(QVAI_PitStopSignal)
  FIELD(Ref<Object>, signalOff);
  FIELD(Ref<Object>, signalOn);
  FIELD(Ref<Object>, signalOnMarker);
  FIELD(Ref<Object>, placeholder);

  void StartSignalBlink();
  void StartPlaceholderBlink();
  void StopPlaceholderBlink();

 private:
  Task SignalBlink();
  Task PlaceholderBlink();
  Running placeholderBlinks_;
};

/// A picture that blinks.
class QVAI_PitStopWarning : public Component {
 public:
  FIELDS(QVAI_PitStopWarning)
  FIELD(Ref<Object>, goImage);
  void Start() override { Run(SignalBlink()); }

 private:
  Task SignalBlink();
};

/// The garages of a pit lane are its children.
class QVAI_GarageElements : public Component {
 public:
  FIELDS(QVAI_GarageElements)
  FIELD(bool, isRotated180, false);
  void SetSequenceName();
};

/// Where the two cars of one garage stand: in it, or at its pit box.
class QVAI_GarageInsidePositions : public Component {
 public:
  FIELDS(QVAI_GarageInsidePositions)
  FIELD(Ref<Object>, positionA);  ///< of cars with an even number
  FIELD(Ref<Object>, positionB);
  Object* Of(int car) const { return (car % 2 ? positionB : positionA).Get(); }
};
class QVAI_GaragePitstopPositions : public Component {
 public:
  FIELDS(QVAI_GaragePitstopPositions)
  FIELD(Ref<Object>, positionA);
  FIELD(Ref<Object>, positionB);
  Object* Of(int car) const { return (car % 2 ? positionB : positionA).Get(); }
};

/// A set of driver's settings to take over.
class QVAI_Preset : public Component {
 public:
  FIELDS(QVAI_Preset)
  FIELD(QVAICore_VehicleSettings, qvaiVS);
};

class QVAI_PathPosition : public Component {
 public:
  FIELDS(QVAI_PathPosition)
};

}  // namespace vehicle_sim
