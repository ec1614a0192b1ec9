#include <gmock/gmock.h>

#include "engine/render/MeshView.hpp"
#include "engine/render/Particles.hpp"
#include "engine/render/Trail.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/effects/ContactShadow.hpp"
#include "vehicle_view/effects/VehicleContacts.hpp"
#include "vehicle_view/effects/VehicleDeformation.hpp"
#include "vehicle_view/testing/Content.hpp"
#include "vehicle_view/testing/Recorder.hpp"

namespace vehicle_view {
namespace {

using namespace vehicle_sim;  // NOLINT: all of this is about cars
using engine::MeshView;
using engine::Particles;

class Effects : public testing::Test {
 protected:
  QVC_Main& Build(World& world) {
    world.Provide(static_cast<VehicleAudio&>(recorder));
    world.Provide(static_cast<RaceGame&>(recorder));
    return Content::Get().Make(world, "Torvane_GT");
  }
  Object& Part(const std::string& path) { return *car.GetObject().Find(path); }
  float Glow(const std::string& lamp) {
    const engine::Color& glow = Part("Chassis/" + lamp).Get<MeshView>()->materials[0]->emissionColor;
    return glow.r + glow.g + glow.b;
  }

  Recorder recorder;
  ProvingGround ground{Content::Get().resources, [this](World& world) -> QVC_Main& { return Build(world); },
                       Content::Get().types};
  QVC_Main& car = ground.Car();
};

TEST_F(Effects, LampsShowWhatTheDriverDoes) {
  const auto press = [this](int times) {
    for (int i = 0; i < times; ++i) car.ButtonLightsPressed();
  };
  const float front = Glow("lamp_front");
  const float brake = Glow("lamp_brake");
  const float back = Glow("lamp_reverse");
  press(2);
  ground.Drive(1);
  EXPECT_GT(Glow("lamp_front"), front);
  const float tail = Glow("lamp_brake");
  ground.Cruise(60);
  ground.pedals = -1;
  ground.Drive(0.4f);
  EXPECT_GT(Glow("lamp_brake"), 1.5f * tail);  // through the same glass as the tail light
  EXPECT_EQ(Glow("lamp_reverse"), back);
  ground.Drive(4);
  ASSERT_LT(car.currentGear, 0);
  EXPECT_GT(Glow("lamp_reverse"), back);
  EXPECT_GT(Glow("lamp_brake"), 1.5f * tail);  // it goes with the button, which drives now
  press(2);
  ground.pedals = 0;
  ground.Drive(3);
  EXPECT_EQ(Glow("lamp_front"), front);
  EXPECT_EQ(Glow("lamp_brake"), brake);
}

TEST_F(Effects, SlidingTyresSquealSmokeAndLeaveSkidMarksThatFade) {
  const auto skidMarks = [this] { return ground.GetWorld().FindAll<engine::Trail>().size(); };
  const auto smoke = [this] {
    int count = 0;
    for (const Particles* cloud : Part("Wheel Colliders").FindAll<Particles>(Search::Children)) count += cloud->Count();
    return count;
  };
  const auto squeal = testing::Contains("Vehicle/Tyre/Squeal1");
  car.activeQVSCamera = car.GetObject();  // near enough to hear it
  ground.Cruise(90, 1);
  EXPECT_EQ(skidMarks(), 0u);
  EXPECT_EQ(smoke(), 0);
  EXPECT_THAT(recorder.heard, testing::Not(squeal));
  ground.steer = ground.handbrake = 1;
  ground.Drive(1);
  EXPECT_GE(skidMarks(), 2u);
  EXPECT_GT(smoke(), 20);
  EXPECT_THAT(recorder.heard, squeal);
  for (const engine::Trail* trail : ground.GetWorld().FindAll<engine::Trail>()) {
    EXPECT_GT(trail->strength, 0.1f);
    EXPECT_NEAR(trail->GetObject().Position().y, 0.03f, 0.01f);  // on the ground, whatever the body does
  }
  ground.steer = ground.handbrake = 0;
  ground.Drive(20);
  EXPECT_EQ(skidMarks(), 0u);
  EXPECT_EQ(smoke(), 0);
}

TEST_F(Effects, GearChangesAreHeard) {
  ground.Cruise(90);
  EXPECT_THAT(recorder.heard, testing::Contains("Vehicle/ShiftUpOutside"));
}

TEST_F(Effects, ExhaustsSmokeByThrottleAndSpeed) {
  car.SetEnabled(false);  // it stays as it is set here
  QVC_ExhaustEmitter& emitter = car.qvcVS.exhaustEmitters[0];
  emitter = {};
  const struct {
    float speed;
    float throttle;
    float revs;
    float white;
    float black;
  } kCases[] = {
      {30, 1, 0.6f, 13.75f, 13.75f}, {80, 0.5f, 0.4f, 0, 0}, {80, 0.8f, 0.4f, 50, 50}, {80, 0.8f, 0.6f, 0, 0}};
  const auto rate = [](const Object& at) { return at.Get<Particles>()->emission ? at.Get<Particles>()->rate : 0; };
  for (const auto& expected : kCases) {
    car.genericSpeed_kph = expected.speed;
    car.throttleInput = expected.throttle;
    car.engineRPMNormalized = expected.revs;
    ground.GetWorld().Frame(0.02f);
    EXPECT_FLOAT_EQ(rate(Part("Chassis/Exhausts/0")), expected.white) << expected.speed << ' ' << expected.throttle;
    EXPECT_FLOAT_EQ(rate(Part("Chassis/Exhausts/0/QVC_ExhaustBlack")), expected.black);
  }
}

TEST_F(Effects, ExhaustsBangForAMomentWhenTheThrottleCloses) {
  car.SetEnabled(false);
  const Particles& flame = *Part("Chassis/Exhausts/0/QVC_ExhaustFlame").Get<Particles>();
  const auto burns = [&](float throttle, float revs) {
    car.throttleInput = throttle;
    car.engineRPM = revs;
    ground.GetWorld().Frame(0.02f);
    return flame.emission;
  };
  const float best = car.qvcVS.maxEngineTorqueAtRPM;
  recorder.heard.clear();
  EXPECT_FALSE(burns(1, best));
  EXPECT_FALSE(burns(0, best / 2));
  int frames = 0;
  while (burns(0, best) && frames < 100) ++frames;
  EXPECT_NEAR(static_cast<float>(frames) * 0.02f, 0.6f, 0.05f);
  EXPECT_EQ(recorder.heard.size(), 1u);  // one bang, however many pipes there are
  car.engineLowRevs = true;
  EXPECT_TRUE(burns(1, 500));  // misfiring

  const engine::Light& light = *flame.GetObject().Find<engine::Light>(Search::Children);
  const float glow = light.intensity;
  ground.GetWorld().timeScale = 0;
  burns(1, 500);
  EXPECT_EQ(light.intensity, glow) << "flickers in a pause";
}

TEST_F(Effects, ExhaustsFlameWhileTheCarBoosts) {
  car.SetEnabled(false);
  const Particles& flame = *Part("Chassis/Exhausts/0/QVC_ExhaustNOS").Get<Particles>();
  for (const bool isBoosting : {false, true, false}) {
    car.nosInput = isBoosting;
    ground.GetWorld().Frame(0.02f);
    EXPECT_EQ(flame.emission, isBoosting);
  }
}

TEST_F(Effects, AnOutletWithoutFlameLeavesItsNeighboursBangAlone) {
  car.SetEnabled(false);
  car.qvcVS.exhaustEmitters[1].enableExhaustFlame = false;
  car.engineRPM = car.qvcVS.maxEngineTorqueAtRPM;
  recorder.heard.clear();
  ground.Drive(0.3f);
  EXPECT_TRUE(car.audioSource_exhaust);
  EXPECT_EQ(recorder.heard.size(), 1u);
  ground.Drive(0.5f);
  EXPECT_FALSE(car.audioSource_exhaust);
}

TEST_F(Effects, AShadowLiesUnderTheCarUnlessItFlies) {
  const auto isShaded = [this] {
    engine::DrawList list({}, car.GetObject(), ~0u, false);
    list.isWarmUp = true;  // nothing is culled
    car.GetObject().Get<ContactShadow>()->Draw(list);
    return !list.quadVertices.empty();
  };
  ground.Drive(1);
  EXPECT_TRUE(isShaded());
  car.GetObject().SetPosition({0, 20, 0});
  ground.Drive(1);
  EXPECT_FALSE(isShaded());
}

TEST_F(Effects, PaintStaysOnItsOwnCar) {
  const auto paint = [](const Object& root) { return root.Find("Chassis/body")->Get<MeshView>()->materials[0]->color; };
  const Object& other = Content::Get().Make(ground.GetWorld(), "Torvane_GT").GetObject();
  const engine::Color green{0, 1, 0, 1};
  Part("Chassis/body").Get<VehicleMesh>()->SetColor("paint", green);
  EXPECT_EQ(paint(car.GetObject()), green);
  EXPECT_NE(paint(other), green);
}

TEST_F(Effects, HitsSoundAsHardAsTheyAre) {
  auto& wall = ground.GetWorld().Create("Wall").Add<BoxCollider>();
  wall.material = "Barrier";
  wall.GetObject().SetPosition({0, 0, -500});
  auto& contacts = *car.GetObject().Get<VehicleContacts>();
  const engine::ContactPoint point{{0, 0.5f, 2}, {0, 0, -1}, 0, 0, nullptr, &wall};
  const struct {
    float speed;  ///< m/s
    std::vector<std::string> heard;
  } kCases[] = {{0.4f, {"Vehicle/ScrapeMetal"}},
                {5, {"Vehicle/Impact2", "Vehicle/ScrapeMetal"}},
                {60, {"Vehicle/Impact6", "Vehicle/ScrapeMetal"}}};
  for (const auto& expected : kCases) {
    recorder.heard.clear();
    const engine::Contact contact{{&point, 1}, &wall, {0, 0, -expected.speed}};
    contacts.ContactBegin(contact);
    EXPECT_EQ(recorder.heard, expected.heard) << expected.speed;
    contacts.ContactStay(contact);
    contacts.ContactEnd({{}, &wall, {}});
  }
  EXPECT_EQ(recorder.collisions, 3);
  EXPECT_TRUE(car.contactParticlesList.at(0)->Get<Particles>()->IsPlaying());
  const QVS_LayerManager& layers = *car.kit->layers;
  for (const int layer : {layers.layerRoad, layers.layerCurb, layers.layerOffroad, layers.layerTerrain}) {
    wall.GetObject().layer = layer;
    contacts.ContactBegin({{&point, 1}, &wall, {0, 0, -1}});
    EXPECT_EQ(recorder.collisions, 3) << layer;
  }
}

TEST_F(Effects, AScrapeAlongAnotherCarGoesOnFromHullToHull) {
  const Object& other = Content::Get().Make(ground.GetWorld(), "Torvane_GT").GetObject();
  auto& contacts = *car.GetObject().Get<VehicleContacts>();
  const engine::ContactPoint point{{1, 0.5f, 0}, {-1, 0, 0}};
  const auto touch = [&](const char* hull) {
    return engine::Contact{{&point, 1}, other.Find(hull)->Get<engine::Collider>(), {0, 0, -3}};
  };
  contacts.ContactBegin(touch("Hull rear"));
  contacts.ContactEnd({});  // with something else
  recorder.heard.clear();
  contacts.ContactStay(touch("Hull front"));
  EXPECT_EQ(recorder.heard, std::vector<std::string>{"Vehicle/ScrapeStone"});
}

TEST_F(Effects, HardHitsDentTheBodyUntilItIsRepaired) {
  auto& wall = ground.GetWorld().Create("Wall").Add<BoxCollider>();
  wall.GetObject().SetPosition({0, 0, -500});
  const MeshView& body = *Part("Chassis/body").Get<MeshView>();
  const auto original = body.mesh->vertices;
  const Vec3 corner = body.mesh->GetBounds().Centre() + Vec3{0, 0, body.mesh->GetBounds().Size().z / 2};
  const engine::ContactPoint point{body.GetObject().ToWorld(corner), {0, 0, -1}, 0, 0, nullptr, &wall};
  const auto deepest = [&] {
    float maxShift = 0;
    for (size_t i = 0; i < original.size(); ++i) {
      const Vec3& now = body.mesh->vertices[i].position;
      maxShift = std::max(maxShift, Distance(now, original[i].position));
      EXPECT_TRUE(now == original[i].position || Distance(original[i].position, corner) < 1.5f);
    }
    return maxShift;
  };
  auto& contacts = *car.GetObject().Get<VehicleContacts>();
  const engine::Contact hit{{&point, 1}, &wall, {0, 0, -25}};
  contacts.ContactBegin(hit);
  EXPECT_EQ(deepest(), 0);  // races are without dents
  car.qvcVS.enableVehicleDeformation = true;
  contacts.ContactBegin(hit);
  const float once = deepest();
  EXPECT_GT(once, 0.03f);
  for (int i = 0; i < 50; ++i) contacts.ContactBegin(hit);
  EXPECT_GT(deepest(), once);
  EXPECT_LT(deepest(), car.qvcVS.maximumVertiexShift);
  car.GetObject().Get<VehicleDeformation>()->isRepairing = true;
  ground.Drive(3);
  EXPECT_EQ(deepest(), 0);
}

TEST_F(Effects, OpponentsUseTheLowDetailModelAndKeepTheirPaint) {
  const auto triangles = [](const Object& shown) {
    size_t indices = 0;
    for (const MeshView* view : shown.FindAll<MeshView>(Search::Children))
      if (view->IsOn()) indices += view->mesh->indices.size();
    return indices / 3;
  };
  Object& opponent = Content::Get().Make(ground.GetWorld(), "Torvane_GT").GetObject();
  opponent.Get<QVC_Main>()->isPlayer = false;
  MeshView& body = *opponent.Find("Chassis/body")->Get<MeshView>();
  body.OwnMaterial(0).color = {0, 0, 1, 1};
  ground.GetWorld().Frame(0.02f);
  EXPECT_LT(2 * triangles(opponent), triangles(car.GetObject()));
  EXPECT_EQ(body.materials[0]->color, (engine::Color{0, 0, 1, 1}));
}

}  // namespace
}  // namespace vehicle_view
