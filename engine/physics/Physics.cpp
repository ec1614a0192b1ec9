// Rays: the library isn't asked for any.
#include "engine/physics/Physics.hpp"

#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

RayHit Physics::Impl::CastStill(const Ray& ray, const RayFilter& filter) const {
  RayHit best;
  best.distance = ray.length;
  const Reach reach(ray, best);
  Walk(reach, [&](const Thing& thing) { thing.Cast(ray, reach, filter, best); });
  return best;
}

RayHit Physics::Cast(const Ray& ray, const RayFilter& filter) {
  if (ray.length <= 0) return {};
  impl_->Flush();
  RayHit best = impl_->CastStill(ray, filter);
  const Reach reach(ray, best);
  for (const Thing* thing : impl_->bodies) thing->Cast(ray, reach, filter, best);
  return best;
}

std::vector<RayHit> Physics::CastAll(const Ray& ray, const RayFilter& filter) {
  impl_->Flush();
  std::vector<RayHit> hits;
  const auto castParts = [&](const Thing& thing) {
    if (!thing.MayMeet(filter)) return;
    for (const auto& part : thing.parts) {
      RayHit hit;
      hit.distance = ray.length;
      if ((part->layerBit & filter.layers) && (filter.triggers || !part->trigger) && part->IsAlive() &&
          part->Cast(ray, hit))
        hits.push_back(hit);
    }
  };
  RayHit whole;
  whole.distance = ray.length;
  impl_->Walk(Reach(ray, whole), castParts);
  for (const Thing* thing : impl_->bodies) castParts(*thing);
  std::stable_sort(hits.begin(), hits.end(), [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
  return hits;
}

void Physics::CastBundle(std::span<const Ray> rays, const RayFilter& filter, RayHit* hits) {
  impl_->Flush();
  TriangleTree::Box box;
  for (size_t i = 0; i < rays.size(); ++i) {
    hits[i] = {};
    hits[i].distance = rays[i].length;
    if (rays[i].length > 0) box.Add(rays[i]);
  }
  const auto meets = [&](const Vec3& low, const Vec3& high) {
    return low.x <= box.high.x && high.x >= box.low.x && low.y <= box.high.y && high.y >= box.low.y &&
           low.z <= box.high.z && high.z >= box.low.z;
  };
  const auto cast = [&](const Thing& thing) {
    if (!thing.MayMeet(filter) || !meets(thing.low, thing.high)) return;
    const Part& first = *thing.parts.front();
    if (!thing.body && first.shape.kind == ColliderShape::Surface) {
      if ((filter.triggers || !first.trigger) && first.IsAlive()) first.CastBundle(rays, hits);
      return;
    }
    for (size_t i = 0; i < rays.size(); ++i)
      if (rays[i].length > 0) thing.Cast(rays[i], Reach(rays[i], hits[i]), filter, hits[i]);
  };
  impl_->Walk(meets, cast);
  for (const Thing* thing : impl_->bodies) cast(*thing);
}

}  // namespace engine
