// One step: what the program changed goes to the library, what the library moved comes back.
#include <BulletCollision/BroadphaseCollision/btCollisionAlgorithm.h>

#include <algorithm>
#include <cstring>

#include "engine/physics/MeshCollider.hpp"
#include "engine/physics/Simulation.hpp"
#include "engine/physics/Terrain.hpp"

namespace engine {

namespace {

/// Bit by bit: whether something was changed, not whether it looks the same.
template <class T>
bool Same(const T& a, const T& b) {
  return std::memcmp(&a, &b, sizeof(T)) == 0;  // NOLINT(bugprone-suspicious-memory-comparison)
}

/// A body that goes slower needs no sweep.
constexpr float kSweptStep = 0.15f;  // m

/// Whether one is a surface that has no triangle near the other.
bool IsAloof(const btBroadphaseProxy& one, const btBroadphaseProxy& other) {
  const auto& object = *static_cast<const btCollisionObject*>(one.m_clientObject);
  if (!object.getCollisionShape()->isConcave()) return false;
  struct Finder : btTriangleCallback {
    bool found = false;
    void processTriangle(btVector3*, int, int) override { found = true; }
  } finder;
  constexpr float kMargin = 0.1f;  // m
  btVector3 low, high;
  btTransformAabb(other.m_aabbMin, other.m_aabbMax, kMargin, object.getWorldTransform().inverse(), low, high);
  static_cast<const btConcaveShape*>(object.getCollisionShape())->processAllTriangles(&finder, low, high);
  return !finder.found;
}

/// The box around a track's barriers or kerbs holds every car all the time. One look for the whole car is much quicker
/// than the library's for each of its hulls.
void CollidePair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  if (!dispatcher.needsCollision(static_cast<const btCollisionObject*>(pair.m_pProxy0->m_clientObject),
                                 static_cast<const btCollisionObject*>(pair.m_pProxy1->m_clientObject)))
    return;
  if (!IsAloof(*pair.m_pProxy0, *pair.m_pProxy1) && !IsAloof(*pair.m_pProxy1, *pair.m_pProxy0))
    return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
  if (btCollisionAlgorithm* old = std::exchange(pair.m_algorithm, nullptr)) {  // with the contacts that it keeps
    old->~btCollisionAlgorithm();
    dispatcher.freeCollisionAlgorithm(old);
  }
}

}  // namespace

Library::Library(Physics::Impl& owner) : world(owner, &dispatcher, &broadphase, &solver, &configuration) {
  world.getPairCache()->setOverlapFilterCallback(&filter);
  dispatcher.setNearCallback(CollidePair);
  world.setForceUpdateAllAabbs(false);
  world.getDispatchInfo().m_useContinuous = false;
  world.getSolverInfo().m_numIterations = 10;
  world.getSolverInfo().m_solverMode = SOLVER_USE_WARMSTARTING | SOLVER_SIMD | SOLVER_USE_2_FRICTION_DIRECTIONS;
}

Physics::Impl::Impl(Physics& owner, const PhysicsRules& known)
    : physics(owner), rules(known), meetings(known.Meetings()) {}

Physics::Impl::~Impl() = default;

Physics::Physics(World& world, Asset<PhysicsRules> rules)
    : world_(world),
      rules_(rules ? std::move(rules) : std::make_shared<PhysicsRules>()),
      impl_(std::make_unique<Impl>(*this, *rules_)) {}

Physics::~Physics() = default;

void Physics::AddTypes(ComponentTypes& types) {
  types.Add<Body, BoxCollider, SphereCollider, CapsuleCollider, MeshCollider, TerrainCollider, Joint, BuiltinWheel>();
}

void Physics::RegisterLoaders(Resources& resources) {
  resources.RegisterLoader<CollisionMesh>(".glb", CollisionMesh::Read);
  resources.RegisterLoader<Terrain>(".terrain", Terrain::Read);
  resources.RegisterLoader<PhysicsRules>(".yaml", PhysicsRules::Read);
}

// ---- frames ----

