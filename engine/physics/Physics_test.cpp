// Tunnelling, internal edges, stiff springs, changes at run time, and determinism.
#include "engine/physics/Physics.hpp"

#include <gtest/gtest.h>

#include <cstring>

#include "engine/math/Numbers.hpp"
#include "engine/physics/BuiltinWheel.hpp"
#include "engine/physics/ContactListener.hpp"
#include "engine/physics/Joint.hpp"
#include "engine/physics/MeshCollider.hpp"

namespace engine {
namespace {

/// Records the contact and trigger events of its object.
class EventRecorder : public Component, public ContactListener {
 public:
  FIELDS(EventRecorder)
  std::string text;
  Contact last;
  ContactPoint point;
  float impulse = 0;

  // Begin and stay both add to the impulse, so after a landing it holds the total that the contact
  // has passed on since it began.
  void ContactBegin(const Contact& contact) override {
    text += "begin ";
    last = contact;
    point = contact.points[0];
    for (const ContactPoint& each : contact.points) impulse += each.impulse;
  }
  void ContactStay(const Contact& contact) override {
    for (const ContactPoint& each : contact.points) impulse += each.impulse;
  }
  void ContactEnd(const Contact&) override { text += "end "; }
  void TriggerEnter(Collider&, Collider& other) override { text += "enter:" + other.GetObject().name + " "; }
  // A null collider means that the other one no longer exists, which the text records as "gone"
  // instead of "leave".
  void TriggerLeave(Collider&, Collider* other) override { text += other ? "leave " : "gone "; }
};

// Built once and never deleted, so the types outlive each World that refers to them, whatever the
// order of destruction at exit.
ComponentTypes& Types() {
  static ComponentTypes& types = *[] {
    auto* made = new ComponentTypes;
    Physics::AddTypes(*made);
    made->Add<EventRecorder>();
    return made;
  }();
  return types;
}

// Plain comes first in the default text, so it's also the material of colliders that name none.
// Surfaces that must not brake name Ice.
Asset<PhysicsRules> Rules(const char* text = "materials: [{name: Plain, friction: 0.4}, {name: Ice, friction: 0}]") {
  Report report;
  static Resources resources("");
  Asset<PhysicsRules> rules = PhysicsRules::Read(text, report, resources);
  EXPECT_TRUE(rules) << testing::PrintToString(report.lines);
  return rules;
}

class PhysicsTest : public testing::Test {
 protected:
  // Fifty steps make one simulated second, which is how the step counts in these tests are chosen.
  void Steps(int count) {
    for (int i = 0; i < count; ++i) world.Frame(0.02f);
  }
  template <class T>
  T& Make(const char* name, const Vec3& position, Object* parent = nullptr) {
    // The object is placed before the component is added, so that the component starts out at its
    // final position.
    Object& object = world.Create(name, parent);
    object.SetPosition(position);
    return object.Add<T>();
  }
  MeshCollider& MakeMeshCollider(std::vector<Vec3> vertices) {
    auto& collider = Make<MeshCollider>("Surface", {});
    collider.mesh = CollisionMesh::Make(std::move(vertices));
    return collider;
  }
  /// A 1300 kg car of three convex hulls. Its origin is the centre of mass, 0.35 m above the floor when it lies flat.
  Body& MakeCar(const Vec3& position, const char* material = "Plain") {
    auto& body = Make<Body>("Car", position);
    body.mass = 1300;
    body.continuous = true;
    // Fixes the centre of mass at the origin. Otherwise it would be computed from the bounding
    // boxes of the three hulls.
    body.SetCentreOfMass({});
    const auto add = [&](float from, float to, float low, float high, float wide, float narrow, float slope) {
      auto& hull = Make<MeshCollider>("Hull", position, &body.GetObject());
      // Each side adds six points, so a hull has twelve: four bottom corners, four top corners
      // drawn in by the slope, and four at half height that stick out 5 cm at the front and back.
      for (float side : {-1.0f, 1.0f})
        hull.points.insert(hull.points.end(), {{side * wide, low, from},
                                               {side * wide, low, to},
                                               {side * narrow, high, from + slope},
                                               {side * narrow, high, to - slope},
                                               {side * wide, (low + high) / 2, from - 0.05f},
                                               {side * wide, (low + high) / 2, to + 0.05f}});
      hull.material = material;
    };
    add(-1.0f, 1.9f, -0.33f, 0.20f, 0.90f, 0.80f, 0.15f);
    add(-2.1f, -0.9f, -0.28f, 0.25f, 0.90f, 0.80f, 0.10f);
    add(-1.4f, 0.9f, 0.20f, 0.72f, 0.78f, 0.55f, 0.45f);
    return body;
  }

