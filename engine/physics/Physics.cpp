// The fixed step: copies changes from the components to Bullet, simulates, and copies the results back. Also render
// interpolation and continuous collision detection (CCD).
#include "engine/physics/Physics.hpp"

#include <BulletCollision/BroadphaseCollision/btCollisionAlgorithm.h>

#include <algorithm>
#include <cstring>

#include "engine/physics/MeshCollider.hpp"
#include "engine/physics/Simulation.hpp"
#include "engine/physics/Terrain.hpp"

namespace engine {

namespace {

/// Exact comparison for change detection; operator== on vectors and quaternions has a tolerance.
template <class T>
bool BitwiseEqual(const T& a, const T& b) {
  return std::memcmp(&a, &b, sizeof(T)) == 0;  // NOLINT(bugprone-suspicious-memory-comparison)
}

/// A body that moves less than this in a step needs no CCD sweep.
constexpr float kMinSweepDistance = 0.15f;  // m

/// Whether `one` is a triangle mesh with no triangle near the AABB of `other`.
bool IsMeshFarFrom(const btBroadphaseProxy& one, const btBroadphaseProxy& other) {
  const auto& object = *static_cast<const btCollisionObject*>(one.m_clientObject);
  if (!object.getCollisionShape()->isConcave()) return false;
  struct Finder : btTriangleCallback {
    bool found = false;
    void processTriangle(btVector3*, int, int) override { found = true; }
  } finder;
  constexpr float kMargin = 0.1f;  // m
  btVector3 low;
  btVector3 high;
  btTransformAabb(other.m_aabbMin, other.m_aabbMax, kMargin, object.getWorldTransform().inverse(), low, high);
  static_cast<const btConcaveShape*>(object.getCollisionShape())->processAllTriangles(&finder, low, high);
  return !finder.found;
}

/// Narrowphase callback with an early out. The AABB of a track's barriers or kerbs always contains every car, and one
/// BVH query for the whole car is much cheaper than Bullet's query for each of its hulls.
void CollidePair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  if (!dispatcher.needsCollision(static_cast<const btCollisionObject*>(pair.m_pProxy0->m_clientObject),
                                 static_cast<const btCollisionObject*>(pair.m_pProxy1->m_clientObject)))
    return;
  if (!IsMeshFarFrom(*pair.m_pProxy0, *pair.m_pProxy1) && !IsMeshFarFrom(*pair.m_pProxy1, *pair.m_pProxy0))
    return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
  if (btCollisionAlgorithm* old = std::exchange(pair.m_algorithm, nullptr)) {  // also drops its cached contacts
    old->~btCollisionAlgorithm();
    dispatcher.freeCollisionAlgorithm(old);
  }
}

}  // namespace

BulletState::BulletState(Physics::Impl& owner) : world(owner, &dispatcher, &broadphase, &solver, &configuration) {
  world.getPairCache()->setOverlapFilterCallback(&filter);
  dispatcher.setNearCallback(CollidePair);
  world.setForceUpdateAllAabbs(false);
  world.getDispatchInfo().m_useContinuous = false;
  constexpr int kSolverIterations = 10;
  world.getSolverInfo().m_numIterations = kSolverIterations;
  world.getSolverInfo().m_solverMode = SOLVER_USE_WARMSTARTING | SOLVER_SIMD | SOLVER_USE_2_FRICTION_DIRECTIONS;
}

/// The default pools take 4 MB. What doesn't fit into these comes from the heap.
btDefaultCollisionConstructionInfo BulletState::SmallPools() {
  constexpr int kPoolSize = 512;
  btDefaultCollisionConstructionInfo info;
  info.m_defaultMaxPersistentManifoldPoolSize = kPoolSize;
  info.m_defaultMaxCollisionAlgorithmPoolSize = kPoolSize;
  return info;
}

