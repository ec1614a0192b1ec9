// Who takes part in the simulation: bodies and colliders come, change and go.
#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

// The search starts at the object itself. A disabled body is skipped, so its colliders pass to the
// next enabled body above, or stand on their own when the result is null.
Body* BodyAbove(const Object& object) {
  for (const Object* above = &object; above; above = above->Parent())
    if (Body* body = above->Get<Body>(); body && body->IsEnabled()) return body;
  return nullptr;
}

Physics::Impl* Physics::Of(const Component& component) {
  Physics* physics = component.GetWorld().FindService<Physics>();
  return physics ? physics->impl_.get() : nullptr;
}

// ---- the components' side ----

void Collider::Enable() {
  if (Physics::Impl* physics = Physics::Of(*this)) physics->Add(*this);
}

void Collider::Disable() {
  // `part_` is set by `Impl::Add`, which is reached only through a `Physics` that was found, so
  // the result of `Of` is used here without a null check.
  if (part_) Physics::Of(*this)->Remove(*this);
}

// Removing and adding again makes a new part with a new id, and looks up the body above afresh.
void Collider::Changed() {
  if (!part_) return;
  Disable();
  Enable();
}

Body* Collider::GetBody() const {
  return part_ ? part_->thing.body : BodyAbove(GetObject());
}

void Body::Enable() {
  if (Physics::Impl* physics = Physics::Of(*this)) physics->Add(*this);
}

void Body::Disable() {
  if (thing_) Physics::Of(*this)->Remove(*this);
}

const Vec3& Body::CentreOfMass() const {
  // A flush rebuilds every stale thing, not just this one, so this getter can be costly after many
  // changes.
  if (thing_ && thing_->stale) Physics::Of(*this)->Flush();
  return centreOfMass_;
}

// An inertia of the body's own wins. Otherwise the share per unit of mass is scaled by the mass: a
// unit cube has a share of 2/12 per axis, so a mass of 6 gives 1. Without solids the result is one
// per axis.
Vec3 Body::Inertia() const {
  if (ownInertia_ != Vec3{}) return ownInertia_;
  if (thing_ && thing_->stale) Physics::Of(*this)->Flush();
  return thing_ && !thing_->solids.empty() ? thing_->inertiaShare * std::max(mass, 1e-6f) : Vec3::kOne;
}

void Body::SetCentreOfMass(const Vec3& centre) {
  // Within 0.0001 of the centre already set, a rebuild is not worth it. The first call must go on
  // even if the centre matches the derived one, because `ownCentre_` stops `MeasureMass` from
  // deriving it again.
  if (ownCentre_ && (centre - centreOfMass_).SquaredLength() < 1e-8f) return;
  ownCentre_ = true;
  centreOfMass_ = centre;
  worldCentreVersion_ = 0;
  if (thing_) thing_->stale = Physics::Of(*this)->stale = true;
}

Vec3 Body::WorldCentreOfMass() const {
  const Object& object = GetObject();
  if (worldCentreVersion_ != object.PoseVersion()) {
    worldCentre_ = object.ToWorld(CentreOfMass());
    // Stored after the call to `CentreOfMass`, which may flush and so reset the version to 0.
    worldCentreVersion_ = object.PoseVersion();
  }
  return worldCentre_;
}

// The inertia is given along the body's own axes, so the moment is turned into local space,
// divided axis by axis and turned back. Unrotated, with mass 4 and inertia 1, an impulse of (0, 2,
// 0) at 1 m along x adds 0.5 to the y velocity and 2 to the spin around z.
void Body::AddImpulseAt(const Vec3& impulse, const Vec3& worldPoint) {
  velocity += impulse / mass;
  const Quat& turn = GetObject().Rotation();
  const Vec3 moment = turn.Inverse() * Cross(worldPoint - WorldCentreOfMass(), impulse);
  angularVelocity += turn * (moment / Inertia());
}

// ---- the system's side ----

Thing& Physics::Impl::NewThing(Body* body) {
  // Things and parts draw their ids from the same counter, so no two of them share one. Nothing
  // enters the Bullet world here; that waits for the next flush.
  Thing& thing = *things.emplace_back(std::make_unique<Thing>(body));
  thing.id = ++lastId;
  if (body) {
    body->thing_ = &thing;
    bodies.push_back(&thing);
  }
  stale = true;
  return thing;
}

