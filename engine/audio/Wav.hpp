#pragma once
#include <string>
#include <vector>

namespace engine {

/// Encodes interleaved samples as a 32-bit float WAV file.
std::string ToWav(const std::vector<float>& samples, int channels, int rate);

}  // namespace engine
