#pragma once
#include <AL/al.h>
#include <AL/alc.h>

#include <array>
#include <map>
#include <memory>
#include <vector>

#include "engine/audio/ReverbPreset.hpp"
#include "engine/audio/SoundClip.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// An OpenAL Soft device and context: the sound card, or a loopback device for recording. Used only by Mixer.
class AudioDevice {
 public:
  /// Null without a sound card. `recording` opens a loopback device, which Record reads.
  static std::unique_ptr<AudioDevice> Open(bool recording, int rate);
  ~AudioDevice();
  AudioDevice(const AudioDevice&) = delete;

  void MakeCurrent();   ///< for this thread; before destroying voices outside Begin and End
  bool IsLost() const;  ///< unplugged: everything on it has stopped for good
  void SetListener(const Vec3& position, const Vec3& velocity, const Vec3& forward, const Vec3& up);
  void SetReverb(ReverbPreset preset) { wantedReverb_ = preset; }

  /// Changes between Begin and End are deferred and applied atomically.
  void Begin(float seconds);
  void Start(const std::vector<ALuint>& sources);  ///< sample-synchronised
  void End();
  void Record(int frames, std::vector<float>& to);  ///< appends interleaved stereo

  /// The cached OpenAL buffer of a decoded clip.
  ALuint Buffer(const Asset<SoundClip>& clip);

  static constexpr int kReverbs = 2;  ///< effect slots, for cross-fading
  /// The auxiliary effect slot, or 0 while it is silent.
  ALuint ReverbSlot(int reverb) const { return reverbGains_[reverb] > 0 ? slots_[reverb] : 0; }

  /// A pass-through effect slot: a low-pass filtered send to it is blended with the dry signal.
  ALuint MuffledSlot() const { return muffledSlot_; }

  /// The engine is left-handed, OpenAL right-handed.
  static std::array<float, 3> ToOpenAl(const Vec3& v) { return {v.x, v.y, -v.z}; }

 private:
  AudioDevice(ALCdevice* device, ALCcontext* context);

  struct CachedBuffer {
    std::weak_ptr<SoundClip> clip;
    ALuint buffer;
  };

  ALCdevice* device_;
  ALCcontext* context_;
  std::map<const SoundClip*, CachedBuffer> buffers_;
  std::array<ALuint, kReverbs> slots_{};
  std::array<ALuint, kReverbs> effects_{};
  std::array<float, kReverbs> reverbGains_{};
  ALuint muffledSlot_ = 0;
  int current_ = 0;
  ReverbPreset reverb_ = ReverbPreset::None;
  ReverbPreset wantedReverb_ = ReverbPreset::None;
};

}  // namespace engine
