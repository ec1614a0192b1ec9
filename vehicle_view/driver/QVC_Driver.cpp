// The posing pass, and the motion of body and head.
#include "vehicle_view/driver/QVC_Driver.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: used throughout

// Switches the component off when the car, the joints, the avatar or the IK points are missing.
// Frame reads the car and the joints without testing them, so it relies on this exit. A missing
// animator doesn't end the setup; Frame and AnimatorIK test for it themselves.
void QVC_Driver::Start() {
  qvcMain_ = GetObject().Find<QVC_Main>(Search::Parents, true);
  if (!qvcMain_ || !qvc_DriverJoint || !qvc_DriverJoint->avatar || !qvc_IKPositions) return SetEnabled(false);
  animator_ = qvc_DriverJoint->avatar->Get<QVC_DriverAnimator>();
  qvc_SteeringWheelHand = qvcMain_->GetObject().Find<QVC_SteeringWheelHand>(Search::Children, true);
  Set_Hands_IKPositions();
}

void QVC_Driver::Physics() {
  if (!qvcMain_ || !Settings().avatarIntertiaSimulationActive) return;
  // Turned into car space first, so that the difference below is along the car's own axes. Braking
  // from 20 to 19.8 m/s in a step of 0.02 s gives -10 m/s² on z, which AvatarInertiaSymulation
  // later turns into sway.
  const Vec3 velocity = qvcMain_->GetObject().Rotation().Inverse() * qvcMain_->vehicleRigidbody->velocity;
  acceleration_ = (velocity - prevVelocity_) / GetWorld().physicsStep;
  prevVelocity_ = velocity;
}

/// The seat view hides the helmet layer, so only the followed car's driver may be on it.
static void SetHeadLayer(Object& head, const QVC_Main& car) {
  head.layer = car.isPlayer ? car.kit->layers->layerHelmet : car.kit->layers->layerVehicle;
}

void QVC_Driver::Frame() {
  // Comes before the early returns, so that a change of `isPlayer` reaches the head even while the
  // game is paused or the driver is a ragdoll.
  if (qvc_DriverJoint->trHead) SetHeadLayer(*qvc_DriverJoint->trHead, *qvcMain_);
  if (!attached || !animator_ || GetWorld().timeScale == 0) return;
  if (animator_->IsOffScreen() && Settings().minNumWheels != 2) return;
  // The body moves first, so that the IK keeps hands and feet on their targets.
  GetObject().SetLocalPosition(AvatarInertiaSymulation());
  // ShakeDriver returns zero between jolts, which puts the avatar back at its local origin. That
  // is why a jolt lasts one frame and leaves no drift.
  animator_->GetObject().SetLocalPosition(ShakeDriver());
  AnimatorIK();
}

// The order matters. The holder moves first, because the head and limbs are solved from their
// world positions. The animations then set the targets, the knee and elbow hints follow, and Solve
// comes last because it uses up the goals and hints of this pass.
void QVC_Driver::AnimatorIK() {
  if (!attached || !animator_) return;
  Set_IK_AvatarPositions();
  if (Settings().driverAnimationActive) {
    SteeringAndHandlebarsAnimations();
    SteeringWheelClutchAnimations();
    FootAnimations();
    FingerAnimations();
    HeadAnimations();
  }
  Set_IK_KneePositions();
  Set_IK_ElbowPosition();
  animator_->Solve();
}

// ---- body ----

/// Single-frame jolts, the stronger the faster the car goes.
Vec3 QVC_Driver::ShakeDriver() {
  constexpr float kAmplitude = 0.02f;  // m
  const QVC_VehicleSettings& settings = Settings();
  if (!IsAnimated(settings.avatarShakeActive, settings.avatarShakeCullingDistance)) return {};
  // The pause between jolts is 1 minus the setting, in seconds: 0.9 waits 0.1 s, and from 1
  // upwards there is no wait.
  if (Now() <= lastShakeTime_ + 1 - settings.avatarShakeFrequancy) return {};
  lastShakeTime_ = Now();
  const auto sign = [&] { return static_cast<float>(GetWorld().random.Range(-1, 2)); };
  const Vec3 direction{sign(), sign(), sign()};
  const Vec3 amount{settings.avatarShakeAmountX, settings.avatarShakeAmountY, settings.avatarShakeAmountZ};
  return direction * amount * (qvcMain_->normalizedSpeed * kAmplitude * qvcMain_->shakeAvatarBounciness);
}

