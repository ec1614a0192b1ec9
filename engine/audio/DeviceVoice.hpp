#pragma once
#include <array>
#include <memory>

#include "engine/audio/AudioDevice.hpp"
#include "engine/audio/OggReader.hpp"

namespace engine {

/// One OpenAL source, static or streaming. Starts silent and stopped; Mixer starts all new ones together.
class DeviceVoice {
 public:
  struct Parameters {
    float gain = 0;
    float pitch = 1;
    float muffled = 0;  ///< low-pass blend; 1 cuts above about 1.6 kHz
    float reverb = 0;   ///< reverb send level
    bool placed = false;
    Vec3 position;
    Vec3 velocity;
  };

  /// Null when the device is out of sources.
  static std::unique_ptr<DeviceVoice> Make(AudioDevice& device, Asset<SoundClip> clip, bool loop, double from);
  ~DeviceVoice();
  DeviceVoice(const DeviceVoice&) = delete;

  void Set(const Parameters& parameters);
  void SyncTo(const DeviceVoice& leader);  ///< to the leader's sample offset modulo this clip's length; not for streams
  void Refill();                           ///< refills the queue of a streamed clip
  bool IsNew() const { return State() == AL_INITIAL; }
  bool HasEnded() const;
  ALuint Source() const { return source_; }

 private:
  ALint State() const;
  DeviceVoice(AudioDevice& device, Asset<SoundClip> clip, bool loop, ALuint source);
  bool Decode(ALuint buffer);

  static constexpr int kStreamBuffers = 12;  ///< 2.2 s ahead at 44.1 kHz: the music outlasts a frame that loads a lot
  static constexpr int kChunksPerRefill = 2;
  static constexpr int kStreamChunkFrames = 8192;

  AudioDevice& device_;
  const Asset<SoundClip> clip_;
  const ALuint source_;
  const bool loop_;
  float muffled_ = 0;
  float reverb_ = -1;
  std::array<ALuint, AudioDevice::kReverbs> slots_{};
  std::unique_ptr<OggReader> reader_;  ///< for streaming
  std::array<ALuint, kStreamBuffers> buffers_{};
  std::vector<ALuint> free_;  ///< those that aren't queued
  std::vector<int16_t> decoded_;
};

}  // namespace engine