void Physics::BeginFrame() {
  Impl& d = *impl_;
  if (std::exchange(d.shown, false)) {
    std::vector<Thing*> back;
    for (Thing* thing : d.bodies)
      if (thing->body->GetSlot() && thing->GetObject().PoseVersion() == thing->version) back.push_back(thing);
    for (Thing* thing : back) thing->GetObject().SetPositionAndRotation(thing->position, thing->rotation);
    for (Thing* thing : back) thing->version = thing->SeenVersion();
  }
  for (size_t i = 0; i < d.things.size(); ++i) {
    Thing& thing = *d.things[i];
    if (thing.body || thing.stale) continue;
    const Part& part = *thing.parts.front();
    const Object& object = thing.GetObject();
    if (object.PoseVersion() == thing.version && object.layer == part.layer) continue;
    if (object.layer != part.layer || BodyAbove(object)) {
      part.collider.Changed();
      --i;
    } else {
      d.MoveStill(thing);
    }
  }
}

void Physics::AfterSteps() {
  Impl& d = *impl_;
  const bool any = std::any_of(d.bodies.begin(), d.bodies.end(), [](Thing* thing) { return thing->body->interpolate; });
  if (!any || d.lastStep <= 0) return;
  const float share = std::clamp(static_cast<float>((world_.Time() - d.lastTime) / d.lastStep), 0.0f, 1.0f);
  std::vector<Thing*> moved;
  for (Thing* thing : d.bodies)
    if (thing->body->GetSlot() && thing->GetObject().PoseVersion() == thing->version) moved.push_back(thing);
  for (Thing* thing : moved) {
    const bool between = thing->body->interpolate;
    thing->GetObject().SetPositionAndRotation(
        between ? Lerp(thing->previousPosition, thing->position, share) : thing->position,
        between ? Nlerp(thing->previousRotation, thing->rotation, share) : thing->rotation);
  }
  for (Thing* thing : moved) thing->version = thing->SeenVersion();
  d.shown = true;
}

// ---- steps ----

void Physics::Simulate(float step) {
  Impl& d = *impl_;
  d.lastTime = world_.Time();
  d.lastStep = step;
  for (size_t i = 0; i < d.bodies.size(); ++i) d.FollowParts(*d.bodies[i]);
  d.Flush();
  if (d.bodies.empty()) return d.TellContacts();  // of the end of the last ones
  BuiltinWheel::ShareMass(d.wheels);
  for (BuiltinWheel* wheel : d.wheels) wheel->Step(*this, step);
  for (Thing* thing : d.bodies) d.TakeOver(*thing, step);

  const int cuts = d.Cuts(step);
  const float part = step / static_cast<float>(cuts);
  d.contacts.points.clear();
  d.contacts.now.clear();
  d.triggers.now.clear();
  for (int i = 0; i < cuts; ++i) {
    for (const auto& tie : d.ties) d.Drive(*tie, part);
    for (Thing* thing : d.bodies) {  // the library forgets the forces after each part
      thing->rigid->applyCentralForce(ToBullet(thing->body->force_));
      thing->rigid->applyTorque(ToBullet(thing->body->torque_));
    }
    d.library->world.stepSimulation(part, 0);  // no substeps: exactly one of this length
    d.CollectContacts();
  }
  for (Thing* thing : d.bodies) d.GiveBack(*thing);
  for (Thing* thing : d.bodies) thing->version = thing->SeenVersion();
  d.BreakTies();
  d.TellContacts();
}