// A collider may come before its body, whose thing is then made here and found by `Add(Body&)`.
// Without a body, each collider gets a thing of its own, which is why other code may take
// `parts.front()` of a standing thing.
void Physics::Impl::Add(Collider& collider) {
  Body* body = BodyAbove(collider.GetObject());
  Thing& thing = body && body->thing_ ? *body->thing_ : NewThing(body);
  collider.part_ = thing.parts.emplace_back(std::make_unique<Part>(collider, thing)).get();
  collider.part_->id = ++lastId;
  thing.stale = stale = true;
}

void Physics::Impl::Remove(Collider& collider) {
  Part* part = std::exchange(collider.part_, nullptr);
  Thing& thing = part->thing;
  const auto found =
      std::find_if(thing.parts.begin(), thing.parts.end(), [&](const auto& other) { return other.get() == part; });
  if (part->ghost) library->world.removeCollisionObject(part->ghost.get());
  part->ghost = nullptr;
  removed.push_back(std::move(*found));  // the library may still know its shape
  thing.parts.erase(found);
  thing.stale = stale = true;
  // A thing with a body stays even without parts, since the body still moves.
  if (!thing.body && thing.parts.empty()) Drop(thing);
}

void Physics::Impl::Add(Body& body) {
  // Made before any collider moves over: if the last standing thing were dropped while `things`
  // was otherwise empty, `Drop` would tear down the whole library.
  if (!body.thing_) NewThing(&body);
  // Takes over colliders that stood alone or belonged to a body further up. Those with a nearer
  // enabled body stay where they are.
  for (Collider* collider : body.GetObject().FindAll<Collider>(Search::Children))
    if (collider->part_ && &collider->part_->thing != body.thing_ && BodyAbove(collider->GetObject()) == &body) {
      Remove(*collider);
      Add(*collider);
    }
}

void Physics::Impl::Remove(Body& body) {
  Thing& thing = *std::exchange(body.thing_, nullptr);
  // `Drop` destroys the parts, so the colliders that remain are collected first, and their
  // pointers to the parts cleared.
  std::vector<Collider*> left;
  for (const auto& part : thing.parts) {
    part->collider.part_ = nullptr;
    if (part->IsAlive() && body.GetObject().IsActive()) left.push_back(&part->collider);
  }
  Drop(thing);
  for (Collider* collider : left) Add(*collider);  // to the next body above, or they stand
}

void Physics::Impl::Drop(Thing& thing) {
  // Constraints go before the rigid bodies they refer to. A tie marked as lost is skipped by
  // `Flush`; the others are made again there, which is why `stale` is set.
  for (const auto& tie : ties) {
    if (tie->own != &thing && tie->other != &thing) continue;
    if (tie->constraint) library->world.removeConstraint(tie->constraint.get());
    tie->constraint = nullptr;
    tie->lost |= tie->other == &thing && !thing.body->GetSlot();
    tie->own = tie->other = nullptr;
    stale = true;
  }
  for (const auto& part : thing.parts)
    if (part->ghost) library->world.removeCollisionObject(part->ghost.get());
  for (const auto& object : thing.still) {
    library->world.removeCollisionObject(object.get());
    // Neighbouring surfaces may have edges that were joined to this one, and need them worked out
    // again.
    bordersChanged = stale = true;
  }
  // Sleeping bodies may have rested on what is now gone, and would not notice by themselves.
  if (!thing.still.empty()) WakeAll();
  if (thing.rigid) library->world.removeRigidBody(thing.rigid.get());
  if (thing.leaf) stillTree.remove(thing.leaf);
  if (thing.body) std::erase(bodies, &thing);
  const auto found =
      std::find_if(things.begin(), things.end(), [&](const auto& other) { return other.get() == &thing; });
  things.erase(found);
  if (!things.empty()) return;
  removed.clear();
  library = nullptr;  // so that nothing of this scene is left for the next
  contacts = triggers = {};
  lastId = 0;
}

void Physics::Impl::WakeAll() {
  for (const Thing* thing : bodies)
    if (thing->rigid) thing->rigid->activate(true);
}

void Physics::Impl::Flush() {
  // Cleared before the work starts, so a nested call returns at once instead of starting a second
  // rebuild.
  if (!std::exchange(stale, false)) return;
  if (!library && !things.empty()) library = std::make_unique<Library>(*this);
  const auto depth = [](const Thing* thing) {
    int count = 0;
    for (const Object* above = &thing->body->GetObject(); above; above = above->Parent()) ++count;
    return count;
  };
  // Bodies on parents come before those on their descendants; equal depths keep their order.
  std::stable_sort(bodies.begin(), bodies.end(), [&](Thing* a, Thing* b) { return depth(a) < depth(b); });
  bool standingChanged = false;
  for (size_t i = 0; i < things.size(); ++i) {
    Thing& thing = *things[i];
    if (!std::exchange(thing.stale, false)) continue;
    standingChanged |= !thing.body;
    Rebuild(thing);
  }
  if (standingChanged) stillTree.optimizeTopDown();
  if (std::exchange(bordersChanged, false)) JoinBorders();
  // Only now has each rebuilt body let go of its old compound, which pointed at the shapes of
  // these parts.
  removed.clear();
  // Ties come last, because they need the rigid bodies made above.
  for (const auto& tie : ties)
    if (!tie->constraint && !tie->lost) Make(*tie);
}

