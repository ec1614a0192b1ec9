/*
 * Carries a thing's pose from its object to the library's body and to the boxes that rays are
 * tested against. ReadPose must come before PutRigid and Place, which work from the stored
 * position and rotation.
 */
#include "engine/physics/Thing.hpp"

namespace engine {

uint32_t Thing::SeenVersion() const {
  GetObject().GetPose();
  return GetObject().PoseVersion();
}

void Thing::ReadPose() {
  const Pose& pose = GetObject().GetPose();
  version = GetObject().PoseVersion();
  position = previousPosition = pose.position;
  rotation = previousRotation = pose.rotation;
}

void Thing::PutRigid() {
  const Frame frame = ObjectFrame();
  btTransform transform = frame.Transform();
  // The library's origin is the centre of mass.
  transform.setOrigin(ToBullet(frame.ToWorld(centre)));
  rigid->setWorldTransform(transform);
  // From the old transform that a kinematic body keeps, the library works out its speed.
  if (!applied.kinematic) rigid->setInterpolationWorldTransform(transform);
}

void Thing::Place() {
  const Frame frame = ObjectFrame();
  low = {1e30f, 1e30f, 1e30f};
  high = -low;
  layers = 0;
  for (const auto& part : parts) {
    part->Place(frame);
    layers |= part->layerBit;
    low = {std::min(low.x, part->low.x), std::min(low.y, part->low.y), std::min(low.z, part->low.z)};
    high = {std::max(high.x, part->high.x), std::max(high.y, part->high.y), std::max(high.z, part->high.z)};
  }
}

void Thing::Cast(const Ray& ray, const Reach& reach, const RayFilter& filter, RayHit& best) const {
  if (!MayMeet(filter) || !reach(low, high)) return;
  for (const auto& part : parts) {
    if (!(part->layerBit & filter.layers) || (part->trigger && !filter.triggers) || !part->IsAlive()) continue;
    // A single part has the same box as the thing, which was just tested.
    if (parts.size() == 1 || reach(part->low, part->high)) part->Cast(ray, best);
  }
}

}  // namespace engine
