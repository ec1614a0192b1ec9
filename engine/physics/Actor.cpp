#include "engine/physics/Actor.hpp"

namespace engine {

uint32_t Actor::CurrentPoseVersion() const {
  GetObject().GetPose();
  return GetObject().PoseVersion();
}

void Actor::ReadPose() {
  const Pose& pose = GetObject().GetPose();
  poseVersion = GetObject().PoseVersion();
  position = previousPosition = pose.position;
  rotation = previousRotation = pose.rotation;
}

void Actor::TeleportRigidBody() {
  const RigidTransform frame = ObjectFrame();
  btTransform transform = frame.ToBulletTransform();
  transform.setOrigin(ToBullet(frame.ToWorld(centreOfMass)));
  rigidBody->setWorldTransform(transform);
  if (!applied.kinematic) rigidBody->setInterpolationWorldTransform(transform);
}

void Actor::UpdateBounds() {
  const RigidTransform frame = ObjectFrame();
  low = {1e30f, 1e30f, 1e30f};
  high = -low;
  layers = 0;
  for (const auto& instance : instances) {
    instance->UpdateBounds(frame);
    layers |= instance->layerBit;
    low = {std::min(low.x, instance->low.x), std::min(low.y, instance->low.y), std::min(low.z, instance->low.z)};
    high = {std::max(high.x, instance->high.x), std::max(high.y, instance->high.y), std::max(high.z, instance->high.z)};
  }
}

void Actor::Cast(const Ray& ray, const RayBoxTest& boxTest, const RayFilter& filter, RayHit& best) const {
  if (!PassesFilter(filter) || !boxTest(low, high)) return;
  for (const auto& instance : instances) {
    if (!(instance->layerBit & filter.layers) || (instance->trigger && !filter.triggers) || !instance->IsAlive())
      continue;
    if (instances.size() == 1 || boxTest(instance->low, instance->high)) instance->Cast(ray, best);
  }
}

}  // namespace engine
