// Bullet's collision filters and contact modification (materials, internal edges), and the dispatch of contact and
// trigger events to components.
#include <BulletCollision/CollisionDispatch/btCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

namespace {

// Bodies carry their Actor as user pointer, while other objects carry their single ShapeInstance.
// For those the index is ignored, so a triangle index may be passed. A body needs at least one
// solid shape; the clamp covers the -1 that Bullet gives when the shape isn't a compound's child.
ShapeInstance& ShapeOf(const btCollisionObject& object, int shape) {
  if (object.getUserIndex() != kBody) return *static_cast<ShapeInstance*>(object.getUserPointer());
  const std::vector<ShapeInstance*>& solidShapes = static_cast<Actor*>(object.getUserPointer())->solidShapes;
  return *solidShapes[static_cast<size_t>(std::clamp(shape, 0, static_cast<int>(solidShapes.size()) - 1))];
}

Actor& ActorOf(const btCollisionObject& object) {
  return object.getUserIndex() == kBody ? *static_cast<Actor*>(object.getUserPointer())
                                        : static_cast<ShapeInstance*>(object.getUserPointer())->actor;
}

/// Layer filter for the child shapes of compounds.
bool ChildShapesCollide(const btCollisionShape* a, const btCollisionShape* b) {
  const auto* one = static_cast<const ShapeInstance*>(a->getUserPointer());
  const auto* two = static_cast<const ShapeInstance*>(b->getUserPointer());
  // Shapes without a ShapeInstance are let through. Only one direction of the masks is tested, so
  // the result is independent of the order of `a` and `b` only if the masks are symmetric.
  return !one || !two || ((one->layerBit & two->collisionMask) && one->IsAlive() && two->IsAlive());
}

/// Which edge of the triangle a point is nearest to.
int NearestEdge(const btVector3* vertices, const btVector3& point) {
  // Edge k runs from vertex k to vertex (k + 1) % 3, the numbering that the bits of `activeEdges`
  // are tested with. On a tie the lower edge wins.
  int nearest = 0;
  btScalar nearestDistance = BT_LARGE_FLOAT;
  for (int k = 0; k < 3; ++k) {
    const btVector3 edge = vertices[(k + 1) % 3] - vertices[k];
    const btVector3 toPoint = point - vertices[k];
    const btScalar along = btClamped(toPoint.dot(edge) / edge.length2(), btScalar(0), btScalar(1));
    const btScalar distance = (toPoint - edge * along).length2();
    if (distance >= nearestDistance) continue;
    nearestDistance = distance;
    nearest = k;
  }
  return nearest;
}

/// Whether a point in the triangle's plane lies inside the triangle, within a tolerance.
bool IsInsideTriangle(const btVector3* vertices, const btVector3& normal, const btVector3& point) {
  constexpr btScalar kTolerance = 0.02f;  // m
  for (int k = 0; k < 3; ++k) {
    const btVector3 edge = vertices[(k + 1) % 3] - vertices[k];
    // The product is the edge length times the signed distance from the edge, so both sides scale
    // with the length: 1 cm outside a 3 m edge gives -0.03, which passes against -0.06. `normal`
    // must be of unit length and follow the winding.
    if (edge.cross(point - vertices[k]).dot(normal) < -kTolerance * edge.length()) return false;
  }
  return true;
}

/// Bullet pushes a thin shape that is more than halfway through a mesh out on the far side. This rebuilds the contact
/// from the shape's deepest vertex, so that it is pushed back to the side of its body's centre.
void PushOutToBodySide(btManifoldPoint& point, const btCollisionObjectWrapper& convex,
                       const btCollisionObjectWrapper& triangleMesh, const btVector3& faceNormal, bool meshIsB) {
  const btTransform& meshTransform = triangleMesh.getWorldTransform();
  const btTransform& convexTransform = convex.getWorldTransform();
  const btVector3* vertices = static_cast<const btTriangleShape*>(triangleMesh.getCollisionShape())->m_vertices1;
  const auto& hull = static_cast<const btConvexShape&>(*convex.getCollisionShape());
  // A vector times a matrix applies the transpose, which turns the direction into the hull's local
  // space.
  const btVector3 deepest = convexTransform * hull.localGetSupportingVertex(-faceNormal * convexTransform.getBasis());
  // Signed distance from the triangle's plane, negative behind it as seen from the body's centre.
  const btScalar depth = faceNormal.dot(deepest - meshTransform * vertices[0]);
  const btVector3 projected = meshTransform.invXform(deepest - faceNormal * depth);
  btVector3 normal;
  // Local and following the winding, as the inside test needs; `faceNormal` is in world space and
  // may have been flipped.
  static_cast<const btTriangleShape*>(triangleMesh.getCollisionShape())->calcNormal(normal);
  if (depth >= 0 || !IsInsideTriangle(vertices, normal, projected)) return;
  point.m_distance1 = depth;
  const btVector3 onMesh = deepest - faceNormal * depth;
  const btCollisionObject& first = *(meshIsB ? convex : triangleMesh).getCollisionObject();
  const btCollisionObject& second = *(meshIsB ? triangleMesh : convex).getCollisionObject();
  point.m_positionWorldOnA = meshIsB ? deepest : onMesh;
  point.m_positionWorldOnB = meshIsB ? onMesh : deepest;
  // Bullet recomputes world positions and distance from these local points when it refreshes a
  // manifold, so they must match the new positions. They are relative to the whole object, not to
  // the child shape that `convexTransform` belongs to.
  point.m_localPointA = first.getWorldTransform().invXform(point.m_positionWorldOnA);
  point.m_localPointB = second.getWorldTransform().invXform(point.m_positionWorldOnB);
}

/// Internal edge correction. A hull sliding over a flat mesh gets contacts with arbitrary normals at the edges between
/// triangles. Unless the edge is active, use the face normal.
void CorrectInternalEdgeNormal(btManifoldPoint& point, const btCollisionObjectWrapper& triangleMesh, int triangle,
                               const btCollisionObjectWrapper& body, bool meshIsB) {
  const btVector3& onMesh = meshIsB ? point.m_positionWorldOnB : point.m_positionWorldOnA;
  const auto& shape = static_cast<const btTriangleShape&>(*triangleMesh.getCollisionShape());
  const btVector3* vertices = shape.m_vertices1;
  const btTransform& meshTransform = triangleMesh.getWorldTransform();
  btVector3 faceNormal;
  shape.calcNormal(faceNormal);
  faceNormal = meshTransform.getBasis() * faceNormal;
  const btCollisionObject& moving = *body.getCollisionObject();
  const Actor& actor = ActorOf(moving);
  // The body's origin in Bullet is its centre of mass, so the hull centre is given relative to
  // that.
  const btVector3 centre = moving.getWorldTransform() * ToBullet(actor.hullCentre - actor.centreOfMass);
  // Makes the mesh two-sided: the face normal points to whichever side the body's centre is on,
  // whatever the winding.
  if (faceNormal.dot(centre - meshTransform * vertices[0]) < 0) faceNormal = -faceNormal;
  const btVector3 normal = meshIsB ? faceNormal : -faceNormal;  // Bullet's normal points from B to A
  const btScalar cosine = normal.dot(point.m_normalWorldOnB);
  const ShapeInstance& instance =
      *static_cast<const ShapeInstance*>(triangleMesh.getCollisionObject()->getUserPointer());
  const uint8_t active = instance.activeEdges[static_cast<size_t>(triangle)];
  constexpr float kReversedCosine = -0.9f;
  constexpr float kAlignedCosine = 0.999f;
  // Above 0.999 (within about 2.6 degrees) the normal already is the face normal. Below -0.9 it
  // points out on the far side and must be replaced even at an active edge.
  const bool isEdgeNormal = cosine > kReversedCosine && cosine < kAlignedCosine;
  // The shift binds tighter than the mask: with `active` = 5 (edges 0 and 2), nearest edge 2 keeps
  // Bullet's normal and nearest edge 1 goes on to be corrected.
  if (active && isEdgeNormal && (active >> NearestEdge(vertices, meshTransform.invXform(onMesh)) & 1)) return;
  // For example, 2 cm of penetration at a cosine of 0.5 becomes 1 cm.
  point.m_distance1 *= cosine;  // project onto the face normal; a positive result is harmless
  if (cosine < 0) PushOutToBodySide(point, body, triangleMesh, faceNormal, meshIsB);
  point.m_normalWorldOnB = normal;
  // The friction directions must stay perpendicular to the replaced normal.
  btPlaneSpace1(normal, point.m_lateralFrictionDir1, point.m_lateralFrictionDir2);
}

// Bullet calls this for each new manifold point, before solving, if one of the objects has the
// custom material callback flag. It sets the combined material and then corrects the normal when
// one side is a mesh triangle.
bool ContactAdded(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int indexA,
                  const btCollisionObjectWrapper* b, int, int indexB) {
  const btCollisionObject& objectA = *a->getCollisionObject();
  const btCollisionObject& objectB = *b->getCollisionObject();
  const PhysicsMaterial& one = *ShapeOf(objectA, indexA).material;
  const PhysicsMaterial& two = *ShapeOf(objectB, indexB).material;
  // The geometric mean lets a frictionless material win: 0 with anything is 0, and 0.25 with 1 is
  // 0.5. Bounce is a plain average, so 0 and 0.6 give 0.3.
  point.m_combinedFriction = std::sqrt(one.friction * two.friction);
  point.m_combinedRestitution = (one.bounce + two.bounce) / 2;
  if (b->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)
    CorrectInternalEdgeNormal(point, *b, indexB, *a, true);
  else if (a->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)
    CorrectInternalEdgeNormal(point, *a, indexA, *b, false);
  return false;
}

/// Bullet's callbacks are process-wide globals; ours are stateless.
[[maybe_unused]] const bool kCallbacksInstalled = [] {
  gContactAddedCallback = ContactAdded;
  gCompoundChildShapePairCallback = ChildShapesCollide;
  return true;
}();

/// Calls `notify` for each enabled ContactListener on an object. Callbacks may add and remove components.
template <class F>
void NotifyListeners(World& world, const Ref<Object>& object, const char* context, const F& notify) {
  // The object and the component count are checked again on each pass, since the previous callback
  // may have destroyed the object or changed the list. An index survives reallocation, an iterator
  // would not.
  for (size_t i = 0; object && i < object->Components().size(); ++i) {
    Component& component = *object->Components()[i];
    if (!component.IsOn()) continue;
    if (auto* listener = ComponentCast<ContactListener>(component))
      world.Guard(*object, context, [&] { notify(*listener); });
  }
}

using Pair = Physics::Impl::Pair;
using PairSet = Physics::Impl::PairSet;

// Needs the order that the merge functions establish. `before` has it too, being the merged `now`
// of the previous dispatch.
bool Contains(const std::vector<Pair>& sorted, const Pair& pair) {
  return std::binary_search(sorted.begin(), sorted.end(), pair);
}

/// Merges the manifolds of all child shapes and substeps into one pair for each two actors.
void MergeContacts(PairSet& contacts) {
  // Brings equal keys together for the loop below. Being stable, it keeps collection order within
  // a key, so the colliders and velocities of the first manifold stand for the merged pair.
  std::stable_sort(contacts.now.begin(), contacts.now.end());
  std::vector<Pair> merged;
  std::vector<ContactPoint> points;
  for (const Pair& pair : contacts.now) {
    if (merged.empty() || merged.back().key != pair.key) {
      merged.push_back(pair);
      // Points are regrouped so that each pair's are contiguous. Manifolds X with 2 points, Y with
      // 1 and X with 1 become X at 0 with 3 points and Y at 3 with 1.
      merged.back().first = points.size();
      merged.back().count = 0;
    }
    merged.back().hasImpulse |= pair.hasImpulse;
    merged.back().count += pair.count;
    const auto first = contacts.points.begin() + static_cast<std::ptrdiff_t>(pair.first);
    points.insert(points.end(), first, first + static_cast<std::ptrdiff_t>(pair.count));
  }
  // A contact begins with its first impulse, and lasts until Bullet drops its manifold points.
  std::erase_if(merged, [&](const Pair& pair) { return !pair.hasImpulse && !Contains(contacts.before, pair); });
  // Erasing pairs leaves their points behind unused, so the ranges of the remaining pairs still
  // hold.
  contacts.now = std::move(merged);
  contacts.points = std::move(points);
}

void MergeTriggers(PairSet& triggers) {
  std::stable_sort(triggers.now.begin(), triggers.now.end());
  const auto sameKey = [](const Pair& a, const Pair& b) { return a.key == b.key; };
  // One entry per trigger and actor remains, however many child shapes or substeps reported it;
  // the first one collected supplies the colliders.
  triggers.now.erase(std::unique(triggers.now.begin(), triggers.now.end(), sameKey), triggers.now.end());
}

void SendContacts(World& world, const PairSet& contacts) {
  // The same points seen from the other side, in the same order, so a pair's range fits both
  // lists.
  std::vector<ContactPoint> pointsForB = contacts.points;
  for (ContactPoint& point : pointsForB) {
    point.normal = -point.normal;
    std::swap(point.own, point.other);
  }
  const auto notifyBoth = [&](const Pair& pair, const char* context, void (ContactListener::*call)(const Contact&)) {
    // An ended pair comes from `before`, and its range refers to points of an earlier dispatch
    // that are no longer held. Its contact therefore gets an empty span.
    const bool ended = call == &ContactListener::ContactEnd;
    const size_t first = ended ? 0 : pair.first;
    const size_t count = ended ? 0 : pair.count;
    const Vec3 relativeVelocity = pair.velocityB - pair.velocityA;
    const Contact seenByA{{contacts.points.data() + first, count}, pair.b.Get(), relativeVelocity};
    const Contact seenByB{{pointsForB.data() + first, count}, pair.a.Get(), -relativeVelocity};
    NotifyListeners(world, pair.objectA, context, [&](ContactListener& listener) { (listener.*call)(seenByA); });
    NotifyListeners(world, pair.objectB, context, [&](ContactListener& listener) { (listener.*call)(seenByB); });
  };
  for (const Pair& pair : contacts.now) {
    if (Contains(contacts.before, pair))
      notifyBoth(pair, "ContactStay", &ContactListener::ContactStay);
    else
      notifyBoth(pair, "ContactBegin", &ContactListener::ContactBegin);
  }
  // Ends are sent after all begins and stays.
  for (const Pair& pair : contacts.before)
    if (!Contains(contacts.now, pair)) notifyBoth(pair, "ContactEnd", &ContactListener::ContactEnd);
}

/// Tells the listeners on a collider's object and on its actor's. `call` gets the listener and both colliders.
template <class F>
void NotifyTrigger(World& world, const Pair& pair, const char* context, const F& call) {
  const auto notifySide = [&](const Ref<Collider>& own, const Ref<Object>& actorObject, const Ref<Collider>& other) {
    // A destroyed collider's side is skipped. The check is repeated before each call because an
    // earlier listener may have destroyed the collider.
    if (!own) return;
    const Ref<Object> colliderObject = own->GetObject();
    const auto notify = [&](ContactListener& listener) {
      if (own) call(listener, *own, other.Get());
    };
    NotifyListeners(world, colliderObject, context, notify);
    // A collider on the actor's own object would otherwise be reported twice to the same
    // listeners.
    if (colliderObject != actorObject) NotifyListeners(world, actorObject, context, notify);
  };
  notifySide(pair.a, pair.objectA, pair.b);
  notifySide(pair.b, pair.objectB, pair.a);
}

void SendTriggers(World& world, const PairSet& triggers) {
  // Enter and stay take a reference, so they are dropped once the other collider is gone; leave is
  // still sent, with null.
  const auto enter = [](ContactListener& listener, Collider& own, Collider* other) {
    if (other) listener.TriggerEnter(own, *other);
  };
  const auto stay = [](ContactListener& listener, Collider& own, Collider* other) {
    if (other) listener.TriggerStay(own, *other);
  };
  const auto leave = [](ContactListener& listener, Collider& own, Collider* other) {
    listener.TriggerLeave(own, other);
  };
  for (const Pair& pair : triggers.now) {
    if (Contains(triggers.before, pair))
      NotifyTrigger(world, pair, "TriggerStay", stay);
    else
      NotifyTrigger(world, pair, "TriggerEnter", enter);
  }
  for (const Pair& pair : triggers.before)
    if (!Contains(triggers.now, pair)) NotifyTrigger(world, pair, "TriggerLeave", leave);
}

}  // namespace

