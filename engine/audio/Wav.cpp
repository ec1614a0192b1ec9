#include "engine/audio/Wav.hpp"

#include <cstdint>
#include <cstring>

namespace engine {

std::string ToWav(const std::vector<float>& samples, int channels, int rate) {
  struct Head {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t rest = 0;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatBytes = 16;
    uint16_t format = 3;  // floating point
    uint16_t channelCount = 0;
    uint32_t sampleRate = 0, bytesPerSecond = 0;
    uint16_t frameBytes = 0, bits = 32;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataBytes = 0;
  } head;
  static_assert(sizeof(Head) == 44);
  head.dataBytes = static_cast<uint32_t>(samples.size() * sizeof(float));
  head.rest = head.dataBytes + sizeof(Head) - 8;
  head.channelCount = static_cast<uint16_t>(channels);
  head.sampleRate = static_cast<uint32_t>(rate);
  head.frameBytes = static_cast<uint16_t>(channels * sizeof(float));
  head.bytesPerSecond = head.sampleRate * head.frameBytes;
  std::string bytes(sizeof(Head) + head.dataBytes, '\0');
  std::memcpy(bytes.data(), &head, sizeof(Head));
  if (!samples.empty()) std::memcpy(bytes.data() + sizeof(Head), samples.data(), head.dataBytes);
  return bytes;
}

}  // namespace engine
