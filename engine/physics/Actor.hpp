#pragma once
#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <span>

#include "engine/math/Numbers.hpp"
#include "engine/physics/Body.hpp"
#include "engine/physics/Collider.hpp"
#include "engine/physics/PhysicsRules.hpp"

/// The simulation's view of bodies and colliders; private to engine/physics.
namespace engine {

inline btVector3 ToBullet(const Vec3& v) {
  return {v.x, v.y, v.z};
}
inline Vec3 FromBullet(const btVector3& v) {
  return {v.x(), v.y(), v.z()};
}
inline btQuaternion ToBullet(const Quat& q) {
  return {q.x, q.y, q.z, q.w};
}
inline Quat FromBullet(const btQuaternion& q) {
  return {q.x(), q.y(), q.z(), q.w()};
}

/// A position and a rotation, stored as basis vectors to transform many points cheaply.
struct RigidTransform {
  Vec3 position;
  Vec3 right = Vec3::kRight;
  Vec3 up = Vec3::kUp;
  Vec3 forward = Vec3::kForward;

  RigidTransform() = default;
  RigidTransform(const Vec3& origin, const Quat& rotation)
      : position(origin),
        right(rotation * Vec3::kRight),
        up(rotation * Vec3::kUp),
        forward(rotation * Vec3::kForward) {}
  explicit RigidTransform(const btTransform& transform)
      : position(FromBullet(transform.getOrigin())),
        right(FromBullet(transform.getBasis().getColumn(0))),
        up(FromBullet(transform.getBasis().getColumn(1))),
        forward(FromBullet(transform.getBasis().getColumn(2))) {}

  Vec3 Rotate(const Vec3& v) const { return right * v.x + up * v.y + forward * v.z; }
  Vec3 InverseRotate(const Vec3& v) const { return {Dot(v, right), Dot(v, up), Dot(v, forward)}; }
  Vec3 ToWorld(const Vec3& v) const { return position + Rotate(v); }
  Vec3 ToLocal(const Vec3& v) const { return InverseRotate(v - position); }
  btTransform ToBulletTransform() const {
    return btTransform(btMatrix3x3(right.x, up.x, forward.x, right.y, up.y, forward.y, right.z, up.z, forward.z),
                       ToBullet(position));
  }
};

/// Ray-AABB slab test: whether the ray enters a box before its nearest hit so far.
class RayBoxTest {
 public:
  RayBoxTest(const Ray& ray, const RayHit& best) : from_(ray.from), best_(best) {
    const auto invert = [](float d) { return 1 / (std::abs(d) > 1e-20f ? d : 1e-20f); };
    inverse_ = {invert(ray.direction.x), invert(ray.direction.y), invert(ray.direction.z)};
  }
  bool operator()(const Box& box) const {
    const Vec3 a = (box.low - from_) * inverse_;
    const Vec3 b = (box.high - from_) * inverse_;
    const float enter = std::max({std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z), 0.0f});
    return enter <= std::min({std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z), best_.distance});
  }

 private:
  const Vec3& from_;
  const RayHit& best_;
  Vec3 inverse_;
};

/// The user index of a Bullet collision object. The user pointer is an Actor for kBody, otherwise a ShapeInstance.
enum : int { kBody, kStatic, kTrigger };

struct Actor;

constexpr float kMinMass = 1e-6f;  ///< kg; Bullet treats a mass of zero as static

/// One collider in the simulation: its Bullet shapes and its data for raycasts.
struct ShapeInstance {
  ShapeInstance(Collider& collider, Actor& actor);

  Collider& collider;
  Actor& actor;
  uint32_t id = 0;

  // ---- snapshot of the collider, to detect changes ----
  Pose localPose;  ///< relative to the body's object, but with the world scale
  int layer = 0;
  bool trigger = false;
  const PhysicsMaterial* material = nullptr;
  uint32_t layerBit = 1;
  uint32_t collisionMask = ~0u;

  // ---- Bullet ----
  ColliderShape shape;
  std::unique_ptr<btCollisionShape> bulletShape;
  std::unique_ptr<btCollisionShape> wallShape;  ///< the walls of a triangle mesh; `bulletShape` then holds the floor
  std::unique_ptr<btCollisionObject> triggerObject;  ///< triggers only
  std::vector<uint8_t> activeEdges;                  ///< triangle meshes only