  // Must be declared before physics, whose initialiser uses it.
  World world{Types()};
  Physics& physics = world.AddSystem<Physics>(world, Rules());
};

void AddQuad(std::vector<Vec3>& vertices, Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
  // The two triangles share the diagonal from b to c and have the same winding. For the quads of
  // Floor, (b - a) x (c - a) points along +y, so they face upwards.
  vertices.insert(vertices.end(), {a, b, c, c, b, d});
}

// Covers a square centred on the origin. Floor(10, 1) makes 20 by 20 cells, which is 800
// triangles.
std::vector<Vec3> Floor(float halfExtents, float cell) {
  std::vector<Vec3> vertices;
  for (float x = -halfExtents; x < halfExtents; x += cell)
    for (float z = -halfExtents; z < halfExtents; z += cell)
      AddQuad(vertices, {x, 0, z}, {x, 0, z + cell}, {x + cell, 0, z}, {x + cell, 0, z + cell});
  return vertices;
}

// The wall stands at z = 0 and has no thickness, while the car covers about 1.67 m in each step,
// so testing only the poses at the ends of steps could miss it.
TEST_F(PhysicsTest, FastBodiesDontTunnelThroughWalls) {
  std::vector<Vec3> ground = Floor(60, 2);
  for (float x = -60; x < 60; x += 0.8f) AddQuad(ground, {x, 0, 0}, {x, 3, 0}, {x + 0.8f, 0, 0}, {x + 0.8f, 3, 0});
  MakeMeshCollider(std::move(ground));
  Body& car = MakeCar({0, 1, -30});
  for (float angle : {90.0f, 60.0f, 30.0f, 15.0f})
    for (float yaw : {0.0f, 40.0f, 86.0f})
      for (int start = 0; start < 8; ++start) {
        const Vec3 direction{std::cos(angle * kPi / 180), 0, std::sin(angle * kPi / 180)};
        // Dividing by direction.z turns a distance from the wall into one along the path, so
        // shallow angles start equally far from it. The eight starts spread over 7 * 0.21 = 1.47
        // m, nearly one step of head-on travel, to vary where within a step the impact falls.
        const float back = (3 + static_cast<float>(start) * 0.21f) / direction.z + 2.5f;
        car.GetObject().SetPositionAndRotation(Vec3{-20, 0.45f, 0} - direction * back,
                                               Quat::Look(direction) * Quat::Euler(0, yaw, 0));
        car.velocity = direction * 83.3f;  // 300 km/h
        car.angularVelocity = {};
        Steps(40);
        // A car may also be thrown upwards by the crash, so being high above the ground counts as
        // a pass even beyond the wall.
        EXPECT_TRUE(car.GetObject().Position().z < 0 || car.GetObject().Position().y > 1.5f)
            << angle << " degrees, yaw " << yaw << ", start " << start;
      }
}

// At 50 m/s a body moves 1 m per step, exactly the wall's thickness. Unhindered, it would reach z
// = 50 within the 50 steps.
TEST_F(PhysicsTest, BoxWallStopsBoxesAndHulls) {
  Make<BoxCollider>("Floor", {0, -5, 0}).size = {100, 10, 100};
  Make<BoxCollider>("Wall", {0, 1, 20}).size = {40, 2, 1};
  Body& box = Make<Body>("Box", {5, 0.5f, 0});
  box.continuous = true;
  box.GetObject().Add<BoxCollider>();
  for (Body* body : {&box, &MakeCar({-5, 0.45f, 0})}) {
    body->velocity = {0, 0, 50};
    Steps(50);
    EXPECT_LT(body->GetObject().Position().z, 20);
    EXPECT_LT(body->velocity.z, 1);
  }
}

TEST_F(PhysicsTest, PenetratingBodiesArePushedOut) {
  MakeMeshCollider(Floor(40, 2));
  // A racer's nose is thin, and its centre of mass low.
  for (float speed : {0.0f, 20.0f})
    for (float depth : {0.0f, 0.03f, 0.05f}) {
      // The plates' undersides are 0.5 m below the body's origin. At depth 0 they just touch the
      // floor, and at 0.05 they start below it by more than their own thickness of 4 cm.
      auto& body = Make<Body>("Racer", {0.3f, 0.5f - depth, -20});
      body.mass = 700;
      body.continuous = true;
      body.velocity = {0, 0, speed};
      for (float ahead : {-1.5f, 1.5f}) {
        auto& plate = body.GetObject().AddChild("Plate").Add<MeshCollider>();
        // The three bits of i choose the corner. For i = 5, binary 101, x is 0.5, y is -0.5 and z
        // is ahead + 0.5.
        for (int i = 0; i < 8; ++i)
          plate.points.push_back({i & 1 ? 0.5f : -0.5f, i & 2 ? -0.46f : -0.5f, ahead + (i & 4 ? 0.5f : -0.5f)});
      }
      auto& cabin = body.GetObject().AddChild("Cabin").Add<BoxCollider>();
      cabin.size = {0.8f, 0.6f, 2};
      cabin.centre = {0, 0, 0};
      body.SetCentreOfMass({0, -0.35f, 0});
      Steps(80);
      // Wherever it started, the body has to settle with its plates on the floor, which puts its
      // origin at 0.5 m.
      EXPECT_NEAR(body.GetObject().Position().y, 0.5f, 0.02f) << "from " << depth << " m below, at " << speed;
      world.Destroy(body.GetObject(), true);
    }
}

// The cars close in at 166.6 m/s, or 3.3 m per step. The ten starting gaps, from 8 to 10.88 m,
// vary the overlap at the step in which they meet.
TEST_F(PhysicsTest, CarsDontTunnelThroughEachOther) {
  MakeMeshCollider(Floor(40, 2));
  for (int start = 0; start < 10; ++start) {
    Body& a = MakeCar({0.2f, 0.4f, -12});
    Body& b = MakeCar({0, 0.4f, -4 + static_cast<float>(start) * 0.32f});
    b.GetObject().SetRotation(Quat::Euler(0, 180, 0));
    a.velocity = {0, 0, 83.3f};
    b.velocity = {0, 0, -83.3f};
    Steps(30);
    // Passing through each other would swap their order along z, so the order is compared rather
    // than the exact positions.
    EXPECT_LT(a.GetObject().Position().z, b.GetObject().Position().z);
    world.Destroy(a.GetObject());
    world.Destroy(b.GetObject());
    // Lets the world process the removal of both cars before the next pair appears in the same
    // place.
    Steps(1);
  }
}

TEST_F(PhysicsTest, InternalEdgesDontSlowASlidingCar) {
  // Two adjacent meshes, and a finely triangulated wall that the car is pressed against.
  for (float from : {-8.0f, -1.0f}) {
    std::vector<Vec3> strip;
    for (float z = -10; z < 500; z += 0.8f)
      for (float x = from; x < from + 7; x += 1)
        AddQuad(strip, {x, 0, z}, {x, 0, z + 0.8f}, {x + 1, 0, z}, {x + 1, 0, z + 0.8f});
    if (from > -2)
      for (float z = -10; z < 500; z += 0.8f) AddQuad(strip, {2, 0, z}, {2, 0, z + 0.8f}, {2, 2, z}, {2, 2, z + 0.8f});
    MakeMeshCollider(std::move(strip)).material = "Ice";
  }
  // The car is 1.8 m wide at its widest, so at x = -0.2 it reaches from -1.1 to 0.7 and straddles
  // the seam between the meshes.
  Body& car = MakeCar({-0.2f, 0.345f, 5}, "Ice");
  Steps(50);
  car.velocity = {0, 0, 40};
  float maxVerticalSpeed = 0;
  for (int i = 0; i < 500; ++i) {
    // The push gives 5000 / 1300, about 3.8 m/s² sideways. It's repeated before each step to hold
    // the car against the wall for the whole slide.
    car.AddForce({5000, 0, 0});
    Steps(1);
    maxVerticalSpeed = std::max(maxVerticalSpeed, std::abs(car.velocity.y));
  }
  // Over ten seconds and roughly 400 m, the car crosses some 500 rows of triangles and may lose
  // less than 0.2 m/s in all. A bump at an edge would show up here or in the vertical speed.
  EXPECT_GT(car.velocity.z, 39.8f);
  EXPECT_LT(maxVerticalSpeed, 0.5f);
  // With its side touching the wall at x = 2, the car's origin is at 2 - 0.9 = 1.1.
  EXPECT_LT(car.GetObject().Position().x, 1.2f);
}

TEST_F(PhysicsTest, RaycastsAreExactAndFiltered) {
  MakeMeshCollider(Floor(10, 1));
  auto& body = Make<Body>("Crate", {0, 2, 0});
  body.kinematic = true;
  body.GetObject().SetRotation(Quat::Euler(0, 45, 0));
  auto& box = body.GetObject().Add<BoxCollider>();
  auto& zone = Make<BoxCollider>("Zone", {0, 2, 0}, &body.GetObject());
  zone.trigger = true;
  zone.size = {4, 4, 4};
  zone.GetObject().layer = 5;
  auto& ball = Make<SphereCollider>("Ball", {3, 1, 0});
  Steps(1);

  const Ray along{{-5, 2, 0}, {1, 0, 0}, 20};
  const RayHit first = physics.Cast(along);
  EXPECT_EQ(first.collider, &zone);
  // The zone is turned by 45 degrees together with its parent, so a vertical edge points at the
  // ray. That edge is half a diagonal, 2 * sqrt(2) or about 2.83 m, from the centre, which leaves
  // 2.17 m.
  EXPECT_NEAR(first.distance, 5 - 2 * std::sqrt(2.0f), 1e-4f);
  EXPECT_EQ(first.collider->GetBody(), &body);
  EXPECT_EQ(physics.Cast(along, {.triggers = false}).collider, &box);
  EXPECT_EQ(physics.Cast(along, {.layers = ~(1u << 5)}).collider, &box);
  // The zone sits on a child object but belongs to the same body as the box, so ignoring the body
  // removes both. The ball's top is at 1.5 m, below the ray.
  EXPECT_FALSE(physics.Cast(along, {.ignore = &body}));
  EXPECT_EQ(physics.CastAll(along).size(), 2u);
  EXPECT_EQ(physics.Cast({{0, 2, 0}, {0, -1, 0}, 20}).point, Vec3{}) << "starts inside both boxes";

  const RayHit round = physics.Cast({{3, 5, 0.3f}, {0, -1, 0}, 20});
  EXPECT_EQ(round.collider, &ball);
  // The ray passes 0.3 m beside the centre of a ball of radius 0.5, so it hits sqrt(0.25 - 0.09) =
  // 0.4 m above the centre. Dividing the offset (0, 0.4, 0.3) by the radius gives the normal.
  EXPECT_EQ(round.point, (Vec3{3, 1.4f, 0.3f}));
  EXPECT_EQ(round.normal, (Vec3{0, 0.8f, 0.6f}));

  // A bundle gives the same hits as single rays; one ray has length 0.
  std::vector<Ray> rays;
  for (int i = 0; i < 40; ++i)
    rays.push_back({{static_cast<float>(i) * 0.1f, 3.5f, 0.1f}, Vec3{0.1f, -1, 0}.Normalized(), i == 7 ? 0.0f : 4.0f});
  std::vector<RayHit> hits(rays.size());
  physics.CastBundle(rays, {.triggers = false}, hits.data());
  EXPECT_FALSE(hits[7]);
  // Points are compared for equality, without a tolerance, so packet traversal must compute the
  // same result as a single cast.
  for (size_t i = 0; i < rays.size(); ++i) {
    const RayHit alone = physics.Cast(rays[i], {.triggers = false});
    EXPECT_EQ(hits[i].collider, alone.collider) << i;
    EXPECT_EQ(hits[i].point, alone.point) << i;
  }
}

TEST_F(PhysicsTest, CollidersCanChangeAtRunTime) {
  auto& shelf = Make<BoxCollider>("Shelf", {0, 1, 0});
  auto& body = Make<Body>("Crate", {0, 3, 0});
  auto& box = Make<BoxCollider>("Box", {0, 3, 0}, &body.GetObject());
  Steps(100);
  // The shelf's top is at 1.5 m and the box's half height is 0.5 m, so the crate rests at 2 m.
  EXPECT_NEAR(body.GetObject().Position().y, 2, 0.02f);

  box.GetObject().SetLocalPosition({0, -0.5f, 0});  // the crate's shape sinks, so the crate rises
  Steps(50);
  EXPECT_NEAR(body.GetObject().Position().y, 2.5f, 0.03f);

  shelf.GetObject().SetPosition({0, 0, 0});
  body.velocity = {0, -0.1f, 0};
  Steps(50);
  // The shelf's top is now at 0.5 m, and the box's centre half a metre above it. The body's origin
  // is another half metre higher, since the box hangs below it.
  EXPECT_NEAR(body.GetObject().Position().y, 1.5f, 0.03f);

  world.Destroy(shelf.GetObject());
  Steps(25);
  // Half a second of free fall is about 1.2 m, from 1.5 m down to roughly 0.3 m.
  EXPECT_LT(body.GetObject().Position().y, 0.5f);

  body.GetObject().Remove(body);  // its collider becomes static
  const Vec3 position = box.GetObject().Position();
  Steps(5);
  EXPECT_EQ(box.GetObject().Position(), position);
  EXPECT_EQ(physics.Cast({position + Vec3{0, 5, 0}, {0, -1, 0}, 10}).collider, &box);
}

// Both crates start above the same wall, which is 9 m wide. Layer 3 is told to ignore it, while
// layer 0 is undeclared and must still collide.
TEST_F(PhysicsTest, LayersFilterCollisions) {
  World other{Types()};
  other.AddSystem<Physics>(other, Rules("{layers: [{name: Ghost, number: 3, ignores: [Ghost, Wall]}, "
                                        "{name: Wall, number: 4}]}"));
  Object& wall = other.Create("Wall");
  wall.layer = 4;
  wall.Add<BoxCollider>().size = {9, 1, 1};
  std::vector<Object*> crates;
  for (int layer : {3, 0}) {
    Object& crate = *crates.emplace_back(&other.Create("Crate"));
    crate.SetPosition({static_cast<float>(layer), 1, 0});
    crate.layer = layer;
    crate.Add<Body>();
    crate.Add<BoxCollider>();
  }
  for (int i = 0; i < 60; ++i) other.Frame(0.02f);
  EXPECT_LT(crates[0]->Position().y, -2);
  // Half the wall's height plus half the crate's puts the resting crate at 1 m.
  EXPECT_NEAR(crates[1]->Position().y, 1, 0.02f);
}

TEST_F(PhysicsTest, ContactAndTriggerEventsAreDispatched) {
  MakeMeshCollider(Floor(10, 1));
  auto& zone = Make<BoxCollider>("Zone", {0, 1, 0});
  zone.trigger = true;
  auto& zoneRecorder = zone.GetObject().Add<EventRecorder>();
  auto& body = Make<Body>("Crate", {0, 4, 0});
  body.mass = 10;
  body.GetObject().Add<BoxCollider>();
  auto& recorder = body.GetObject().Add<EventRecorder>();
  // The crate's underside has to fall 2 m to the zone's top, which takes about 0.64 s or 32 steps.
  // It reaches the floor only after about 42 steps, so just the trigger event has happened by now.
  Steps(35);
  EXPECT_EQ(zoneRecorder.text, "enter:Crate ");
  Steps(65);
  EXPECT_EQ(recorder.text, "enter:Zone begin ");
  EXPECT_GT(recorder.point.normal.y, 0.99f);
  EXPECT_EQ(recorder.point.own, body.GetObject().Get<BoxCollider>());
  // A fall of 3.5 m ends at sqrt(2 * 9.81 * 3.5), about 8.3 m/s.
  EXPECT_GT(recorder.last.relativeVelocity.y, 7);    // the ground comes towards the crate
  EXPECT_NEAR(recorder.impulse, 10 * 9.81f * 2, 1);  // gravity's impulse over two seconds

  // At 9 m/s the crate rises about 3.6 m in the next 30 steps, which takes it clear of both the
  // floor and the zone.
  body.velocity = {0, 9, 0};
  Steps(30);
  EXPECT_EQ(recorder.text, "enter:Zone begin end leave ");
  EXPECT_EQ(zoneRecorder.text, "enter:Crate leave ");
  Steps(100);
  world.Destroy(body.GetObject());
  // The crate has fallen back into the zone by now, so destroying it must end that overlap too,
  // with a null collider.
  Steps(2);
  EXPECT_EQ(zoneRecorder.text, "enter:Crate leave enter:Crate gone ");
}

TEST_F(PhysicsTest, StaticCollidersCanChangeLayerJoinABodyOrBeDestroyed) {
  Physics& rays = world.Get<Physics>();
  const Ray down{{0, 9, 0}, -Vec3::kUp, 20};
  auto& shelf = Make<BoxCollider>("Shelf", {});
  auto& crate = Make<Body>("Crate", {0, 1, 0});
  crate.GetObject().Add<BoxCollider>();
  auto& sign = Make<BoxCollider>("Sign", {0, 5, 0});
  Steps(200);  // the crate falls asleep

  sign.GetObject().layer = 3;
  Steps(1);
  EXPECT_EQ(rays.Cast(down, {.layers = 1 << 3}).collider, &sign);
  // A sleeping body isn't simulated, so the crate falls only if removing its support wakes it. In
  // 25 steps it drops about 1.2 m, from 1 m to below 0.
  world.Destroy(shelf.GetObject());
  Steps(25);
  EXPECT_LT(crate.GetObject().Position().y, 0);
  sign.GetObject().SetParent(&crate.GetObject());
  Steps(1);
  EXPECT_EQ(sign.GetBody(), &crate);
}

TEST_F(PhysicsTest, InertiaFollowsMassAndShapeUntilItIsSet) {
  auto& body = Make<Body>("Crate", {});
  body.GetObject().Add<BoxCollider>();
  body.mass = 60;
  body.angularDrag = 0;
  // A cube with 1 m edges has an inertia of mass / 6, so 60 kg gives 10.
  EXPECT_NEAR(body.Inertia().y, 10, 0.01f);
  body.SetInertia({40, 40, 40});
  body.AddTorque({0, 2000, 0});
  Steps(1);
  // 2000 Nm on an inertia of 40 for 0.02 s gives 1 rad/s. The inertia of 10 from the shape would
  // give 4.
  EXPECT_NEAR(body.angularVelocity.y, 1, 0.01f);
}

TEST_F(PhysicsTest, InterpolationDoesntAffectTheSimulatedPose) {
  auto& body = Make<Body>("Car", {});
  body.gravity = false;
  body.drag = 0;
  body.interpolate = true;
  body.velocity = {0, 0, 50};
  float last = 0;
  for (int i = 0; i < 60; ++i) {
    world.Frame(1 / 60.0f);
    const float now = body.GetObject().Position().z;
    // The first frames are left out, so that only the steady motion is measured. Each frame must
    // then advance the visible pose by its own share of 50 m/s, about 0.83 m.
    if (i > 3) {
      EXPECT_NEAR(now - last, 50 / 60.0f, 0.01f);
    }
    last = now;
  }
  // With time stopped and interpolation off, the object shows the simulated pose itself: one
  // second at 50 m/s.
  world.timeScale = 0;
  body.interpolate = false;
  world.Frame(0.02f);
  EXPECT_NEAR(body.GetObject().Position().z, 50, 1e-3f);

  body.GetObject().SetPosition({0, 0, -7});  // a teleport overrides interpolation
  world.timeScale = 1;
  Steps(1);
  // One step of 0.02 s at 50 m/s adds 1 m to the position that was just set.
  EXPECT_NEAR(body.GetObject().Position().z, -6, 1e-3f);
}

TEST_F(PhysicsTest, StiffSpringIsAccurateAndStable) {
  Body& car = MakeCar({300, 1, 0});
  car.kinematic = true;
  Steps(1);
  car.GetObject().SetPosition({0, 1, 0});  // a joint created right after this must see the new pose
  auto& part = Make<Body>("Part", {0, 1.9f, -1.5f}, &car.GetObject());
  part.gravity = false;
  auto& joint = part.GetObject().Add<Joint>();
  joint.connected = car;
  joint.linear = {JointMotion::Limited, JointMotion::Limited, JointMotion::Limited};
  joint.linearLimit = 0.1f;
  for (JointDrive& drive : joint.linearDrives) drive = {100000, 60};
  for (int i = 0; i < 100; ++i) {
    part.AddForce({0, 0, 1000});
    Steps(1);
  }
  EXPECT_NEAR(joint.Offset().z, 0.01f, 0.001f);  // 1000 N on 100,000 N/m
  // A sudden 20 m/s would carry the part far beyond the 0.1 m limit, so spring and limit together
  // have to catch it and bring it to rest again.
  part.velocity += Vec3{0, 20, 0};
  Steps(100);
  EXPECT_LT(joint.Offset().Length(), 0.001f);

  // Without drives, the part moves freely until the limit stops it, so even the smaller force ends
  // at an offset of 0.1 m.
  joint.linearDrives = {};
  for (int i = 0; i < 100; ++i) {
    part.AddForce({0, 0, 100});
    Steps(1);
  }
  EXPECT_NEAR(joint.Offset().z, 0.1f, 0.005f);

  const Ref<Joint> held = joint;
  joint.breakForce = 50;
  part.AddForce({0, 0, 100});
  Steps(1);
  // The steady 100 N exceeds the break force of 50 N, so the joint is removed and the reference to
  // it becomes null.
  EXPECT_FALSE(held);
}

TEST_F(PhysicsTest, WeakSpringIsStableInShortSteps) {
  Body& car = MakeCar({0, 1, 0});
  auto& part = Make<Body>("Part", {0, 1, 0}, &car.GetObject());
  part.gravity = car.gravity = false;
  auto& joint = part.GetObject().Add<Joint>();
  joint.connected = car;
  joint.linear = {JointMotion::Limited, JointMotion::Limited, JointMotion::Limited};
  joint.linearLimit = 0.1f;
  for (JointDrive& drive : joint.linearDrives) drive = {1000, 50};
  // The frame time follows the physics step. The 500 frames thus cover 10 s, 2 s and half a
  // second, and the kick must have died down even in the shortest of these.
  for (float step : {0.02f, 0.004f, 0.001f}) {
    world.physicsStep = step;
    part.velocity += Vec3{0, 0, 1};
    for (int i = 0; i < 500; ++i) world.Frame(step);
    EXPECT_LT(joint.Offset().Length(), 0.01f) << step;
    EXPECT_LT(part.velocity.Length(), 1) << step;
  }
}

/// Happens when a car respawns next to others.
TEST_F(PhysicsTest, TeleportedKinematicBodyPushesNothing) {
  Body& car = MakeCar({0, 1, 0});
  Body& other = MakeCar({3, 1, 20});
  auto& part = Make<Body>("Part", {0, 1, 0}, &car.GetObject());
  part.GetObject().Add<Joint>().connected = car;
  car.gravity = other.gravity = part.gravity = false;
  Steps(10);
  car.kinematic = part.kinematic = true;
  // The car lands 3 m beside the other one, close but not touching. If the jump of 20 m within one
  // step were taken for motion, it would amount to 1000 m/s.
  car.GetObject().SetPosition({0, 1, 20});
  Steps(10);
  EXPECT_LT(car.velocity.Length() + other.velocity.Length(), 0.01f);
}

TEST_F(PhysicsTest, ACarRestsOnBuiltinWheels) {
  MakeMeshCollider(Floor(10, 1));
  Body& car = MakeCar({0, 1, 0});
  car.SetCentreOfMass({0, 0, 0.25f});
  std::vector<BuiltinWheel*> wheels;
  for (float x : {-0.8f, 0.8f})
    for (float z : {-1.25f, 1.25f}) {
      wheels.push_back(&Make<BuiltinWheel>("Wheel", car.GetObject().ToWorld({x, 0, z}), &car.GetObject()));
      wheels.back()->travel = 0.3f;
    }
  Steps(200);
  // The wheels were created back to front on each side, so index 0 is at z = -1.25 and index 1 at
  // 1.25. With the centre of mass at 0.25, the front pair carries (1.25 + 0.25) / 2.5 = 60% of the
  // mass, or 30% per wheel, and each rear wheel 20%.
  EXPECT_NEAR(wheels[0]->SprungMass(), 1300 * 0.2f, 1);
  EXPECT_NEAR(wheels[1]->SprungMass(), 1300 * 0.3f, 1);
  EXPECT_LT(std::abs(car.velocity.y) + car.angularVelocity.Length(), 0.001f);
  EXPECT_GT(car.GetObject().Up().y, 0.99999f);
  EXPECT_NEAR(car.GetObject().Position().y, 0.35f + 0.15f, 0.005f);  // radius, and half the travel
  float force = 0;
  for (BuiltinWheel* wheel : wheels) force += wheel->Contact().force;
  // At rest, the four contact forces together carry the car's weight, about 12,750 N.
  EXPECT_NEAR(force, 1300 * 9.81f, 20);
}

/// Drives a car into a stack of crates and returns the final state.
std::vector<Vec3> Crash() {
  World world{Types()};
  world.AddSystem<Physics>(world, Rules());
  Object& ground = world.Create("Ground");
  ground.Add<MeshCollider>().mesh = CollisionMesh::Make(Floor(30, 1.5f));
  std::vector<Body*> bodies;
  for (int i = 0; i < 12; ++i) {
    Object& crate = world.Create("Crate");
    // Three columns of four crates, with small gaps so that none overlap at the start. Crate 7 is
    // in column 1 and row 2, at x = 1.1 and y = 2.7.
    crate.SetPosition({static_cast<float>(i % 3) * 1.1f, 0.6f + static_cast<float>(i / 3) * 1.05f, 0.3f});
    bodies.push_back(&crate.Add<Body>());
    crate.Add<BoxCollider>();
  }
  // One crate of the stack is continuous as well as the ram, so the comparison covers continuous
  // bodies hitting each other and ordinary ones.
  bodies[0]->continuous = true;
  Object& ram = world.Create("Ram");
  ram.SetPosition({1, 0.8f, -15});
  bodies.push_back(&ram.Add<Body>());
  ram.Add<BoxCollider>().size = {2, 1, 4};
  bodies.back()->mass = 1300;
  bodies.back()->continuous = true;
  bodies.back()->velocity = {0.3f, 0, 60};
  for (int i = 0; i < 150; ++i) world.Frame(0.02f);
  std::vector<Vec3> state;
  for (Body* body : bodies)
    state.insert(state.end(), {body->GetObject().Position(), body->velocity, body->angularVelocity});
  return state;
}

TEST(PhysicsDeterminism, IdenticalRunsGiveIdenticalBits) {
  const std::vector<Vec3> first = Crash();
  const std::vector<Vec3> second = Crash();
  ASSERT_EQ(first.size(), second.size());
  // Compares bytes rather than values, since == would accept 0 and -0 as equal.
  EXPECT_EQ(std::memcmp(first.data(), second.data(), first.size() * sizeof(Vec3)), 0);
}

}  // namespace
}  // namespace engine