Physics::Impl::Impl(Physics& owner, const PhysicsRules& physicsRules)
    : physics(owner), rules(physicsRules), collisionMasks(physicsRules.CollisionMasks()) {}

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
  Impl& impl = *impl_;
  if (std::exchange(impl.interpolated, false)) {  // restore the simulated poses, unless code has moved the object
    std::vector<Actor*> restored;
    for (Actor* actor : impl.bodies)
      if (actor->body->GetSlot() && actor->GetObject().PoseVersion() == actor->poseVersion) restored.push_back(actor);
    for (Actor* actor : restored) actor->GetObject().SetPositionAndRotation(actor->position, actor->rotation);
    for (Actor* actor : restored) actor->poseVersion = actor->CurrentPoseVersion();
  }
  for (size_t i = 0; i < impl.actors.size(); ++i) {
    Actor& actor = *impl.actors[i];
    if (actor.body || actor.dirty) continue;
    const ShapeInstance& instance = *actor.instances.front();
    const Object& object = actor.GetObject();
    if (object.PoseVersion() == actor.poseVersion && object.layer == instance.layer) continue;
    if (object.layer != instance.layer || FindOwningBody(object)) {
      instance.collider.Changed();
      --i;
    } else {
      impl.MoveStaticActor(actor);
    }
  }
}

void Physics::AfterSteps() {
  Impl& impl = *impl_;
  const bool any =
      std::any_of(impl.bodies.begin(), impl.bodies.end(), [](Actor* actor) { return actor->body->interpolate; });
  if (!any || impl.lastStep <= 0) return;
  const float fraction = std::clamp(static_cast<float>((world_.Time() - impl.lastTime) / impl.lastStep), 0.0f, 1.0f);
  std::vector<Actor*> moved;
  for (Actor* actor : impl.bodies)
    if (actor->body->GetSlot() && actor->GetObject().PoseVersion() == actor->poseVersion) moved.push_back(actor);
  for (Actor* actor : moved) {
    const bool interpolate = actor->body->interpolate;
    actor->GetObject().SetPositionAndRotation(
        interpolate ? Lerp(actor->previousPosition, actor->position, fraction) : actor->position,
        interpolate ? Nlerp(actor->previousRotation, actor->rotation, fraction) : actor->rotation);
  }
  for (Actor* actor : moved) actor->poseVersion = actor->CurrentPoseVersion();
  impl.interpolated = true;
}

// ---- steps ----

void Physics::Simulate(float step) {
  Impl& impl = *impl_;
  impl.lastTime = world_.Time();
  impl.lastStep = step;
  for (size_t i = 0; i < impl.bodies.size(); ++i) impl.SyncColliders(*impl.bodies[i]);
  impl.Flush();
  if (impl.bodies.empty()) return impl.DispatchContacts();  // contacts of removed bodies still have to end
  BuiltinWheel::DistributeSprungMass(impl.wheels);
  for (BuiltinWheel* wheel : impl.wheels) wheel->Step(*this, step);
  for (Actor* actor : impl.bodies) impl.SyncToBullet(*actor, step);

  const int substeps = impl.SubstepCount(step);
  const float substep = step / static_cast<float>(substeps);
  impl.contacts.points.clear();
  impl.contacts.now.clear();
  impl.triggers.now.clear();
  for (int i = 0; i < substeps; ++i) {
    for (const auto& constraint : impl.constraints) impl.UpdateConstraint(*constraint, substep);
    for (Actor* actor : impl.bodies) {  // Bullet clears forces after each substep
      actor->rigidBody->applyCentralForce(ToBullet(actor->body->force_));
      actor->rigidBody->applyTorque(ToBullet(actor->body->torque_));
    }
    impl.bullet->world.stepSimulation(substep, 0);  // 0: exactly one step, without Bullet's own accumulator
    impl.CollectContacts();
  }
  for (Actor* actor : impl.bodies) impl.SyncFromBullet(*actor);
  for (Actor* actor : impl.bodies) actor->poseVersion = actor->CurrentPoseVersion();
  impl.RemoveBrokenJoints();
  impl.DispatchContacts();
}

/// Picks up a body's colliders that were moved, rescaled, given another layer, or destroyed.
void Physics::Impl::SyncColliders(Actor& actor) {
  for (size_t i = 0; i < actor.instances.size(); ++i) {
    ShapeInstance& instance = *actor.instances[i];
    if (!instance.bulletShape) continue;
    const Object& object = instance.collider.GetObject();
    if (!instance.IsAlive()) {
      Remove(instance.collider);
      --i;
      continue;
    }
    const Pose pose = ShapeInstance::PoseRelativeTo(instance.collider, &actor.body->GetObject());
    if (BitwiseEqual(pose, instance.localPose) && instance.layer == object.layer) continue;
    if (instance.layer != object.layer || !BitwiseEqual(pose.scale, instance.localPose.scale) ||
        !object.IsDescendantOf(actor.body->GetObject())) {
      instance.collider.Changed();
      --i;
      continue;
    }
    instance.localPose = pose;
    if (instance.trigger) continue;
    const auto found = std::find(actor.solidShapes.begin(), actor.solidShapes.end(), &instance);
    if (found == actor.solidShapes.end()) continue;
    actor.compound->updateChildTransform(
        static_cast<int>(found - actor.solidShapes.begin()),
        instance.ShapeTransform(RigidTransform(pose.position - actor.centreOfMass, pose.rotation)));
  }
}

