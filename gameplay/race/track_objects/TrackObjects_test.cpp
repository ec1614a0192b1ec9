/*
 * Tests the track objects in a running game, apart from the achievement tallies, which need none.
 * The fixture starts a race without opponents and waits for the player's car; the tests then place
 * boxes relative to that car as zones or obstacles, let some frames pass, and check the engine's
 * reverb or the emitter lists.
 */
#include "gameplay/race/track_objects/AudioReverbAreaObject.hpp"
#include "gameplay/race/track_objects/RaceAchievementComponent.hpp"
#include "gameplay/race/track_objects/RaceScenePassByComponent.hpp"
#include "tests/GameRun.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {
namespace {

using engine::ReverbPreset;

/// The player's car on the grid of a track.
class TrackObjects : public tests::GameRun {
 protected:
  // The options belong in the constructor, since SetUp, which runs after it, starts the game with
  // them.
  TrackObjects() {
    gameOptions.drive.track = "GreenLands";
    gameOptions.drive.opponents = 0;
  }
  void SetUp() override {
    Make();
    // The helpers below dereference PlayerVehicle, so no test may begin before it is set.
    UntilTrue([] { return static_cast<bool>(RaceSceneModel::Instance().PlayerVehicle); });
    Frames(5);
  }
  engine::BoxCollider& BoxAt(const engine::Vec3& fromCar, float size) {
    engine::Object& object = host->GetWorld().Create("Box");
    // The offset is in the car's own axes, but the box itself isn't turned with the car.
    object.SetPosition(RaceSceneModel::Instance().PlayerVehicle->ToWorld(fromCar));
    auto& box = object.Add<engine::BoxCollider>();
    box.size = engine::Vec3::kOne * size;
    return box;
  }
  engine::Object& ZoneAroundCar(ReverbPreset preset, bool isSubZone) {
    // A box of 20 centred on the car encloses it, so the zone is entered without any driving.
    engine::BoxCollider& box = BoxAt({}, 20);
    box.trigger = true;
    auto& zone = box.GetObject().Add<AudioReverbAreaObject>();
    zone.TargetReverbPreset = preset;
    zone.IsSubReverbZone = isSubZone;
    // Contacts are reported while frames run, so the reverb can't be read right after the zone is
    // made.
    Frames(3);
    return box.GetObject();
  }
  void MoveAway(engine::Object& zone) {
    // The zone is moved out of reach rather than destroyed, so that the car leaves it in the
    // regular way.
    zone.SetPosition({0, 1000, 0});
    Frames(3);
  }
  static ReverbPreset Reverb() { return RaceSceneModel::Instance().ExteriorEngineSound->reverbZoneSetting; }
};

TEST_F(TrackObjects, ASubZoneRestoresTheReverbOfTheZoneAroundIt) {
  engine::Object& tunnel = ZoneAroundCar(ReverbPreset::Tunnel, false);
  engine::Object& niche = ZoneAroundCar(ReverbPreset::Alley, true);
  EXPECT_EQ(Reverb(), ReverbPreset::Alley);
  // The car never left the tunnel, so the tunnel's reverb has to return without a new enter event.
  MoveAway(niche);
  EXPECT_EQ(Reverb(), ReverbPreset::Tunnel);
  MoveAway(tunnel);
  EXPECT_EQ(Reverb(), RaceSceneModel::DefaultReverbPreset);
}

TEST_F(TrackObjects, TheReverbIsThatOfTheZoneWhichTheCarDrivesThrough) {
  const engine::Object& car = *RaceSceneModel::Instance().PlayerVehicle;
  const struct {
    float from;  // m ahead of the grid
    float to;
    ReverbPreset preset;
  } zones[] = {{15, 30, ReverbPreset::Tunnel},
               {45, 60, ReverbPreset::Hangar},
               {60, 75, ReverbPreset::Underpass},  // without a gap
               {90, 120, ReverbPreset::Alley},
               {105, 135, ReverbPreset::Tunnel}};  // overlapping
  for (const auto& [from, to, preset] : zones) {
    // The zone from 15 to 30 gets its centre at 22.5 and a length of 15. The size of 1 is a
    // placeholder until the box is turned along the car and resized.
    engine::BoxCollider& box = BoxAt({0, 0, (from + to) / 2}, 1);
    box.GetObject().SetRotation(car.Rotation());
    box.size = {30, 30, to - from};
    box.trigger = true;
    box.GetObject().Add<AudioReverbAreaObject>().TargetReverbPreset = preset;
  }

  const engine::Vec3 grid = car.Position();
  std::vector<ReverbPreset> heard{Reverb()};
  host->GetWorld().Get<engine::Input>().FeedKey(engine::Key::UpArrow, 1);
  // 150 m lies beyond the end of the last zone at 135 m. The limit of frames ends the loop if the
  // car gets stuck.
  for (int frame = 0; frame < 2000 && Distance(car.Position(), grid) < 150; ++frame) {
    Frames(1);
    if (Reverb() != heard.back()) heard.push_back(Reverb());
  }
  constexpr ReverbPreset kOutside = RaceSceneModel::DefaultReverbPreset;
  // Only changes are recorded. Hangar and Underpass touch at 60 m, so no default is heard between
  // them. At 105 m the newer Tunnel replaces Alley, and leaving Alley at 120 m changes nothing.
  EXPECT_THAT(heard, testing::ElementsAre(kOutside, ReverbPreset::Tunnel, kOutside, ReverbPreset::Hangar,
                                          ReverbPreset::Underpass, kOutside, ReverbPreset::Alley, ReverbPreset::Tunnel,
                                          kOutside));
}

class NightTrack : public TrackObjects {
 protected:
  // Runs after the base class's constructor and before SetUp, so these options replace the ones
  // set there.
  NightTrack() {
    gameOptions.drive.track = "ModernCity";
    gameOptions.drive.opponents = 2;
  }
};

TEST_F(NightTrack, AllCarsHaveTheirLightsOnAndTheSkybridgeEchoes) {
  engine::World& world = host->GetWorld();
  const auto cars = world.FindAll<vehicle_sim::QVC_Main>();
  // Two opponents and the player.
  ASSERT_EQ(cars.size(), 3u);
  for (const vehicle_sim::QVC_Main* car : cars)
    EXPECT_TRUE(car->lights.vehicleLights[vehicle_sim::lowBeam].mainLightOn);

  EXPECT_EQ(Reverb(), RaceSceneModel::DefaultReverbPreset);
  engine::Object& player = *RaceSceneModel::Instance().PlayerVehicle;
  const engine::Vec3 grid = player.Position();
  // Here the car is moved into a zone that the track itself brings along, and back to the grid
  // afterwards.
  player.SetPosition(world.Find<AudioReverbAreaObject>()->GetObject().Position());
  Frames(3);
  EXPECT_EQ(Reverb(), ReverbPreset::Underpass);
  player.SetPosition(grid);
  Frames(3);
  EXPECT_EQ(Reverb(), RaceSceneModel::DefaultReverbPreset);
}

TEST_F(TrackObjects, AStaticObstacleWhooshesAndItsEmitterReturnsToThePool) {
  RaceScenePassByComponent passBy;
  passBy.InitEntity();
  const auto run = [&](int frames) {
    for (int i = 0; i < frames; ++i) {
      // The component is driven by hand. A delta of 0 is enough, because the trigger and the
      // emitters ignore it.
      passBy.Update(0);
      Frames(1);
    }
  };
  // One emitter is created in each of the first 50 frames, so the pool is full by now. The list
  // must be empty, or the count of 1 below would prove nothing.
  run(200);
  ASSERT_THAT(passBy.InUsePassByWooshObjectList, testing::IsEmpty());
  // With neither a trigger flag nor a Body, the box counts as a static obstacle.
  BoxAt({3, 1.6f, 3}, 1);
  run(3);
  EXPECT_THAT(passBy.InUsePassByWooshObjectList, testing::SizeIs(1));
  run(200);
  // All 50 preloaded emitters are back, and none was created on top of them.
  EXPECT_THAT(passBy.PassByWooshObjectPool, testing::SizeIs(50));
}

TEST(RaceAchievementComponent, KeepsTheFirstTheLargestAndTheSum) {
  constexpr auto kType = records::AchievementType::TotalMileage;
  RaceAchievementComponent tallies;
  // Negative values show that the maximum starts from the first value and not from 0, which would
  // beat all of them. The first is -2, the largest -1, and the sum -2 - 1 - 5 = -8.
  for (const int value : {-2, -1, -5}) {
    tallies.AchievementConditionSetOnce(kType, value);
    tallies.AchievementConditionSetMax(kType, value);
    tallies.AchievementConditionAppend(kType, value);
  }
  EXPECT_EQ(tallies.SetOnceDic[kType], -2);
  EXPECT_EQ(tallies.SetMaxDic[kType], -1);
  EXPECT_EQ(tallies.AppendDic[kType], -8);
}

}  // namespace
}  // namespace gameplay
