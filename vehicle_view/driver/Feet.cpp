// The driver's feet and the pedals under them.
#include "vehicle_view/driver/QVC_Driver.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: used throughout

struct QVC_Driver::Pedal {
  Object* point;
  Object* model;
  bool movesModel;
  float input;
  float threshold;  ///< the input at which the foot arrives and begins to press
  Vec3 travel;
  Quat swing;
  Vec3 pivot;
};

void QVC_Driver::FootAnimations() {
  constexpr float kDeadZone = 0.01f;
  const QVC_VehicleSettings& s = Settings();
  if (!IsAnimated(s.footAnimationActive, s.footAnimationCullingDistance)) return;
  const QVC_IKPositions& points = *qvc_IKPositions;
  const auto model = [&](ObjectRef QVC_InputPedals::*which) {
    return qvc_InputPedals ? (*qvc_InputPedals.*which).Get() : nullptr;
  };
  const Pedal clutch{points.clutchPosition.Get(),
                     model(&QVC_InputPedals::clutchPedalModel),
                     s.shiftClutchPedal,
                     qvcMain_->clutchLiftsStatus,
                     s.clutchPedalThreshold,
                     s.clutchPedalTranslationWhenPressed,
                     s.clutchPedalRotationWhenPressed,
                     s.clutchPedalPivotTranslation};
  const Pedal brakePedal{points.brakePosition.Get(),
                         model(&QVC_InputPedals::brakePedalModel),
                         s.shiftBrakePedal,
                         qvcMain_->brakeInput,
                         s.brakePedalThreshold,
                         s.brakePedalTranslationWhenPressed,
                         s.brakePedalRotationWhenPressed,
                         s.brakePedalPivotTranslation};
  const Pedal throttle{points.throttlePosition.Get(),
                       model(&QVC_InputPedals::throttlePedalModel),
                       s.shiftThrottlePedal,
                       qvcMain_->throttleInput,
                       s.throttlePedalThreshold,
                       s.throttlePedalTranslationWhenPressed,
                       s.throttlePedalRotationWhenPressed,
                       s.throttlePedalPivotTranslation};
  for (const Pedal* pedal : {&clutch, &brakePedal, &throttle}) PosePedal(*pedal, 0);

  if (points.leftFootTarget && points.leftFootIdle) {
    if (clutch.point && s.shiftClutchFoot && clutch.input > 0)
      PressPedal(clutch, Limb::kLeftFoot, *points.leftFootTarget, *points.leftFootIdle);
    else
      RestFoot(Limb::kLeftFoot, *points.leftFootTarget, *points.leftFootIdle);
  }
  if (!points.rightFootTarget || !points.rightFootIdle) return;
  if (brakePedal.point && s.shiftBrakeFoot && brakePedal.input > kDeadZone)
    PressPedal(brakePedal, Limb::kRightFoot, *points.rightFootTarget, *points.rightFootIdle);
  else if (throttle.point && s.shiftThrottleFoot && throttle.input > kDeadZone)
    PressPedal(throttle, Limb::kRightFoot, *points.rightFootTarget, *points.rightFootIdle);
  else
    RestFoot(Limb::kRightFoot, *points.rightFootTarget, *points.rightFootIdle);
}

void QVC_Driver::RestFoot(Limb foot, Object& target, const Object& idle) {
  target.SetLocalPosition(idle.LocalPosition());
  target.SetLocalRotation(idle.LocalRotation());
  animator_->SetIKGoalValues(foot, target.GetPose());
}

void QVC_Driver::PressPedal(const Pedal& pedal, Limb foot, Object& target, const Object& idle) {
  const float reach = InverseLerp(0, pedal.threshold, pedal.input);
  const float press = InverseLerp(pedal.threshold, 1, pedal.input);
  target.SetLocalPosition(Lerp(idle.LocalPosition(), pedal.point->LocalPosition(), reach));
  target.SetLocalRotation(Nlerp(idle.LocalRotation(), pedal.point->LocalRotation(), reach));
  PosePedal(pedal, press);
  const Vec3 travel = qvcMain_->GetObject().Rotation() * (pedal.travel * press);
  animator_->SetIKGoalValues(foot, {target.Position() + travel, target.Rotation()});
}

void QVC_Driver::PosePedal(const Pedal& pedal, float press) const {
  if (!pedal.point) return;
  auto& offset = pedal.point->GetOrAdd<QVC_IKDriverTarget>();
  offset.translation = pedal.travel * press;
  offset.rotation = Nlerp({}, pedal.swing, press);
  if (!pedal.model || (press > 0 && !pedal.movesModel)) return;
  const Vec3 arm = Vec3::kForward * pedal.pivot.z;  // the pedal swings about the far end of this
  const Vec3 shift = offset.translation + offset.rotation * arm - arm + pedal.pivot;
  pedal.model->SetPositionAndRotation(pedal.point->Position() + qvcMain_->GetObject().Rotation() * shift,
                                      pedal.point->Rotation() * offset.rotation);
}

float QVC_Driver::FootPositionCurve(float inValue, bool goForward) const {
  const float speed = qvcMain_->rigidSpeed_kph * (goForward ? 1 : 0.1f);
  const float fade = Clamp01(speed / (Settings().restFootsWhenStoppedLeanThreshold + 1e-6f));
  return inValue * Settings().restFootsWhenStoppedLeanGain * (1 - 0.5f * fade);
}

SphereCollider& QVC_Driver::AddCapsuleCollider() {
  auto& sphere = qvcMain_->GetObject().AddChild(GetObject().name).Add<SphereCollider>();
  sphere.trigger = true;
  sphere.radius = 0.18f;
  sphere.Changed();
  return sphere;
}

}  // namespace vehicle_view
