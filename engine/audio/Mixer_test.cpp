/*
 * Tests the mixer by measuring what it renders. Listen advances a recording mixer in steps of 1/60
 * s and returns interleaved stereo, which Level, Frequency and Bend reduce to a loudness, a pitch
 * and a measure of clicks. Several tests compare two levels from the same mixer and so don't
 * depend on absolute loudness. The MixerOutput tests make mixers of their own, to compare two runs
 * sample by sample and to track time without a device.
 */
#include "engine/audio/Mixer.hpp"

#include <gtest/gtest.h>

#include "engine/audio/TestTone.hpp"

namespace engine {
namespace {

constexpr int kRate = Mixer::kRecordingRate;
constexpr float kFrame = 1 / 60.0f;

/// One second of the mix, after a moment for fades and filters.
class MixerTest : public testing::Test {
 protected:
  std::vector<float> Listen(float seconds, float skip = 0) {
    for (float t = 0; t < skip; t += kFrame) mixer.Update(kFrame);
    // Throws away what was rendered during the skip, along with anything left from before.
    mixer.TakeRecording();
    // Half a frame of margin keeps rounding in t from adding an update: 0.5 s is 30 updates, or
    // 48,000 floats.
    for (float t = 0; t < seconds - kFrame / 2; t += kFrame) mixer.Update(kFrame);
    return mixer.TakeRecording();
  }