void Physics::Impl::MoveStaticActor(Actor& actor) {
  ShapeInstance& instance = *actor.instances.front();
  const Pose pose = instance.collider.GetObject().GetPose();
  actor.poseVersion = instance.collider.GetObject().PoseVersion();
  if (BitwiseEqual(pose, instance.localPose)) return;
  if (!instance.trigger) WakeAll();
  if (!BitwiseEqual(pose.scale, instance.localPose.scale) || instance.shape.kind == ColliderShape::TriangleMesh) {
    instance.collider.Changed();
    return;
  }
  instance.localPose = pose;
  actor.UpdateBounds();
  btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(actor.bounds.low), ToBullet(actor.bounds.high));
  staticTree.update(actor.leaf, volume);
  for (const auto& object : actor.staticObjects) MoveObject(*object, instance);
  if (instance.triggerObject) MoveObject(*instance.triggerObject, instance);
}

void Physics::Impl::MoveObject(btCollisionObject& object, const ShapeInstance& instance) {
  object.setWorldTransform(instance.ShapeTransform(instance.frame));
  object.setInterpolationWorldTransform(object.getWorldTransform());
  if (object.getUserIndex() == kTrigger)
    object.forceActivationState(DISABLE_DEACTIVATION);  // or it misses static colliders
  bullet->world.updateSingleAabb(&object);
}

void Physics::Impl::SyncToBullet(Actor& actor, float step) {
  Body& body = *actor.body;
  btRigidBody& rigidBody = *actor.rigidBody;
  if (!body.GetSlot()) return;
  const Actor::Properties wanted{body.mass,     body.drag,      body.angularDrag,
                                 body.gravity,  body.kinematic, body.gravity ? physics.gravity : Vec3{},
                                 body.Inertia()};
  if (!(wanted == actor.applied)) {
    const bool wasKinematic = std::exchange(actor.applied, wanted).kinematic;
    if (wasKinematic != body.kinematic) {
      const int flag = btCollisionObject::CF_KINEMATIC_OBJECT;
      rigidBody.setCollisionFlags(body.kinematic ? rigidBody.getCollisionFlags() | flag
                                                 : rigidBody.getCollisionFlags() & ~flag);
      actor.ReadPose();
      actor.TeleportRigidBody();
      // A teleport must not give it a velocity.
      rigidBody.setInterpolationWorldTransform(rigidBody.getWorldTransform());
    }
    const float mass = std::max(body.mass, kMinMass);
    rigidBody.setMassProps(body.kinematic ? 0 : mass, ToBullet(body.kinematic ? Vec3{} : wanted.inertia));
    rigidBody.setCollisionFlags(rigidBody.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT);
    rigidBody.setGravity(ToBullet(wanted.acceleration));
    // Bullet's damping is the fraction lost per second; ours is a rate.
    const auto damping = [&](float rate) { return 1 - std::pow(1 - Clamp01(rate * step), 1 / step); };
    rigidBody.setDamping(damping(body.drag), damping(body.angularDrag));
    rigidBody.updateInertiaTensor();
    rigidBody.activate(true);
  }
  if (body.GetObject().PoseVersion() != actor.poseVersion) {
    const Pose& pose = body.GetObject().GetPose();
    actor.poseVersion = body.GetObject().PoseVersion();
    if (!BitwiseEqual(pose.position, actor.position) || !BitwiseEqual(pose.rotation, actor.rotation)) {
      actor.ReadPose();
      actor.TeleportRigidBody();
      rigidBody.updateInertiaTensor();
      rigidBody.activate(true);
      bullet->world.updateSingleAabb(&rigidBody);
    }
  }
  if (!body.kinematic &&
      (!BitwiseEqual(body.velocity, actor.velocity) || !BitwiseEqual(body.angularVelocity, actor.angularVelocity))) {
    rigidBody.setLinearVelocity(ToBullet(body.velocity));
    rigidBody.setAngularVelocity(ToBullet(body.angularVelocity));
    rigidBody.activate(true);
  }
  if (!BitwiseEqual(body.force_, Vec3{}) || !BitwiseEqual(body.torque_, Vec3{})) rigidBody.activate(true);
  actor.velocityBefore = body.velocity;
}

