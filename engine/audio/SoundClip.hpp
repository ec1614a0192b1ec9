#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/assets/Resources.hpp"

namespace engine {

/// A recorded sound. Short ones are decoded when they are loaded; long ones, such as music, while they play.
class SoundClip : public AssetBase {
 public:
  static constexpr float kLongestDecoded = 20;  ///< seconds

  /// Of an Ogg Vorbis file. A seamless loop carries the comment "loop margin N": N samples of itself on either side,
  /// because Vorbis doesn't keep a seam; they are blended and cut off here.
  static Asset<SoundClip> Read(const std::string& bytes, Report& report, Resources& resources);
  static Asset<SoundClip> Make(std::vector<int16_t> samples, int channels, int rate);

  float Length() const { return static_cast<float>(frames) / static_cast<float>(rate); }  ///< seconds at pitch 1
  bool IsDecoded() const { return encoded.empty(); }

  int rate = 44100, channels = 1;
  bool isLoop = false;           ///< made to be repeated without a seam
  int64_t frames = 0;            ///< samples of one channel
  std::vector<int16_t> samples;  ///< of all channels in turn; empty for a long clip
  std::string encoded;           ///< of a long clip: the file
};

}  // namespace engine
