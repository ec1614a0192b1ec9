#pragma once
#include <array>
#include <memory>

#include "engine/audio/AudioDevice.hpp"
#include "engine/audio/OggReader.hpp"

namespace engine {

/// One sound on the device. Begins silent and stopped; Mixer starts all new ones at once.
class DeviceVoice {
 public:
  struct Levels {
    float gain = 0, pitch = 1;
    float muffled = 0;  ///< 1: little is left above 1.6 kHz
    float reverb = 0;   ///< share that the place answers to
    bool placed = false;
    Vec3 position, velocity;
  };

  /// None when the device has no room for another.
  static std::unique_ptr<DeviceVoice> Make(AudioDevice& device, Asset<SoundClip> clip, bool loop, double from);
  ~DeviceVoice();
  DeviceVoice(const DeviceVoice&) = delete;

  void Set(const Levels& levels);
  void GoTo(const DeviceVoice& leader);  ///< to the same sample, counted round its own clip; both decoded
  void Refill();                         ///< goes on decoding a long clip
  bool IsNew() const { return State() == AL_INITIAL; }
  bool HasEnded() const { return State() == AL_STOPPED; }
  ALuint Source() const { return source_; }

 private:
  ALint State() const;
  DeviceVoice(AudioDevice& device, Asset<SoundClip> clip, bool loop, ALuint source);
  bool Decode(ALuint buffer);

  static constexpr int kQueue = 4, kChunk = 8192;  ///< 0.7 s ahead at 44.1 kHz

  AudioDevice& device_;
  const Asset<SoundClip> clip_;
  const ALuint source_;
  const bool loop_;
  float muffled_ = 0, reverb_ = -1;
  std::array<ALuint, AudioDevice::kReverbs> slots_{};
  std::unique_ptr<OggReader> reader_;  ///< of a long clip
  std::array<ALuint, kQueue> queue_{};
  std::vector<int16_t> decoded_;
};

}  // namespace engine
