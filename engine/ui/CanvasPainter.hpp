#pragma once
#include "engine/ui/Canvas.hpp"
#include "engine/ui/PaintContext.hpp"

namespace engine {

/// Paints the elements of canvases, as layout has left them.
class CanvasPainter {
 public:
  CanvasPainter(UiPainter& painter, Atlas& letters, Atlas& sprites)
      : painter_(painter), letters_(letters), sprites_(sprites) {}

  void Paint(const Canvas& canvas);
  const Object* focus = nullptr;  ///< gets a start box, for players who use no pointer
  Color focusColor;

 private:
  struct Place {
    Vec2 pivot;  ///< pixels, y down
    Color ink;
  };
  struct Late {
    Element* element;
    Place place;
    Affine transform;
  };
  void Paint(Element& element, Place place, bool isTop);
  void PaintGraphics(Element& element, const PaintContext& context);

  UiPainter& painter_;
  Atlas& letters_;
  Atlas& sprites_;
  float scale_ = 1;
  std::vector<Late> late_;  ///< what lies in front of all else
};

}  // namespace engine
