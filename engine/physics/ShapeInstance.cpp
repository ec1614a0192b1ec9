// Builds the Bullet shape of each kind of collider, and intersects rays with it.
#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>

#include "engine/physics/Actor.hpp"

namespace engine {

namespace {

constexpr float kHullMargin = 0.01f;  // m, collision margin outside the hull

/// A concave Bullet shape that answers triangle queries from our BVH. Floor and walls are separate shapes because
/// Bullet keeps only four contacts per manifold, and floor contacts would displace wall contacts.
class BvhMeshShape : public btConcaveShape {
 public:
  BvhMeshShape(const CollisionMesh::TriangleMesh& triangleMesh, bool walls)
      : triangleMesh_(triangleMesh), walls_(walls) {
    // The type also selects Bullet's concave collision path, which calls processAllTriangles below
    // for the triangles near the other shape.
    m_shapeType = FAST_CONCAVE_MESH_PROXYTYPE;  // Bullet treats CUSTOM_CONCAVE_SHAPE_TYPE as a signed distance field
    setMargin(0);
  }

  // Takes unnormalised edges: both sides of the test scale with the squared length of the cross
  // product, so no square root is needed. A normal of (3, 4, 0) gives 16 < 0.25 * 25, which is
  // false, so it is floor; (4, 1, 0) gives 1 < 0.25 * 17, a wall. Squaring y makes ceilings count
  // as floor, and a triangle without area compares 0 < 0 and is floor too.
  static bool IsWall(const Vec3& edge1, const Vec3& edge2) {
    const Vec3 normal = Cross(edge1, edge2);
    constexpr float kWallCosine = 0.5f;  // steeper than 60 degrees
    return normal.y * normal.y < Square(kWallCosine) * normal.SquaredLength();
  }

  void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override {
    triangleMesh_.bvh.VisitBox({FromBullet(low), FromBullet(high)}, [&](const TriangleBvh::Triangle& triangle) {
      // Each triangle belongs to exactly one class, so a floor shape and a wall shape over the
      // same mesh never report it twice.
      if (IsWall(triangle.edge1, triangle.edge2) != walls_) return;
      btVector3 vertices[3] = {ToBullet(triangle.vertex), ToBullet(triangle.vertex + triangle.edge1),
                               ToBullet(triangle.vertex + triangle.edge2)};
      callback->processTriangle(vertices, 0, triangle.index);
    });
  }
  void getAabb(const btTransform& transform, btVector3& low, btVector3& high) const override {
    // These are the bounds of the whole mesh, even if this shape reports only its floor or only
    // its walls.
    const Box& box = triangleMesh_.bvh.Bounds();
    btTransformAabb(ToBullet(box.low), ToBullet(box.high), 0, transform, low, high);
  }
  // Scaling is ignored here because Build hands the scale to GetShape instead.
  void setLocalScaling(const btVector3&) override {}
  const btVector3& getLocalScaling() const override { return unitScale_; }
  // Zero inertia suffices because Build turns a mesh on a body into a convex hull, which leaves
  // this shape to actors without one.
  void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
  const char* getName() const override { return "BvhMesh"; }