/// Colliders that were moved, put on another layer, or destroyed.
void Physics::Impl::FollowParts(Thing& thing) {
  for (size_t i = 0; i < thing.parts.size(); ++i) {
    Part& part = *thing.parts[i];
    if (!part.solid) continue;
    const Object& object = part.collider.GetObject();
    if (!part.IsAlive()) {
      Remove(part.collider);
      --i;
      continue;
    }
    const Pose pose = Part::PoseIn(part.collider, &thing.body->GetObject());
    if (Same(pose, part.inThing) && part.layer == object.layer) continue;
    if (part.layer != object.layer || !Same(pose.scale, part.inThing.scale) ||
        !object.IsDescendantOf(thing.body->GetObject())) {
      part.collider.Changed();
      --i;
      continue;
    }
    part.inThing = pose;
    if (part.trigger) continue;
    const auto found = std::find(thing.solids.begin(), thing.solids.end(), &part);
    if (found == thing.solids.end()) continue;
    thing.compound->updateChildTransform(static_cast<int>(found - thing.solids.begin()),
                                         part.ShapeTransform(Frame(pose.position - thing.centre, pose.rotation)));
  }
}

void Physics::Impl::MoveStill(Thing& thing) {
  Part& part = *thing.parts.front();
  const Pose pose = part.collider.GetObject().GetPose();
  thing.version = part.collider.GetObject().PoseVersion();
  if (Same(pose, part.inThing)) return;
  if (!part.trigger) WakeAll();
  if (!Same(pose.scale, part.inThing.scale) || part.shape.kind == ColliderShape::Surface) {
    part.collider.Changed();
    return;
  }
  part.inThing = pose;
  thing.Place();
  btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(thing.low), ToBullet(thing.high));
  stillTree.update(thing.leaf, volume);
  for (const auto& object : thing.still) MoveObject(*object, part);
  if (part.ghost) MoveObject(*part.ghost, part);
}

void Physics::Impl::MoveObject(btCollisionObject& object, const Part& part) {
  object.setWorldTransform(part.ShapeTransform(part.frame));
  object.setInterpolationWorldTransform(object.getWorldTransform());
  if (object.getUserIndex() == kTrigger) object.forceActivationState(DISABLE_DEACTIVATION);  // or it misses what stands
  library->world.updateSingleAabb(&object);
}

void Physics::Impl::TakeOver(Thing& thing, float step) {
  Body& body = *thing.body;
  btRigidBody& rigid = *thing.rigid;
  if (!body.GetSlot()) return;
  const Thing::Applied wanted{body.mass,     body.drag,      body.angularDrag,
                              body.gravity,  body.kinematic, body.gravity ? physics.gravity : Vec3{},
                              body.Inertia()};
  if (!(wanted == thing.applied)) {
    const bool wasKinematic = std::exchange(thing.applied, wanted).kinematic;
    if (wasKinematic != body.kinematic) {
      const int flag = btCollisionObject::CF_KINEMATIC_OBJECT;
      rigid.setCollisionFlags(body.kinematic ? rigid.getCollisionFlags() | flag : rigid.getCollisionFlags() & ~flag);
      thing.ReadPose();
      thing.PutRigid();
      rigid.setInterpolationWorldTransform(rigid.getWorldTransform());  // it was put there, and doesn't push its way
    }
    const float mass = std::max(body.mass, 1e-6f);
    rigid.setMassProps(body.kinematic ? 0 : mass, ToBullet(body.kinematic ? Vec3{} : wanted.inertia));
    rigid.setCollisionFlags(rigid.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT);
    rigid.setGravity(ToBullet(wanted.pull));
    // The library's damping is the share lost in a second, ours the rate at which it is lost.
    const auto damping = [&](float rate) { return 1 - std::pow(1 - Clamp01(rate * step), 1 / step); };
    rigid.setDamping(damping(body.drag), damping(body.angularDrag));
    rigid.updateInertiaTensor();
    rigid.activate(true);
  }
  if (body.GetObject().PoseVersion() != thing.version) {
    const Pose& pose = body.GetObject().GetPose();
    thing.version = body.GetObject().PoseVersion();
    if (!Same(pose.position, thing.position) || !Same(pose.rotation, thing.rotation)) {
      thing.ReadPose();
      thing.PutRigid();
      rigid.updateInertiaTensor();
      rigid.activate(true);
      library->world.updateSingleAabb(&rigid);
    }
  }
  if (!body.kinematic && (!Same(body.velocity, thing.velocity) || !Same(body.angularVelocity, thing.angularVelocity))) {
    rigid.setLinearVelocity(ToBullet(body.velocity));
    rigid.setAngularVelocity(ToBullet(body.angularVelocity));
    rigid.activate(true);
  }
  if (!Same(body.force_, Vec3{}) || !Same(body.torque_, Vec3{})) rigid.activate(true);
  thing.velocityBefore = body.velocity;
}

