// Adds and removes bodies and colliders. Changes only mark actors dirty; Flush rebuilds their Bullet objects lazily.
#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

// The search starts at the object itself. Disabled bodies are passed over, so a collider below one
// belongs to the next enabled body further up, or is static if there is none.
Body* FindOwningBody(const Object& object) {
  for (const Object* ancestor = &object; ancestor; ancestor = ancestor->Parent())
    if (Body* body = ancestor->Get<Body>(); body && body->IsEnabled()) return body;
  return nullptr;
}

Physics::Impl* Physics::Of(const Component& component) {
  Physics* physics = component.GetWorld().FindService<Physics>();
  return physics ? physics->impl_.get() : nullptr;
}

// ---- components ----

void Collider::Enable() {
  if (Physics::Impl* physics = Physics::Of(*this)) physics->Add(*this);
}

void Collider::Disable() {
  if (instance_) Physics::Of(*this)->Remove(*this);
}

// Registering again creates a new ShapeInstance, whose Bullet shape is then built from the current
// settings. A collider that isn't registered picks them up when it's enabled.
void Collider::Changed() {
  if (!instance_) return;
  Disable();
  Enable();
}

Body* Collider::GetBody() const {
  return instance_ ? instance_->actor.body : FindOwningBody(GetObject());
}

void Body::Enable() {
  if (Physics::Impl* physics = Physics::Of(*this)) physics->Add(*this);
}

void Body::Disable() {
  if (actor_) Physics::Of(*this)->Remove(*this);
}

const Vec3& Body::CentreOfMass() const {
  // The automatic centre is computed during the rebuild, so a pending one has to run first.
  if (actor_ && actor_->dirty) Physics::Of(*this)->Flush();
  return centreOfMass_;
}

Vec3 Body::Inertia() const {
  if (customInertia_ != Vec3{}) return customInertia_;
  if (actor_ && actor_->dirty) Physics::Of(*this)->Flush();
  // unitInertia is for a mass of 1, so a new mass takes effect without a rebuild. A body without
  // solid shapes gets 1 on each axis, which can be divided by.
  return actor_ && !actor_->solidShapes.empty() ? actor_->unitInertia * std::max(mass, kMinMass) : Vec3::kOne;
}

void Body::SetCentreOfMass(const Vec3& centre) {
  // Shifts below 0.1 mm, whose square is 1e-8, are ignored, so that setting the same centre again
  // doesn't cause a rebuild.
  if (hasCustomCentre_ && (centre - centreOfMass_).SquaredLength() < 1e-8f) return;
  hasCustomCentre_ = true;
  centreOfMass_ = centre;
  worldCentreVersion_ = 0;
  if (!actor_) return;
  actor_->dirty = true;
  Physics::Of(*this)->dirty = true;
}

void Body::CacheWorldCentre() const {
  worldCentre_ = GetObject().ToWorld(CentreOfMass());
  // The version tells later whether the object has moved since the point was computed.
  worldCentreVersion_ = GetObject().PoseVersion();
}

void Body::AddImpulseAt(const Vec3& impulse, const Vec3& worldPoint) {
  velocity += impulse / mass;
  const Quat& rotation = GetObject().Rotation();
  // The inertia is a diagonal in the object's own axes. The moment is therefore turned into these
  // axes, divided there, and the result turned back into world space.
  const Vec3 moment = rotation.Inverse() * Cross(worldPoint - WorldCentreOfMass(), impulse);
  angularVelocity += rotation * (moment / Inertia());
}

// ---- Physics::Impl ----

Actor& Physics::Impl::CreateActor(Body* body) {
  Actor& actor = *actors.emplace_back(std::make_unique<Actor>(body));
  // Actors and shapes draw from the same counter, so ids are unique among both and follow the
  // order of creation.
  actor.id = ++lastId;
  if (body) {
    body->actor_ = &actor;
    bodies.push_back(&actor);
  }
  dirty = true;
  return actor;
}

void Physics::Impl::Add(Collider& collider) {
  Body* body = FindOwningBody(collider.GetObject());
  // A collider may be enabled before its body, which then gets its actor here. Add(Body&) finds
  // that actor and doesn't create a second one.
  Actor& actor = body && body->actor_ ? *body->actor_ : CreateActor(body);
  collider.instance_ = actor.instances.emplace_back(std::make_unique<ShapeInstance>(collider, actor)).get();
  collider.instance_->id = ++lastId;
  actor.dirty = true;
  dirty = true;
}

