// What the library is told about pairs and contacts, and what the game is told about them.
#include <BulletCollision/CollisionDispatch/btCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

namespace {

Part& PartOf(const btCollisionObject& object, int shape) {
  if (object.getUserIndex() != kBody) return *static_cast<Part*>(object.getUserPointer());
  const std::vector<Part*>& solids = static_cast<Thing*>(object.getUserPointer())->solids;
  return *solids[static_cast<size_t>(std::clamp(shape, 0, static_cast<int>(solids.size()) - 1))];
}

Thing& ThingOf(const btCollisionObject& object) {
  return object.getUserIndex() == kBody ? *static_cast<Thing*>(object.getUserPointer())
                                        : static_cast<Part*>(object.getUserPointer())->thing;
}

/// Layers of single colliders within bodies.
bool ShapesMeet(const btCollisionShape* a, const btCollisionShape* b) {
  const auto *one = static_cast<const Part*>(a->getUserPointer()), *two = static_cast<const Part*>(b->getUserPointer());
  return !one || !two || ((one->layerBit & two->meets) && one->IsAlive() && two->IsAlive());
}

/// Which edge of the triangle a point is nearest to.
int NearestEdge(const btVector3* corners, const btVector3& point) {
  int nearest = 0;
  btScalar least = BT_LARGE_FLOAT;
  for (int k = 0; k < 3; ++k) {
    const btVector3 edge = corners[(k + 1) % 3] - corners[k], toPoint = point - corners[k];
    const btScalar along = btClamped(toPoint.dot(edge) / edge.length2(), btScalar(0), btScalar(1));
    const btScalar distance = (toPoint - edge * along).length2();
    if (distance >= least) continue;
    least = distance;
    nearest = k;
  }
  return nearest;
}

/// Whether a point of the triangle's plane lies on it.
bool IsOn(const btVector3* corners, const btVector3& normal, const btVector3& point) {
  constexpr btScalar kBeside = 0.02f;  // m
  for (int k = 0; k < 3; ++k) {
    const btVector3 edge = corners[(k + 1) % 3] - corners[k];
    if (edge.cross(point - corners[k]).dot(normal) < -kBeside * edge.length()) return false;
  }
  return true;
}

/// The library pushes a thin part that is more than half through a surface out on the far side. But it belongs where
/// its body's centre is, so here it is pushed back from its deepest corner.
void PushBack(btManifoldPoint& point, const btCollisionObjectWrapper& part, const btCollisionObjectWrapper& surface,
              const btVector3& front, bool surfaceIsSecond) {
  const btTransform &place = surface.getWorldTransform(), &here = part.getWorldTransform();
  const btVector3* corners = static_cast<const btTriangleShape*>(surface.getCollisionShape())->m_vertices1;
  const auto& hull = static_cast<const btConvexShape&>(*part.getCollisionShape());
  const btVector3 deepest = here * hull.localGetSupportingVertex(-front * here.getBasis());
  const btScalar depth = front.dot(deepest - place * corners[0]);
  const btVector3 above = place.invXform(deepest - front * depth);
  btVector3 normal;
  static_cast<const btTriangleShape*>(surface.getCollisionShape())->calcNormal(normal);
  if (depth >= 0 || !IsOn(corners, normal, above)) return;
  point.m_distance1 = depth;
  const btVector3 onSurface = deepest - front * depth;
  const btCollisionObject &first = *(surfaceIsSecond ? part : surface).getCollisionObject(),
                          &second = *(surfaceIsSecond ? surface : part).getCollisionObject();
  point.m_positionWorldOnA = surfaceIsSecond ? deepest : onSurface;
  point.m_positionWorldOnB = surfaceIsSecond ? onSurface : deepest;
  point.m_localPointA = first.getWorldTransform().invXform(point.m_positionWorldOnA);
  point.m_localPointB = second.getWorldTransform().invXform(point.m_positionWorldOnB);
}

/// A hull that slides over flat triangles also meets the seams between them, with normals that point anywhere. Unless
/// the edge is a real one, the triangle's own normal is the right one.
void StraightenNormal(btManifoldPoint& point, const btCollisionObjectWrapper& surface, int triangle,
                      const btCollisionObjectWrapper& body, bool surfaceIsSecond) {
  const btVector3& onSurface = surfaceIsSecond ? point.m_positionWorldOnB : point.m_positionWorldOnA;
  const auto& shape = static_cast<const btTriangleShape&>(*surface.getCollisionShape());
  const btVector3* corners = shape.m_vertices1;
  const btTransform& place = surface.getWorldTransform();
  btVector3 front;
  shape.calcNormal(front);
  front = place.getBasis() * front;
  const btCollisionObject& moving = *body.getCollisionObject();
  const Thing& thing = ThingOf(moving);
  const btVector3 middle = moving.getWorldTransform() * ToBullet(thing.middle - thing.centre);
  if (front.dot(middle - place * corners[0]) < 0) front = -front;
  const btVector3 normal = surfaceIsSecond ? front : -front;  // the stored one points from the second to the first
  const btScalar along = normal.dot(point.m_normalWorldOnB);
  const Part& part = *static_cast<const Part*>(surface.getCollisionObject()->getUserPointer());
  const uint8_t real = part.realEdges[static_cast<size_t>(triangle)];
  if (real && along > -0.9f && along < 0.999f && (real >> NearestEdge(corners, place.invXform(onSurface)) & 1)) return;
  point.m_distance1 *= along;  // a positive rest is harmless
  if (along < 0) PushBack(point, body, surface, front, surfaceIsSecond);
  point.m_normalWorldOnB = normal;
  btPlaneSpace1(normal, point.m_lateralFrictionDir1, point.m_lateralFrictionDir2);
}

bool ContactAdded(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int indexA,
                  const btCollisionObjectWrapper* b, int, int indexB) {
  const btCollisionObject &objectA = *a->getCollisionObject(), &objectB = *b->getCollisionObject();
  const PhysicsMaterial &one = *PartOf(objectA, indexA).material, &two = *PartOf(objectB, indexB).material;
  point.m_combinedFriction = std::sqrt(one.friction * two.friction);
  point.m_combinedRestitution = (one.bounce + two.bounce) / 2;
  if (b->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)
    StraightenNormal(point, *b, indexB, *a, true);
  else if (a->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)
    StraightenNormal(point, *a, indexA, *b, false);
  return false;
}

/// The library has one of each for the whole process; ours keep no state.
[[maybe_unused]] const bool kHooked = [] {
  gContactAddedCallback = ContactAdded;
  gCompoundChildShapePairCallback = ShapesMeet;
  return true;
}();

/// Calls `tell` for each component beside an object that listens; they may come and go meanwhile.
template <class F>
void Tell(World& world, const Ref<Object>& object, const char* place, const F& tell) {
  for (size_t i = 0; object && i < object->Components().size(); ++i) {
    Component& component = *object->Components()[i];
    if (!component.IsOn()) continue;
    if (auto* listener = dynamic_cast<ContactListener*>(&component))
      world.Guard(*object, place, [&] { tell(*listener); });
  }
}

}  // namespace

