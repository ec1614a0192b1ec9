#pragma once
#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <span>

#include "engine/math/Numbers.hpp"
#include "engine/physics/Body.hpp"
#include "engine/physics/Collider.hpp"
#include "engine/physics/PhysicsRules.hpp"

/// How the part's own sources see bodies and colliders; nobody else includes this.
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

/// A place and a turn, with the three axes ready for many points.
struct Frame {
  Vec3 position;
  Vec3 right = Vec3::kRight, up = Vec3::kUp, forward = Vec3::kForward;

  Frame() = default;
  Frame(const Vec3& place, const Quat& turn)
      : position(place), right(turn * Vec3::kRight), up(turn * Vec3::kUp), forward(turn * Vec3::kForward) {}
  explicit Frame(const btTransform& transform)
      : position(FromBullet(transform.getOrigin())),
        right(FromBullet(transform.getBasis().getColumn(0))),
        up(FromBullet(transform.getBasis().getColumn(1))),
        forward(FromBullet(transform.getBasis().getColumn(2))) {}

  Vec3 Turn(const Vec3& v) const { return right * v.x + up * v.y + forward * v.z; }
  Vec3 TurnBack(const Vec3& v) const { return {Dot(v, right), Dot(v, up), Dot(v, forward)}; }
  Vec3 ToWorld(const Vec3& v) const { return position + Turn(v); }
  Vec3 ToLocal(const Vec3& v) const { return TurnBack(v - position); }
  btTransform Transform() const {
    return btTransform(btMatrix3x3(right.x, up.x, forward.x, right.y, up.y, forward.y, right.z, up.z, forward.z),
                       ToBullet(position));
  }
};

/// Whether a ray gets to a box before its nearest hit so far.
class Reach {
 public:
  Reach(const Ray& ray, const RayHit& best) : from_(ray.from), best_(best) {
    const auto invert = [](float d) { return 1 / (std::abs(d) > 1e-20f ? d : 1e-20f); };
    inverse_ = {invert(ray.direction.x), invert(ray.direction.y), invert(ray.direction.z)};
  }
  bool operator()(const Vec3& low, const Vec3& high) const {
    const Vec3 a = (low - from_) * inverse_, b = (high - from_) * inverse_;
    const float enter = std::max({std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z), 0.0f});
    return enter <= std::min({std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z), best_.distance});
  }

 private:
  const Vec3& from_;
  const RayHit& best_;
  Vec3 inverse_;
};

/// What the library's objects carry as their number: who their user pointer is.
enum : int { kBody, kStill, kTrigger };  // a thing; a part; a part

struct Thing;

/// One collider as it takes part in the simulation.
struct Part {
  Part(Collider& collider, Thing& thing);

  Collider& collider;
  Thing& thing;
  uint32_t id = 0;

  // ---- as it was taken over; a change makes it anew or moves it ----
  Pose inThing;  ///< seen from the body's object; the scale is that in the world
  int layer = 0;
  bool trigger = false;
  const PhysicsMaterial* material = nullptr;
  uint32_t layerBit = 1, meets = ~0u;

  // ---- for the library ----
  ColliderShape shape;
  std::unique_ptr<btCollisionShape> solid;
  std::unique_ptr<btCollisionShape> steep;   ///< of a surface: its walls; the rest is in `solid`
  std::unique_ptr<btCollisionObject> ghost;  ///< of a trigger
  std::vector<uint8_t> realEdges;            ///< of a surface

  // ---- for rays ----
  struct Plane {
    Vec3 normal;
    float distance;
  };
  std::vector<Plane> planes;  ///< of a box or hull, in its own frame
  Frame frame;                ///< in the world, as of the last step
  bool isAtOrigin = false;    ///< ... neither moved nor turned
  Vec3 low, high;             ///< the box around it

  /// The pose of a collider seen from its body, from the poses between them only: exact, wherever the body is.
  static Pose PoseIn(const Collider& collider, const Object* body);
  void Make(const PhysicsRules& rules, const std::array<uint32_t, 32>& meetings);
  void Place(const Frame& thingFrame);
  btTransform ShapeTransform(const Frame& of) const;  ///< the library's boxes are centred
  bool IsAlive() const { return collider.GetSlot(); }
  std::vector<Vec3> Corners() const;  ///< in its own frame
  bool Cast(const Ray& ray, RayHit& best) const;
  void CastBundle(std::span<const Ray> rays, RayHit* hits) const;  ///< of a surface

 private:
  void MakeHull(const std::vector<Vec3>& points);
  void MakeSurface();
  bool CastPlanes(const Ray& ray, RayHit& best) const;
  bool CastRod(const Ray& ray, RayHit& best) const;
};

/// A body with its colliders, or one collider that stands.
struct Thing {
  explicit Thing(Body* owner) : body(owner) {}

  Body* const body;
  uint32_t id = 0;
  std::vector<std::unique_ptr<Part>> parts;
  bool stale = true;  ///< its colliders have changed

  // ---- for the library ----
  std::unique_ptr<btRigidBody> rigid;
  std::unique_ptr<btCompoundShape> compound;
  std::vector<Part*> solids;                              ///< by their number in the compound
  std::vector<std::unique_ptr<btCollisionObject>> still;  ///< of a standing thing
  std::vector<Vec3> corners;  ///< of the hull around everything: a flat wall is met by one of them first
  Vec3 middle;                ///< of these corners; a body belongs to the side of a surface where this point is
  Vec3 half;                  ///< of the box around them
  uint32_t layers = 0, meets = 0;

  // ---- a body's state ----
  Vec3 centre;                      ///< of mass, seen from the object, without its scale
  Vec3 inertiaShare;                ///< m²; times the mass: its inertia. None without colliders
  Vec3 position, previousPosition;  ///< of the object, after the last two steps
  Quat rotation, previousRotation;
  uint32_t version = 0;            ///< of the object's pose when it was last written or read
  Vec3 velocity, angularVelocity;  ///< as last written to the component
  Vec3 velocityBefore;             ///< the step
  struct Applied {
    float mass = -1, drag = 0, angularDrag = 0;
    bool gravity = true, kinematic = false;
    Vec3 pull, inertia;
    bool operator==(const Applied&) const = default;
  } applied;

  Vec3 low, high;              ///< the box around all parts
  btDbvtNode* leaf = nullptr;  ///< of a standing thing, in the tree for rays

  Object& GetObject() const { return body ? body->GetObject() : parts.front()->collider.GetObject(); }
  Frame ObjectFrame() const { return {position, rotation}; }
  void ReadPose();
  uint32_t SeenVersion() const;  ///< of the object's pose, so that later changes will show
  void Place();                  ///< its parts, for rays
  void PutRigid();               ///< moves the library's body to where the object is
  bool MayMeet(const RayFilter& filter) const { return (layers & filter.layers) && (!body || body != filter.ignore); }
  void Cast(const Ray& ray, const Reach& reach, const RayFilter& filter, RayHit& best) const;
};

}  // namespace engine