void Physics::Impl::SyncFromBullet(Actor& actor) {
  Body& body = *actor.body;
  btRigidBody& rigidBody = *actor.rigidBody;
  body.force_ = body.torque_ = {};
  actor.previousPosition = actor.position;
  actor.previousRotation = actor.rotation;
  if (!body.GetSlot()) return;
  if (!body.kinematic && rigidBody.isActive()) {
    const btTransform& transform = rigidBody.getWorldTransform();
    actor.rotation = FromBullet(transform.getRotation());
    actor.position = FromBullet(transform.getOrigin()) - actor.rotation * actor.centreOfMass;
    const float angularSpeed = rigidBody.getAngularVelocity().length();
    if (angularSpeed > body.maxAngularVelocity)
      rigidBody.setAngularVelocity(rigidBody.getAngularVelocity() * (body.maxAngularVelocity / angularSpeed));
    body.GetObject().SetPositionAndRotation(actor.position, actor.rotation);
  }
  if (!body.kinematic || rigidBody.isActive()) {
    body.velocity = actor.velocity = FromBullet(rigidBody.getLinearVelocity());
    body.angularVelocity = actor.angularVelocity = FromBullet(rigidBody.getAngularVelocity());
  }
  actor.UpdateBounds();
  for (const auto& instance : actor.instances)
    if (instance->triggerObject) MoveObject(*instance->triggerObject, *instance);
}

/// Two continuous bodies that approach by more than half a metre in a step could tunnel through each other, so such a
/// step is divided into substeps.
int Physics::Impl::SubstepCount(float step) const {
  constexpr float kMaxApproach = 0.5f;  // m
  float largestApproach = 0;
  for (size_t i = 0; i < bodies.size(); ++i) {
    if (!bodies[i]->body->continuous || bodies[i]->solidShapes.empty()) continue;
    for (size_t k = i + 1; k < bodies.size(); ++k) {
      const Actor& a = *bodies[i];
      const Actor& b = *bodies[k];
      if (!b.body->continuous || b.solidShapes.empty()) continue;
      const float approach = Distance(a.body->velocity, b.body->velocity) * step;
      if (approach <= kMaxApproach) continue;
      const float radius = (a.bounds.Size().Length() + b.bounds.Size().Length()) / 2;
      if (Distance(a.position, b.position) < radius + approach) largestApproach = std::max(largestApproach, approach);
    }
  }
  constexpr float kMaxSubsteps = 16;  // bounds the cost when a body has an absurd velocity
  return static_cast<int>(std::clamp(std::ceil(largestApproach / kMaxApproach), 1.0f, kMaxSubsteps));
}

// ---- continuous collision detection ----

namespace {

/// A body's oriented bounding box at the start and the end of a step.
class SweptBox {
 public:
  SweptBox(const Actor& actor, const RigidTransform& before, const RigidTransform& after)
      : halfExtents_(actor.hullHalfExtents), ends_{before, after} {
    for (RigidTransform& end : ends_) {
      end.position = end.ToWorld(actor.hullCentre - actor.centreOfMass);
      const Vec3 radius{ProjectedRadius(end, Vec3::kRight), ProjectedRadius(end, Vec3::kUp),
                        ProjectedRadius(end, Vec3::kForward)};
      bounds_.Include({end.position - radius, end.position + radius});
    }
  }

  bool Overlaps(const Box& box) const { return bounds_.Overlaps(box); }

  /// Conservative: false only if the box certainly doesn't cross the shape.
  bool MayCross(const ShapeInstance& instance) const {
    if (instance.shape.kind != ColliderShape::TriangleMesh || !instance.isIdentity) return true;
    bool mayCross = false;
    instance.shape.triangleMesh->bvh.VisitBox(
        bounds_, [&](const TriangleBvh::Triangle& triangle) { mayCross = mayCross || MayCross(triangle); });
    return mayCross;
  }

 private:
  /// The box's projected radius along `direction`, scaled by that vector's length.
  float ProjectedRadius(const RigidTransform& end, const Vec3& direction) const {
    const Vec3 along = end.InverseRotate(direction) * halfExtents_;
    return std::abs(along.x) + std::abs(along.y) + std::abs(along.z);
  }