void Physics::Impl::GiveBack(Thing& thing) {
  Body& body = *thing.body;
  btRigidBody& rigid = *thing.rigid;
  body.force_ = body.torque_ = {};
  thing.previousPosition = thing.position;
  thing.previousRotation = thing.rotation;
  if (!body.GetSlot()) return;
  if (!body.kinematic && rigid.isActive()) {
    const btTransform& transform = rigid.getWorldTransform();
    thing.rotation = FromBullet(transform.getRotation());
    thing.position = FromBullet(transform.getOrigin()) - thing.rotation * thing.centre;
    const float turn = rigid.getAngularVelocity().length();
    if (turn > body.maxAngularVelocity)
      rigid.setAngularVelocity(rigid.getAngularVelocity() * (body.maxAngularVelocity / turn));
    body.GetObject().SetPositionAndRotation(thing.position, thing.rotation);
  }
  if (!body.kinematic || rigid.isActive()) {
    body.velocity = thing.velocity = FromBullet(rigid.getLinearVelocity());
    body.angularVelocity = thing.angularVelocity = FromBullet(rigid.getAngularVelocity());
  }
  thing.Place();
  for (const auto& part : thing.parts)
    if (part->ghost) MoveObject(*part->ghost, *part);
}

/// Two bodies that close in by more than half a metre in a step would end up inside each other and could pass: such a
/// step is cut up.
int Physics::Impl::Cuts(float step) const {
  constexpr float kLongest = 0.5f;  // m
  float most = 0;
  for (size_t i = 0; i < bodies.size(); ++i) {
    if (!bodies[i]->body->continuous || bodies[i]->solids.empty()) continue;
    for (size_t k = i + 1; k < bodies.size(); ++k) {
      const Thing &a = *bodies[i], &b = *bodies[k];
      if (!b.body->continuous || b.solids.empty()) continue;
      const float closing = Distance(a.body->velocity, b.body->velocity) * step;
      if (closing <= kLongest) continue;
      const float reach = (Distance(a.low, a.high) + Distance(b.low, b.high)) / 2;
      if (Distance(a.position, b.position) < reach + closing) most = std::max(most, closing);
    }
  }
  constexpr float kMostCuts = 16;  // a body that was thrown at a senseless speed must not stop the game
  return static_cast<int>(std::clamp(std::ceil(most / kLongest), 1.0f, kMostCuts));
}

// ---- no tunnelling ----

namespace {

/// The box around a body at both ends of a step.
class Passage {
 public:
  Passage(const Thing& thing, const Frame& before, const Frame& after) : half_(thing.half), ends_{before, after} {
    for (Frame& end : ends_) {
      end.position = end.ToWorld(thing.middle - thing.centre);
      const Vec3 reach{Extent(end, Vec3::kRight), Extent(end, Vec3::kUp), Extent(end, Vec3::kForward)};
      bounds_.Add(end.position - reach);
      bounds_.Add(end.position + reach);
    }
  }

  bool Meets(const Vec3& low, const Vec3& high) const {
    return low.x <= bounds_.high.x && high.x >= bounds_.low.x && low.y <= bounds_.high.y && high.y >= bounds_.low.y &&
           low.z <= bounds_.high.z && high.z >= bounds_.low.z;
  }

  /// False only when it surely doesn't cross this part.
  bool MayCross(const Part& part) const {
    if (part.shape.kind != ColliderShape::Surface || !part.isAtOrigin) return true;
    bool may = false;
    part.shape.surface->tree.VisitBox(bounds_,
                                      [&](const TriangleTree::Triangle& triangle) { may = may || MayCross(triangle); });
    return may;
  }

