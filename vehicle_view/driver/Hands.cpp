// The driver's hands: grips on the wheel, gear lever, paddles and fingers.
#include "engine/render/MeshView.hpp"
#include "vehicle_view/driver/QVC_Driver.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: used throughout

namespace {

/// Blends two world poses, and returns the result relative to `space`.
Pose BlendGrips(const Object& space, const Object& from, const Object& to, float positionWeight, float rotationWeight) {
  return {space.ToLocal(Lerp(from.Position(), to.Position(), positionWeight)),
          space.Rotation().Inverse() * Nlerp(from.Rotation(), to.Rotation(), Clamp01(rotationWeight))};
}

/// The fingers open to reach a lever, then close as they pull it.
float LeverCurl(float input, float threshold, float gain) {
  return (input < threshold ? -input : input - 2 * threshold) * gain;
}

}  // namespace

void QVC_Driver::SetHandGoal(Limb hand, const Pose& local) {
  animator_->SetIKGoalValues(hand, qvc_IKPositions->GetObject().GetPose() * local);
}

// ---- steering ----

void QVC_Driver::SteeringAndHandlebarsAnimations() {
  constexpr float kSwitchRate = 18;  // 1/s
  constexpr float kTrailingHandSlowdown = 3;
  const QVC_VehicleSettings& settings = Settings();
  const Object* wheel = qvcMain_->trSteeringWheel.Get();
  if (!wheel || !qvc_SteeringWheelHand) return;
  const QVC_SteeringWheelHand& grips = *qvc_SteeringWheelHand;
  const bool isAnimated = IsAnimated(settings.steeringAnimationActive, settings.steeringAnimationCullingDistance);
  if (!isAnimated && finalLeftHand_.position != Vec3{}) return;  // a culled driver is still posed once

  const float angle = Dot(wheel->LocalRotation().EulerAngles(), AxisOf(settings.steeringWheelAxis));
  const bool isCrossed =
      !settings.useHandleBar && angle >= settings.maxHandsSteerAngle && angle <= 360 - settings.maxHandsSteerAngle;
  if (isCrossed != inverted) inversionTime_ = Now();
  inverted = isCrossed;
  invL_ = invL_ || isCrossed;

  // One hand lets go first: the left on the way in, the right on the way back.
  const float fast = (Now() - inversionTime_) * settings.switchSpeed * kSwitchRate;
  const float slow = fast / kTrailingHandSlowdown;
  const Object& space = qvc_IKPositions->GetObject();
  if (isCrossed) {
    finalLeftHand_ = BlendGrips(space, *grips.leftHand, *grips.leftHandInv, fast, fast);
    finalRightHand_ = BlendGrips(space, *grips.rightHand, *grips.rightHandInv, slow, fast);
  } else {
    finalLeftHand_ = BlendGrips(space, *grips.leftHandInv, *grips.leftHand, invL_ ? slow : fast, fast);
    finalRightHand_ = BlendGrips(space, *grips.rightHandInv, *grips.rightHand, invL_ ? fast : slow, fast);
  }
  SetHandGoal(Limb::kLeftHand, finalLeftHand_);
  SetHandGoal(Limb::kRightHand, finalRightHand_);
}

