#pragma once
#include "engine/render/gpu/RenderTarget.hpp"
#include "engine/ui/ScreenQuad.hpp"

namespace engine {

/// A separable Gaussian blur of what has been drawn so far, in a downsampled copy: the wider, the smaller.
class BackdropBlur {
 public:
  BackdropBlur();
  /// The blurred copy, valid until the next call. `diameter` is twice the standard deviation, in pixels. It leaves
  /// another render target bound; blending and the scissor test must be off.
  const Texture& Run(const RenderTarget& screen, float diameter, const ScreenQuad& quad);
  void Release();  ///< frees the copies

 private:
  void CopyHalf(const RenderTarget& from, const RenderTarget& to, const ScreenQuad& quad);
  void ReadWindow(const RenderTarget& window);
  const RenderTarget& Sized(size_t index, int width, int height);

  Program program_;
  std::vector<RenderTarget> targets_;  ///< two of each level, each half as large as the level before
  Texture windowCopy_;                 ///< what a blur covers; only in software
};

}  // namespace engine