 private:
  /// How far the box reaches from its middle, in lengths of the direction.
  float Extent(const Frame& end, const Vec3& direction) const {
    const Vec3 along = end.TurnBack(direction) * half_;
    return std::abs(along.x) + std::abs(along.y) + std::abs(along.z);
  }

  bool MayCross(const TriangleTree::Triangle& triangle) const {
    const Vec3 normal = Cross(triangle.toSecond, triangle.toThird);
    const auto side = [&](const Frame& end) {
      const float height = Dot(normal, end.position - triangle.corner), reach = Extent(end, normal);
      return height > reach ? 1 : height < -reach ? -1 : 0;
    };
    if (side(ends_[0]) * side(ends_[1]) > 0) return false;
    TriangleTree::Box box;
    for (const Vec3& edge : {Vec3{}, triangle.toSecond, triangle.toThird}) box.Add(triangle.corner + edge);
    return Meets(box.low, box.high);
  }

  Vec3 half_;
  Frame ends_[2];
  TriangleTree::Box bounds_;
};

}  // namespace

/// After the library has moved the bodies, no corner may have crossed a surface that stands. What went too far is taken
/// back along the surface's normal only, so a car keeps its way along a wall. The speed is left to the contact that
/// forms in the next step.
void BulletWorld::integrateTransforms(btScalar step) {
  before_.clear();
  for (Thing* thing : owner_.bodies) before_.emplace_back(thing->rigid->getWorldTransform());
  btDiscreteDynamicsWorld::integrateTransforms(step);
  for (size_t i = 0; i < before_.size(); ++i)
    if (owner_.bodies[i]->body->continuous) Sweep(*owner_.bodies[i], before_[i]);
}

void BulletWorld::Sweep(Thing& thing, const Frame& before) {
  // Corners stop just before the surface, where the margin still touches. Boxes have none: between two of them there is
  // a contact only when they overlap.
  constexpr float kGap = 0.002f, kOverlap = 0.005f;  // m
  const bool hasBox = std::any_of(thing.solids.begin(), thing.solids.end(),
                                  [](const Part* part) { return part->shape.kind == ColliderShape::Box; });
  btTransform now = thing.rigid->getWorldTransform();
  if ((FromBullet(now.getOrigin()) - before.position).SquaredLength() < kSweptStep * kSweptStep) return;
  const RayFilter filter{.layers = thing.meets, .triggers = false};
  const Frame after(now);
  // Nearly always there is only the road below, and that is quicker to see than with a ray for each corner.
  const Passage passage(thing, before, after);
  bool isNear = false;
  owner_.Walk([&](const Vec3& low, const Vec3& high) { return !isNear && passage.Meets(low, high); },
              [&](const Thing& still) { isNear = still.MayMeet(filter) && passage.MayCross(*still.parts.front()); });
  if (!isNear) return;
  const Vec3 middle = before.ToWorld(thing.middle - thing.centre);
  Vec3 shift;
  for (const Vec3& corner : thing.corners) {
    const Vec3 from = before.ToWorld(corner - thing.centre);
    const Vec3 move = after.ToWorld(corner - thing.centre) + shift - from;
    const float length = move.Length();
    if (length < 1e-4f) continue;
    const RayHit hit = owner_.CastStill({from, move / length, length}, filter);
    // A corner that has sunk in may always come back to the side where its body is.
    if (!hit || Dot(hit.normal, middle - hit.point) < 0) continue;
    const float gap = hasBox && dynamic_cast<const BoxCollider*>(hit.collider) ? -kOverlap : kGap;
    const float depth = -Dot(hit.normal, move) * (1 - hit.distance / length) + gap;
    if (depth > 0) shift += hit.normal * depth;
  }
  if (shift.SquaredLength() == 0) return;
  now.setOrigin(now.getOrigin() + ToBullet(shift));
  thing.rigid->setWorldTransform(now);
  thing.rigid->setInterpolationWorldTransform(now);
}

}  // namespace engine