 private:
  // Held by reference, so the mesh must outlive this shape.
  const CollisionMesh::TriangleMesh& triangleMesh_;
  const bool walls_;
  const btVector3 unitScale_{1, 1, 1};
};

}  // namespace

ShapeInstance::ShapeInstance(Collider& owner, Actor& parent) : collider(owner), actor(parent) {}

// Without a body the result is the world pose. Otherwise the local poses are chained from the
// collider's object up to, but not including, the body's.
Pose ShapeInstance::PoseRelativeTo(const Collider& collider, const Object* body) {
  const Object* object = &collider.GetObject();
  if (!body) return object->GetPose();
  Pose pose;
  for (; object && object != body; object = object->Parent())
    pose = Pose{object->LocalPosition(), object->LocalRotation(), object->LocalScale()} * pose;
  // The actor's transform is rigid, so the body's own scale has to be folded in here. A child at
  // (1, 0, 0) under a body scaled by 2 ends up at (2, 0, 0) with its scale doubled.
  const Vec3& scale = body->GetPose().scale;
  return {scale * pose.position, pose.rotation, scale * pose.scale};
}

void ShapeInstance::Build(const PhysicsRules& rules, const std::array<uint32_t, 32>& collisionMasks) {
  // Must come before GetShape, which needs the scale computed here.
  localPose = PoseRelativeTo(collider, actor.body ? &actor.body->GetObject() : nullptr);
  layer = collider.GetObject().layer;
  trigger = collider.trigger;
  material = &rules.Material(collider.material);
  // Masking keeps the shift and the array index within 0 to 31, so layer 33 shares bit 1 with
  // layer 1.
  layerBit = 1u << (layer & 31);
  collisionMask = collisionMasks[static_cast<size_t>(layer & 31)];

  shape = collider.GetShape(localPose.scale);
  if (actor.body && shape.kind == ColliderShape::TriangleMesh) {  // Bullet can't move concave meshes
    // Changing the kind also redirects Cast to the hull's planes, so rays hit the same filled-in
    // shape that Bullet collides with.
    shape.kind = ColliderShape::ConvexHull;
    shape.points = shape.triangleMesh->vertices;
  }
  switch (shape.kind) {
    case ColliderShape::Box: {
      // btBoxShape is centred on its origin. The centre is therefore added to the planes here and
      // to the Bullet transform in ShapeTransform.
      auto box = std::make_unique<btBoxShape>(ToBullet(shape.halfExtents));
      for (int a = 0; a < 3; ++a)
        for (float side : {-1.0f, 1.0f}) {
          const Vec3 normal{a == 0 ? side : 0, a == 1 ? side : 0, a == 2 ? side : 0};
          // Points inside satisfy Dot(normal, point) <= distance. With centre x = 1 and half
          // extent 2, the +x plane gets 1 + 2 = 3 and the -x plane gets -1 + 2 = 1, which means x
          // from -1 to 3.
          planes.push_back({normal, Dot(normal, shape.centre) + std::abs(Dot(normal, shape.halfExtents))});
        }
      bulletShape = std::move(box);
      break;
    }
    case ColliderShape::Capsule: {
      const btVector3 ends[2] = {ToBullet(shape.ends[0]), ToBullet(shape.ends[1])};
      const btScalar radii[2] = {shape.radius, shape.radius};
      // Bullet treats the shape as the convex hull of both spheres, which is a capsule with ends
      // at arbitrary positions.
      bulletShape = std::make_unique<btMultiSphereShape>(ends, radii, 2);
      break;
    }
    case ColliderShape::ConvexHull: BuildConvexHull(shape.points); break;
    case ColliderShape::TriangleMesh: BuildTriangleMesh(); break;
  }
  // Leads from a Bullet shape back to its instance, so the instance must stay at this address
  // while Bullet uses the shape.
  bulletShape->setUserPointer(this);
}

// Produces both the Bullet hull and the planes that CastConvex clips against. Without points the
// hull is empty and has no planes, so rays miss it.
void ShapeInstance::BuildConvexHull(const std::vector<Vec3>& points) {
  btConvexHullComputer computer;
  if (!points.empty()) computer.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
  auto hull = std::make_unique<btConvexHullShape>();
  Vec3 centre;
  for (int i = 0; i < computer.vertices.size(); ++i) {
    // Passing false postpones the bounding box update to the single recalcLocalAabb call below,
    // which includes the margin and so has to follow setMargin.
    hull->addPoint(computer.vertices[i], false);
    centre += FromBullet(computer.vertices[i]) / static_cast<float>(computer.vertices.size());
  }
  hull->setMargin(kHullMargin);
  hull->recalcLocalAabb();
  for (int i = 0; i < computer.faces.size(); ++i) {
    const btConvexHullComputer::Edge* first = &computer.edges[computer.faces[i]];
    const auto vertexAt = [&](int index) { return FromBullet(computer.vertices[index]); };
    const Vec3 vertex = vertexAt(first->getSourceVertex());
    Vec3 normal;
    // Sums the cross products of a triangle fan around the first vertex. Larger triangles weigh
    // more, so slivers barely disturb the normal; the last edge returns to that vertex and adds
    // zero.
    for (auto* edge = first->getNextEdgeOfFace(); edge != first; edge = edge->getNextEdgeOfFace())
      normal += Cross(vertexAt(edge->getSourceVertex()) - vertex, vertexAt(edge->getTargetVertex()) - vertex);
    // The average of the hull's vertices lies within it, so the normal can be turned outwards
    // whatever the winding.
    if (Dot(normal, vertex - centre) < 0) normal = -normal;
    normal = normal.Normalized();
    if (normal.SquaredLength() > 0) planes.push_back({normal, Dot(normal, vertex)});
  }
  bulletShape = std::move(hull);
}

void ShapeInstance::BuildTriangleMesh() {
  const CollisionMesh::TriangleMesh& triangleMesh = *shape.triangleMesh;
  bool hasFloor = false;
  bool hasWalls = false;
  // Vertices come in threes without an index list. The scan stops once both classes have been
  // seen.
  for (size_t i = 0; i + 2 < triangleMesh.vertices.size() && !(hasFloor && hasWalls); i += 3) {
    const Vec3* vertex = &triangleMesh.vertices[i];
    if (BvhMeshShape::IsWall(vertex[1] - vertex[0], vertex[2] - vertex[0]))
      hasWalls = true;
    else
      hasFloor = true;
  }
  // A mesh with only walls uses this one shape for them; wallShape is needed only when both
  // classes occur.
  bulletShape = std::make_unique<BvhMeshShape>(triangleMesh, !hasFloor);
  if (hasFloor && hasWalls) {
    wallShape = std::make_unique<BvhMeshShape>(triangleMesh, true);
    wallShape->setUserPointer(this);
  }
  activeEdges = triangleMesh.edges.active;
}

// Needs the results of Build, and has to run again after the actor moves, because the ray casts
// read frame and isIdentity.
void ShapeInstance::UpdateBounds(const RigidTransform& actorTransform) {
  frame.position = actorTransform.ToWorld(localPose.position);
  frame.right = actorTransform.Rotate(localPose.rotation * Vec3::kRight);
  frame.up = actorTransform.Rotate(localPose.rotation * Vec3::kUp);
  frame.forward = actorTransform.Rotate(localPose.rotation * Vec3::kForward);
  // The axes have unit length, so a diagonal component of exactly 1 forces the other two to zero.
  isIdentity = frame.position.SquaredLength() == 0 && frame.right.x == 1 && frame.up.y == 1 && frame.forward.z == 1;
  btVector3 from;
  btVector3 to;
  bulletShape->getAabb(ShapeTransform(frame), from, to);
  bounds = {FromBullet(from), FromBullet(to)};
}

btTransform ShapeInstance::ShapeTransform(const RigidTransform& pose) const {
  btTransform transform = pose.ToBulletTransform();
  // Capsule, hull and mesh coordinates already contain their offset; only the box needs its centre
  // added.
  if (shape.kind == ColliderShape::Box) transform.setOrigin(ToBullet(pose.ToWorld(shape.centre)));
  return transform;
}

std::vector<Vec3> ShapeInstance::Vertices() const {
  std::vector<Vec3> vertices;
  if (shape.kind == ColliderShape::ConvexHull) {
    const auto& hull = static_cast<const btConvexHullShape&>(*bulletShape);
    for (int i = 0; i < hull.getNumPoints(); ++i) vertices.push_back(FromBullet(hull.getUnscaledPoints()[i]));
    return vertices;
  }
  const bool isBox = shape.kind == ColliderShape::Box;
  const Vec3 halfExtents = isBox ? shape.halfExtents : Vec3::kOne * shape.radius;
  // A box yields the same eight corners twice. A capsule yields the corners of a cube around each
  // end sphere, 16 points that enclose it.
  for (const Vec3& centre : {isBox ? shape.centre : shape.ends[0], isBox ? shape.centre : shape.ends[1]})
    for (int i = 0; i < 8; ++i)
      vertices.push_back(centre + halfExtents * Vec3{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f});
  return vertices;
}

// The incoming best.distance limits the ray, so casting against several shapes in turn keeps the
// nearest hit. On a miss best is unchanged. The frame is rigid, so distances are equal in local
// and world space.
bool ShapeInstance::Cast(const Ray& ray, RayHit& best) const {
  const Ray local{frame.ToLocal(ray.from), frame.InverseRotate(ray.direction), best.distance};
  bool hit = false;
  if (shape.kind == ColliderShape::TriangleMesh) {
    const TriangleBvh::Hit found = shape.triangleMesh->bvh.Cast(local);
    hit = found.triangle >= 0;
    if (hit) {
      best.distance = found.distance;
      best.normal = found.normal;
    }
  } else {
    hit = shape.kind == ColliderShape::Capsule ? CastCapsule(local, best) : CastConvex(local, best);
  }
  if (!hit) return false;
  best.collider = &collider;
  best.normal = frame.Rotate(best.normal);
  best.point = ray.from + ray.direction * best.distance;
  return true;
}

// Only for triangle meshes, as it goes straight to the BVH.
void ShapeInstance::CastBundle(std::span<const Ray> rays, RayHit* hits) const {
  // Scratch buffers keep their capacity between calls, and each thread has its own.
  thread_local std::vector<Ray> local;
  thread_local std::vector<TriangleBvh::Hit> found;
  if (!isIdentity) local.assign(rays.begin(), rays.end());
  found.resize(rays.size());
  for (size_t i = 0; i < rays.size(); ++i) {
    if (!isIdentity) {
      local[i].from = frame.ToLocal(rays[i].from);
      local[i].direction = frame.InverseRotate(rays[i].direction);
    }
    // Seeds the search with the distance found so far; a triangle of -1 marks a miss and leaves
    // hits[i] untouched below.
    found[i] = {hits[i].distance, -1, {}};
  }
  shape.triangleMesh->bvh.CastBundle(isIdentity ? rays.data() : local.data(), static_cast<int>(rays.size()),
                                     found.data());
  for (size_t i = 0; i < rays.size(); ++i) {
    if (found[i].triangle < 0) continue;
    hits[i] = {&collider, rays[i].from + rays[i].direction * found[i].distance, frame.Rotate(found[i].normal),
               found[i].distance};
  }
}

/// Clips the ray against the half-spaces of a convex polyhedron.
bool ShapeInstance::CastConvex(const Ray& ray, RayHit& best) const {
  float enter = -1;
  float leave = ray.length;
  const Plane* face = nullptr;  // stays null if the ray starts inside, which is a miss
  for (const Plane& plane : planes) {
    const float height = Dot(plane.normal, ray.from) - plane.distance;
    const float slope = Dot(plane.normal, ray.direction);
    if (slope < 0) {
      // The last front plane to be crossed is the entry. For a box from x = -1 to 3 and a ray from
      // x = 5 towards -x, height 2 and slope -1 give enter = 2, while the opposite plane gives
      // leave = 6.
      if (height > 0 && -height / slope > enter) {
        enter = -height / slope;
        face = &plane;
      }
    } else if (height > 0) {
      // Outside this plane and moving parallel to it or away, the ray can never get in.
      return false;
    } else if (slope > 0) {
      leave = std::min(leave, -height / slope);
    }
  }
  if (!face || enter > leave || enter >= ray.length) return false;
  best.distance = enter;
  best.normal = face->normal;
  return true;
}

// Takes the nearest hit on two spheres and the cylinder between them. The direction must have unit
// length, since the sphere equations leave out its square.
bool ShapeInstance::CastCapsule(const Ray& ray, RayHit& best) const {
  const Vec3 segment = shape.ends[1] - shape.ends[0];
  const float squaredLength = segment.SquaredLength();
  const float radius = shape.radius;
  const auto nearest = [&](const Vec3& point) {
    const float along = squaredLength > 0 ? Dot(point - shape.ends[0], segment) / squaredLength : 0;
    return shape.ends[0] + segment * std::clamp(along, 0.0f, 1.0f);
  };
  // A ray that starts inside or on the surface misses, so the roots below need only the entry
  // point.
  if ((ray.from - nearest(ray.from)).SquaredLength() <= radius * radius) return false;

  float distance = ray.length;
  const auto consider = [&](float found) {
    if (found >= 0 && found < distance) distance = found;
  };
  for (const Vec3& end : shape.ends) {  // the spherical caps
    const Vec3 from = ray.from - end;
    const float b = Dot(from, ray.direction);
    const float c = from.SquaredLength() - radius * radius;
    // With the centre 5 ahead and radius 1, b = -5 and c = 24, so the hit is at 5 - 1 = 4.
    if (b * b >= c) consider(-b - std::sqrt(b * b - c));
  }
  if (squaredLength > 0) {  // the cylinder
    const Vec3 from = ray.from - shape.ends[0];
    // The whole quadratic is multiplied by squaredLength to avoid normalising the axis. It tends
    // to zero for rays parallel to the axis, which can only enter through a cap.
    const float a = squaredLength - Square(Dot(segment, ray.direction));
    const float b = squaredLength * Dot(from, ray.direction) - Dot(from, segment) * Dot(segment, ray.direction);
    const float c = squaredLength * (from.SquaredLength() - radius * radius) - Square(Dot(from, segment));
    if (a > 1e-9f && b * b >= a * c) {
      const float found = (-b - std::sqrt(b * b - a * c)) / a;
      const float along = Dot(from + ray.direction * found, segment);
      // Both limits are scaled by squaredLength as well; hits beyond the segment's ends are left
      // to the spheres.
      if (along > 0 && along < squaredLength) consider(found);
    }
  }
  if (distance >= ray.length) return false;
  const Vec3 point = ray.from + ray.direction * distance;
  best.distance = distance;
  // The direction from the nearest axis point is right for caps and cylinder alike.
  best.normal = (point - nearest(point)).Normalized();
  return true;
}

}  // namespace engine