void Physics::Impl::Remove(Collider& collider) {
  ShapeInstance* instance = std::exchange(collider.instance_, nullptr);
  Actor& actor = instance->actor;
  const auto found = std::find_if(actor.instances.begin(), actor.instances.end(),
                                  [&](const auto& other) { return other.get() == instance; });
  if (instance->triggerObject) bullet->world.removeCollisionObject(instance->triggerObject.get());
  instance->triggerObject = nullptr;
  removed.push_back(std::move(*found));  // Bullet may still reference its shape
  actor.instances.erase(found);
  actor.dirty = true;
  dirty = true;
  // A body keeps its actor even without colliders, while a static actor exists only for its one
  // shape.
  if (!actor.body && actor.instances.empty()) DestroyActor(actor);
}

void Physics::Impl::Add(Body& body) {
  if (!body.actor_) CreateActor(&body);
  // Colliders below the new body may have been static or part of a body further up. They move
  // over, except those that a nested body owns.
  for (Collider* collider : body.GetObject().FindAll<Collider>(Search::Children))
    if (collider->instance_ && &collider->instance_->actor != body.actor_ &&
        FindOwningBody(collider->GetObject()) == &body) {
      Remove(*collider);
      Add(*collider);
    }
}

void Physics::Impl::Remove(Body& body) {
  Actor& actor = *std::exchange(body.actor_, nullptr);
  // The actor's instances are destroyed along with it, so the colliders that need a new home are
  // collected beforehand. Those being destroyed or deactivated aren't registered again.
  std::vector<Collider*> orphans;
  for (const auto& instance : actor.instances) {
    instance->collider.instance_ = nullptr;
    if (instance->IsAlive() && body.GetObject().IsActive()) orphans.push_back(&instance->collider);
  }
  DestroyActor(actor);
  for (Collider* collider : orphans) Add(*collider);  // they join the next body up, or become static
}

void Physics::Impl::DestroyActor(Actor& actor) {
  // Bullet's constraints point to both rigid bodies, so they have to go before either body does.
  // The next Flush recreates the ones that aren't orphaned.
  for (const auto& constraint : constraints) {
    if (constraint->own != &actor && constraint->other != &actor) continue;
    if (constraint->bulletConstraint) bullet->world.removeConstraint(constraint->bulletConstraint.get());
    constraint->bulletConstraint = nullptr;
    constraint->orphaned |= constraint->other == &actor && !actor.body->GetSlot();
    constraint->own = constraint->other = nullptr;
    dirty = true;
  }
  for (const auto& instance : actor.instances)
    if (instance->triggerObject) bullet->world.removeCollisionObject(instance->triggerObject.get());
  for (const auto& object : actor.staticObjects) {
    bullet->world.removeCollisionObject(object.get());
    boundariesChanged = true;
    dirty = true;
  }
  // Sleeping bodies wouldn't notice that the ground below them has gone, and would hang in the
  // air.
  if (!actor.staticObjects.empty()) WakeAll();
  if (actor.rigidBody) bullet->world.removeRigidBody(actor.rigidBody.get());
  if (actor.leaf) staticTree.remove(actor.leaf);
  if (actor.body) std::erase(bodies, &actor);
  const auto found =
      std::find_if(actors.begin(), actors.end(), [&](const auto& other) { return other.get() == &actor; });
  // Frees the actor, so the reference must not be used below this line.
  actors.erase(found);
  if (!actors.empty()) return;
  removed.clear();
  bullet = nullptr;  // no Bullet state may carry over into the next scene
  contacts = triggers = {};
  // The next scene counts its ids from the start again, the same as in a new world.
  lastId = 0;
}

void Physics::Impl::WakeAll() {
  for (const Actor* actor : bodies)
    if (actor->rigidBody) actor->rigidBody->activate(true);
}

