#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/audio/ReverbPreset.hpp"
#include "engine/audio/SoundClip.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

class AudioDevice;

/// Distance attenuation between `near` and `far`; both curves reach silence at `far`.
enum class RollOff { Logarithmic, Linear };
constexpr auto NamesOf(RollOff) {
  return std::to_array<const char*>({"Logarithmic", "Linear"});
}

inline constexpr float kNoLowPass = 10000;  ///< Hz; a cutoff from here up has no effect

/// The parameters of a voice. Volumes are linear gains.
struct VoiceState {
  int group = 0;  ///< see Mixer::Group
  float volume = 1;
  float pitch = 1;
  float lowPass = kNoLowPass;  ///< Hz; the lowest of its own cutoff and its groups' counts
  bool loop = false;           ///< fixed when the voice starts
  int priority = 128;          ///< 0 to 255; at the voice limit, high numbers are muted first

  float placed = 0;    ///< spatial blend: 0 is 2D, 1 fully 3D
  Vec3 position = {};  ///< m
  Vec3 velocity = {};  ///< m/s
  float doppler = 1;   ///< 0: no Doppler effect
  RollOff rollOff = RollOff::Logarithmic;
  float near = 6;   ///< m, full volume up to here
  float far = 350;  ///< m, silent from here
};

/// Manages voices and mixer buses on top of OpenAL, and virtualises voices beyond the device's limit. Not thread-safe;
/// changes take effect together at the next Update.
class Mixer {
 public:
  enum class Output {
    Speakers,   ///< survives losing the device, and reconnects
    Recording,  ///< deterministic offline rendering, see TakeRecording
    None,       ///< only tracks playback time
  };
  static constexpr int kRecordingRate = 48000;

  explicit Mixer(Output output);
  ~Mixer();
  Mixer(const Mixer&) = delete;

  /// A voice handle; 0 is none. Calls with the handle of a finished voice do nothing.
  using Voice = uint32_t;

  /// Voices that start before the same update begin at the same sample. `from`: seconds into the clip.
  Voice Play(Asset<SoundClip> clip, const VoiceState& state, float from = 0);
  /// Starts in phase with `leader`, so that loops of whole beats at the same pitch stay sample-synchronised.
  Voice PlayInStep(Asset<SoundClip> clip, const VoiceState& state, Voice leader);
  void Set(Voice voice, const VoiceState& state);
  void Pause(Voice voice, bool paused);
  void Stop(Voice voice);             ///< with a short fade, to avoid a click
  bool IsPlaying(Voice voice) const;  ///< paused ones too, until their end or Stop
  float Position(Voice voice) const;  ///< seconds into the clip

  /// A mixer bus by path, created on first use. "Cars/Engine" feeds "Cars", which feeds the master bus "" (0).
  int Group(std::string_view path);
  void SetVolume(int group, float volume);
  float Volume(int group) const;
  /// Sets the low-pass cutoff in Hz, effective from 1,600 (strongest) to 10,000 (off).
  void SetLowPass(int group, float frequency);

  void SetListener(const Vec3& position, const Vec3& velocity, const Vec3& forward, const Vec3& up);
  void SetReverb(ReverbPreset preset);  ///< cross-fades

  void Update(float seconds);  ///< once a frame, in real time
  bool HasDevice() const { return device_ != nullptr; }
  size_t PlayingCount() const { return playing_.size(); }
  /// The samples rendered since the last call: interleaved stereo, -1 to 1.
  std::vector<float> TakeRecording() { return std::exchange(recording_, {}); }

 private:
  struct Playing;
  struct GroupState {
    std::string path;
    int parent = -1;
    float volume = 1;
    float lowPass = kNoLowPass;
  };
  struct Listener {
    Vec3 position;
    Vec3 velocity;
    Vec3 forward = Vec3::kForward;
    Vec3 up = Vec3::kUp;
  };

  Playing* Find(Voice voice) const;
  float Gain(const Playing& playing) const;
  void CheckDevice(float seconds);
  void VirtualizeVoices();
  void Sound(float seconds);
  void Advance(Playing& playing, float seconds);

  const Output output_;
  std::unique_ptr<AudioDevice> device_;            ///< null without output
  std::vector<std::unique_ptr<Playing>> playing_;  ///< oldest first
  std::unordered_map<Voice, Playing*> byVoice_;
  std::vector<GroupState> groups_{1};
  Listener listener_;
  ReverbPreset reverb_ = ReverbPreset::None;
  std::vector<float> recording_;
  double untilCheck_ = 0;
  double fractionalFrames_ = 0;
  bool lostDevice_ = false;
  Voice last_ = 0;
};

}  // namespace engine
