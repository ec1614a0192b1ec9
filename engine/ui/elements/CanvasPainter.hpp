#pragma once
#include <optional>

#include "engine/ui/elements/Canvas.hpp"
#include "engine/ui/elements/PaintContext.hpp"

namespace engine {

/// Walks a laid-out canvas depth first and paints its graphics, applying transforms, clipping and group opacity.
class CanvasPainter {
 public:
  CanvasPainter(UiPainter& painter, Atlas& glyphs, Atlas& sprites)
      : painter_(painter), glyphs_(glyphs), sprites_(sprites) {}

  void Paint(const Canvas& canvas);
  const Object* focus = nullptr;  ///< gets the keyboard and gamepad focus indicator
  Color focusColor;

 private:
  struct Inherited {
    Vec2 pivot;  ///< pixels, y down
    Color ink;
  };
  struct Overlay {
    Element* element;
    Inherited inherited;
    Affine transform;
  };
  struct FocusFrame {
    PixelRect rect;
    Affine transform;
  };
  void Paint(Element& element, Inherited inherited, bool isRoot);
  void DrawFocusFrame(PaintContext context);

  UiPainter& painter_;
  Atlas& glyphs_;
  Atlas& sprites_;
  float scale_ = 1;
  std::vector<Overlay> overlays_;  ///< `inFront` elements, painted last
  int canvasGroups_ = 0;           ///< around the current element; the outermost is its panel's
  std::optional<FocusFrame> focusFrame_;
};

}  // namespace engine
