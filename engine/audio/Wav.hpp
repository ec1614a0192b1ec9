#pragma once
#include <string>
#include <vector>

namespace engine {

/// The bytes of a WAV file: 32-bit samples of all channels in turn, -1 to 1.
std::string ToWav(const std::vector<float>& samples, int channels, int rate);

}  // namespace engine