void Physics::Impl::Rebuild(Thing& thing) {
  for (const auto& part : thing.parts)
    if (!part->solid) part->Make(rules, meetings);
  if (!thing.body) {
    Stand(*thing.parts.front());
    return;
  }

  const bool isNew = !thing.rigid;
  if (isNew) thing.ReadPose();
  const Vec3 oldCentre = thing.centre;
  MeasureMass(thing);
  thing.solids.clear();
  thing.corners.clear();
  thing.meets = 0;
  auto compound = std::make_unique<btCompoundShape>(true, static_cast<int>(thing.parts.size()));
  std::vector<Vec3> points;
  int layers = 0;
  for (const auto& part : thing.parts) {
    if (part->trigger) continue;
    // Bullet takes the origin of a rigid body as its centre of mass, so shapes are placed relative
    // to it: with the centre at y = 1, a part at y = 3 goes to y = 2.
    const Frame place(part->inThing.position - thing.centre, part->inThing.rotation);
    compound->addChildShape(part->ShapeTransform(place), part->solid.get());
    thing.solids.push_back(part.get());
    thing.meets |= part->meets;
    layers |= static_cast<int>(part->layerBit);
    const Frame seen(part->inThing.position, part->inThing.rotation);
    for (const Vec3& corner : part->Corners()) points.push_back(seen.ToWorld(corner));
  }
  if (!points.empty()) {
    // Only the hull's vertices are kept, as inner points cannot affect the body's extent. Unlike
    // the compound's children, they are relative to the thing's origin, not to its centre.
    btConvexHullComputer outer;
    outer.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
    Vec3 low = points[0], high = points[0];
    for (int i = 0; i < outer.vertices.size(); ++i) {
      const Vec3 corner = FromBullet(outer.vertices[i]);
      thing.corners.push_back(corner);
      low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
      high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
    }
    thing.middle = (low + high) / 2;
    thing.half = (high - low) / 2;
  }

  if (isNew) {
    thing.rigid = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, compound.get()));
    btRigidBody& rigid = *thing.rigid;
    rigid.setUserPointer(&thing);
    rigid.setUserIndex(kBody);
    rigid.setFlags(rigid.getFlags() | BT_DISABLE_WORLD_GRAVITY);
    rigid.setSleepingThresholds(0.2f, 0.2f);  // the library's own would stop what still rolls or turns
    rigid.setCollisionFlags(rigid.getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
  } else {
    // The layers and mask are handed over only when a body is added, so it has to leave the world
    // and come back.
    library->world.removeRigidBody(thing.rigid.get());
    thing.rigid->setCollisionShape(compound.get());
    // `velocity` is that of the centre of mass. When the centre shifts, the spin's share is added
    // so that the motion stays the same: a spin of 2 around z and a shift of 1 along x add 2 along
    // y.
    thing.body->velocity += Cross(thing.body->angularVelocity, thing.rotation * (thing.centre - oldCentre));
  }
  // Frees the old compound, which the rigid body used until it was given the new one.
  thing.compound = std::move(compound);
  thing.PutRigid();
  thing.applied.mass = -1;
  // Without solids, both group and mask are 0, and the body collides with nothing.
  library->world.addRigidBody(thing.rigid.get(), layers, layers ? static_cast<int>(thing.meets) : 0);
  thing.rigid->activate(true);

  for (const auto& part : thing.parts)
    if (part->trigger && !part->ghost) Stand(*part);
  thing.Place();
}

