#pragma once
#include <map>

#include "engine/render/gpu/Geometry.hpp"
#include "engine/render/gpu/Program.hpp"
#include "engine/render/gpu/RenderTarget.hpp"
#include "engine/ui/BackdropBlur.hpp"
#include "engine/ui/ScreenQuad.hpp"
#include "engine/ui/paint/UiPainter.hpp"

namespace engine {

/// The OpenGL backend of the UI. What lies in the atlases is batched into few draw calls; opacity groups, backdrop
/// blurs and separate textures break the batch. Rounded rectangles are signed distance fields in the fragment shader.
///
/// A software rasterizer runs every branch of a shader for every pixel, so there the batch is split, and large
/// triangles get a shader variant with only the features that they use.
class UiRenderer {
 public:
  UiRenderer();
  /// Draws a sample of all that needs a shader of its own. Call it before the first frame, which would otherwise wait
  /// for the driver to compile them.
  void DrawSamples(const RenderTarget& target);
  /// Call it before anything is drawn: a software rasterizer would have to finish that first.
  void Upload(Atlas& glyphs, Atlas& sprites);
  void Draw(const UiPainter& painter, const RenderTarget& target);

  bool HasTimeForPictures() const { return frames_ >= kPictureFrame; }  ///< the first frames are busy enough

 private:
  static constexpr size_t kPictureFrame = 3;
  struct PixelCorner {
    int left = 0;
    int bottom = 0;
  };
  struct GroupTarget {
    RenderTarget target;
    PixelCorner corner;  ///< where in the window its first pixel belongs
  };

  void DrawTriangles(const UiPainter& painter, const UiPainter::Command& command);
  void CompilePrograms();
  void WarmUpBlur(size_t frame);
  PixelCorner CornerOf(const PixelRect& area) const;
  PixelCorner CurrentCorner() const;
  void BindCurrent() const;
  void FitGroupTargets(std::span<const UiPainter::Command> commands);
  void BeginGroup(const UiPainter::Command& group);
  void EndGroup(const UiPainter::Command& group);
  void Blur(const UiPainter::Command& command);
  void Scissor(const PixelRect& area) const;

  std::map<unsigned, Program> programs_;  ///< variants of the batch's shader, by feature bits
  Program flatProgram_;
  Geometry triangles_;
  ScreenQuad screenQuad_;
  BackdropBlur backdropBlur_;
  Texture glyphs_;
  std::vector<Texture> sprites_;           ///< one per page of the atlas
  std::vector<GroupTarget> groupTargets_;  ///< one per nesting level of opacity groups
  std::vector<PixelRect> scissorStack_;
  size_t groupDepth_ = 0;
  size_t frames_ = 0;
  const RenderTarget* target_ = nullptr;
};

}  // namespace engine
