/*
 * Plays one clip through one OpenAL source. A short clip uses the device's shared buffer, while a
 * streamed one is decoded piece by piece into a few buffers of its own, which Refill must keep
 * cycling through the source's queue. Make prepares a voice silently and doesn't start it; Set
 * then supplies gain, position and effects. The voice holds its clip for as long as the source
 * exists, and the device must outlive the voice.
 */
#define AL_ALEXT_PROTOTYPES
#include "engine/audio/DeviceVoice.hpp"

#include <AL/alext.h>
#include <AL/efx.h>

#include <cmath>

namespace engine {

namespace {

/// Source radius in metres. A point source exactly to one side would be silent in the other ear.
constexpr float kRadius = 3;
/// Gain at 5 kHz of the low-pass filter, which gives a cutoff near 1.6 kHz.
constexpr float kMuffledGainHF = 0.1f;

/// A temporary EFX low-pass filter; a source copies its settings.
class Filter {
 public:
  Filter(float gain, float gainHF) {
    alGenFilters(1, &id_);
    alFilteri(id_, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    alFilterf(id_, AL_LOWPASS_GAIN, gain);
    alFilterf(id_, AL_LOWPASS_GAINHF, gainHF);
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
  // Sources are limited, so callers must expect null.
  if (alGetError() != AL_NO_ERROR || !source) return nullptr;
  std::unique_ptr<DeviceVoice> voice(new DeviceVoice(device, std::move(clip), loop, source));
  const SoundClip& sound = *voice->clip_;
  // Seconds become frames: 1.5 s at 44100 Hz is frame 66150.
  const auto first = static_cast<int64_t>(std::lround(from * sound.rate));
  if (sound.IsStreamed()) {
    voice->reader_ = std::make_unique<OggReader>(sound.encoded);
    voice->reader_->Seek(first);
    alGenBuffers(kStreamBuffers, voice->buffers_.data());
    // Every buffer starts out free, and Refill queues the first chunks so that the source has data
    // when it is started.
    voice->free_.assign(voice->buffers_.begin(), voice->buffers_.end());
    voice->Refill();
  } else {
    alSourcei(source, AL_BUFFER, static_cast<ALint>(device.Buffer(voice->clip_)));
    alSourcei(source, AL_LOOPING, loop);
    // An offset past the end would be rejected, so a late start is clamped to the last frame.
    alSourcei(source, AL_SAMPLE_OFFSET, static_cast<ALint>(std::min(first, sound.frames - 1)));
  }
  return voice;
}

DeviceVoice::DeviceVoice(AudioDevice& device, Asset<SoundClip> clip, bool loop, ALuint source)
    : device_(device), clip_(std::move(clip)), source_(source), loop_(loop) {
  // Silent until the first Set, so a voice can't be heard with default parameters.
  alSourcef(source_, AL_GAIN, 0);
  // The default maximum is 1, which would cut off any amplification.
  alSourcef(source_, AL_MAX_GAIN, 8);
  alSourcef(source_, AL_SOURCE_RADIUS, kRadius);
  if (clip_->channels == 2) alSourcei(source_, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
}

// The source goes first, since buffers can't be deleted while it uses them. A shared buffer is
// left to the device's cache.
DeviceVoice::~DeviceVoice() {
  alSourceStop(source_);
  alDeleteSources(1, &source_);
  if (reader_) alDeleteBuffers(kStreamBuffers, buffers_.data());
}

void DeviceVoice::Set(const Parameters& parameters) {
  alSourcef(source_, AL_GAIN, parameters.gain);
  alSourcef(source_, AL_PITCH, parameters.pitch);
  // An unplaced sound is relative to the listener, so it moves along with it.
  alSourcei(source_, AL_SOURCE_RELATIVE, !parameters.placed);
  alSourcefv(source_, AL_POSITION, AudioDevice::ToOpenAl(parameters.position).data());
  alSourcefv(source_, AL_VELOCITY, AudioDevice::ToOpenAl(parameters.velocity).data());

  // Compares with the value last applied, so slow changes add up: at 0.001 per call, the third
  // call passes the threshold.
  if (std::abs(parameters.muffled - muffled_) > 0.002f) {
    // Sweeping a filter crackles, so cross-fade between the dry signal and a fixed filter.
    muffled_ = parameters.muffled;
    // The two parts add up to 1: at 0.25 the dry signal gets 0.75 and the filtered send 0.25. The
    // send's index follows those of the reverbs. Each temporary filter lives until its statement
    // ends, long enough to be copied.
    alSourcei(source_, AL_DIRECT_FILTER, Filter(1 - muffled_, 1).Id());
    alSource3i(source_, AL_AUXILIARY_SEND_FILTER, static_cast<ALint>(muffled_ > 0 ? device_.MuffledSlot() : 0),
               AudioDevice::kReverbs, Filter(muffled_, kMuffledGainHF).Id());
  }

  std::array<ALuint, AudioDevice::kReverbs> slots{};
  // A silent slot is reported as 0, which disconnects the send. The slots are therefore compared
  // below as well as the level.
  for (int i = 0; i < AudioDevice::kReverbs; ++i) slots[i] = parameters.reverb > 0 ? device_.ReverbSlot(i) : 0;
  if (slots == slots_ && std::abs(parameters.reverb - reverb_) < 0.005f) return;
  slots_ = slots;
  reverb_ = parameters.reverb;
  // Both sends get the same level, because the cross-fade is done by the gains of the slots
  // themselves.
  const Filter send(reverb_, 1);
  for (int i = 0; i < AudioDevice::kReverbs; ++i)
    alSource3i(source_, AL_AUXILIARY_SEND_FILTER, static_cast<ALint>(slots_[i]), i, send.Id());
}

// Within a stream the offset counts from the start of the queue, not of the clip, so streams can't
// be aligned this way. The remainder handles clips of different lengths: offset 50000 in a clip of
// 44100 frames becomes 5900.
void DeviceVoice::SyncTo(const DeviceVoice& leader) {
  if (clip_->IsStreamed() || leader.clip_->IsStreamed()) return;
  ALint sampleOffset = 0;
  alGetSourcei(leader.source_, AL_SAMPLE_OFFSET, &sampleOffset);
  alSourcei(source_, AL_SAMPLE_OFFSET, static_cast<ALint>(sampleOffset % clip_->frames));
}

bool DeviceVoice::Decode(ALuint buffer) {
  decoded_.clear();
  // A looping clip continues from its start within the same buffer, so there is no gap. If a chunk
  // were 100 frames and 30 were left, the other 70 would come from the beginning.
  int missing = kStreamChunkFrames - reader_->Read(kStreamChunkFrames, decoded_);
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
  ALint played = 0;
  ALint queued = 0;
  ALint state = 0;
  alGetSourcei(source_, AL_BUFFERS_PROCESSED, &played);
  // Played buffers must leave the queue before a restart, which would otherwise play them again.
  for (; played > 0; --played) {
    ALuint buffer = 0;
    alSourceUnqueueBuffers(source_, 1, &buffer);
    free_.push_back(buffer);
  }
  // The limit spreads the decoding over several calls. When Decode finds no more data, the buffer
  // stays in free_.
  for (int i = 0; i < kChunksPerRefill && !free_.empty() && Decode(free_.back()); ++i) {
    alSourceQueueBuffers(source_, 1, &free_.back());
    free_.pop_back();
  }
  alGetSourcei(source_, AL_BUFFERS_QUEUED, &queued);
  alGetSourcei(source_, AL_SOURCE_STATE, &state);
  // Checking for AL_STOPPED leaves voices alone that are paused or were never started.
  if (state == AL_STOPPED && queued > 0) alSourcePlay(source_);  // recover from a buffer underrun
}

// A voice that hasn't been started is in the initial state, not stopped, so it doesn't count as
// ended.
bool DeviceVoice::HasEnded() const {
  if (State() != AL_STOPPED) return false;
  if (!reader_) return true;
  // A stream also stops on a buffer underrun. Its queue empties only when Refill has nothing left to decode.
  ALint queued = 0;
  alGetSourcei(source_, AL_BUFFERS_QUEUED, &queued);
  return queued == 0;
}

ALint DeviceVoice::State() const {
  ALint state = 0;
  alGetSourcei(source_, AL_SOURCE_STATE, &state);
  return state;
}

}  // namespace engine
