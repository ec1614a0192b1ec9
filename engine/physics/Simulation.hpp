#pragma once
#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>

#include "engine/physics/BuiltinWheel.hpp"
#include "engine/physics/ContactListener.hpp"
#include "engine/physics/Joint.hpp"
#include "engine/physics/Physics.hpp"
#include "engine/physics/Thing.hpp"

/// What the system keeps; only the part's own sources include this.
namespace engine {

Body* BodyAbove(const Object& object);  ///< the nearest that is enabled, its own too

/// The library's world, with a sweep of our own against tunnelling: its own skips bodies of several shapes.
class BulletWorld : public btDiscreteDynamicsWorld {
 public:
  BulletWorld(Physics::Impl& owner, btDispatcher* dispatcher, btBroadphaseInterface* broadphase,
              btConstraintSolver* solver, btCollisionConfiguration* configuration)
      : btDiscreteDynamicsWorld(dispatcher, broadphase, solver, configuration), owner_(owner) {}

 private:
  void integrateTransforms(btScalar step) override;
  void Sweep(Thing& thing, const Frame& before);
  Physics::Impl& owner_;
  std::vector<Frame> before_;
};

/// Which pairs the library looks at.
struct PairFilter : btOverlapFilterCallback {
  bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
};

struct Library {
  explicit Library(Physics::Impl& owner);

  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  PairFilter filter;
  BulletWorld world;
};

/// A joint as the library holds it.
struct Tie {
  explicit Tie(Joint& component) : joint(component) {}

  Joint& joint;
  bool lost = false;                       ///< the other body has gone for good
  Thing *own = nullptr, *other = nullptr;  ///< no other: the world
  Frame inOwn, inOther;                    ///< in the frames of the objects
  Vec3 ownCentre, otherCentre;             ///< of mass, as the library was told
  std::unique_ptr<btGeneric6DofSpring2Constraint> constraint;
};

struct Physics::Impl {
  Impl(Physics& owner, const PhysicsRules& rules);
  ~Impl();

  // ---- who takes part (Members.cpp) ----
  void Add(Collider& collider);
  void Remove(Collider& collider);
  void Add(Body& body);
  void Remove(Body& body);
  Thing& NewThing(Body* body);
  void Drop(Thing& thing);
  void WakeAll();  ///< what they sleep on may be gone
  void Flush();    ///< makes what is new or has changed
  void Rebuild(Thing& thing);
  void MeasureMass(Thing& thing);
  void Stand(Part& part);
  void JoinBorders();  ///< seams between surfaces that stand side by side

  // ---- a step (Steps.cpp) ----
  void TakeOver(Thing& thing, float step);
  void GiveBack(Thing& thing);
  void FollowParts(Thing& thing);
  void MoveStill(Thing& thing);
  void MoveObject(btCollisionObject& object, const Part& part);
  int Cuts(float step) const;

  // ---- joints (Joints.cpp) ----
  void Make(Tie& tie);
  void Drive(Tie& tie, float step);
  void BreakTies();

  // ---- what touches (Contacts.cpp) ----
  void CollectContacts();
  void TellContacts();

  /// Calls `visit` for each thing that may meet the box; `visit` gives whether to go on.
  template <class Reaches, class Visit>
  void Walk(const Reaches& reaches, const Visit& visit) const {
    const btDbvtNode* stack[128];
    int top = 0;
    if (stillTree.m_root) stack[top++] = stillTree.m_root;
    while (top) {
      const btDbvtNode* node = stack[--top];
      if (!reaches(FromBullet(node->volume.Mins()), FromBullet(node->volume.Maxs()))) continue;
      if (node->isleaf()) {
        visit(*static_cast<const Thing*>(node->data));
      } else {
        stack[top++] = node->childs[0];
        stack[top++] = node->childs[1];
      }
    }
  }
  RayHit CastStill(const Ray& ray, const RayFilter& filter) const;

  Physics& physics;
  const PhysicsRules& rules;
  const std::array<uint32_t, 32> meetings;
  std::vector<std::unique_ptr<Thing>> things;
  std::vector<Thing*> bodies;  ///< those above others come first
  btDbvt stillTree;            ///< standing things, for rays
  std::unique_ptr<Library> library;
  std::vector<std::unique_ptr<Part>> removed;  ///< until their thing has been made anew
  std::vector<std::unique_ptr<Tie>> ties;
  std::vector<BuiltinWheel*> wheels;
  uint32_t lastId = 0;
  bool stale = false, bordersChanged = false;
  double lastTime = 0;  ///< of the last step
  float lastStep = 0;
  bool shown = false;  ///< objects stand where they are shown, not where the last step left them

  /// Two things that touch, or a trigger and what is in it.
  struct Pair {
    uint64_t key;
    Ref<Collider> a, b;  ///< a is the trigger
    Ref<Object> objectA, objectB;
    Vec3 velocityA, velocityB;
    bool pushed = false;
    size_t first = 0, count = 0;  ///< its points; their normals point towards a
    bool operator<(const Pair& other) const { return key < other.key; }
  };
  struct Touching {
    std::vector<Pair> now, before;
    std::vector<ContactPoint> points;
  } contacts, triggers;
};

}  // namespace engine
