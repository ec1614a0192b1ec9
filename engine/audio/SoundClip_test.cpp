/*
 * Checks clip loading against the real sound files, so the tests must run where "content/sounds"
 * can be found. They cover the seams of decoded loops, streaming through a recording mixer,
 * decoding again after a release, and the errors for broken input. Loudness is measured on the
 * mixer's recording, with time advanced by hand through Update.
 */
#include "engine/audio/SoundClip.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <iterator>

#include "engine/audio/Mixer.hpp"

namespace engine {
namespace {

std::string Bytes(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

Asset<SoundClip> Load(const std::filesystem::path& file, Report& report) {
  // Static, so one Resources object serves all calls.
  static Resources resources("content/sounds");
  report.file = file.string();
  return SoundClip::Read(Bytes(file), report, resources);
}

/// How sharply a curve bends between its neighbours.
int Bend(const std::vector<int16_t>& samples, size_t at) {
  // The index wraps around, so a bend can be measured across the seam. Values 0, 10, 20 give 0,
  // while 0, 10, 0 give 20.
  const auto sample = [&](size_t i) { return samples[i % samples.size()]; };
  return std::abs(sample(at) - 2 * sample(at + 1) + sample(at + 2));
}

TEST(SoundClip, AllSoundsOfTheGameAreReadableAndTheirLoopsClose) {
  uintmax_t bytes = 0;
  int loops = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("content/sounds")) {
    if (entry.path().extension() != ".ogg") continue;
    bytes += entry.file_size();
    Report report;
    const Asset<SoundClip> clip = Load(entry.path(), report);
    ASSERT_TRUE(clip) << testing::PrintToString(report.lines);
    EXPECT_GT(clip->Length(), 0.02f) << entry.path();
    if (!clip->isLoop) continue;
    ++loops;
    const std::vector<int16_t>& samples = clip->Samples();
    int most = 0;
    for (size_t i = 0; i + 2 < samples.size(); ++i) most = std::max(most, Bend(samples, i));
    // These two bends span the end and the start of the loop. The seam passes if it is no sharper
    // than the sharpest bend inside the clip.
    EXPECT_LE(std::max(Bend(samples, samples.size() - 2), Bend(samples, samples.size() - 1)), most) << entry.path();
  }
  // Fails if the search finds few files or the loop comments get lost, which would leave the seam
  // check with nothing to do.
  EXPECT_GT(loops, 80);
  EXPECT_LT(bytes, 20'000'000u);
}

TEST(SoundClip, LongClipsAreStreamed) {
  Report report;
  const Asset<SoundClip> music = Load("content/sounds/Audios/Music/Season2OST.ogg", report);
  ASSERT_TRUE(music);
  EXPECT_TRUE(music->IsStreamed());
  Mixer mixer(Mixer::Output::Recording);
  // Advances the mixer in steps of 20 ms, then returns the root mean square of the recording.
  const auto level = [&](float seconds) {
    for (float t = 0; t < seconds; t += 0.02f) mixer.Update(0.02f);
    double sum = 0;
    const std::vector<float> mix = mixer.TakeRecording();
    for (const float sample : mix) sum += sample * sample;
    return std::sqrt(sum / static_cast<double>(mix.size()));
  };
  const auto voice = mixer.Play(music, {}, 30);
  EXPECT_GT(level(5), 0.05);
  // Started at 30 s and played for 5.
  EXPECT_NEAR(mixer.Position(voice), 35, 0.1f);
  mixer.Update(1.5f);  // a frame that loads a lot
  const std::vector<float> longFrame = mixer.TakeRecording();
  // The end of the long frame must still have sound, so the stream has to be refilled within a
  // single Update.
  EXPECT_TRUE(std::any_of(longFrame.end() - 1000, longFrame.end(), [](float sample) { return sample != 0; }));
  mixer.Update(5);  // one that outlasts the queued buffers
  mixer.TakeRecording();
  // Playback must pick up again after the stream has run dry.
  EXPECT_GT(level(1), 0.05);
  mixer.Stop(voice);
  level(0.2f);
  // Three seconds are left: after 2.9 the voice still plays, after 3.2 it has ended.
  const auto end = mixer.Play(music, {}, music->Length() - 3);
  EXPECT_GT(level(2.9f), 0);
  EXPECT_TRUE(mixer.IsPlaying(end));
  level(0.3f);
  EXPECT_FALSE(mixer.IsPlaying(end));
}

TEST(SoundClip, ReleasedSamplesAreDecodedAgain) {
  Report report;
  const Asset<SoundClip> loop = Load("content/sounds/Vehicle/WindOutside.ogg", report);
  ASSERT_TRUE(loop);
  // A copy, because ReleaseSamples empties the vector that Samples refers to.
  const std::vector<int16_t> samples = loop->Samples();
  loop->ReleaseSamples();
  EXPECT_EQ(loop->Samples(), samples);
  const Asset<SoundClip> made = SoundClip::Make(samples, 1, 44100);
  made->ReleaseSamples();  // it couldn't get them back
  EXPECT_EQ(made->Samples(), samples);
}

TEST(SoundClip, BrokenFilesAreNamed) {
  const std::string whole = Bytes("content/sounds/Audios/ButtonClick.ogg");
  Resources resources("content/sounds");
  // Nothing at all, plain text, a file cut off after 200 bytes and one without its first 60. Each
  // must give exactly one line that begins with the file name.
  for (const std::string& bytes : {std::string(), std::string("Not a sound"), whole.substr(0, 200), whole.substr(60)}) {
    Report report{"Click.ogg", {}};
    EXPECT_FALSE(SoundClip::Read(bytes, report, resources));
    ASSERT_EQ(report.lines.size(), 1u);
    EXPECT_EQ(report.lines[0].rfind("Click.ogg: ", 0), 0u) << report.lines[0];
  }
  // One that ends too early or is damaged inside plays what is left of it.
  std::string longer = Bytes("content/sounds/Audios/LevelUp.ogg");
  // Garbles 100 bytes in the middle; the resize then drops the last 100.
  for (size_t i = longer.size() / 2; i < longer.size() / 2 + 100; ++i) longer[i] = static_cast<char>(longer[i] ^ 0x5a);
  longer.resize(longer.size() - 100);
  Report report;
  const Asset<SoundClip> rest = SoundClip::Read(longer, report, resources);
  ASSERT_TRUE(rest);
  EXPECT_GT(rest->Length(), 0.5f);
}

}  // namespace
}  // namespace engine
