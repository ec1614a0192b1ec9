#pragma once
#include "vehicle_sim/ai/QVAICore_VehicleSettings.hpp"

/// Small components for trackside objects, pit boxes and garages.
namespace vehicle_sim {

enum class TrackObjectType { ramp, ring, barrier };
constexpr auto NamesOf(TrackObjectType) {
  return std::to_array<const char*>({"ramp", "ring", "barrier"});
}

/// A stunt object. A barrier slides across the road and back; the other types are static.
class QVAI_TrackObject : public Component {
 public:
  FIELDS(QVAI_TrackObject)
  FIELD(TrackObjectType, trackObjectType, TrackObjectType::ramp);
  FIELD(Ref<Object>, triggerCollider);  ///< doesn't move with the barrier
  FIELD(float, translation, 6);         ///< m to the right
  FIELD(float, barrierSpeed, 0.5f);     ///< fraction of the travel per second
  FIELD(float, speed, 100);             ///< stored, but without effect
  float positionIndex = 0;              ///< 0 to 1 along the travel
  float sign = 0;                       ///< 1 outwards, -1 back

  void Start() override;
  void Physics() override;

 private:
  Vec3 triggerOriginalPosition_;
  Vec3 originalPosition_;
  Vec3 finalPosition_;
};

/// The signal lamps of a pit box, and its stop marker.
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

/// A blinking HUD image.
class QVAI_PitStopWarning : public Component {
 public:
  FIELDS(QVAI_PitStopWarning)
  FIELD(Ref<Object>, goImage);
  void Start() override { Run(SignalBlink()); }

 private:
  Task SignalBlink();
};

/// The parent of a pit lane's garages.
class QVAI_GarageElements : public Component {
 public:
  FIELDS(QVAI_GarageElements)
  FIELD(bool, isRotated180, false);

  // The game doesn't use this yet.
  void SetSequenceName();
};

/// The positions of a garage's two cars, inside it and (below) at its pit box.
class QVAI_GarageInsidePositions : public Component {
 public:
  FIELDS(QVAI_GarageInsidePositions)
  FIELD(Ref<Object>, positionA);  ///< for even grid slots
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

/// A stored set of AI driver settings.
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