void Physics::Impl::Flush() {
  // Returns at once when nothing has changed, which makes it cheap enough to call before every
  // raycast. Clearing the flag first keeps any request made during the rebuild.
  if (!std::exchange(dirty, false)) return;
  if (!bullet && !actors.empty()) bullet = std::make_unique<BulletState>(*this);
  const auto depth = [](const Actor* actor) {
    int count = 0;
    for (const Object* ancestor = &actor->body->GetObject(); ancestor; ancestor = ancestor->Parent()) ++count;
    return count;
  };
  // Puts bodies before those nested below them: one on a root object has depth 1, one on its child
  // 2. The sort is stable, so bodies of equal depth stay in a reproducible order.
  std::stable_sort(bodies.begin(), bodies.end(), [&](Actor* a, Actor* b) { return depth(a) < depth(b); });
  bool staticChanged = false;
  for (size_t i = 0; i < actors.size(); ++i) {
    Actor& actor = *actors[i];
    if (!std::exchange(actor.dirty, false)) continue;
    staticChanged |= !actor.body;
    Rebuild(actor);
  }
  // Balances the tree once after all insertions, rather than after each one.
  if (staticChanged) staticTree.optimizeTopDown();
  // Needs the current frames of all static meshes, so it has to wait until each of them is
  // rebuilt.
  if (std::exchange(boundariesChanged, false)) WeldBoundaryEdges();
  // The old compounds pointed to these shapes until Rebuild replaced them, so they can't be freed
  // any earlier.
  removed.clear();
  // Comes last, because a constraint needs the rigid bodies that were made above.
  for (const auto& constraint : constraints)
    if (!constraint->bulletConstraint && !constraint->orphaned) CreateConstraint(*constraint);
}

/// The convex hull of all shapes, which is swept for continuous collision detection.
static void BuildHull(Actor& actor, const std::vector<Vec3>& points) {
  actor.hullVertices.clear();
  if (points.empty()) return;
  btConvexHullComputer hull;
  // Reads the points in place, with sizeof(Vec3) as the stride. The two zeros turn off shrinking,
  // so the hull keeps its full size.
  hull.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
  Box bounds;
  for (int i = 0; i < hull.vertices.size(); ++i) {
    actor.hullVertices.push_back(FromBullet(hull.vertices[i]));
    bounds.Include(actor.hullVertices.back());
  }
  actor.hullCentre = bounds.Centre();
  actor.hullHalfExtents = bounds.Size() / 2;
}

static std::unique_ptr<btRigidBody> MakeRigidBody(Actor& actor, btCollisionShape& shape) {
  // Any mass above 0 will do here. Bullet would treat a body of mass 0 as static.
  auto rigidBody = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, &shape));
  rigidBody->setUserPointer(&actor);
  rigidBody->setUserIndex(kBody);
  // Otherwise, adding the body to the world would give it Bullet's gravity.
  rigidBody->setFlags(rigidBody->getFlags() | BT_DISABLE_WORLD_GRAVITY);
  // Bullet's defaults would put bodies to sleep while they still roll visibly.
  constexpr float kSleepSpeed = 0.2f;  // m/s and rad/s
  rigidBody->setSleepingThresholds(kSleepSpeed, kSleepSpeed);
  // Bullet calls the contact-added callback only for objects with this flag.
  rigidBody->setCollisionFlags(rigidBody->getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
  return rigidBody;
}

