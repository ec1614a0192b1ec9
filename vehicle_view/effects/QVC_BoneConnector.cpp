#include "vehicle_view/effects/QVC_BoneConnector.hpp"

#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

void QVC_BoneConnector::Wake() {
  const Object& part = GetObject();
  rest_ = {part.LocalPosition(), part.LocalRotation(), part.LocalScale()};
}

void QVC_BoneConnector::Start() {
  const auto* car = GetObject().Find<vehicle_sim::QVC_Main>(Search::Parents);
  if (!car) return;
  isEnable = car->qvcVS.enableBones;
  updateFromMainScript = car->qvcVS.updateFromMainScript;
}

void QVC_BoneConnector::Frame() {
  if (!updateFromMainScript) UpdateBone();
}

void QVC_BoneConnector::UpdateBone() {
  if (!isEnable || !joint1 || !joint2) return;
  Object& part = GetObject();
  const Pose rest = part.Parent() ? part.Parent()->GetPose() * rest_ : rest_;
  const Vec3 span = joint1->Position() - joint2->Position();
  const Vec3 local1 = rest.ToLocal(joint1->Position());
  const Vec3 local2 = rest.ToLocal(joint2->Position());
  const Vec3 direction = (local1 - local2).Normalized();
  const Vec3 fromJoint1 = local1 - direction * originalJointRelativePosition1.Length();
  const Vec3 fromJoint2 = local2 + direction * originalJointRelativePosition2.Length();

  Vec3 position = (fromJoint1 + fromJoint2) / 2 + translation;
  if (fixed1 != fixed2)
    position = fixed1 ? fromJoint1 + translation1 : fromJoint2 + translation2;
  else if (deformation)
    Stretch(span.Length());

  Vec3 up = Vec3::kForward;
  if (upwardsIndex == 1) up = -Vec3::kRight;
  if (upwardsIndex == 2) up = -Vec3::kUp;
  Quat rotation = Quat::Look(span, rest.rotation * up) * quatDiff;
  if (currentAxysRotation != Vec3{}) rotation = rotation * Quat::Euler(currentAxysRotation);
  part.SetPositionAndRotation(rest.ToWorld(position), rotation);
}

void QVC_BoneConnector::Stretch(float distance) {
  constexpr float kMaxBulge = 1.5f;
  if (originaRelativeDistance <= 0) return;
  const float ratio = distance / originaRelativeDistance;
  Vec3 scale = Vec3::kOne * Lerp(kMaxBulge, 1.0f, ratio);
  switch (springDirectionDeformation) {
    case SpringDirectionDeformation::X: scale.x = ratio; break;
    case SpringDirectionDeformation::Y: scale.y = ratio; break;
    case SpringDirectionDeformation::Z: scale.z = ratio; break;
  }
  GetObject().SetLocalScale(rest_.scale * scale);
}

}  // namespace vehicle_view
