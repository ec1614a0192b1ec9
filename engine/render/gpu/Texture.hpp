#pragma once
#include "engine/render/gpu/GpuHandle.hpp"

namespace engine {

/// An OpenGL 2D texture or texture array. The bottom row comes first.
class Texture {
 public:
  /// 4, 1, 2 and 4 bytes per texel. Depth is for shadow samplers, SceneDepth for reading the values.
  enum class Format : uint8_t { Rgba, Grey, Depth, SceneDepth };
  struct Options {
    Format format = Format::Rgba;
    bool linearFilter = true;    ///< bilinear instead of nearest
    bool mipmaps = false;        ///< allocates the mip chain; see GenerateMipmaps
    bool nearestMipmap = false;  ///< no trilinear or anisotropic filtering
    bool repeat = false;
    int layers = 0;  ///< above 0: a texture array
  };

  Texture() = default;
  Texture(int width, int height) : Texture(width, height, Options()) {}
  Texture(int width, int height, const Options& options);

  void Write(const void* pixels) { Write(0, 0, width_, height_, pixels); }
  /// The pixels may be part of a picture that is `rowLength` pixels wide; 0: they are all of it.
  void Write(int x, int y, int width, int height, const void* pixels, int layer = 0, int level = 0, int rowLength = 0);
  void GenerateMipmaps();  ///< from level 0
  void Bind(int unit) const;

  int Width() const { return width_; }
  int Height() const { return height_; }
  uint32_t Id() const { return handle_.Id(); }
  const Options& GetOptions() const { return options_; }
  explicit operator bool() const { return static_cast<bool>(handle_); }

 private:
  GpuHandle handle_;
  Options options_;
  int width_ = 0;
  int height_ = 0;
};

}  // namespace engine