void Physics::Impl::Rebuild(Actor& actor) {
  for (const auto& instance : actor.instances)
    if (!instance->bulletShape) instance->Build(rules, collisionMasks);
  if (!actor.body) {
    CreateCollisionObjects(*actor.instances.front());
    return;
  }

  const bool isNew = !actor.rigidBody;
  if (isNew) actor.ReadPose();
  const Vec3 oldCentre = actor.centreOfMass;
  ComputeMassProperties(actor);
  actor.solidShapes.clear();
  actor.collisionMask = 0;
  auto compound = std::make_unique<btCompoundShape>(true, static_cast<int>(actor.instances.size()));
  std::vector<Vec3> points;
  int layers = 0;
  for (const auto& instance : actor.instances) {
    if (instance->trigger) continue;
    // Bullet puts a body's origin at its centre of mass, so the shapes are shifted by it. A shape
    // at y = 1 with the centre at 0.25 ends up at 0.75.
    const RigidTransform inCompound(instance->localPose.position - actor.centreOfMass, instance->localPose.rotation);
    compound->addChildShape(instance->ShapeTransform(inCompound), instance->bulletShape.get());
    // Filled in the same order as the compound's children. Both leave out the triggers.
    actor.solidShapes.push_back(instance.get());
    actor.collisionMask |= instance->collisionMask;
    layers |= static_cast<int>(instance->layerBit);
    const RigidTransform inObject(instance->localPose.position, instance->localPose.rotation);
    for (const Vec3& vertex : instance->Vertices()) points.push_back(inObject.ToWorld(vertex));
  }
  BuildHull(actor, points);

  if (isNew) {
    actor.rigidBody = MakeRigidBody(actor, *compound);
  } else {
    // The world files a body by its bounds and layers when it's added, so it's taken out while
    // these change and added again below.
    bullet->world.removeRigidBody(actor.rigidBody.get());
    actor.rigidBody->setCollisionShape(compound.get());
    // The velocity is that of the centre of mass, so a shifted centre on a spinning body needs a
    // different one for the motion to stay the same. At 2 rad/s about y, a shift of 0.5 m along x
    // adds -1 m/s along z.
    actor.body->velocity += Cross(actor.body->angularVelocity, actor.rotation * (actor.centreOfMass - oldCentre));
  }
  // Frees the previous compound, so it must follow setCollisionShape, which stops the body from
  // pointing to it.
  actor.compound = std::move(compound);
  actor.TeleportRigidBody();
  // No real mass equals -1, so the values applied to the previous shape can't pass as current.
  actor.applied.mass = -1;
  // Without solid shapes, layers is 0, and the mask is then cleared too, so that the body collides
  // with nothing.
  bullet->world.addRigidBody(actor.rigidBody.get(), layers, layers ? static_cast<int>(actor.collisionMask) : 0);
  actor.rigidBody->activate(true);

  for (const auto& instance : actor.instances)
    if (instance->trigger && !instance->triggerObject) CreateCollisionObjects(*instance);
  actor.UpdateBounds();
}

/// Approximates the centre of mass and the inertia from the shapes' bounding boxes, at uniform density.
void Physics::Impl::ComputeMassProperties(Actor& actor) {
  Body& body = *actor.body;
  float volume = 0;
  Vec3 moment;
  struct MassBox {
    Vec3 midpoint;
    Vec3 size;
    float volume;
  };
  std::vector<MassBox> boxes;
  for (const auto& instance : actor.instances) {
    if (instance->trigger) continue;
    btVector3 low;
    btVector3 high;
    // The box is aligned with the object's axes, so a rotated shape counts with the larger box
    // around it.
    instance->bulletShape->getAabb(
        instance->ShapeTransform(RigidTransform(instance->localPose.position, instance->localPose.rotation)), low,
        high);
    MassBox box{FromBullet(low + high) / 2, FromBullet(high - low), 0};
    // A flat shape has no volume. The minimum keeps the divisions by the total volume valid.
    box.volume = std::max(box.size.x * box.size.y * box.size.z, 1e-9f);
    volume += box.volume;
    moment += box.midpoint * box.volume;
    boxes.push_back(box);
  }
  const Vec3& scale = body.GetObject().GetPose().scale;
  // The body stores its centre in unscaled local coordinates and the actor in metres, hence the
  // division here and the multiplication below.
  if (!body.hasCustomCentre_) body.centreOfMass_ = volume > 0 ? moment / volume / scale : Vec3{};
  actor.centreOfMass = body.centreOfMass_ * scale;
  actor.unitInertia = boxes.empty() ? Vec3{} : Vec3{1e-6f, 1e-6f, 1e-6f};
  for (const MassBox& box : boxes) {
    // For each axis, size² / 12 is the spread of a uniform box about its midpoint, and the squared
    // distance moves it to the common centre. The inertia about an axis sums the other two: for a
    // unit cube at the centre, 1/12 + 1/12 = 1/6 per kilogram.
    const Vec3 secondMoment =
        box.size * box.size / 12 + (box.midpoint - actor.centreOfMass) * (box.midpoint - actor.centreOfMass);
    actor.unitInertia +=
        Vec3{secondMoment.y + secondMoment.z, secondMoment.x + secondMoment.z, secondMoment.x + secondMoment.y} *
        (box.volume / volume);
  }
  body.worldCentreVersion_ = 0;
}

