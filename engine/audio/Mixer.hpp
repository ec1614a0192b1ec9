#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/audio/ReverbPreset.hpp"
#include "engine/audio/SoundClip.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

class AudioDevice;

/// How a sound fades between its near and far distance; in both ways it is silent from `far` on.
enum class RollOff { Logarithmic, Linear };
constexpr auto NamesOf(RollOff) {
  return std::to_array<const char*>({"Logarithmic", "Linear"});
}

/// What a playing sound is like now. Volumes are factors: 1 is as recorded.
struct VoiceState {
  int group = 0;  ///< see Mixer::Group
  float volume = 1;
  float pitch = 1;
  bool loop = false;   ///< as it was when the sound began
  int priority = 128;  ///< 0 to 255; when too many play, those with high numbers fall silent first

  float placed = 0;    ///< 0: heard everywhere alike; 1: from its place, and fainter with the distance
  Vec3 position = {};  ///< m
  Vec3 velocity = {};  ///< m/s
  float doppler = 1;   ///< 0: speed doesn't change the pitch
  RollOff rollOff = RollOff::Logarithmic;
  float near = 6;   ///< m, full volume up to here
  float far = 350;  ///< m, silent from here
};

/// Mixes all sounds of the program: for the speakers, for a recording, or for nobody. Everything is called by one
/// thread; changes take effect together at the next Update.
class Mixer {
 public:
  enum class Output {
    Speakers,   ///< goes on without a device, and takes one up when it appears
    Recording,  ///< each update adds its time to TakeRecording; the same calls give the same samples
    None,       ///< sounds only begin and end, at no cost
  };
  static constexpr int kRecordingRate = 48000;

  explicit Mixer(Output output);
  ~Mixer();
  Mixer(const Mixer&) = delete;

  /// A playing sound. Stays valid as a number after the sound has ended; calls with it then do nothing. 0 is none.
  using Voice = uint32_t;

  /// Voices that start before the same update begin at the same sample. `from`: seconds into the clip.
  Voice Play(Asset<SoundClip> clip, const VoiceState& state, float from = 0);
  /// Where `leader` is in its own clip: two loops of whole beats at one pitch stay together from their first sample on.
  Voice PlayInStep(Asset<SoundClip> clip, const VoiceState& state, Voice leader);
  void Set(Voice voice, const VoiceState& state);
  void Pause(Voice voice, bool paused);
  void Stop(Voice voice);             ///< fades out in a moment, so that it doesn't click
  bool IsPlaying(Voice voice) const;  ///< paused ones too, until their end or Stop
  float Position(Voice voice) const;  ///< seconds into the clip

  /// A group by its path: "Cars/Engine" lies in "Cars", and all lie in "", which is 0. Made when first named.
  int Group(std::string_view path);
  void SetVolume(int group, float volume);
  float Volume(int group) const;
  /// Takes away what is above this frequency, in Hz: nothing from 10,000 up, and at the least what is above 1,600.
  void SetLowPass(int group, float frequency);

  void SetListener(const Vec3& position, const Vec3& velocity, const Vec3& forward, const Vec3& up);
  void SetReverb(ReverbPreset preset);  ///< fades over

  void Update(float seconds);  ///< once a frame, in real time
  bool HasDevice() const { return device_ != nullptr; }
  size_t PlayingCount() const { return playing_.size(); }
  /// What was mixed since the last call: left and right in turn, -1 to 1.
  std::vector<float> TakeRecording() { return std::exchange(recording_, {}); }

 private:
  struct Playing;
  struct GroupState {
    std::string path;
    int parent = -1;
    float volume = 1, lowPass = 10000;
  };
  struct Listener {
    Vec3 position, velocity, forward = Vec3::kForward, up = Vec3::kUp;
  };

  Playing* Find(Voice voice) const;
  float Gain(const Playing& playing) const;
  void WatchDevice(float seconds);
  void ChooseAudible();
  void Sound(float seconds);
  void Advance(Playing& playing, float seconds);

  const Output output_;
  std::unique_ptr<AudioDevice> device_;            ///< none while nobody listens
  std::vector<std::unique_ptr<Playing>> playing_;  ///< by rising id
  std::vector<GroupState> groups_{1};
  Listener listener_;
  ReverbPreset reverb_ = ReverbPreset::None;
  std::vector<float> recording_;
  double untilCheck_ = 0, restFrames_ = 0;
  bool lostDevice_ = false;
  Voice last_ = 0;
};

}  // namespace engine