  // ---- raycasts ----
  struct Plane {
    Vec3 normal;
    float distance;
  };
  std::vector<Plane> planes;  ///< faces of a box or convex hull, in local space
  RigidTransform frame;       ///< world transform after the last step
  bool isIdentity = false;    ///< the world transform is the identity
  Box bounds;                 ///< in the world

  /// A collider's pose relative to its body. Composed from local poses only, so it has no rounding error that depends
  /// on the body's position.
  static Pose PoseRelativeTo(const Collider& collider, const Object* body);
  void Build(const PhysicsRules& rules, const std::array<uint32_t, 32>& collisionMasks);
  void UpdateBounds(const RigidTransform& actorTransform);
  btTransform ShapeTransform(const RigidTransform& pose) const;  ///< adds a box's centre: Bullet's boxes have none
  bool IsAlive() const { return collider.GetSlot(); }
  std::vector<Vec3> Vertices() const;  ///< of a convex shape that encloses it, in local space
  bool Cast(const Ray& ray, RayHit& best) const;
  void CastBundle(std::span<const Ray> rays, RayHit* hits) const;  ///< triangle meshes only

 private:
  void BuildConvexHull(const std::vector<Vec3>& points);
  void BuildTriangleMesh();
  bool CastConvex(const Ray& ray, RayHit& best) const;
  bool CastCapsule(const Ray& ray, RayHit& best) const;
};

/// A rigid body with its colliders, or a single static collider.
struct Actor {
  explicit Actor(Body* owner) : body(owner) {}

  Body* const body;
  uint32_t id = 0;
  std::vector<std::unique_ptr<ShapeInstance>> instances;
  bool dirty = true;  ///< its colliders have changed

  // ---- Bullet ----
  std::unique_ptr<btRigidBody> rigidBody;
  std::unique_ptr<btCompoundShape> compound;
  std::vector<ShapeInstance*> solidShapes;  ///< non-trigger shapes, by child index in the compound
  std::vector<std::unique_ptr<btCollisionObject>> staticObjects;  ///< static actors only
  std::vector<Vec3> hullVertices;                                 ///< convex hull of all shapes, swept for CCD
  Vec3 hullCentre;       ///< centre of the hull's local AABB; decides which side of a mesh the body is on
  Vec3 hullHalfExtents;  ///< half extents of that AABB
  uint32_t layers = 0;
  uint32_t collisionMask = 0;

  // ---- a body's state ----
  Vec3 centreOfMass;      ///< relative to the object, in world units
  Vec3 unitInertia;       ///< m², inertia per unit mass; zero without colliders
  Vec3 position;          ///< of the object, after the last step
  Vec3 previousPosition;  ///< one step earlier, for interpolation
  Quat rotation;
  Quat previousRotation;
  uint32_t poseVersion = 0;  ///< the object's PoseVersion when last synchronised
  Vec3 velocity;             ///< as last written to the component
  Vec3 angularVelocity;      ///< likewise
  Vec3 velocityBefore;       ///< before the current step
  /// The Body's properties as last passed to Bullet.
  struct Properties {
    float mass = -1;
    float drag = 0;
    float angularDrag = 0;
    bool gravity = true;
    bool kinematic = false;
    Vec3 acceleration;
    Vec3 inertia;
    bool operator==(const Properties&) const = default;
  } applied;

  Box bounds;                  ///< of all shapes, in the world
  btDbvtNode* leaf = nullptr;  ///< a static actor's leaf in the AABB tree

  Object& GetObject() const { return body ? body->GetObject() : instances.front()->collider.GetObject(); }
  RigidTransform ObjectFrame() const { return {position, rotation}; }
  void ReadPose();
  uint32_t CurrentPoseVersion() const;  ///< refreshes the cached pose, so that later changes bump the version
  void UpdateBounds();                  ///< updates the shapes' world transforms and AABBs
  void TeleportRigidBody();             ///< teleports the Bullet body to the actor's pose
  bool PassesFilter(const RayFilter& filter) const {
    return (layers & filter.layers) && (!body || body != filter.ignore);
  }
  void Cast(const Ray& ray, const RayBoxTest& boxTest, const RayFilter& filter, RayHit& best) const;
};

}  // namespace engine