// Rejects pairs by layer, then pairs of two triggers or two static colliders, then shapes of the
// same actor. Hence at most one side of a manifold is a trigger, which CollectContacts relies on.
bool PairFilter::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
  if (!(a->m_collisionFilterGroup & b->m_collisionFilterMask)) return false;
  const auto& one = *static_cast<btCollisionObject*>(a->m_clientObject);
  const auto& two = *static_cast<btCollisionObject*>(b->m_clientObject);
  if (one.getUserIndex() == two.getUserIndex() && one.getUserIndex() != kBody) return false;
  return &ActorOf(one) != &ActorOf(two);
}

// Appends the current manifolds to `contacts` and `triggers`, so several calls may precede one
// DispatchContacts, which merges them. Each pair is put in a fixed order first, because Bullet may
// list the two objects either way round.
void Physics::Impl::CollectContacts() {
  for (int i = 0; i < bullet->dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *bullet->dispatcher.getManifoldByIndexInternal(i);
    if (manifold.getNumContacts() == 0) continue;
    const btCollisionObject* a = manifold.getBody0();
    const btCollisionObject* b = manifold.getBody1();
    const btManifoldPoint& first = manifold.getContactPoint(0);
    const bool isTrigger = a->getUserIndex() == kTrigger || b->getUserIndex() == kTrigger;
    // The trigger comes first, otherwise the actor with the lower id, so the same two always
    // produce the same key.
    const bool swapped = isTrigger ? b->getUserIndex() == kTrigger : ActorOf(*a).id > ActorOf(*b).id;
    ShapeInstance* one = &ShapeOf(*a, first.m_index0);
    ShapeInstance* two = &ShapeOf(*b, first.m_index1);
    if (swapped) std::swap(one, two);

    Pair pair;
    pair.a = one->collider;
    pair.b = two->collider;
    pair.objectA = one->actor.GetObject();
    pair.objectB = two->actor.GetObject();
    pair.velocityA = one->actor.velocityBefore;
    pair.velocityB = two->actor.velocityBefore;
    // Actors 3 and 5 give 3 · 2^32 + 5. A trigger is identified by its shape instead of its actor,
    // so two triggers on one actor have separate events.
    pair.key = (static_cast<uint64_t>(isTrigger ? one->id : one->actor.id) << 32) | two->actor.id;
    pair.first = contacts.points.size();
    bool inside = false;
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      const btManifoldPoint& point = manifold.getContactPoint(k);
      // Bullet keeps points that are still slightly apart, so a trigger counts as entered only if
      // some point touches or penetrates.
      inside |= point.getDistance() <= 0;
      pair.hasImpulse |= point.getAppliedImpulse() > 0;
      if (isTrigger) continue;
      Collider* own = &ShapeOf(*a, point.m_index0).collider;
      Collider* other = &ShapeOf(*b, point.m_index1).collider;
      if (swapped) std::swap(own, other);
      // Bullet's normal points from B to A, which is towards `own` unless the pair was swapped.
      contacts.points.push_back({FromBullet(point.getPositionWorldOnB()),
                                 FromBullet(point.m_normalWorldOnB) * (swapped ? -1.0f : 1.0f), point.getDistance(),
                                 point.getAppliedImpulse(), own, other});
    }
    pair.count = contacts.points.size() - pair.first;
    if (!isTrigger)
      contacts.now.push_back(pair);
    else if (inside)
      triggers.now.push_back(pair);
  }
}

// Merges what was collected since the last dispatch, then tells the listeners. Merging has to come
// first, as the merged pairs are also what the next dispatch compares against.
void Physics::Impl::DispatchContacts() {
  MergeContacts(contacts);
  MergeTriggers(triggers);
  // Listeners may change the simulation, so they are told from copies.
  const PairSet touched = std::exchange(contacts, {{}, contacts.now, {}});
  // This dispatch's pairs become `before`, and collection starts empty again. All of it happens
  // before the first callback.
  const PairSet entered = std::exchange(triggers, {{}, triggers.now, {}});
  SendContacts(physics.world_, touched);
  SendTriggers(physics.world_, entered);
}

}  // namespace engine