/// The body lags behind the car's acceleration.
Vec3 QVC_Driver::AvatarInertiaSymulation() {
  constexpr float kSwayPerAcceleration = 0.1f;  // m per m/s²
  const QVC_VehicleSettings& settings = Settings();
  if (!settings.avatarIntertiaSimulationActive) return {};
  // The minus sign makes the body lag: braking at -10 m/s² with a gain of 0.1 pushes it 0.1 m
  // forward, before the clamp.
  Vec3 target = acceleration_ * (-settings.avatarIntertiaSimulationBodyGain * kSwayPerAcceleration);
  // std::clamp needs its lower bound not to exceed the upper one, so a negative setting is made
  // positive.
  const float limit = std::abs(settings.avatarIntertiaSimulationClamp);
  for (float* axis : {&target.x, &target.y, &target.z}) *axis = std::clamp(*axis, -limit, limit);
  // The eased value is kept between frames, and HeadAnimations reads it too, for the nod.
  Damp(inertiaForce_, target, settings.avatarIntertiaSimulationDamper, qvcMain_->time_dt);
  return inertiaForce_;
}

void QVC_Driver::Set_IK_AvatarPositions() {
  constexpr float kMaxTiltSteering = 60;  // degrees
  const Object* idle = qvc_IKPositions->avatarIdle.Get();
  if (!idle) return;
  const QVC_VehicleSettings& settings = Settings();
  const float side = sign_twoWheelsAvatarShiftWithSteering_CurrentValue;
  const float lean = abs_twoWheelsAvatarShiftWithSteering_CurrentValue;
  const float crouch = twoWheelsAvatarLowerAtHighSpeed_CurrentValue;
  // The sideways shift, turn and roll follow `side` and so change direction with the bend. Height,
  // forward shift and pitch follow `lean`, the same for left and right.
  const Vec3 offset = settings.twoWheelsAvatarShiftWithSteering_AvatarPosition * Vec3{-side, lean, lean} +
                      settings.twoWheelsAvatarLowerAtHighSpeed_AvatarPosition * crouch;
  Vec3 angles = settings.twoWheelsAvatarShiftWithSteering_AvatarRotation * Vec3{lean, -side, side} +
                settings.twoWheelsAvatarLowerAtHighSpeed_AvatarRotation * crouch;
  // Steering either way pitches the body alike, and the angle counts up to 60 degrees: 90 degrees
  // at a gain of 0.1 adds 6.
  if (settings.driverAnimationActive && settings.tiltAvatarWithSteeringAngle_Active)
    angles.x +=
        std::min(std::abs(qvcMain_->steeringAngle), kMaxTiltSteering) * settings.tiltAvatarWithSteeringAngle_Gain;

  Object& holder = qvc_DriverJoint->GetObject();
  // Built afresh from the idle pose in each pass, so offsets can't add up. The idle pose is local
  // to its own parent, whose space has to match that of the holder's parent.
  holder.SetLocalPosition(idle->LocalPosition() + offset);
  holder.SetLocalRotation(Quat::Euler(idle->LocalRotation().EulerAngles() + angles));
}

/// A rider's knee or elbow swings out fully on the inside of a bend, and by `outsideFactor` on the outside.
static Vec3 LeanOffset(const QVC_Driver& driver, const Vec3& swing, float side, float outsideFactor) {
  const bool isInside = driver.sign_twoWheelsAvatarShiftWithSteering_CurrentValue * side > 0;
  // With a swing of 0.1 m, a lean of 0.5 and an outside factor of 0.45, the inner knee moves out
  // by 0.05 m and the outer one by 0.0225 m the other way.
  return swing * Vec3{side * (isInside ? 1 : outsideFactor), 1, 1} *
         driver.abs_twoWheelsAvatarShiftWithSteering_CurrentValue;
}

void QVC_Driver::Set_IK_KneePositions() {
  const QVC_VehicleSettings& settings = Settings();
  if (!settings.setKneePositions) return;
  const auto setHint = [&](Limb limb, const ObjectRef& point, float side) {
    if (!point) return;
    const Vec3 lean = LeanOffset(*this, settings.twoWheelsAvatarShiftWithSteering_KneePosition, side, 0.45f);
    const Vec3 crouch =
        settings.twoWheelsAvatarLowerAtHighSpeed_KneePosition * twoWheelsAvatarLowerAtHighSpeed_CurrentValue;
    // The point's local position is read as car space. Without a point the limb gets no hint, and
    // the solver falls back on its default bend direction.
    animator_->SetIKHintValues(limb, qvcMain_->GetObject().ToWorld(point->LocalPosition() + lean + crouch * side));
  };
  setHint(Limb::kLeftFoot, qvc_IKPositions->leftKnee, -1);
  setHint(Limb::kRightFoot, qvc_IKPositions->rightKnee, 1);
}

