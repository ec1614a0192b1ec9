#pragma once
#include "engine/render/gpu/Geometry.hpp"
#include "engine/render/gpu/Program.hpp"
#include "engine/render/gpu/Target.hpp"
#include "engine/ui/paint/UiPainter.hpp"

namespace engine {

/// Draws what a painter has collected on top of a picture: all atlas pictures and letters in one call, and a few more
/// for what fades as a whole, for blurs and for pictures of their own.
class UiRenderer {
 public:
  UiRenderer();
  void Draw(const UiPainter& painter, Atlas& letters, Atlas& sprites, const Target& target);

 private:
  static void Upload(Texture& pages, Atlas& atlas);
  void DrawTriangles(const UiPainter& painter, const UiPainter::Command& command);
  void BeginGroup(const UiPainter::Command& group);
  void EndGroup(const UiPainter::Command& group);
  void Blur(const UiPainter::Command& command);
  void Scissor(const PixelRect& area) const;
  const Target& Current() const { return open_ ? aside_[open_ - 1] : *target_; }

  Program shaped_, flat_, group_, blur_;
  Geometry triangles_, screen_;
  Texture letters_, sprites_;
  std::vector<Target> aside_;  ///< one for each level of groups inside groups
  std::vector<Target> small_;  ///< halves of halves of the screen, for blurs
  std::vector<PixelRect> areas_;
  size_t open_ = 0;
  const Target* target_ = nullptr;
};

}  // namespace engine
