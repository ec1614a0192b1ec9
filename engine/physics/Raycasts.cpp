// Raycasts, without Bullet: static actors are found through an AABB tree, and bodies are tested one by one.
#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

static bool HasTrianglesNear(const TriangleBvh& bvh, const Box& box) {
  bool found = false;
  bvh.VisitBox(box, [&](const TriangleBvh::Triangle&) { found = true; });
  return found;
}

// The ray's length serves as the first limit on the distance. On a miss the result therefore still
// holds that length, and only its null collider tells that nothing was hit.
RayHit Physics::Impl::CastStatic(const Ray& ray, const RayFilter& filter) const {
  RayHit best;
  best.distance = ray.length;
  const RayBoxTest boxTest(ray, best);
  TraverseStatic(boxTest, [&](const Actor& actor) { actor.Cast(ray, boxTest, filter, best); });
  return best;
}

RayHit Physics::Cast(const Ray& ray, const RayFilter& filter) {
  if (ray.length <= 0) return {};
  // Applies pending changes first, so that colliders added, moved or removed since the last step
  // are seen correctly.
  impl_->Flush();
  RayHit best = impl_->CastStatic(ray, filter);
  const RayBoxTest boxTest(ray, best);
  for (const Actor* actor : impl_->bodies) actor->Cast(ray, boxTest, filter, best);
  return best;
}

std::vector<RayHit> Physics::CastAll(const Ray& ray, const RayFilter& filter) {
  impl_->Flush();
  std::vector<RayHit> hits;
  // Keeps the box test at the full length for the whole traversal. A limit that shrank to the
  // nearest hit would drop the colliders behind it.
  RayHit fullLength;
  fullLength.distance = ray.length;
  const RayBoxTest boxTest(ray, fullLength);
  const auto castShapes = [&](const Actor& actor) {
    if (!actor.PassesFilter(filter) || !boxTest(actor.bounds)) return;
    for (const auto& instance : actor.instances) {
      RayHit hit;
      hit.distance = ray.length;
      if ((instance->layerBit & filter.layers) && (filter.triggers || !instance->trigger) && instance->IsAlive() &&
          instance->Cast(ray, hit))
        hits.push_back(hit);
    }
  };
  impl_->TraverseStatic(boxTest, castShapes);
  for (const Actor* actor : impl_->bodies) castShapes(*actor);
  // Stable, so hits at equal distances keep the order in which the actors were visited.
  std::stable_sort(hits.begin(), hits.end(), [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
  return hits;
}

void Physics::CastBundle(std::span<const Ray> rays, const RayFilter& filter, RayHit* hits) {
  impl_->Flush();
  Box box;
  for (size_t i = 0; i < rays.size(); ++i) {
    hits[i] = {};
    hits[i].distance = rays[i].length;
    // Rays of length 0 would only enlarge the common box.
    if (rays[i].length > 0) box.Include(rays[i].Bounds());
  }
  const auto overlaps = [&](const Box& other) { return other.Overlaps(box); };
  const auto cast = [&](const Actor& actor) {
    if (!actor.PassesFilter(filter) || !overlaps(actor.bounds)) return;
    // A static actor has exactly one shape, because Add makes a new actor for each collider
    // without a body.
    const ShapeInstance& first = *actor.instances.front();
    if (!actor.body && first.shape.kind == ColliderShape::TriangleMesh) {
      // The box is in world space and the tree in the mesh's own space, so they can be compared
      // directly only if the mesh isn't moved, turned or scaled.
      if (first.isIdentity && !HasTrianglesNear(first.shape.triangleMesh->bvh, box)) return;  // most meshes
      if ((filter.triggers || !first.trigger) && first.IsAlive()) first.CastBundle(rays, hits);
      return;
    }
    for (size_t i = 0; i < rays.size(); ++i)
      if (rays[i].length > 0) actor.Cast(rays[i], RayBoxTest(rays[i], hits[i]), filter, hits[i]);
  };
  impl_->TraverseStatic(overlaps, cast);
  for (const Actor* actor : impl_->bodies) cast(*actor);
}

}  // namespace engine
