#define AL_ALEXT_PROTOTYPES
#include "engine/audio/DeviceVoice.hpp"

#include <AL/alext.h>
#include <AL/efx.h>

#include <cmath>

namespace engine {

namespace {

/// Metres. A point exactly at the side would be silent in the other ear.
constexpr float kRadius = 3;
/// What a muffled sound keeps at 5 kHz: it is cut from about 1.6 kHz up.
constexpr float kMuffledTreble = 0.1f;

/// Filters are copied when a source takes them, so one serves all.
class Filter {
 public:
  Filter(float gain, float treble) {
    alGenFilters(1, &id_);
    alFilteri(id_, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    alFilterf(id_, AL_LOWPASS_GAIN, gain);
    alFilterf(id_, AL_LOWPASS_GAINHF, treble);
  }
  ~Filter() { alDeleteFilters(1, &id_); }
  ALint Id() const { return static_cast<ALint>(id_); }

 private:
  ALuint id_ = 0;
};

}  // namespace

std::unique_ptr<DeviceVoice> DeviceVoice::Make(AudioDevice& device, Asset<SoundClip> clip, bool loop, double from) {
  ALuint source = 0;
  alGenSources(1, &source);
  if (alGetError() != AL_NO_ERROR || !source) return nullptr;
  std::unique_ptr<DeviceVoice> voice(new DeviceVoice(device, std::move(clip), loop, source));
  const SoundClip& sound = *voice->clip_;
  const auto first = static_cast<int64_t>(std::lround(from * sound.rate));
  if (sound.IsDecoded()) {
    alSourcei(source, AL_BUFFER, static_cast<ALint>(device.Buffer(voice->clip_)));
    alSourcei(source, AL_LOOPING, loop);
    alSourcei(source, AL_SAMPLE_OFFSET, static_cast<ALint>(std::min(first, sound.frames - 1)));
  } else {
    voice->reader_ = std::make_unique<OggReader>(sound.encoded);
    voice->reader_->Seek(first);
    alGenBuffers(kQueue, voice->queue_.data());
    for (const ALuint buffer : voice->queue_)
      if (voice->Decode(buffer)) alSourceQueueBuffers(source, 1, &buffer);
  }
  return voice;
}

DeviceVoice::DeviceVoice(AudioDevice& device, Asset<SoundClip> clip, bool loop, ALuint source)
    : device_(device), clip_(std::move(clip)), source_(source), loop_(loop) {
  alSourcef(source_, AL_GAIN, 0);
  alSourcef(source_, AL_MAX_GAIN, 8);
  alSourcef(source_, AL_SOURCE_RADIUS, kRadius);
  if (clip_->channels == 2) alSourcei(source_, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
}

DeviceVoice::~DeviceVoice() {
  alSourceStop(source_);
  alDeleteSources(1, &source_);
  if (reader_) alDeleteBuffers(kQueue, queue_.data());
}

void DeviceVoice::Set(const Levels& levels) {
  alSourcef(source_, AL_GAIN, levels.gain);
  alSourcef(source_, AL_PITCH, levels.pitch);
  alSourcei(source_, AL_SOURCE_RELATIVE, !levels.placed);
  alSourcefv(source_, AL_POSITION, AudioDevice::Convert(levels.position).data());
  alSourcefv(source_, AL_VELOCITY, AudioDevice::Convert(levels.velocity).data());

  if (std::abs(levels.muffled - muffled_) > 0.002f) {
    // A filter that moves crackles. So only volumes move: from the clear sound to one behind a filter that stands
    // still.
    muffled_ = levels.muffled;
    alSourcei(source_, AL_DIRECT_FILTER, Filter(1 - muffled_, 1).Id());
    alSource3i(source_, AL_AUXILIARY_SEND_FILTER, static_cast<ALint>(muffled_ > 0 ? device_.MuffledSlot() : 0),
               AudioDevice::kReverbs, Filter(muffled_, kMuffledTreble).Id());
  }

  std::array<ALuint, AudioDevice::kReverbs> slots{};
  for (int i = 0; i < AudioDevice::kReverbs; ++i) slots[i] = levels.reverb > 0 ? device_.ReverbSlot(i) : 0;
  if (slots == slots_ && std::abs(levels.reverb - reverb_) < 0.005f) return;
  slots_ = slots;
  reverb_ = levels.reverb;
  const Filter share(reverb_, 1);
  for (int i = 0; i < AudioDevice::kReverbs; ++i)
    alSource3i(source_, AL_AUXILIARY_SEND_FILTER, static_cast<ALint>(slots_[i]), i, share.Id());
}

void DeviceVoice::GoTo(const DeviceVoice& leader) {
  if (!clip_->IsDecoded() || !leader.clip_->IsDecoded()) return;
  ALint place = 0;
  alGetSourcei(leader.source_, AL_SAMPLE_OFFSET, &place);
  alSourcei(source_, AL_SAMPLE_OFFSET, static_cast<ALint>(place % clip_->frames));
}

bool DeviceVoice::Decode(ALuint buffer) {
  decoded_.clear();
  int missing = kChunk - reader_->Read(kChunk, decoded_);
  if (missing > 0 && loop_) {
    reader_->Seek(0);
    reader_->Read(missing, decoded_);
  }
  if (decoded_.empty()) return false;
  alBufferData(buffer, clip_->channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, decoded_.data(),
               static_cast<ALsizei>(decoded_.size() * sizeof(int16_t)), clip_->rate);
  return true;
}

void DeviceVoice::Refill() {
  if (!reader_) return;
  ALint played = 0, queued = 0, state = 0;
  alGetSourcei(source_, AL_BUFFERS_PROCESSED, &played);
  for (; played > 0; --played) {
    ALuint buffer = 0;
    alSourceUnqueueBuffers(source_, 1, &buffer);
    if (Decode(buffer)) alSourceQueueBuffers(source_, 1, &buffer);
  }
  alGetSourcei(source_, AL_BUFFERS_QUEUED, &queued);
  alGetSourcei(source_, AL_SOURCE_STATE, &state);
  if (state == AL_STOPPED && queued > 0) alSourcePlay(source_);  // the game hung for longer than the queue lasts
}

ALint DeviceVoice::State() const {
  ALint state = 0;
  alGetSourcei(source_, AL_SOURCE_STATE, &state);
  return state;
}

}  // namespace engine