bool PairFilter::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
  if (!(a->m_collisionFilterGroup & b->m_collisionFilterMask)) return false;
  const auto &one = *static_cast<btCollisionObject*>(a->m_clientObject),
             &two = *static_cast<btCollisionObject*>(b->m_clientObject);
  if (one.getUserIndex() == two.getUserIndex() && one.getUserIndex() != kBody) return false;
  return &ThingOf(one) != &ThingOf(two);
}

void Physics::Impl::CollectContacts() {
  for (int i = 0; i < library->dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *library->dispatcher.getManifoldByIndexInternal(i);
    if (manifold.getNumContacts() == 0) continue;
    const btCollisionObject *a = manifold.getBody0(), *b = manifold.getBody1();
    const btManifoldPoint& first = manifold.getContactPoint(0);
    const bool isTrigger = a->getUserIndex() == kTrigger || b->getUserIndex() == kTrigger;
    const bool turned = isTrigger ? b->getUserIndex() == kTrigger : ThingOf(*a).id > ThingOf(*b).id;
    Part *one = &PartOf(*a, first.m_index0), *two = &PartOf(*b, first.m_index1);
    if (turned) std::swap(one, two);

    Pair pair;
    pair.a = one->collider;
    pair.b = two->collider;
    pair.objectA = one->thing.GetObject();
    pair.objectB = two->thing.GetObject();
    pair.velocityA = one->thing.velocityBefore;
    pair.velocityB = two->thing.velocityBefore;
    pair.key = (static_cast<uint64_t>(isTrigger ? one->id : one->thing.id) << 32) | two->thing.id;
    pair.first = contacts.points.size();
    bool inside = false;
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      const btManifoldPoint& point = manifold.getContactPoint(k);
      inside |= point.getDistance() <= 0;
      pair.pushed |= point.getAppliedImpulse() > 0;
      if (isTrigger) continue;
      Collider *own = &PartOf(*a, point.m_index0).collider, *other = &PartOf(*b, point.m_index1).collider;
      if (turned) std::swap(own, other);
      contacts.points.push_back({FromBullet(point.getPositionWorldOnB()),
                                 FromBullet(point.m_normalWorldOnB) * (turned ? -1.0f : 1.0f), point.getDistance(),
                                 point.getAppliedImpulse(), own, other});
    }
    pair.count = contacts.points.size() - pair.first;
    if (!isTrigger)
      contacts.now.push_back(pair);
    else if (inside)
      triggers.now.push_back(pair);
  }
}

