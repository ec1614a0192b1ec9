/*
 * Carries an object's pose to its Bullet body and shapes, and casts rays at the shapes. Cast
 * relies on the bounds and layers of the last UpdateBounds, which in turn uses the pose stored in
 * the actor.
 */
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
  // Bullet places a body's origin at its centre of mass, not at the object's position.
  transform.setOrigin(ToBullet(frame.ToWorld(centreOfMass)));
  rigidBody->setWorldTransform(transform);
  if (!applied.kinematic) rigidBody->setInterpolationWorldTransform(transform);
}

void Actor::UpdateBounds() {
  const RigidTransform frame = ObjectFrame();
  bounds = {};
  layers = 0;
  for (const auto& instance : instances) {
    instance->UpdateBounds(frame);
    layers |= instance->layerBit;
    bounds.Include(instance->bounds);
  }
}

void Actor::Cast(const Ray& ray, const RayBoxTest& boxTest, const RayFilter& filter, RayHit& best) const {
  if (!PassesFilter(filter) || !boxTest(bounds)) return;
  for (const auto& instance : instances) {
    if (!(instance->layerBit & filter.layers) || (instance->trigger && !filter.triggers) || !instance->IsAlive())
      continue;
    // A single shape's box equals the actor's bounds, which were already tested above.
    if (instances.size() == 1 || boxTest(instance->bounds)) instance->Cast(ray, best);
  }
}

}  // namespace engine
