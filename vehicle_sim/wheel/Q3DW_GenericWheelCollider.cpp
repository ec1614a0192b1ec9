/*
 * Puts one interface over two wheel implementations, with UsesRaycasts() choosing the one that
 * answers. Most setters write to qvsWheelCollider in both modes and to builtinWheelCollider only
 * in builtin mode, while most getters read from the active one. qvsWheelCollider must therefore
 * exist in either mode. Tuning fields go through Get and Set, where the rule tables replace the
 * values read in builtin mode and bound some of the values written.
 */
#include "vehicle_sim/wheel/Q3DW_GenericWheelCollider.hpp"

namespace vehicle_sim {

namespace {

using W = WheelTuning;

/// The value that a field reports in builtin mode, and its limits. Unlisted fields are unclamped and read as stored.
template <class T>
struct Rule {
  T W::*value;
  T builtinValue;
  T min = {}, max = {};  ///< equal: no bounds
};

const Rule<bool> kSwitches[] = {
    {&W::applyWheelForces, true},
    {&W::applyForceToOther, false},
    {&W::applyShiftFromSlip, false},
    {&W::applyWheelWeightForce, false},
    {&W::calculateEndOfStrokeForward, false},
    {&W::calculateEndOfStrokeVertical, false},
    {&W::extendVerticalAngleWhenHorizontalOff, false},
    {&W::qvsFrictionDepFromCompressionActive, false},
    {&W::reduceHorizontalAngle, false},
};
const Rule<float> kNumbers[] = {
    {&W::endOfStrokeDistance, 0},
    {&W::endOfStrokeForwardDamper, 0},
    {&W::endOfStrokeForwardSpring, 0},
    {&W::endOfStrokeVerticalDamper, 0},
    {&W::endOfStrokeVerticalSpring, 0},
    {&W::qvsFrictionDepFromCompressionFraction, 0},
    {&W::shiftFromSlipAmount, 0},
    {&W::shiftFromSlipDamper, 0},
    {&W::slipForceDamp, 0},
};
// The last two numbers are the limits that Set applies: a longitudinalResolution of 400 is stored
// as 250, and 0 as 1.
const Rule<int> kCounts[] = {
    {&W::longitudinalResolution, 1, 1, 250},
    {&W::LateralResolution, 1, 1, 10},
};
const Rule<PerKind<bool>> kSides[] = {
    {&W::activeCollision, {true, false, false, false}},
    {&W::slipForceActive, {}},
    {&W::frictionForceActive, {}},
};

template <class T>
const Rule<T>* Find(T W::*value) {
  const auto search = [&](const auto& rules) {
    const auto* found =
        std::find_if(std::begin(rules), std::end(rules), [&](const auto& rule) { return rule.value == value; });
    return found == std::end(rules) ? nullptr : found;
  };
  // Each table has its own element type, so the choice must be made at compile time: a search of
  // the wrong table would compare unrelated member pointers and not compile.
  if constexpr (std::is_same_v<T, bool>) return search(kSwitches);
  if constexpr (std::is_same_v<T, float>) return search(kNumbers);
  if constexpr (std::is_same_v<T, int>) return search(kCounts);
  if constexpr (std::is_same_v<T, PerKind<bool>>) return search(kSides);
  // Reached for types without a table, such as Vec3 and uint32_t, whose fields then read as stored
  // in both modes.
  return nullptr;
}

}  // namespace

template <class T>
T Q3DW_GenericWheelCollider::Get(T WheelTuning::*value) const {
  // Rules apply to reading only in builtin mode. With slipForceDamp stored as 5, this returns 5
  // with raycasts and 0 without.
  const Rule<T>* rule = UsesRaycasts() ? nullptr : Find(value);
  return rule ? rule->builtinValue : qvsWheelCollider->tuning.*value;
}

template <class T>
void Q3DW_GenericWheelCollider::Set(T WheelTuning::*value, const T& to) {
  T& stored = qvsWheelCollider->tuning.*value;
  stored = to;
  // Only integer fields are clamped. The value is stored in builtin mode too, although Get may
  // report the rule's value until raycasts are in use.
  if constexpr (std::is_same_v<T, int>)
    if (const Rule<int>* rule = Find(value); rule && rule->min < rule->max)
      stored = std::clamp(to, rule->min, rule->max);
  // Runs after a change to any field, so rays and tire collider are brought up to date without the
  // caller's help.
  qvsWheelCollider->RebuildRays();
  qvsWheelCollider->SwitchTopTireCollider();
}

// The template bodies live in this file, so other files can link only to the types listed here. A
// tuning field of a new type needs its own pair of lines.
template bool Q3DW_GenericWheelCollider::Get(bool W::*) const;
template int Q3DW_GenericWheelCollider::Get(int W::*) const;
template float Q3DW_GenericWheelCollider::Get(float W::*) const;
template Vec3 Q3DW_GenericWheelCollider::Get(Vec3 W::*) const;
template uint32_t Q3DW_GenericWheelCollider::Get(uint32_t W::*) const;
template PerKind<bool> Q3DW_GenericWheelCollider::Get(PerKind<bool> W::*) const;
template void Q3DW_GenericWheelCollider::Set(bool W::*, const bool&);
template void Q3DW_GenericWheelCollider::Set(int W::*, const int&);
template void Q3DW_GenericWheelCollider::Set(float W::*, const float&);
template void Q3DW_GenericWheelCollider::Set(Vec3 W::*, const Vec3&);
template void Q3DW_GenericWheelCollider::Set(uint32_t W::*, const uint32_t&);
template void Q3DW_GenericWheelCollider::Set(PerKind<bool> W::*, const PerKind<bool>&);

// ---- inputs ----

void Q3DW_GenericWheelCollider::SetSteerAngle(float degrees) {
  if (!UsesRaycasts()) builtinWheelCollider->steerAngle = degrees;
  qvsWheelCollider->steeringAngle = degrees;
}

void Q3DW_GenericWheelCollider::SetMotorTorque(float torque) {
  if (!UsesRaycasts()) builtinWheelCollider->motorTorque = torque >= 0 ? 0.001f : -0.001f;  // only keeps it awake
  // The requested torque goes to this collider in both modes; the builtin one gets no more than
  // the tiny value above, which is positive for a torque of 0.
  qvsWheelCollider->motorTorque = torque * kWheelTorqueScale;
}

void Q3DW_GenericWheelCollider::SetBrakeTorque(float torque) {
  // Zero whatever was asked, so that the builtin wheel doesn't brake on top of qvsWheelCollider,
  // which gets the real torque.
  if (!UsesRaycasts()) builtinWheelCollider->brakeTorque = 0;
  qvsWheelCollider->brakeTorque = torque * kWheelTorqueScale;
}

// ---- properties ----

float Q3DW_GenericWheelCollider::wheelDampingRate() const {
  return UsesRaycasts() ? qvsWheelCollider->wheelDampingRate : builtinWheelCollider->dampingRate;
}

void Q3DW_GenericWheelCollider::SetWheelDampingRate(float rate) {
  if (!UsesRaycasts()) builtinWheelCollider->dampingRate = rate;
  qvsWheelCollider->wheelDampingRate = rate;
}

float Q3DW_GenericWheelCollider::mass() const {
  return UsesRaycasts() ? qvsWheelCollider->Mass() : builtinWheelCollider->mass;
}

void Q3DW_GenericWheelCollider::SetMass(float kg) {
  if (!UsesRaycasts()) builtinWheelCollider->mass = kg;
  qvsWheelCollider->SetMass(kg);
}

void Q3DW_GenericWheelCollider::SetSprungMass(float kg) {
  // Has no effect in builtin mode, where neither collider receives the value.
  if (UsesRaycasts()) qvsWheelCollider->SetSprungMass(kg);
}

void Q3DW_GenericWheelCollider::SetSuspensionSpring(const Q3DW_JointSpring& spring) {
  if (!UsesRaycasts()) {
    // The builtin collider takes a single number for spring and damper, so only the vertical
    // component reaches it.
    builtinWheelCollider->spring = spring.spring.y;
    builtinWheelCollider->damper = spring.damper.y;
    builtinWheelCollider->targetPosition = spring.targetPosition;
  }
  qvsWheelCollider->suspensionSpring = {spring.spring, spring.damper, Clamp01(spring.targetPosition)};
}

float Q3DW_GenericWheelCollider::suspensionDistance() const {
  return UsesRaycasts() ? qvsWheelCollider->targetSuspensionDistance : builtinWheelCollider->travel;
}

void Q3DW_GenericWheelCollider::SetSuspensionDistance(float metres) {
  if (!UsesRaycasts()) builtinWheelCollider->travel = metres;
  qvsWheelCollider->targetSuspensionDistance = metres;
}

void Q3DW_GenericWheelCollider::SetRadius(float metres) {
  if (!UsesRaycasts()) builtinWheelCollider->radius = metres;
  qvsWheelCollider->SetCentreRadius(metres);
}

const Vec3& Q3DW_GenericWheelCollider::center() const {
  return UsesRaycasts() ? qvsWheelCollider->center : builtinWheelCollider->centre;
}

void Q3DW_GenericWheelCollider::SetCenter(const Vec3& center) {
  if (!UsesRaycasts()) builtinWheelCollider->centre = center;
  qvsWheelCollider->center = center;
}

float Q3DW_GenericWheelCollider::Radius(float lateralOffset) const {
  // The builtin wheel has one radius across its whole width, so the offset matters only with
  // raycasts.
  return UsesRaycasts() ? qvsWheelCollider->Radius(lateralOffset) : builtinWheelCollider->radius;
}

Object& Q3DW_GenericWheelCollider::transform() const {
  return UsesRaycasts() ? qvsWheelCollider->GetObject() : builtinWheelCollider->GetObject();
}

Body* Q3DW_GenericWheelCollider::GetBody() const {
  return UsesRaycasts() ? qvsWheelCollider->GetBody() : builtinWheelCollider->GetBody();
}

// ---- state ----

bool Q3DW_GenericWheelCollider::isGrounded(ContactKind kind) const {
  // In builtin mode any kind but kBottom reports false. Even there the answer for kBottom comes
  // from qvsWheelCollider, not from the builtin collider.
  return (UsesRaycasts() || kind == kBottom) && qvsWheelCollider->IsGrounded(kind);
}

Vec3 Q3DW_GenericWheelCollider::HubPosition() const {
  if (UsesRaycasts()) return qvsWheelCollider->HubPosition();
  Vec3 position;
  Quat rotation;
  builtinWheelCollider->GetWorldPose(position, rotation);
  return position;
}

void Q3DW_GenericWheelCollider::GetWorldPose(Vec3& position, Quat& rotation) const {
  if (UsesRaycasts())
    qvsWheelCollider->GetWorldPose(position, rotation);
  else
    builtinWheelCollider->GetWorldPose(position, rotation);
}

void Q3DW_GenericWheelCollider::ConfigureVehicleSubsteps(float speedThreshold, int stepsBelow, int stepsAbove) {
  // Tests the pointer and not the mode, so the substeps reach a builtin collider that exists even
  // while raycasts are in use, and the call does nothing without one.
  if (builtinWheelCollider) builtinWheelCollider->SetSubsteps(speedThreshold, stepsBelow, stepsAbove);
}

void Q3DW_GenericWheelCollider::ResetWheel() {
  // Going through the setters clears the inputs of both colliders in builtin mode. The builtin
  // motor torque ends at 0.001 and not 0, which keeps the wheel awake.
  SetMotorTorque(0);
  SetBrakeTorque(0);
  SetSteerAngle(0);
  qvsWheelCollider->ResetWheel();
}

}  // namespace vehicle_sim
