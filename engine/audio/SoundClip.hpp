#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/assets/Resources.hpp"

namespace engine {

/// An audio asset. Short clips are decoded on load; long ones, such as music, are streamed.
class SoundClip : public AssetBase {
 public:
  static constexpr float kLongestDecoded = 20;  ///< seconds

  /// Loads Ogg Vorbis. Vorbis doesn't preserve a loop's seam, so a seamless loop has the comment "loop margin N" and N
  /// wrapped samples at both ends, which are cross-faded and trimmed here.
  static Asset<SoundClip> Read(const std::string& bytes, Report& report, Resources& resources);
  static Asset<SoundClip> Make(std::vector<int16_t> samples, int channels, int rate);

  float Length() const { return static_cast<float>(frames) / static_cast<float>(rate); }  ///< seconds at pitch 1
  bool IsStreamed() const { return !encoded.empty() && Length() > kLongestDecoded; }

  /// Interleaved; not for streamed clips. After ReleaseSamples, this decodes them again.
  const std::vector<int16_t>& Samples();
  /// Frees the samples, for when the sound device has its own copy.
  void ReleaseSamples();

  int rate = 44100;
  int channels = 1;
  bool isLoop = false;  ///< authored as a seamless loop
  int64_t frames = 0;   ///< samples per channel
  std::string encoded;  ///< the file; empty for a clip that was made at run time

 private:
  std::vector<int16_t> samples_;
};

}  // namespace engine
