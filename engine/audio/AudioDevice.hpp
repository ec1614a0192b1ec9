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

/// The sound card, or memory that stands in for one, through OpenAL. Only the mixer knows it.
class AudioDevice {
 public:
  /// None when there is no sound card. `recording` asks for memory, which Record reads.
  static std::unique_ptr<AudioDevice> Open(bool recording, int rate);
  ~AudioDevice();
  AudioDevice(const AudioDevice&) = delete;

  void MakeCurrent();   ///< for this thread; before destroying voices outside Begin and End
  bool IsLost() const;  ///< unplugged: everything on it has stopped for good
  void SetListener(const Vec3& position, const Vec3& velocity, const Vec3& forward, const Vec3& up);
  void SetReverb(ReverbPreset preset) { wantedReverb_ = preset; }

  /// All calls between these two take effect at one moment.
  void Begin(float seconds);
  void Start(const std::vector<ALuint>& sources);  ///< all at the same sample
  void End();
  void Record(int frames, std::vector<float>& to);  ///< appends left and right in turn

  /// The samples of a decoded clip on the device.
  ALuint Buffer(const Asset<SoundClip>& clip);

  static constexpr int kReverbs = 2;  ///< one fades in while the other fades out
  /// The slot to send a sound to, or none while that one is silent.
  ALuint ReverbSlot(int reverb) const { return loudness_[reverb] > 0 ? slots_[reverb] : 0; }

  /// A way round the reverbs that changes nothing: what is sent here through a fixed filter can be blended in.
  ALuint MuffledSlot() const { return muffledSlot_; }

  /// Our space is left-handed, the library's isn't.
  static std::array<float, 3> Convert(const Vec3& v) { return {v.x, v.y, -v.z}; }

 private:
  AudioDevice(ALCdevice* device, ALCcontext* context);

  struct Stored {
    std::weak_ptr<SoundClip> clip;
    ALuint buffer;
  };

  ALCdevice* device_;
  ALCcontext* context_;
  std::map<const SoundClip*, Stored> buffers_;
  std::array<ALuint, kReverbs> slots_{}, effects_{};
  std::array<float, kReverbs> loudness_{};
  ALuint muffledSlot_ = 0;
  int current_ = 0;
  ReverbPreset reverb_ = ReverbPreset::None, wantedReverb_ = ReverbPreset::None;
};

}  // namespace engine