void QVC_Driver::Set_IK_ElbowPosition() {
  const QVC_VehicleSettings& settings = Settings();
  if (!settings.setElbowPositions) return;
  const auto setHint = [&](Limb limb, const ObjectRef& point, float side) {
    if (!point) return;
    const Vec3 lean = LeanOffset(*this, settings.twoWheelsAvatarShiftWithSteering_ElbowPosition, side, 0.2f);
    const Vec3 crouch =
        settings.twoWheelsAvatarLowerAtHighSpeed_ElbowPosition * twoWheelsAvatarLowerAtHighSpeed_CurrentValue;
    // Mirrors x alone: a positive crouch x brings both elbows towards the middle, while height and
    // forward shift stay the same for both.
    const Vec3 inwards{-side, 1, 1};
    animator_->SetIKHintValues(limb, qvcMain_->GetObject().ToWorld(point->LocalPosition() + lean + crouch * inwards));
  };
  setHint(Limb::kLeftHand, qvc_IKPositions->leftElbow, -1);
  setHint(Limb::kRightHand, qvc_IKPositions->rightElbow, 1);
}

// ---- head ----

void QVC_Driver::HeadAnimations() {
  constexpr float kYawPerInclination = -50;  // degrees
  constexpr float kYawDamper = 0.9f;
  constexpr float kWindRate = 10;         // radians/s
  constexpr float kWindAmplitude = 0.1f;  // m
  constexpr float kNodPerBounce = 10;
  const QVC_VehicleSettings& settings = Settings();
  Object* point = qvc_IKPositions->lookAtPosition.Get();
  if (!point || !IsAnimated(settings.lookAtPositionAnimationActive, settings.lookAtPositionAnimationCullingDistance))
    return;
  const float steer = qvcMain_->steerInput;
  const float speed = qvcMain_->normalizedSpeed;

  const float glance = steer * settings.amplitudeLookAtPos;
  // Compares sizes, not signs, so swinging from 0.1 to -0.3 counts as growing and takes the faster
  // or slower rate set for turning in, not the one for returning.
  const bool isGrowing = std::abs(currentXPos_) < std::abs(glance);
  Damp(currentXPos_, glance, isGrowing ? settings.smoothLookAtPos_Increase : settings.smoothLookAtPos_Decrease,
       qvcMain_->time_dt);
  Vec3 offset{currentXPos_, 0, 0};
  if (settings.windSpeedShakeAvatar_Active) {
    // The phase is accumulated, because deriving it from the clock would make the head jump
    // whenever the speed changed. Wrapping at a full turn keeps the float precise. A frequency of
    // 1 at half speed advances 5 radians/s.
    windPhase_ =
        Repeat(windPhase_ + GetWorld().Delta() * settings.windSpeedShakeAvatar_Freq * speed * kWindRate, 2 * kPi);
    offset.x += speed * settings.windSpeedShakeAvatar_Gain * std::cos(windPhase_) * kWindAmplitude;
  }
  if (settings.avatarIntertiaSimulationActive)
    offset.y = (kNodPerBounce * inertiaForce_.y + inertiaForce_.z) * settings.avatarIntertiaSimulationHeadGain;
  // Counting from the threshold makes the lift start at zero, without a jump: a lean of 0.8 over a
  // threshold of 0.5 with a gain of 0.2 raises the point by 0.06 m.
  const float leanExcess = abs_twoWheelsAvatarShiftWithSteering_CurrentValue -
                           settings.twoWheelsAvatarShiftWithSteering_HeadVerticalShiftThreshold;
  if (settings.useHandleBar && leanExcess > 0)
    offset.y += leanExcess * settings.twoWheelsAvatarShiftWithSteering_HeadVerticalShiftGain;
  point->GetOrAdd<QVC_IKDriverTarget>().translation = offset;

  // With fewer than two wheels on the ground the target is zero, so the head eases back to
  // straight in a jump. Full steering at half speed with an inclination of 1 gives -25 degrees.
  const float yaw = qvcMain_->numWheelGrounded < 2 ? 0 : settings.headInclination * steer * speed * kYawPerInclination;
  Damp(headInclination_, yaw, kYawDamper, qvcMain_->time_dt);
  animator_->LookAt(point->Position() + GetObject().Rotation() * offset, headInclination_);
}

}  // namespace vehicle_view
