#pragma once
#include <memory>

#include "engine/render/gpu/Texture.hpp"

namespace engine {

/// Something to draw into: a texture, or the screen.
class Target {
 public:
  struct Options {
    bool depth = false;
    int samples = 0;  ///< above 0: smooth edges, and no texture; copy it to a plain target to use the picture
  };

  Target() = default;
  Target(int width, int height) : Target(width, height, Options()) {}
  Target(int width, int height, const Options& options);
  static Target Window(int width, int height);  ///< what the display's window shows

  void Bind() const;                       ///< draws go here from now on, all over it
  void CopyTo(const Target& other) const;  ///< the whole picture, blended smoothly when the sizes differ
  void Read(void* rgba) const;             ///< all pixels, the lowest row first
  const Texture& Picture() const { return picture_; }
  int Width() const { return width_; }
  int Height() const { return height_; }
  explicit operator bool() const { return isWindow_ || name_; }

 private:
  GpuName name_, color_, depth_;
  Texture picture_;
  std::unique_ptr<Target> plain_;  ///< with samples: where they are joined before the picture is stretched
  int width_ = 0, height_ = 0;
  bool isWindow_ = false;
};

}  // namespace engine