void Physics::Impl::TellContacts() {
  World& world = physics.world_;

  // Several shapes of two bodies may touch, and several parts of a cut step saw them: one pair each.
  std::vector<Pair> pairs = std::exchange(contacts.now, {});
  std::stable_sort(pairs.begin(), pairs.end());
  std::vector<ContactPoint> points;
  for (const Pair& pair : pairs) {
    const bool isNew = contacts.now.empty() || contacts.now.back().key != pair.key;
    if (isNew) {
      contacts.now.push_back(pair);
      contacts.now.back().first = points.size();
      contacts.now.back().count = 0;
    }
    contacts.now.back().pushed |= pair.pushed;
    contacts.now.back().count += pair.count;
    points.insert(points.end(), contacts.points.begin() + static_cast<std::ptrdiff_t>(pair.first),
                  contacts.points.begin() + static_cast<std::ptrdiff_t>(pair.first + pair.count));
  }
  const auto wasThere = [](const std::vector<Pair>& before, const Pair& pair) {
    return std::binary_search(before.begin(), before.end(), pair);
  };
  // What is merely near has not touched yet; what has touched counts until it is no longer near.
  std::erase_if(contacts.now, [&](const Pair& pair) { return !pair.pushed && !wasThere(contacts.before, pair); });
  std::stable_sort(triggers.now.begin(), triggers.now.end());
  const auto sameKey = [](const Pair& a, const Pair& b) { return a.key == b.key; };
  triggers.now.erase(std::unique(triggers.now.begin(), triggers.now.end(), sameKey), triggers.now.end());

  const Touching touched = std::exchange(contacts, {{}, contacts.now, {}});
  const Touching entered = std::exchange(triggers, {{}, triggers.now, {}});
  std::vector<ContactPoint> turned = points;
  for (ContactPoint& point : turned) {
    point.normal = -point.normal;
    std::swap(point.own, point.other);
  }
  const auto tellBoth = [&](const Pair& pair, const char* place, void (ContactListener::*call)(const Contact&)) {
    const bool ended = call == &ContactListener::ContactEnd;
    const size_t count = ended ? 0 : pair.count;
    const Vec3 speed = pair.velocityB - pair.velocityA;
    const Contact seenByA{{points.data() + pair.first * !ended, count}, pair.b.Get(), speed};
    const Contact seenByB{{turned.data() + pair.first * !ended, count}, pair.a.Get(), -speed};
    Tell(world, pair.objectA, place, [&](ContactListener& listener) { (listener.*call)(seenByA); });
    Tell(world, pair.objectB, place, [&](ContactListener& listener) { (listener.*call)(seenByB); });
  };
  for (const Pair& pair : touched.now) {
    if (wasThere(touched.before, pair))
      tellBoth(pair, "ContactStay", &ContactListener::ContactStay);
    else
      tellBoth(pair, "ContactBegin", &ContactListener::ContactBegin);
  }
  for (const Pair& pair : touched.before)
    if (!wasThere(touched.now, pair)) tellBoth(pair, "ContactEnd", &ContactListener::ContactEnd);

  const auto tellTrigger = [&](const Pair& pair, const char* place, const auto& call) {
    const auto tellSide = [&](const Ref<Collider>& own, const Ref<Object>& whole, const Ref<Collider>& other) {
      if (!own) return;
      const Ref<Object> beside = own->GetObject();
      const auto tell = [&](ContactListener& listener) {
        if (own) call(listener, *own, other.Get());
      };
      Tell(world, beside, place, tell);
      if (beside != whole) Tell(world, whole, place, tell);
    };
    tellSide(pair.a, pair.objectA, pair.b);
    tellSide(pair.b, pair.objectB, pair.a);
  };
  for (const Pair& pair : entered.now) {
    const bool stays = wasThere(entered.before, pair);
    tellTrigger(pair, stays ? "TriggerStay" : "TriggerEnter",
                [&](ContactListener& listener, Collider& own, Collider* other) {
                  if (!other) return;
                  stays ? listener.TriggerStay(own, *other) : listener.TriggerEnter(own, *other);
                });
  }
  for (const Pair& pair : entered.before)
    if (!wasThere(entered.now, pair))
      tellTrigger(pair, "TriggerLeave",
                  [](ContactListener& listener, Collider& own, Collider* other) { listener.TriggerLeave(own, other); });
}

}  // namespace engine
