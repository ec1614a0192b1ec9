#include "vehicle_view/sound/LayeredEngineSound.hpp"

#include <gtest/gtest.h>

#include "vehicle_view/testing/AudioAnalysis.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

constexpr float kStep = 1 / 60.0f;

/// An engine sound without a car, and a listener in front of it.
class EngineTest : public testing::Test {
 protected:
  EngineTest() : world(content.types) {
    world.Provide(content.resources);
    mixer = &world.AddSystem<engine::Sound>(world, engine::Mixer::Output::Recording).GetMixer();
    world.AddSystem<VehicleSounds>(world);
    world.Create("Ears").Add<engine::AudioListener>();
    const auto file = content.resources.Load<Template>("Prefabs/GameSystem/EngineSound");
    engine = world.Copy(file->Root()).Get<LayeredEngineSound>();
    engine->GetObject().SetPosition({0, 0, 4});
    engine->maxRPMLimit = 8000;
    engine->engineCurrentRPM = 4000;
  }
  std::vector<float> Record(float seconds, float skip = 0) {
    Run(skip);
    mixer->TakeRecording();
    Run(seconds);
    const std::vector<float> both = mixer->TakeRecording();
    std::vector<float> mix;
    for (size_t i = 0; i < both.size(); i += 2) mix.push_back(both[i]);
    return mix;
  }
  /// Ratio of the loudest to the quietest 20 ms window.
  float LoudnessVariation() {
    const std::vector<float> mix = Record(0.5f, 1);
    float low = 1;
    float high = 0;
    for (size_t i = 0; i + kRate / 50 <= mix.size(); i += kRate / 50) {
      const float now = Rms(std::span(mix).subspan(i, kRate / 50));
      low = std::min(low, now);
      high = std::max(high, now);
    }
    return high / low;
  }
  void Run(float seconds) {
    for (float t = 0; t < seconds - kStep / 2; t += kStep) world.Frame(kStep);
  }

  Content& content = Content::Get();
  World world;
  engine::Mixer* mixer;
  LayeredEngineSound* engine;
};

TEST_F(EngineTest, LoudnessNeverJumpsOnTheWayUp) {
  for (const float pedal : {1.0f, 0.0f}) {
    engine->gasPedalPressing = pedal;
    engine->engineCurrentRPM = 900;
    float before = Rms(Record(0.1f, 1));
    for (; engine->engineCurrentRPM < 6900; engine->engineCurrentRPM *= 1.02f) {
      const float now = Rms(Record(0.1f));
      EXPECT_NEAR(20 * std::log10(now / before), 0, 1.5f) << engine->engineCurrentRPM << " rpm";
      before = now;
    }
  }
}

TEST_F(EngineTest, LimiterAndShakeMakeItTremble) {
  engine->gasPedalPressing = 1;
  const float steady = LoudnessVariation();
  engine->engineShakeSetting = EngineShake::AllwaysOn;
  EXPECT_GT(LoudnessVariation(), 1.08f * steady);
  engine->engineShakeSetting = EngineShake::Off;

  engine->engineCurrentRPM = engine->maxRPMLimit - LayeredEngineSound::kOverRevs;
  const float limited = LoudnessVariation();
  engine->useRPMLimit = false;
  EXPECT_GT(limited, 1.3f * LoudnessVariation());
}

TEST_F(EngineTest, SoundsOnlyWhileEnabledAndInItsOwnGroup) {
  EXPECT_GT(Rms(Record(0.2f, 0.5f)), 0.01f);
  world.timeScale = 0;  // it plays on, and whoever stops the game decides whether that is heard
  EXPECT_GT(Rms(Record(0.2f, 0.5f)), 0.01f);
  world.timeScale = 1;
  engine->SetEnabled(false);
  EXPECT_EQ(Rms(Record(0.2f, 0.3f)), 0);
  engine->SetEnabled(true);
  EXPECT_GT(Rms(Record(0.2f, 0.5f)), 0.01f);
  mixer->SetVolume(mixer->Group("Vehicle/Engine/Player"), 0);
  EXPECT_EQ(Rms(Record(0.2f, 0.3f)), 0);
  engine->isOpponent = true;
  EXPECT_GT(Rms(Record(0.2f, 0.5f)), 0.003f);
}

TEST_F(EngineTest, ReverbStaysAsLongAsItIsWanted) {
  const auto preset = [&] {
    Run(2 * kStep);
    const auto* zone = engine->GetObject().Get<engine::ReverbZone>();
    return zone && zone->IsOn() ? zone->preset : engine::ReverbPreset::None;
  };
  for (const auto expected : {engine::ReverbPreset::City, engine::ReverbPreset::Tunnel, engine::ReverbPreset::None}) {
    engine->reverbZoneSetting = expected;
    EXPECT_EQ(preset(), expected);
  }
  engine->reverbZoneSetting = engine::ReverbPreset::City;
  Run(kStep);
  engine->SetEnabled(false);
  EXPECT_EQ(preset(), engine::ReverbPreset::None);
  engine->SetEnabled(true);
  EXPECT_EQ(preset(), engine::ReverbPreset::City);
}

TEST_F(EngineTest, ExtrasAreHeardWhenTheyAreOn) {
  engine->masterVolume = 0;  // of the engine and its whine
  engine->isReversing = true;
  engine->carCurrentSpeed = 100;
  for (bool LayeredEngineSound::*extra : {&LayeredEngineSound::windNoiseEnabled, &LayeredEngineSound::enableValves,
                                          &LayeredEngineSound::enableReverseBeep}) {
    EXPECT_EQ(Rms(Record(0.2f, 0.5f)), 0);
    engine->*extra = true;
    EXPECT_GT(Rms(Record(1)), 0.0002f);
    engine->*extra = false;
  }
}

}  // namespace
}  // namespace vehicle_view