  Mixer mixer{Mixer::Output::Recording};
};

/// RMS level of one channel.
float Level(const std::vector<float>& mix, int ear = 0) {
  double sum = 0;
  for (size_t i = ear; i < mix.size(); i += 2) sum += mix[i] * mix[i];
  // One channel holds only half of the floats, hence the factor 2.
  return static_cast<float>(std::sqrt(2 * sum / static_cast<double>(mix.size())));
}

float Frequency(const std::vector<float>& mix) {
  int waves = 0;
  // Counts upward zero crossings. In half a second, 250 of them make 500 Hz, and one more or less
  // shifts the result by 2 Hz.
  for (size_t i = 2; i < mix.size(); i += 2) waves += mix[i - 2] <= 0 && mix[i] > 0;
  return static_cast<float>(waves) * 2 * kRate / static_cast<float>(mix.size());
}

/// The largest second difference: 0.0002 for a 200 Hz tone, a thousand times that for a click.
float Bend(const std::vector<float>& mix) {
  float most = 0;
  for (size_t i = 4; i < mix.size(); i += 2) most = std::max(most, std::abs(mix[i] - 2 * mix[i - 2] + mix[i - 4]));
  return most;
}

TEST_F(MixerTest, BusVolumesMultiply) {
  const int engine = mixer.Group("Cars/Engine");
  // This bus already exists, since asking for "Cars/Engine" created it.
  const int cars = mixer.Group("Cars");
  EXPECT_EQ(mixer.Group("Cars/Engine"), engine);
  mixer.Play(TestTone(200, 1), {.group = engine, .loop = true});
  const float full = Level(Listen(0.5f, 0.2f));
  EXPECT_GT(full, 0.05f);
  mixer.SetVolume(cars, 0.5f);
  EXPECT_NEAR(Level(Listen(0.5f, 0.2f)), full / 2, full * 0.01f);
  mixer.SetVolume(0, 0);
  EXPECT_LT(Level(Listen(0.5f, 0.2f)), 1e-5f);
}

// These recordings skip nothing, so the moment of each change is part of what Bend measures.
TEST_F(MixerTest, NothingClicks) {
  const auto tone = TestTone(200, 1);
  const auto voice = mixer.Play(tone, {.loop = true}, 0.301f);  // in the middle of a wave
  const float began = Bend(Listen(0.5f));
  mixer.Pause(voice, true);
  const float paused = Bend(Listen(0.5f));
  mixer.Pause(voice, false);
  const float wentOn = Bend(Listen(0.5f));
  mixer.Set(voice, {.volume = 0.1f, .pitch = 1.3f, .loop = true});
  const float changed = Bend(Listen(0.5f));
  mixer.Stop(voice);
  const float stopped = Bend(Listen(0.5f));
  for (const float bend : {began, paused, wentOn, changed, stopped}) {
    // Complete silence would have no bend at all, so this proves that the tone was there to click.
    EXPECT_GT(bend, 0);
    EXPECT_LT(bend, 0.003f);
  }
  EXPECT_EQ(Level(Listen(0.1f)), 0);
}

TEST_F(MixerTest, AttenuationPanningAndDoppler) {
  mixer.SetListener({}, {}, Vec3::kForward, Vec3::kUp);
  const auto tone = TestTone(500, 1);
  VoiceState state{.loop = true, .placed = 1, .position = {0, 0, 6}, .near = 6, .far = 300};
  const auto voice = mixer.Play(tone, state);
  // Captures the state by reference, so each edit below takes effect at the next call.
  const auto hear = [&] {
    mixer.Set(voice, state);
    return Listen(0.5f, 0.2f);
  };
  const float full = Level(hear());
  state.position = {0, 0, 24};
  // Four times the near distance gives a quarter of the level. The extra fade towards far = 300
  // begins only at 200 m.
  EXPECT_NEAR(Level(hear()), full / 4, full * 0.02f);
  state.position = {0, 0, 301};
  EXPECT_EQ(Level(hear()), 0);

  state.position = {10, 0, 0};
  const auto right = hear();
  EXPECT_GT(Level(right, 1), 2 * Level(right, 0));

  state.position = {0, 0, 20};
  state.velocity = {0, 0, -34.33f};  // comes nearer at a tenth of the speed of sound
  // The waves are compressed to 1 - 0.1 of their length, which gives about 555.6 Hz.
  EXPECT_NEAR(Frequency(hear()), 500 / 0.9f, 3);
  state.doppler = 0;
  EXPECT_NEAR(Frequency(hear()), 500, 3);
}

TEST_F(MixerTest, LowPassCutsHighFrequencies) {
  const int group = mixer.Group("Cars");
  // The low tone must keep at least 90% of its level, and the high one at most 5%. The cutoffs of
  // 20,000 and 1,000 Hz lie outside the effective range, so they mean off and strongest.
  for (const auto& [frequency, least, most] : {std::tuple{200.0f, 0.9f, 1.01f}, std::tuple{8000.0f, 0.0f, 0.05f}}) {
    mixer.SetLowPass(group, 20000);
    const auto voice = mixer.Play(TestTone(frequency, 1), {.group = group, .loop = true});
    const float clear = Level(Listen(0.5f, 0.5f));
    mixer.SetLowPass(group, 1000);
    const float muffled = Level(Listen(0.5f, 0.5f)) / clear;
    EXPECT_GE(muffled, least) << frequency;
    EXPECT_LE(muffled, most) << frequency;
    mixer.Stop(voice);
    // Lets the stopped tone fade out, or it would count in the next round's clear level.
    Listen(0.5f);
  }
}

TEST_F(MixerTest, AVoiceHasALowPassOfItsOwn) {
  const auto voice = mixer.Play(TestTone(8000, 1), {.loop = true});
  const float clear = Level(Listen(0.5f, 0.5f));
  mixer.Set(voice, {.lowPass = 1000, .loop = true});
  EXPECT_LT(Level(Listen(0.5f, 0.5f)), 0.05f * clear);
}

TEST_F(MixerTest, ReverbAddsATail) {
  const auto after = [this](ReverbPreset preset) {
    mixer.SetReverb(preset);
    // Gives the cross-fade and any earlier tail time to finish.
    Listen(2);
    mixer.Play(TestTone(500, 0.2f), {.placed = 1, .position = {0, 0, 3}});
    // The tone lasts 0.2 s and the measurement starts at 0.3 s, so only reverb can be left in it.
    return Level(Listen(0.5f, 0.3f));
  };
  const float dry = after(ReverbPreset::None);
  const float tunnel = after(ReverbPreset::Tunnel);
  EXPECT_LT(dry, 1e-5f);
  EXPECT_GT(tunnel, 1e-3f);
  EXPECT_LT(after(ReverbPreset::None), 1e-5f);
}

TEST_F(MixerTest, VoicesOfOneFrameStayInStep) {
  // Two layers of an engine: if one lagged by half a wave, they would cancel out.
  const auto tone = TestTone(200, 1);
  // Both clips hold whole waves, 200 and 300, but wrap at different times, so an error at either
  // loop point would put them out of phase.
  const auto longer = TestTone(200, 1.5f);
  VoiceState state{.loop = true};
  const auto first = mixer.Play(tone, state);
  const auto second = mixer.Play(longer, state);
  const float both = Level(Listen(0.5f, 0.2f));
  const auto setPitch = [&](float pitch) {
    state.pitch = pitch;
    mixer.Set(first, state);
    mixer.Set(second, state);
  };
  // Ten seconds of pitch swinging between 0.5 and 1.5, set equally for both voices.
  for (int i = 0; i < 600; ++i) {
    setPitch(1 + 0.5f * std::sin(static_cast<float>(i) / 30));
    mixer.Update(kFrame);
  }
  for (const auto voice : {first, second}) mixer.Pause(voice, true);
  // Long enough for both voices to lose their sources, so resuming has to rebuild them in phase
  // from the tracked positions.
  Listen(0.5f);
  for (const auto voice : {first, second}) mixer.Pause(voice, false);
  setPitch(1);
  EXPECT_NEAR(Level(Listen(0.5f, 0.2f)), both, both * 0.01f);
}

TEST_F(MixerTest, ALaterVoiceFallsInStepWithItsLeader) {
  VoiceState state{.pitch = 1.37f, .loop = true};
  const auto leader = mixer.Play(TestTone(200, 1), state);
  const float one = Level(Listen(0.5f, 0.333f));
  state.pitch = 1.61f;
  mixer.Set(leader, state);
  // The clip of 0.4 s holds 80 whole waves, so the leader's position modulo its length has the
  // same phase. In step, two equal tones double the level.
  mixer.PlayInStep(TestTone(200, 0.4f), state, leader);
  EXPECT_NEAR(Level(Listen(0.5f, 0.1f)), 2 * one, 0.01f * one);
}

TEST_F(MixerTest, PriorityDecidesAtTheVoiceLimit) {
  const auto quiet = TestTone(3000, 1);
  const auto tone = TestTone(200, 1);
  const auto voice = mixer.Play(tone, {.loop = true, .priority = 200});
  const float alone = Level(Listen(0.5f, 0.2f));
  // With 301 voices, more than the limit of 240, these silent ones still push out the audible
  // tone, because priority counts before gain.
  for (int i = 0; i < 300; ++i) mixer.Play(quiet, {.volume = 0, .loop = true, .priority = 100});
  EXPECT_LT(Level(Listen(0.5f, 0.2f)), alone / 100);
  mixer.Set(voice, {.loop = true, .priority = 0});
  EXPECT_NEAR(Level(Listen(0.5f, 0.2f)), alone, alone * 0.01f);
}

TEST(MixerOutput, RecordingIsDeterministic) {
  const auto run = [tone = TestTone(300, 1)] {
    Mixer mixer(Mixer::Output::Recording);
    mixer.SetReverb(ReverbPreset::City);
    const auto voice = mixer.Play(tone, {.loop = true, .placed = 1, .position = {4, 0, 4}});
    for (int i = 0; i < 60; ++i) {
      const auto t = static_cast<float>(i);
      mixer.Set(voice, {.pitch = 1 + t / 100, .loop = true, .placed = 1, .position = {4 - t, 0, 4}});
      mixer.Update(kFrame);
    }
    return mixer.TakeRecording();
  };
  const auto first = run();
  // 60 updates of 800 stereo frames; the tolerance allows for two frames of rounding.
  EXPECT_NEAR(static_cast<double>(first.size()), 2 * kRate, 4);
  EXPECT_GT(Level(first), 0.001f);
  EXPECT_EQ(first, run());
}

TEST(MixerOutput, SoundsBeginAndEndWithoutADevice) {
  Mixer mixer(Mixer::Output::None);
  EXPECT_EQ(mixer.Play(nullptr, {}), 0u);
  const auto once = mixer.Play(TestTone(200, 0.5f), {.pitch = 0.5f});
  const auto loop = mixer.Play(TestTone(200, 0.5f), {.loop = true});
  for (int i = 0; i < 9; ++i) mixer.Update(0.1f);
  EXPECT_TRUE(mixer.IsPlaying(once));
  // Half pitch covers 0.45 s of the clip in 0.9 s, while the loop has wrapped from 0.9 to 0.4. Two
  // more updates take the first voice to 0.55, past its end at 0.5.
  EXPECT_NEAR(mixer.Position(once), 0.45f, 1e-4f);
  EXPECT_NEAR(mixer.Position(loop), 0.4f, 1e-4f);
  for (int i = 0; i < 2; ++i) mixer.Update(0.1f);
  EXPECT_FALSE(mixer.IsPlaying(once));
  mixer.Stop(loop);
  // Holds at once, without an Update in between.
  EXPECT_FALSE(mixer.IsPlaying(loop));
}

}  // namespace
}  // namespace engine
