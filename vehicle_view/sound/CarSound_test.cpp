#include "vehicle_view/sound/CarSound.hpp"

#include <gtest/gtest.h>

#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/testing/AudioAnalysis.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

/// A car on the proving ground, with an audio listener behind it.
class CarSoundTest : public testing::Test {
 protected:
  QVC_Main& Build(World& world) {
    world.AddSystem<engine::Sound>(world, engine::Mixer::Output::Recording);
    world.AddSystem<VehicleSounds>(world);
    QVC_Main& made = content.Make(world, "Lowen_Finch");
    camera = world.Create("QVS Camera", &made.GetObject());
    camera->SetLocalPosition({0, 2, -5});
    camera->Add<engine::AudioListener>();
    made.activeQVSCamera = camera;
    return made;
  }
  /// Leaves the engine alone to be heard.
  void SilenceOthers() {
    QVC_VehicleSettings& s = car.qvcVS;
    s.wheelMoveSoundOn = s.wheelSkidSoundOn = s.gearShiftingSoundOn = s.brakesSoundOn = s.windSoundOn = false;
    s.tireImpactSoundOn = s.turboSoundOn = s.nosSoundOn = s.backFireSoundOn = false;
  }
  /// Records the left channel.
  std::vector<float> Record(float seconds) {
    mixer.TakeRecording();
    ground.Drive(seconds);
    const std::vector<float> both = mixer.TakeRecording();
    std::vector<float> mix;
    for (size_t i = 0; i < both.size(); i += 2) mix.push_back(both[i]);
    return mix;
  }

  Content& content = Content::Get();
  Ref<Object> camera;
  ProvingGround ground{content.resources, [this](World& world) -> QVC_Main& { return Build(world); }, content.types};
  QVC_Main& car = ground.Car();
  CarSound& sound = *car.GetObject().Get<CarSound>();
  engine::Mixer& mixer = ground.GetWorld().Get<engine::Sound>().GetMixer();
};

TEST_F(CarSoundTest, EngineFollowsRevsAndThrottleWithoutClicks) {
  SilenceOthers();
  ground.pedals = 1;
  ground.Drive(0.8f);  // past the surge of the launch, which has no single pitch
  std::vector<float> all;
  while (all.size() < 8 * kRate) {
    const float before = car.engineRPMSmoothed;
    const std::vector<float> mix = Record(0.1f);
    // In a window with a change of gears the revs rise and fall.
    if (!car.changingGear && before < car.engineRPMSmoothed) {
      EXPECT_NEAR(Pitch(mix, (before + car.engineRPMSmoothed) / 60), 1, 0.03f) << before << " rpm";
    }
    all.insert(all.end(), mix.begin(), mix.end());
  }
  EXPECT_LT(WorstClick(all), 3);

  float open = 0;  // the loudest window, since a gear change mutes the engine
  for (int i = 0; i < 4; ++i) open = std::max(open, Rms(Record(0.3f)));
  ground.pedals = 0;
  ground.Drive(0.6f);
  EXPECT_LT(Rms(Record(0.3f)), 0.6f * open);
  EXPECT_NEAR(sound.exterior->engineLoad, 0, 0.05f);
}

TEST_F(CarSoundTest, KitSoundFollowsRevsWithoutClicks) {
  SilenceOthers();
  car.qvcVS.engineSoundType = EngineSoundType::QVC;
  ground.Cruise(40, 1);
  ground.pedals = 1;
  std::vector<float> all;
  while (all.size() < 6 * kRate) {
    const float before = sound.kitSound.audEngineRPMNormalized;
    const std::vector<float> mix = Record(0.1f);
    const float after = sound.kitSound.audEngineRPMNormalized;
    if (!car.changingGear && before < after) {
      const float pitch = (before + after) / 2 * car.qvcVS.qvc_engineSound.pitchEngineMainMax;
      EXPECT_NEAR(Pitch(mix, pitch * 2205 / 30), 1, 0.03f) << before;
    }
    all.insert(all.end(), mix.begin(), mix.end());
  }
  EXPECT_LT(WorstClick(all), 3);
}

TEST_F(CarSoundTest, OnlyWhatIsOnIsHeard) {
  QVC_VehicleSettings& settings = car.qvcVS;
  SilenceOthers();
  ground.Cruise(100);
  settings.engineSoundType = EngineSoundType::QVC;
  settings.engineSoundOn = false;
  ground.Drive(0.3f);
  EXPECT_EQ(Rms(Record(0.2f)), 0);
  for (bool QVC_VehicleSettings::*one : {&QVC_VehicleSettings::windSoundOn, &QVC_VehicleSettings::wheelMoveSoundOn,
                                         &QVC_VehicleSettings::engineSoundOn}) {
    settings.*one = true;
    ground.Drive(0.3f);
    EXPECT_GT(Rms(Record(0.2f)), 0.0005f);
    settings.*one = false;
    ground.Drive(0.3f);
    EXPECT_EQ(Rms(Record(0.2f)), 0);
  }
  settings.engineSoundType = EngineSoundType::LayeredEngineSound;
  ground.Drive(0.3f);
  EXPECT_GT(Rms(Record(0.2f)), 0.001f);
  settings.windSoundOn = settings.wheelMoveSoundOn = true;
  float& volume = ground.GetWorld().Get<VehicleSounds>().masterVolume;  // the player's setting
  volume = 0;
  ground.Drive(0.3f);
  EXPECT_EQ(Rms(Record(0.2f)), 0);
  volume = 1;
  ground.Drive(0.3f);
  ground.GetWorld().timeScale = 0;
  ground.Drive(0.3f);
  EXPECT_EQ(Rms(Record(0.2f)), 0);
}

