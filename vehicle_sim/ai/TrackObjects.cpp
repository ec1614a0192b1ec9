/*
 * Slides barriers to and fro, blinks pit signals and a HUD image, and numbers garages. A barrier's
 * Start() stores the end points between which Physics() interpolates, so it must run first. The
 * blinkers are endless coroutines that switch objects once a second; only the placeholder's handle
 * is kept, for StopPlaceholderBlink().
 */
#include "vehicle_sim/ai/TrackObjects.hpp"

#include "engine/objects/World.hpp"

namespace vehicle_sim {

void QVAI_TrackObject::Start() {
  if (trackObjectType != TrackObjectType::barrier) return;
  if (triggerCollider) triggerOriginalPosition_ = triggerCollider->Position();
  originalPosition_ = GetObject().Position();
  finalPosition_ = originalPosition_ + GetObject().Right() * translation;
  // A random phase keeps barriers from moving in unison.
  positionIndex = GetWorld().raceRandom.Unit();
  sign = 1;
}

void QVAI_TrackObject::Physics() {
  if (trackObjectType != TrackObjectType::barrier) return;
  GetObject().SetPosition(Lerp(originalPosition_, finalPosition_, positionIndex));
  if (triggerCollider) triggerCollider->SetPosition(triggerOriginalPosition_);
  positionIndex += sign * GetWorld().Delta() * barrierSpeed;
  if (positionIndex > 0 && positionIndex < 1) return;
  // Clamp before turning round: a barrier left beyond its end could still be outside after a
  // shorter step and would flip again.
  positionIndex = Clamp01(positionIndex);
  sign = -sign;
}

namespace {

void Show(const Ref<Object>& object, bool shown) {
  if (object) object->SetActive(shown);
}

}  // namespace

void QVAI_PitStopSignal::StartSignalBlink() {
  Run(SignalBlink());
}

Task QVAI_PitStopSignal::SignalBlink() {
  for (bool on = false;; on = !on) {
    Show(signalOn, on);
    Show(signalOnMarker, on);
    Show(signalOff, !on);
    co_await Seconds(1);
  }
}

void QVAI_PitStopSignal::StartPlaceholderBlink() {
  placeholderBlinks_ = Run(PlaceholderBlink());
}

Task QVAI_PitStopSignal::PlaceholderBlink() {
  for (bool on = false;; on = !on) {
    Show(placeholder, on);
    co_await Seconds(1);
  }
}

void QVAI_PitStopSignal::StopPlaceholderBlink() {
  Stop(placeholderBlinks_);
  // The coroutine may have been stopped while the placeholder was visible.
  Show(placeholder, false);
}

Task QVAI_PitStopWarning::SignalBlink() {
  for (bool on = true;; on = !on) {
    Show(goImage, on);
    co_await Seconds(1);
  }
}

void QVAI_GarageElements::SetSequenceName() {
  int number = 0;
  for (const auto& garage : GetObject().Children()) garage->name = "GarageElements (" + std::to_string(++number) + ")";
}

}  // namespace vehicle_sim
