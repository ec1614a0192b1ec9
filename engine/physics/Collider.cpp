/*
 * Turns the fields of each collider type and a scale into a ColliderShape in local space.
 * Positions take the signed scale, so a negative scale mirrors them, while sizes take its absolute
 * value. Meshes become either a hull of scaled points or a triangle mesh, which is shared through
 * the CollisionMesh cache at unit scale and built anew on each call at any other scale.
 */
#include "engine/physics/Collider.hpp"

#include <algorithm>

#include "engine/physics/MeshCollider.hpp"

namespace engine {

namespace {

Vec3 AbsoluteScale(const Vec3& scale) {
  return {std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
}

}  // namespace

ColliderShape BoxCollider::GetShape(const Vec3& scale) const {
  ColliderShape shape;
  shape.kind = ColliderShape::Box;
  shape.centre = centre * scale;
  shape.halfExtents = size * AbsoluteScale(scale) / 2;
  return shape;
}

ColliderShape SphereCollider::GetShape(const Vec3& scale) const {
  ColliderShape shape;
  shape.kind = ColliderShape::Capsule;
  shape.ends[0] = shape.ends[1] = centre * scale;
  shape.radius = radius * std::max({AbsoluteScale(scale).x, AbsoluteScale(scale).y, AbsoluteScale(scale).z});
  return shape;
}

ColliderShape CapsuleCollider::GetShape(const Vec3& scale) const {
  ColliderShape shape;
  shape.kind = ColliderShape::Capsule;
  const Vec3 direction = axis.Normalized();
  // The radius follows the largest scale across the axis. For axis y, radius 0.5, height 2 and
  // scale (2, 3, 1) the radius is 1 and the half height 3, so the caps are centred 2 m either side
  // of the centre. If the radius exceeds the half height, the shape becomes a sphere.
  const Vec3 radialScale =
      (Vec3::kOne - Vec3{std::abs(direction.x), std::abs(direction.y), std::abs(direction.z)}) * AbsoluteScale(scale);
  shape.radius = radius * std::max({radialScale.x, radialScale.y, radialScale.z});
  const Vec3 toEnd = direction * AbsoluteScale(scale) * (height / 2);
  const Vec3 halfSegment = toEnd.Normalized() * std::max(0.0f, toEnd.Length() - shape.radius);
  shape.ends[0] = centre * scale - halfSegment;
  shape.ends[1] = centre * scale + halfSegment;
  return shape;
}

ColliderShape MeshCollider::GetShape(const Vec3& scale) const {
  ColliderShape shape;
  if (IsHull()) {
    shape.kind = ColliderShape::ConvexHull;
    shape.points = mesh ? mesh->Vertices(part) : points;
    for (Vec3& point : shape.points) point = point * scale;
    return shape;
  }
  shape.kind = ColliderShape::TriangleMesh;
  if (scale == Vec3::kOne) {
    shape.triangleMesh = mesh->GetTriangleMesh(part);
  } else {
    std::vector<Vec3> vertices = mesh->Vertices(part);
    for (Vec3& vertex : vertices) vertex = vertex * scale;
    shape.triangleMesh = std::make_shared<const CollisionMesh::TriangleMesh>(std::move(vertices));
  }
  return shape;
}

void MeshCollider::Loaded() {
  if (!IsHull()) mesh->GetTriangleMesh(part);  // builds the BVH now, on the loading thread
}

}  // namespace engine