/// Of boxes around the parts, each as heavy as it is large.
void Physics::Impl::MeasureMass(Thing& thing) {
  Body& body = *thing.body;
  float volume = 0;
  Vec3 moment;
  struct Block {
    Vec3 middle, size;
    float volume;
  };
  std::vector<Block> blocks;
  for (const auto& part : thing.parts) {
    if (part->trigger) continue;
    btVector3 low, high;
    part->solid->getAabb(part->ShapeTransform(Frame(part->inThing.position, part->inThing.rotation)), low, high);
    Block block{FromBullet(low + high) / 2, FromBullet(high - low), 0};
    // Keeps a flat shape from having no volume, which would lead to a division by zero below.
    block.volume = std::max(block.size.x * block.size.y * block.size.z, 1e-9f);
    volume += block.volume;
    moment += block.middle * block.volume;
    blocks.push_back(block);
  }
  const Vec3& scale = body.GetObject().GetPose().scale;
  // Volume-weighted: blocks of volume 1 at x = 0 and 3 at x = 4 give x = 3. The body stores the
  // centre without its object's scale, hence the division here and the product in the next line.
  if (!body.ownCentre_) body.centreOfMass_ = volume > 0 ? moment / volume / scale : Vec3{};
  thing.centre = body.centreOfMass_ * scale;
  thing.inertiaShare = blocks.empty() ? Vec3{} : Vec3{1e-6f, 1e-6f, 1e-6f};
  for (const Block& block : blocks) {
    // The parallel axis theorem, per unit of mass. A unit cube 2 m along x from the centre gets
    // 1/6 around x, but 1/6 + 4 around y and z.
    const Vec3 square = block.size * block.size / 12 + (block.middle - thing.centre) * (block.middle - thing.centre);
    thing.inertiaShare += Vec3{square.y + square.z, square.x + square.z, square.x + square.y} * (block.volume / volume);
  }
  body.worldCentreVersion_ = 0;
}

/// Places a standing collider or a trigger.
void Physics::Impl::Stand(Part& part) {
  Thing& thing = part.thing;
  const auto add = [&](btCollisionShape& shape, int kind) {
    auto object = std::make_unique<btCollisionObject>();
    object->setCollisionShape(&shape);
    object->setUserPointer(&part);
    object->setUserIndex(kind);
    object->setWorldTransform(part.ShapeTransform(part.frame));
    object->setInterpolationWorldTransform(object->getWorldTransform());
    int flags = object->getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
    // Replaces the default flags instead of adding to them, so a trigger reports overlaps without
    // pushing anything.
    if (kind == kTrigger) flags = btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_NO_CONTACT_RESPONSE;
    object->setCollisionFlags(flags);
    // Or it would be tested against every sleeping body at each step.
    object->setActivationState(ISLAND_SLEEPING);
    library->world.addCollisionObject(object.get(), static_cast<int>(part.layerBit), static_cast<int>(part.meets));
    return object;
  };
  // Must come first, as `add` reads `part.frame`.
  part.Place(thing.ObjectFrame());
  if (part.trigger) {
    part.ghost = add(*part.solid, kTrigger);
  } else {
    thing.still.push_back(add(*part.solid, kStill));
    if (part.steep) thing.still.push_back(add(*part.steep, kStill));
  }
  // A trigger on a body ends here; `stillTree` holds only things without a body.
  if (thing.body) return;
  bordersChanged |= part.shape.kind == ColliderShape::Surface;
  thing.version = part.collider.GetObject().PoseVersion();
  thing.Place();
  const btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(thing.low), ToBullet(thing.high));
  thing.leaf = stillTree.insert(volume, &thing);
}

/// Where two surfaces meet side by side, their borders are no edges: a body must slide from one to the other.
void Physics::Impl::JoinBorders() {
  std::vector<Part*> surfaces;
  for (const auto& thing : things)
    if (!thing->body && thing->parts.front()->shape.kind == ColliderShape::Surface)
      surfaces.push_back(thing->parts.front().get());
  struct Source {
    Part* part;
    size_t triangle;
  };
  std::vector<Source> sources;
  std::vector<Vec3> corners;
  for (Part* part : surfaces) {
    const CollisionMesh::Surface& surface = *part->shape.surface;
    // Starts again from the surface's own edges, so that joins with a neighbour that has gone do
    // not linger.
    part->realEdges = surface.edges.real;
    if (part->trigger || surfaces.size() < 2) continue;
    for (size_t i = 0; i < surface.edges.border.size(); ++i) {
      if (!surface.edges.border[i]) continue;
      sources.push_back({part, i});
      // In world space, where the corners of different surfaces can coincide.
      for (size_t k = 0; k < 3; ++k) corners.push_back(part->frame.ToWorld(surface.corners[3 * i + k]));
    }
  }
  const SurfaceEdges joined(corners);
  for (size_t i = 0; i < sources.size(); ++i) {
    const auto& [part, triangle] = sources[i];
    const uint8_t border = part->shape.surface->edges.border[triangle];
    uint8_t& real = part->realEdges[triangle];
    // Only the border bits are taken from the joined result. With real 111, border 001 and joined
    // 110, the border edge is cleared and 110 remains.
    real = static_cast<uint8_t>((real & ~border) | (joined.real[i] & border));
  }
}

}  // namespace engine