TEST_F(CarSoundTest, HeardFromInsideOrOutsideAndFainterFromAfar) {
  SilenceOthers();
  ground.Drive(0.5f);
  const float near = Rms(Record(0.5f));
  EXPECT_TRUE(sound.exterior->IsEnabled());
  EXPECT_FALSE(sound.interior->IsEnabled());
  car.isInteriorVehicleSound = true;
  ground.Drive(0.5f);
  EXPECT_FALSE(sound.exterior->IsEnabled());
  EXPECT_NEAR(Rms(Record(0.5f)), near, near / 4);

  car.isInteriorVehicleSound = false;
  camera->SetLocalPosition({0, 2, -50});
  ground.Drive(0.5f);
  EXPECT_NEAR(Rms(Record(0.5f)), near / 9, near / 30);
  camera->SetLocalPosition({0, 2, -260});
  ground.Drive(0.5f);
  EXPECT_EQ(Rms(Record(0.5f)), 0);
}

TEST_F(CarSoundTest, SwitchingToTheSeatAndBackLeavesNoGapOrClick) {
  SilenceOthers();
  ground.Cruise(70);
  ground.pedals = 1;
  car.qvcVS.automaticGear = false;
  ground.Drive(0.5f);
  std::vector<float> mix;
  for (const bool isInterior : {false, true, false}) {
    sound.SetInteriorEngineSound(isInterior);
    const std::vector<float> part = Record(0.4f);
    mix.insert(mix.end(), part.begin(), part.end());
  }
  constexpr size_t kWindow = kRate / 50;
  for (size_t i = 0; i + kWindow <= mix.size(); i += kWindow / 2)
    EXPECT_GT(Rms(std::span(mix).subspan(i, kWindow)), 0.4f * Rms(mix)) << static_cast<float>(i) / kRate << " s";
  EXPECT_LT(WorstClick(mix), 3);
  EXPECT_LT(std::ranges::max(mix), 1);

  sound.SetInteriorEngineSound(true);
  EXPECT_NEAR(mixer.Volume(mixer.Group("Vehicle")), 0.631f, 1e-3f);
  ground.GetWorld().Destroy(car.GetObject(), true);
  EXPECT_EQ(mixer.Volume(mixer.Group("Vehicle")), 1);
}

/// Drives nothing: its car keeps the revs that the test gives it.
struct Opponent : VehicleAI {
  bool EnableDefaultController() const override { return false; }
  bool IsPlayer() const override { return false; }
  bool IsHeldAtStart() const override { return true; }
  bool IsInPitStop() const override { return false; }
  bool HasFinishedPitStop() const override { return false; }
  bool MaximumPilotThrottleAI() const override { return false; }
  bool IsAutoThrottle() const override { return false; }
  void ResetQVAI(bool) override {}
};

TEST_F(CarSoundTest, OpponentsAreHeardWithTheirRevs) {
  Opponent opponent;
  car.SetAI(&opponent);
  car.isPlayer = false;
  car.engineRPM = 5000;
  ground.Drive(1);
  ASSERT_EQ(car.engineRPM, 5000);
  EXPECT_NEAR(Pitch(Record(0.2f), 5000 / 30.0f), 1, 0.015f);
  EXPECT_TRUE(sound.exterior->isOpponent);
  car.SetAI(nullptr);
}

TEST_F(CarSoundTest, EightCarsAtOnceDoNotClip) {
  for (int i = 1; i < 8; ++i) {
    QVC_Main& other = content.Make(ground.GetWorld(), i % 2 ? "Torvane_GT" : "Apex_One");
    other.activeQVSCamera = camera;
    other.GetObject().SetPosition(ground.Position() + Vec3{i % 2 ? 2.5f : -2.5f, 0, static_cast<float>(i / 2 * 6 - 6)});
    other.isPlayer = false;
  }
  ground.pedals = 1;
  ground.Drive(1);
  const std::vector<float> mix = Record(6);
  float peak = 0;
  for (const float sample : mix) peak = std::max(peak, std::abs(sample));
  EXPECT_LT(peak, 1);
  EXPECT_GT(Rms(mix), 0.03f);

  mixer.SetVolume(mixer.Group("Vehicle"), 0);
  ground.Drive(0.2f);
  EXPECT_EQ(Rms(Record(0.2f)), 0);
}

}  // namespace
}  // namespace vehicle_view
