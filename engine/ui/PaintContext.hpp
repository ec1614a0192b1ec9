#pragma once
#include "engine/ui/Sprite.hpp"
#include "engine/ui/paint/UiPainter.hpp"

namespace engine {

/// What a graphic needs to draw itself.
struct PaintContext {
  UiPainter& painter;
  Atlas& letters;   ///< coverage of letters and icons
  Atlas& sprites;   ///< colours
  PixelRect place;  ///< of its element, on whole pixels if it snaps
  PixelRect exact;
  float scale;  ///< pixels a unit
  Color ink;    ///< of letters and icons without a colour of their own
  bool snap;    ///< whether edges stand on whole pixels

  /// Draws a sprite at a place, sharp at its size. `tint` also colours drawings of one colour.
  void Draw(const Asset<Sprite>& sprite, const PixelRect& at, const RoundBox& shape, const Brush& tint,
            float lineWidth = 0) const;
  /// The same sprite's picture in an atlas, fitted to a size; none when it is too large for that.
  const AtlasPicture* Find(const Sprite& sprite, Vec2 size, float lineWidth) const;
};

}  // namespace engine