  bool MayCross(const TriangleBvh::Triangle& triangle) const {
    Box box;
    for (const Vec3& edge : {Vec3{}, triangle.edge1, triangle.edge2}) box.Include(triangle.vertex + edge);
    if (!Overlaps(box) || IsSeparated(triangle, Cross(triangle.edge1, triangle.edge2))) return false;
    return !IsSeparated(triangle, ends_[0].up);  // the plane of a sloping road may cut the car, though the road doesn't
  }

  /// The separating axis test: whether along `axis` both ends of the sweep lie beyond the same side of the triangle.
  bool IsSeparated(const TriangleBvh::Triangle& triangle, const Vec3& axis) const {
    const auto [low, high] = std::minmax({0.0f, Dot(axis, triangle.edge1), Dot(axis, triangle.edge2)});
    bool isAbove = true;
    bool isBelow = true;
    for (const RigidTransform& end : ends_) {
      const float centre = Dot(axis, end.position - triangle.vertex);
      const float radius = ProjectedRadius(end, axis);
      isAbove = isAbove && centre - radius > high;
      isBelow = isBelow && centre + radius < low;
    }
    return isAbove || isBelow;
  }

  Vec3 halfExtents_;
  RigidTransform ends_[2];
  Box bounds_;
};

}  // namespace

/// After integration, no hull vertex may have crossed static geometry. A body that went too far is moved back along the
/// surface normal only, so a car keeps sliding along a wall. The contact in the next step corrects the velocity.
void BulletWorld::integrateTransforms(btScalar step) {
  previousTransforms_.clear();
  for (Actor* actor : owner_.bodies) previousTransforms_.emplace_back(actor->rigidBody->getWorldTransform());
  btDiscreteDynamicsWorld::integrateTransforms(step);
  for (size_t i = 0; i < previousTransforms_.size(); ++i)
    if (owner_.bodies[i]->body->continuous) Sweep(*owner_.bodies[i], previousTransforms_[i]);
}

void BulletWorld::Sweep(Actor& actor, const RigidTransform& before) {
  // Vertices stop just short of the surface, within the collision margin. Box-box contacts have no margin and need a
  // slight overlap.
  constexpr float kGap = 0.002f;      // m
  constexpr float kOverlap = 0.005f;  // m
  const bool hasBox =
      std::any_of(actor.solidShapes.begin(), actor.solidShapes.end(),
                  [](const ShapeInstance* instance) { return instance->shape.kind == ColliderShape::Box; });
  btTransform now = actor.rigidBody->getWorldTransform();
  if ((FromBullet(now.getOrigin()) - before.position).SquaredLength() < kMinSweepDistance * kMinSweepDistance) return;
  const RayFilter filter{.layers = actor.collisionMask, .triggers = false};
  const RigidTransform after(now);
  // Early out: usually only the road is nearby, and a box test is cheaper than a ray per vertex.
  const SweptBox sweptBox(actor, before, after);
  bool isNear = false;
  owner_.TraverseStatic([&](const Box& box) { return !isNear && sweptBox.Overlaps(box); },
                        [&](const Actor& candidate) {
                          isNear = candidate.PassesFilter(filter) && sweptBox.MayCross(*candidate.instances.front());
                        });
  if (!isNear) return;
  const Vec3 centre = before.ToWorld(actor.hullCentre - actor.centreOfMass);
  Vec3 correction;
  for (const Vec3& vertex : actor.hullVertices) {
    const Vec3 from = before.ToWorld(vertex - actor.centreOfMass);
    const Vec3 move = after.ToWorld(vertex - actor.centreOfMass) + correction - from;
    const float length = move.Length();
    constexpr float kMinMove = 1e-4f;  // m
    if (length < kMinMove) continue;
    const RayHit hit = owner_.CastStatic({from, move / length, length}, filter);
    // A vertex that has penetrated may always return to its body's side.
    if (!hit || Dot(hit.normal, centre - hit.point) < 0) continue;
    const float gap = hasBox && dynamic_cast<const BoxCollider*>(hit.collider) ? -kOverlap : kGap;
    const float depth = -Dot(hit.normal, move) * (1 - hit.distance / length) + gap;
    if (depth > 0) correction += hit.normal * depth;
  }
  if (correction.SquaredLength() == 0) return;
  now.setOrigin(now.getOrigin() + ToBullet(correction));
  actor.rigidBody->setWorldTransform(now);
  actor.rigidBody->setInterpolationWorldTransform(now);
}

}  // namespace engine
