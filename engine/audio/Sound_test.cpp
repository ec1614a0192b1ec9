/*
 * Plays test tones in a small world whose Sound records instead of using speakers, and judges the
 * result by loudness. Each test changes fields, objects or components, runs frames through Run or
 * Hear, and compares what both ears received. The velocity filter behind the Doppler effect is
 * tested on its own at the end.
 */
#include "engine/audio/Sound.hpp"

#include <gtest/gtest.h>

#include "engine/audio/TestTone.hpp"

namespace engine {
namespace {

constexpr float kStep = 1 / 60.0f;

class SoundTest : public testing::Test {
 protected:
  SoundTest()
      : world((Sound::AddTypes(types), types)), sound(world.AddSystem<Sound>(world, Mixer::Output::Recording)) {}

  /// The loudness of both ears, some time after what was done.
  std::pair<float, float> Hear(float seconds = 0.2f, float skip = 0.3f) {
    Run(skip);
    // Drops what was recorded during the skip, so the measurement covers just the time after it.
    sound.GetMixer().TakeRecording();
    Run(seconds);
    const std::vector<float> mix = sound.GetMixer().TakeRecording();
    double sum[2] = {};
    // The recording is interleaved: even samples are the left ear, odd ones the right.
    for (size_t i = 0; i < mix.size(); ++i) sum[i % 2] += mix[i] * mix[i];
    const double count = static_cast<double>(mix.size()) / 2;
    return {std::sqrt(sum[0] / count), std::sqrt(sum[1] / count)};
  }
  void Run(float seconds) {
    // Half a step of slack keeps rounding from adding a frame: 0.2 s is 12 steps, even if the sum
    // ends slightly below 0.2.
    for (float t = 0; t < seconds - kStep / 2; t += kStep) world.Frame(kStep);
  }
  AudioSource& MakeSource(const Asset<SoundClip>& clip, float spatialBlend) {
    AudioSource& source = world.Create("Source").Add<AudioSource>();
    source.clip = clip;
    source.loop = true;
    source.spatialBlend = spatialBlend;
    return source;
  }

  // The order of these members matters: the world is built from the types, and the sound is a
  // system of the world.
  ComponentTypes types;
  World world;
  Sound& sound;
};

TEST_F(SoundTest, SourcesFollowTheirFieldsAndObjects) {
  // 300 Hz for half a second is 150 whole cycles, so the tone loops without a click.
  AudioSource& source = MakeSource(TestTone(300, 0.5f), 0);
  EXPECT_FALSE(source.IsPlaying());
  source.Play();
  EXPECT_TRUE(source.IsPlaying());
  const float full = Hear().first;
  EXPECT_GT(full, 0.05f);
  source.volume = 0.5f;
  EXPECT_NEAR(Hear().first, full / 2, full / 100);
  source.Pause();
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(Hear().first, 0);
  source.Resume();
  EXPECT_NEAR(Hear().first, full / 2, full / 100);
  source.GetObject().SetActive(false);
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(Hear().first, 0);
  source.GetObject().SetActive(true);
  // Deactivating stopped the voice, and without playOnWake nothing starts it again.
  EXPECT_EQ(Hear().first, 0);
  source.playOnWake = true;
  source.SetEnabled(false);
  source.SetEnabled(true);
  EXPECT_NEAR(Hear().first, full / 2, full / 100);
  world.Destroy(source.GetObject());
  EXPECT_EQ(Hear().first, 0);
}

TEST_F(SoundTest, OneShotsOverlapAndEndWithTheirSource) {
  AudioSource& source = MakeSource(nullptr, 0);
  source.Play();  // no clip: silent
  const auto tone = TestTone(300, 1);
  source.PlayOneShot(tone);
  const float one = Hear().first;
  source.PlayOneShot(tone, 0.5f);
  source.PlayOneShot(nullptr);
  // The short skip keeps the first tone in the measurement: 0.5 s have passed, and this adds 0.3
  // of its 1 s.
  EXPECT_GT(Hear(0.2f, 0.1f).first, one * 1.05f);
  source.Stop();
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(Hear().first, 0);
  source.PlayOneShot(tone);
  Run(0.9f);
  // The source has loop set, yet a one-shot plays once: the 1 s tone still sounds after 0.9 s and
  // is over after 1.1.
  EXPECT_TRUE(source.IsPlaying());
  Run(0.2f);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, TheLastEnabledListenerIsActive) {
  world.Create("Near").Add<AudioListener>();
  AudioListener& far = world.Create("Far").Add<AudioListener>();
  far.GetObject().SetPosition({0, 0, 1000});
  AudioSource& source = MakeSource(TestTone(300, 0.5f), 1);
  source.GetObject().SetPosition({-10, 0, 0});
  source.minDistance = 10;
  source.Play();
  // The far listener was enabled last, so the source is heard from about 1000 m away.
  EXPECT_EQ(Hear().first, 0);
  far.SetEnabled(false);
  const auto [left, right] = Hear();
  EXPECT_GT(left, 2 * right);
}

TEST_F(SoundTest, TheNearestReverbZoneWins) {
  world.Create("Ears").Add<AudioListener>();
  const auto tail = [this] {
    AudioSource& source = MakeSource(TestTone(300, 0.1f), 1);
    source.loop = false;
    source.Play();
    // The tone lasts 0.1 s and listening starts after 0.2, so what is heard here is reverb.
    const float left = Hear(0.2f, 0.2f).first;
    world.Destroy(source.GetObject());
    return left;
  };
  EXPECT_LT(tail(), 1e-6f);
  ReverbZone& zone = world.Create("Tunnel").Add<ReverbZone>();
  zone.preset = ReverbPreset::Tunnel;
  // With the default radius of 15, 14 m is inside the zone and 16 m, further down, is outside.
  zone.GetObject().SetPosition({0, 0, 14});
  Run(1);
  EXPECT_GT(tail(), 1e-4f);
  zone.GetObject().SetPosition({0, 0, 16});
  Run(3);
  EXPECT_LT(tail(), 1e-6f);
}

TEST(VelocityEstimator, SmoothsJitterAndIgnoresTeleports) {
  VelocityEstimator motion;
  float time = 0;
  Vec3 position;
  for (int i = 0; i < 120; ++i) {
    time += kStep;
    // Steps of 1 m every 20 ms are 50 m/s on average, but single frames show either 0 or 60.
    position = {50 * 0.02f * std::floor(time / 0.02f), 0, 0};  // moves only in physics steps
    motion.Follow(position, kStep);
    // Gives the filter a second to settle.
    if (i < 60) continue;
    EXPECT_NEAR(motion.Velocity().x, 50, 3);
  }
  motion.Follow(position, 0);
  EXPECT_NEAR(motion.Velocity().x, 50, 3);
  // About 800 m in one frame is far beyond the teleport speed, so the estimate stays.
  motion.Follow({900, 0, 0}, kStep);
  EXPECT_NEAR(motion.Velocity().x, 50, 3);
}

}  // namespace
}  // namespace engine
