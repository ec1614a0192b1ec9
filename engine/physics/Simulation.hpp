#pragma once
#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>

#include "engine/physics/Actor.hpp"
#include "engine/physics/BuiltinWheel.hpp"
#include "engine/physics/ContactListener.hpp"
#include "engine/physics/Joint.hpp"
#include "engine/physics/Physics.hpp"

/// Internal state of the physics system; private to engine/physics.
namespace engine {

Body* FindOwningBody(const Object& object);  ///< the nearest enabled Body on the object or an ancestor

/// Bullet's dynamics world with our own continuous collision detection (CCD); Bullet's skips compound shapes.
class BulletWorld : public btDiscreteDynamicsWorld {
 public:
  BulletWorld(Physics::Impl& owner, btDispatcher* dispatcher, btBroadphaseInterface* broadphase,
              btConstraintSolver* solver, btCollisionConfiguration* configuration)
      : btDiscreteDynamicsWorld(dispatcher, broadphase, solver, configuration), owner_(owner) {}

 private:
  void integrateTransforms(btScalar step) override;
  void Sweep(Actor& actor, const RigidTransform& before);
  Physics::Impl& owner_;
  std::vector<RigidTransform> previousTransforms_;
};

/// Broadphase filter: layer masks, and no static-static, trigger-trigger or same-actor pairs.
struct PairFilter : btOverlapFilterCallback {
  bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
};

/// The objects that make up one Bullet simulation.
struct BulletState {
  explicit BulletState(Physics::Impl& owner);
  static btDefaultCollisionConstructionInfo SmallPools();

  btDefaultCollisionConfiguration configuration{SmallPools()};
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  PairFilter filter;
  BulletWorld world;
};

/// The Bullet constraint behind a Joint.
struct Constraint {
  explicit Constraint(Joint& component) : joint(component) {}

  Joint& joint;
  bool orphaned = false;  ///< the connected body was destroyed
  Actor* own = nullptr;
  Actor* other = nullptr;  ///< null: the world
  RigidTransform inOwn;    ///< the joint's frame in each object's local space
  RigidTransform inOther;
  Vec3 ownCentre;  ///< the centres of mass that Bullet's frames were computed for
  Vec3 otherCentre;
  std::unique_ptr<btGeneric6DofSpring2Constraint> bulletConstraint;
};

struct Physics::Impl {
  Impl(Physics& owner, const PhysicsRules& rules);
  ~Impl();

  // ---- adding and removing actors (Registration.cpp) ----
  void Add(Collider& collider);
  void Remove(Collider& collider);
  void Add(Body& body);
  void Remove(Body& body);
  Actor& CreateActor(Body* body);
  void DestroyActor(Actor& actor);
  void WakeAll();  ///< a sleeping body's support may have been removed
  void Flush();    ///< builds the Bullet objects of new and dirty actors
  void Rebuild(Actor& actor);
  void ComputeMassProperties(Actor& actor);
  void CreateCollisionObjects(ShapeInstance& instance);
  void WeldBoundaryEdges();  ///< deactivates edges shared by adjacent static meshes

  // ---- stepping (Physics.cpp) ----
  void SyncToBullet(Actor& actor, float step);
  void SyncFromBullet(Actor& actor);
  void SyncColliders(Actor& actor);
  void MoveStaticActor(Actor& actor);
  void MoveObject(btCollisionObject& object, const ShapeInstance& instance);
  int SubstepCount(float step) const;

  // ---- joints (Joints.cpp) ----
  void CreateConstraint(Constraint& constraint);
  void UpdateConstraint(Constraint& constraint, float step);
  void RemoveBrokenJoints();

  // ---- contact and trigger events (Contacts.cpp) ----
  void CollectContacts();
  void DispatchContacts();

  /// Traverses the static actors' AABB tree and visits each actor whose bounding box passes `overlaps`.
  template <class Overlaps, class Visit>
  void TraverseStatic(const Overlaps& overlaps, const Visit& visit) const {
    constexpr int kStackSize = 128;
    const btDbvtNode* stack[kStackSize];
    int top = 0;
    if (staticTree.m_root) stack[top++] = staticTree.m_root;
    while (top) {
      const btDbvtNode* node = stack[--top];
      if (!overlaps(Box{FromBullet(node->volume.Mins()), FromBullet(node->volume.Maxs())})) continue;
      if (node->isleaf()) {
        visit(*static_cast<const Actor*>(node->data));
      } else {
        stack[top++] = node->childs[0];
        stack[top++] = node->childs[1];
      }
    }
  }
  RayHit CastStatic(const Ray& ray, const RayFilter& filter) const;

  Physics& physics;
  const PhysicsRules& rules;
  const std::array<uint32_t, 32> collisionMasks;
  std::vector<std::unique_ptr<Actor>> actors;
  std::vector<Actor*> bodies;  ///< ancestors before descendants
  btDbvt staticTree;           ///< dynamic AABB tree of the static actors, for raycasts
  std::unique_ptr<BulletState> bullet;
  std::vector<std::unique_ptr<ShapeInstance>> removed;  ///< kept alive until their actor is rebuilt
  std::vector<std::unique_ptr<Constraint>> constraints;
  std::vector<BuiltinWheel*> wheels;
  uint32_t lastId = 0;
  bool dirty = false;
  bool boundariesChanged = false;
  double lastTime = 0;  ///< of the last step
  float lastStep = 0;
  bool interpolated = false;  ///< objects hold interpolated poses instead of simulated ones

  /// Two actors in contact, or a trigger and an actor that overlaps it.
  struct Pair {
    uint64_t key;
    Ref<Collider> a;  ///< the trigger, if there is one
    Ref<Collider> b;
    Ref<Object> objectA;
    Ref<Object> objectB;
    Vec3 velocityA;
    Vec3 velocityB;
    bool hasImpulse = false;
    size_t first = 0;  ///< range of its contact points, whose normals point towards a
    size_t count = 0;
    bool operator<(const Pair& other) const { return key < other.key; }
  };
  struct PairSet {
    std::vector<Pair> now;
    std::vector<Pair> before;
    std::vector<ContactPoint> points;
  };
  PairSet contacts;
  PairSet triggers;
};

}  // namespace engine
