#pragma once
#include <memory>

#include "engine/render/gpu/Texture.hpp"

namespace engine {

/// An OpenGL framebuffer: offscreen, or the window's default one.
class RenderTarget {
 public:
  struct Options {
    bool depth = false;
    bool depthTexture = false;  ///< instead of `depth`: shaders can read it
    int samples = 0;            ///< MSAA if above 0; it then has no texture and must be resolved with CopyTo
  };

  RenderTarget() = default;
  RenderTarget(int width, int height) : RenderTarget(width, height, Options()) {}
  RenderTarget(int width, int height, const Options& options);
  static RenderTarget Window(int width, int height);  ///< the default framebuffer

  void Bind() const;                                      ///< also sets the viewport
  void CopyTo(const RenderTarget& other) const;           ///< blit; bilinear if the sizes differ
  void CopyWithDepthTo(const RenderTarget& other) const;  ///< both have the same size, and depth
  void Read(void* rgba) const;                            ///< bottom row first
  void ReadRows(int first, int count, void* rgba) const;  ///< from the bottom
  const Texture& ColorTexture() const { return colorTexture_; }
  const Texture& DepthTexture() const { return depthTexture_; }
  bool HasDepth() const { return isWindow_ || depth_ || depthTexture_; }
  int Width() const { return width_; }
  int Height() const { return height_; }
  explicit operator bool() const { return isWindow_ || handle_; }

 private:
  GpuHandle handle_;
  GpuHandle color_;
  GpuHandle depth_;
  Texture colorTexture_;
  Texture depthTexture_;
  std::unique_ptr<RenderTarget> resolveTarget_;  ///< MSAA only: resolved here before a scaled blit
  int width_ = 0;
  int height_ = 0;
  bool isWindow_ = false;
};

}  // namespace engine
