#pragma once
#include "engine/render/gpu/GpuName.hpp"

namespace engine {

/// Pixels on the graphics card. The lowest row comes first.
class Texture {
 public:
  enum class Format : uint8_t { Rgba, Grey, Depth };  ///< 4, 1 and 2 bytes a pixel
  struct Options {
    Format format = Format::Rgba;
    bool smooth = true;   ///< blends between pixels
    bool levels = false;  ///< keeps smaller versions for when it is seen small; see MakeLevels
    bool quick = false;   ///< takes one of them instead of blending two
    bool repeat = false;
    int layers = 0;  ///< above 0: an array, of which shaders pick a layer
  };

  Texture() = default;
  Texture(int width, int height) : Texture(width, height, Options()) {}
  Texture(int width, int height, const Options& options);

  void Write(const void* pixels) { Write(0, 0, width_, height_, pixels); }
  void Write(int x, int y, int width, int height, const void* pixels, int layer = 0, int level = 0);
  void MakeLevels();  ///< all smaller versions from what is written
  void Bind(int unit) const;

  int Width() const { return width_; }
  int Height() const { return height_; }
  uint32_t Id() const { return name_.Id(); }
  const Options& GetOptions() const { return options_; }
  explicit operator bool() const { return static_cast<bool>(name_); }

 private:
  GpuName name_;
  Options options_;
  int width_ = 0, height_ = 0;
};

}  // namespace engine