void QVC_Driver::Set_Hands_IKPositions() {
  if (!qvc_SteeringWheelHand) return;
  const QVC_SteeringWheelHand& grips = *qvc_SteeringWheelHand;
  const QVC_VehicleSettings& s = Settings();
  struct Hand {
    Vec3 angles;  ///< z: degrees above the wheel's horizontal
    float radiusCorrection;
    float forwardShift;
    float upShift;
  };
  const Hand left{{s.leftHandXAngle, s.leftHandYAngle, s.leftHandZAngle},
                  s.leftHandRadiusCorrection,
                  s.leftHandForwardShift,
                  s.leftHandUpShift};
  const Hand right{{s.rightHandXAngle, s.rightHandYAngle, s.rightHandZAngle},
                   s.rightHandRadiusCorrection,
                   s.rightHandForwardShift,
                   s.rightHandUpShift};

  const auto place = [&](const Hand& hand, float side, Object& normal, Object& crossed) {
    constexpr float kWristSetback = 0.12f;  // m behind the rim
    const auto [pitch, yaw, elevation] = hand.angles;
    // A yawed hand keeps its palm on the rim by moving the wrist.
    const float radius = grips.steerRadius + hand.radiusCorrection - yaw / 1000;
    const float forward = yaw / (yaw > 2 ? 1500.0f : -500.0f) + hand.forwardShift - kWristSetback;
    const float x = side * radius * std::cos(elevation * kDegrees);
    const float y = radius * std::sin(elevation * kDegrees) + hand.upShift;
    normal.SetLocalPosition({x, y, forward});
    normal.SetLocalRotation(Quat::Euler(pitch, side * yaw, side * (elevation - 90)));
    crossed.SetLocalPosition({-x, -y, forward});
    crossed.SetLocalRotation(Quat::Euler(-pitch, -side * yaw, side * (elevation + 90)));
  };
  place(left, -1, *grips.leftHand, *grips.leftHandInv);
  place(s.linkHands ? left : right, 1, *grips.rightHand, *grips.rightHandInv);
}

float QVC_Driver::GetSteeringRadius(const Object& wheel) const {
  Vec3 deepest;
  for (const MeshView* view : wheel.FindAll<MeshView>(Search::Children))
    if (view->mesh && view->mesh->GetBounds().Size().z >= deepest.z) deepest = view->mesh->GetBounds().Size();
  return deepest.y / 2 / GetObject().LocalScale().y;
}

float QVC_Driver::GethandleBarsSemiWidth(const Object& handlebar) const {
  float width = 0;
  for (const MeshView* view : handlebar.FindAll<MeshView>(Search::Children))
    if (view->mesh) width = std::max(width, view->mesh->GetBounds().Size().x);
  return width / GetObject().LocalScale().x;
}

// ---- gear changes ----

void QVC_Driver::SteeringWheelClutchAnimations() {
  const QVC_VehicleSettings& settings = Settings();
  if (!settings.shiftHand || !qvc_SteeringWheelHand || !qvc_IKPositions->handShift ||
      !qvc_IKPositions->handShiftTarget ||
      !IsAnimated(settings.clutchAnimationActive, settings.clutchAnimationCullingDistance))
    return;
  if (settings.shiftHandSteerButtons)
    FlickPaddle();
  else
    MoveToLever();
  oldNextGearHand_ = qvcMain_->nextGear;
}

void QVC_Driver::FlickPaddle() {
  constexpr float kRate = 25;              // 1/s
  constexpr float kFullFlick = 14;         // degrees
  constexpr float kAngleTolerance = 0.1f;  // degrees
  float& angle = shiftButtonHandRotationParam_;
  if (qvcMain_->nextGear != oldNextGearHand_) {
    angle = 0;
    changingGearHand = changingGearHandGo_ = true;
  }
  if (!changingGearHand) return;
  const float target = changingGearHandGo_ ? Settings().handShiftAmplitude * kFullFlick : 0;
  Ease(angle, target, GetWorld().Delta() * Settings().handShiftSpeed * kRate);
  if (std::abs(angle - target) < kAngleTolerance) {
    angle = target;
    changingGearHand = std::exchange(changingGearHandGo_, false);
  }
  const Pose flick{{}, Quat::AxisAngle(Vec3::kRight, angle)};
  if (qvcMain_->nextGear < qvcMain_->currentGear) SetHandGoal(Limb::kLeftHand, finalLeftHand_ * flick);
  if (qvcMain_->nextGear > qvcMain_->currentGear) SetHandGoal(Limb::kRightHand, finalRightHand_ * flick);
}

