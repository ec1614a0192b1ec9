#include "vehicle_view/sound/CarSound.hpp"

#include <gtest/gtest.h>

#include "engine/objects/Templates.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/storage/Files.hpp"
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/Types.hpp"

namespace vehicle_view {
namespace {

constexpr int kRate = engine::Mixer::kRecordingRate;

struct Content {
  Content() {
    engine::Physics::AddTypes(types);
    engine::Renderer::Teach(types);
    engine::Sound::AddTypes(types);
    AddVehicleTypes(types);
    AddViewTypes(types);
    engine::Physics::Teach(resources);
    engine::Renderer::Teach(resources);
    engine::Sound::Teach(resources);
    TeachVehicleAssets(resources);
  }
  static Content& Get() {
    static Content& content = *new Content;
    return content;
  }
  QVC_Main& Make(World& world, const std::string& name) {
    const auto file = resources.Load<Template>("Prefabs/GameSystem/QVCVehicle/" + name);
    return *world.Copy(file->Root()).Get<QVC_Main>();
  }

  ComponentTypes types;
  Resources resources{engine::PackagedFolder()};
  engine::Templates templates{types, resources};
};

/// A car on the proving ground, and somebody who follows it and listens.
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
    s.tireImpactSoundOn = s.turboSoundOn = s.nosSoundOn = false;
  }
  /// One ear, from now on.
  std::vector<float> Hear(float seconds) {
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

float Loudness(std::span<const float> mix) {
  double sum = 0;
  for (const float sample : mix) sum += sample * sample;
  return std::sqrt(static_cast<float>(sum / static_cast<double>(mix.size())));
}

float Power(std::span<const float> mix, float frequency) {
  double re = 0, im = 0;
  for (size_t i = 0; i < mix.size(); ++i) {
    const double turn = 2 * std::numbers::pi * frequency * static_cast<double>(i) / kRate;
    const double window = 1 - std::cos(2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(mix.size()));
    re += window * mix[i] * std::cos(turn);
    im += window * mix[i] * std::sin(turn);
  }
  return static_cast<float>(re * re + im * im);
}

/// How many times per second the cylinders fire, by ear, near what is expected: 1 when it is that.
float Pitch(std::span<const float> mix, float expected) {
  float best = 0, found = 0;
  for (float factor = 0.9f; factor < 1.1f; factor += 0.01f) {
    float power = 0;
    for (int harmonic = 1; harmonic <= 4; ++harmonic)
      power += Power(mix, expected * factor * static_cast<float>(harmonic));
    if (power > best) best = power, found = factor;
  }
  return found;
}

/// The largest bend from sample to sample, beside what is usual around it. A hard cut shows as 10 and more.
float WorstClick(const std::vector<float>& mix) {
  constexpr size_t kWindow = kRate / 50, kAround = 8;
  std::vector<float> bends;
  for (size_t start = 2; start + kWindow < mix.size(); start += kWindow) {
    float& most = bends.emplace_back(0);
    for (size_t i = start; i < start + kWindow; ++i)
      most = std::max(most, std::abs(mix[i] - 2 * mix[i - 1] + mix[i - 2]));
  }
  float worst = 0;
  for (size_t i = kAround; i + kAround < bends.size(); ++i) {
    std::vector<float> around(bends.begin() + i - kAround, bends.begin() + i + kAround + 1);
    std::nth_element(around.begin(), around.begin() + kAround, around.end());
    worst = std::max(worst, bends[i] / around[kAround]);
  }
  return worst;
}

TEST_F(CarSoundTest, EngineFollowsRevsAndThrottleWithoutClicks) {
  SilenceOthers();
  ground.pedals = 1;
  ground.Drive(0.6f);
  std::vector<float> all;
  while (all.size() < 8 * kRate) {
    const float before = car.engineRPMSmoothed;
    const std::vector<float> mix = Hear(0.1f);
    // In a window with a change of gears the revs rise and fall.
    if (!car.changingGear && before < car.engineRPMSmoothed) {
      EXPECT_NEAR(Pitch(mix, (before + car.engineRPMSmoothed) / 60), 1, 0.03f) << before << " rpm";
    }
    all.insert(all.end(), mix.begin(), mix.end());
  }
  EXPECT_LT(WorstClick(all), 4);

  const float open = Loudness(Hear(0.3f));
  ground.pedals = 0;
  ground.Drive(0.6f);
  EXPECT_LT(Loudness(Hear(0.3f)), 0.6f * open);
  EXPECT_NEAR(sound.exterior->engineLoad, 0, 0.05f);
}

TEST_F(CarSoundTest, OnlyWhatIsOnIsHeard) {
  QVC_VehicleSettings& settings = car.qvcVS;
  SilenceOthers();
  ground.Cruise(100);
  settings.engineSoundType = EngineSoundType::QVC;
  settings.engineSoundOn = false;
  ground.Drive(0.3f);
  EXPECT_EQ(Loudness(Hear(0.2f)), 0);
  for (bool QVC_VehicleSettings::*one : {&QVC_VehicleSettings::windSoundOn, &QVC_VehicleSettings::wheelMoveSoundOn,
                                         &QVC_VehicleSettings::engineSoundOn}) {
    settings.*one = true;
    ground.Drive(0.3f);
    EXPECT_GT(Loudness(Hear(0.2f)), 0.0005f);
    settings.*one = false;
    ground.Drive(0.3f);
    EXPECT_EQ(Loudness(Hear(0.2f)), 0);
  }
  settings.engineSoundType = EngineSoundType::LayeredEngineSound;
  ground.Drive(0.3f);
  EXPECT_GT(Loudness(Hear(0.2f)), 0.001f);
  ground.GetWorld().timeScale = 0;
  ground.Drive(0.3f);
  EXPECT_EQ(Loudness(Hear(0.2f)), 0);
}

TEST_F(CarSoundTest, HeardFromInsideOrOutsideAndFainterFromAfar) {
  SilenceOthers();
  ground.Drive(0.5f);
  const float near = Loudness(Hear(0.5f));
  EXPECT_TRUE(sound.exterior->IsEnabled());
  EXPECT_FALSE(sound.interior->IsEnabled());
  car.isInteriorVehicleSound = true;
  ground.Drive(0.5f);
  EXPECT_FALSE(sound.exterior->IsEnabled());
  EXPECT_NEAR(Loudness(Hear(0.5f)), near, near / 4);

  car.isInteriorVehicleSound = false;
  camera->SetLocalPosition({0, 2, -50});
  ground.Drive(0.5f);
  EXPECT_NEAR(Loudness(Hear(0.5f)), near / 9, near / 30);
  camera->SetLocalPosition({0, 2, -260});
  ground.Drive(0.5f);
  EXPECT_EQ(Loudness(Hear(0.5f)), 0);
}

TEST_F(CarSoundTest, EightCarsAtOnceDoNotClip) {
  for (int i = 1; i < 8; ++i) {
    QVC_Main& other = content.Make(ground.GetWorld(), i % 2 ? "Torvane_GT" : "Apex_One");
    other.activeQVSCamera = camera;
    other.GetObject().SetPosition(ground.Place() + Vec3{i % 2 ? 2.5f : -2.5f, 0, static_cast<float>(i / 2 * 6 - 6)});
    for (LayeredEngineSound* player : other.GetObject().FindAll<LayeredEngineSound>(Search::Children, true))
      player->isOpponent = true;
  }
  ground.pedals = 1;
  ground.Drive(1);
  const std::vector<float> mix = Hear(6);
  float most = 0;
  for (const float sample : mix) most = std::max(most, std::abs(sample));
  EXPECT_LT(most, 1);
  EXPECT_GT(Loudness(mix), 0.03f);

  mixer.SetVolume(mixer.Group("Vehicle"), 0);
  ground.Drive(0.2f);
  EXPECT_EQ(Loudness(Hear(0.2f)), 0);
}

}  // namespace
}  // namespace vehicle_view