/// Creates the Bullet collision objects of a static collider or a trigger.
void Physics::Impl::CreateCollisionObjects(ShapeInstance& instance) {
  Actor& actor = instance.actor;
  const auto add = [&](btCollisionShape& shape, int kind) {
    auto object = std::make_unique<btCollisionObject>();
    object->setCollisionShape(&shape);
    object->setUserPointer(&instance);
    object->setUserIndex(kind);
    object->setWorldTransform(instance.ShapeTransform(instance.frame));
    // Bullet keeps a separate transform for interpolation, which setWorldTransform leaves
    // unchanged.
    object->setInterpolationWorldTransform(object->getWorldTransform());
    int flags = object->getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
    // A trigger reports overlaps without pushing anything, and is kinematic because it can move
    // along with a body.
    if (kind == kTrigger) flags = btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_NO_CONTACT_RESPONSE;
    object->setCollisionFlags(flags);
    // Otherwise Bullet tests it against every sleeping body in every step.
    object->setActivationState(ISLAND_SLEEPING);
    bullet->world.addCollisionObject(object.get(), static_cast<int>(instance.layerBit),
                                     static_cast<int>(instance.collisionMask));
    return object;
  };
  // Comes before add, which places the object by the instance's frame.
  instance.UpdateBounds(actor.ObjectFrame());
  if (instance.trigger) {
    instance.triggerObject = add(*instance.bulletShape, kTrigger);
  } else {
    actor.staticObjects.push_back(add(*instance.bulletShape, kStatic));
    if (instance.wallShape) actor.staticObjects.push_back(add(*instance.wallShape, kStatic));
  }
  // The rest is only for static actors. Raycasts reach bodies through their own list, not through
  // the tree.
  if (actor.body) return;
  boundariesChanged |= instance.shape.kind == ColliderShape::TriangleMesh;
  actor.poseVersion = instance.collider.GetObject().PoseVersion();
  actor.UpdateBounds();
  const btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(actor.bounds.low), ToBullet(actor.bounds.high));
  actor.leaf = staticTree.insert(volume, &actor);
}

/// Boundary edges shared by adjacent static meshes become internal edges, so that bodies slide across them.
void Physics::Impl::WeldBoundaryEdges() {
  std::vector<ShapeInstance*> triangleMeshes;
  for (const auto& actor : actors)
    if (!actor->body && actor->instances.front()->shape.kind == ColliderShape::TriangleMesh)
      triangleMeshes.push_back(actor->instances.front().get());
  struct Source {
    ShapeInstance* instance;
    size_t triangle;
  };
  std::vector<Source> sources;
  std::vector<Vec3> vertices;
  for (ShapeInstance* instance : triangleMeshes) {
    const CollisionMesh::TriangleMesh& triangleMesh = *instance->shape.triangleMesh;
    // Starts again from the mesh's own flags, so that an edge becomes active again once the
    // neighbour it was welded to has gone.
    instance->activeEdges = triangleMesh.edges.active;
    if (instance->trigger || triangleMeshes.size() < 2) continue;
    for (size_t i = 0; i < triangleMesh.edges.boundary.size(); ++i) {
      if (!triangleMesh.edges.boundary[i]) continue;
      sources.push_back({instance, i});
      // Adjacent meshes can have different frames, so their edges are compared in world space.
      for (size_t k = 0; k < 3; ++k) vertices.push_back(instance->frame.ToWorld(triangleMesh.vertices[3 * i + k]));
    }
  }
  // Each source added three vertices, so triangle i here is sources[i].
  const ActiveEdges combined(vertices);
  for (size_t i = 0; i < sources.size(); ++i) {
    const auto& [instance, triangle] = sources[i];
    const uint8_t boundary = instance->shape.triangleMesh->edges.boundary[triangle];
    uint8_t& active = instance->activeEdges[triangle];
    // Takes only the boundary edges from the combined result and keeps the mesh's own flags for
    // the others. With active 101, boundary 001 and combined 010 in binary, the result is 100: the
    // shared edge is no longer active.
    active = static_cast<uint8_t>((active & ~boundary) | (combined.active[i] & boundary));
  }
}

}  // namespace engine