void QVC_Driver::MoveToLever() {
  constexpr float kMinInterval = 0.5f;   // s between two moves
  constexpr float kTurnDistance = 0.1f;  // m from the lever, where the hand starts to turn
  constexpr float kAtLever = 0.01f;      // m
  constexpr float kAtWheel = 0.001f;     // m
  const bool isRightHand = Settings().changeGearRightHand;
  const Pose& onWheel = isRightHand ? finalRightHand_ : finalLeftHand_;
  const Object& lever = *qvc_IKPositions->handShift;
  Object& target = *qvc_IKPositions->handShiftTarget;
  Pose hand{target.LocalPosition(), target.LocalRotation()};
  if (qvcMain_->nextGear != oldNextGearHand_ && Now() - changeGearTime_ > kMinInterval) {
    changeGearTime_ = Now();
    if (!changingGearHand) hand = onWheel;  // a hand that is still on its way back turns round where it is
    changingGearHand = changingGearHandGo_ = true;
  }
  if (!changingGearHand) return;

  const float step = StepFactor(GetWorld().Delta()) * Settings().handShiftSpeed;
  if (changingGearHandGo_) {
    Ease(hand.position, lever.LocalPosition(), step);
    const float distance = Distance(hand.position, lever.LocalPosition());
    if (distance < kTurnDistance) hand.rotation = Nlerp(hand.rotation, lever.LocalRotation(), Clamp01(2 * step));
    changingGearHandGo_ = distance >= kAtLever;
  } else {
    Ease(hand.position, onWheel.position, step);
    hand.rotation = Nlerp(hand.rotation, onWheel.rotation, Clamp01(step));
    changingGearHand = Distance(hand.position, onWheel.position) >= kAtWheel;
  }
  target.SetLocalPosition(hand.position);
  target.SetLocalRotation(hand.rotation);
  SetHandGoal(isRightHand ? Limb::kRightHand : Limb::kLeftHand, hand);
}

// ---- fingers ----

void QVC_Driver::FingerAnimations() {
  using S = AvatarSettings;
  using Angles = std::array<Vec3 S::*, QVC_DriverAnimator::kBonesPerHand>;
  static constexpr Angles kLeft = {
      &S::rotationLeftThumbProximal,  &S::rotationLeftThumbIntermediate,  &S::rotationLeftThumbDistal,
      &S::rotationLeftIndexProximal,  &S::rotationLeftIndexIntermediate,  &S::rotationLeftIndexDistal,
      &S::rotationLeftMiddleProximal, &S::rotationLeftMiddleIntermediate, &S::rotationLeftMiddleDistal,
      &S::rotationLeftRingProximal,   &S::rotationLeftRingIntermediate,   &S::rotationLeftRingDistal,
      &S::rotationLeftLittleProximal, &S::rotationLeftLittleIntermediate, &S::rotationLeftLittleDistal};
  static constexpr Angles kRight = {
      &S::rotationRightThumbProximal,  &S::rotationRightThumbIntermediate,  &S::rotationRightThumbDistal,
      &S::rotationRightIndexProximal,  &S::rotationRightIndexIntermediate,  &S::rotationRightIndexDistal,
      &S::rotationRightMiddleProximal, &S::rotationRightMiddleIntermediate, &S::rotationRightMiddleDistal,
      &S::rotationRightRingProximal,   &S::rotationRightRingIntermediate,   &S::rotationRightRingDistal,
      &S::rotationRightLittleProximal, &S::rotationRightLittleIntermediate, &S::rotationRightLittleDistal};
  const QVC_VehicleSettings& settings = Settings();
  if (!settings.moveDriverFingers) return;

  float leftGain = settings.rotationLeftFingersGain;
  if (settings.useClutchLeftHand)
    leftGain += LeverCurl(qvcMain_->clutchLiftsStatus, settings.clutchLeftHandThreshold, settings.clutchLeftHandGain);
  float rightGain = settings.rotationRightFingersGain;
  if (settings.useAntBrakeRightHand)
    rightGain +=
        LeverCurl(qvcMain_->handbrakeInput, settings.antBrakeRightHandThreshold, settings.antBrakeRightHandGain);
  const Angles& right = settings.linkHands ? kLeft : kRight;
  for (size_t bone = 0; bone < kLeft.size(); ++bone) {
    animator_->SetFingerRotation(Limb::kLeftHand, bone, settings.*kLeft[bone] * leftGain);
    animator_->SetFingerRotation(Limb::kRightHand, bone, settings.*right[bone] * rightGain);
  }
}

}  // namespace vehicle_view
