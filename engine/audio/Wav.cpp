/*
 * Builds a WAV file in memory as a 44-byte header followed by a plain copy of the samples. Both
 * are copied in the machine's byte order, which has to be little-endian, as WAV is.
 */
#include "engine/audio/Wav.hpp"

#include <cstdint>
#include <cstring>

namespace engine {

std::string ToWav(const std::vector<float>& samples, int channels, int rate) {
  struct WavHeader {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t riffBytes = 0;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatBytes = 16;
    uint16_t format = 3;  // floating point
    uint16_t channelCount = 0;
    uint32_t sampleRate = 0;
    uint32_t bytesPerSecond = 0;
    uint16_t frameBytes = 0;
    uint16_t bits = 32;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataBytes = 0;
  } header;
  // The struct is copied byte for byte, so padding between its fields would shift the rest of the
  // header.
  static_assert(sizeof(WavHeader) == 44);
  header.dataBytes = static_cast<uint32_t>(samples.size() * sizeof(float));
  // The RIFF size leaves out its own tag and size field, 8 bytes.
  header.riffBytes = header.dataBytes + sizeof(WavHeader) - 8;
  header.channelCount = static_cast<uint16_t>(channels);
  header.sampleRate = static_cast<uint32_t>(rate);
  header.frameBytes = static_cast<uint16_t>(channels * sizeof(float));
  // Stereo at 48000 Hz has frames of 8 bytes, which makes 384000 bytes per second.
  header.bytesPerSecond = header.sampleRate * header.frameBytes;
  std::string bytes(sizeof(WavHeader) + header.dataBytes, '\0');
  std::memcpy(bytes.data(), &header, sizeof(WavHeader));
  if (!samples.empty()) std::memcpy(bytes.data() + sizeof(WavHeader), samples.data(), header.dataBytes);
  return bytes;
}

}  // namespace engine
