#pragma once
#include "engine/ui/elements/Sprite.hpp"
#include "engine/ui/paint/UiPainter.hpp"

namespace engine {

/// What a graphic needs to draw itself.
struct PaintContext {
  UiPainter& painter;
  Atlas& glyphs;   ///< coverage masks of glyphs and monochrome icons
  Atlas& sprites;  ///< RGBA
  PixelRect rect;  ///< the element's, snapped to pixels if enabled
  PixelRect exactRect;
  float scale;  ///< pixels per unit
  Color ink;    ///< inherited colour of text and icons
  bool snap;    ///< whether edges are pixel-aligned

  /// Draws a sprite, rasterized at its final size. `tint` is also the colour of a monochrome one.
  void Draw(const Asset<Sprite>& sprite, const PixelRect& destination, const RoundBox& shape, const Brush& tint,
            float lineWidth = 0) const;
  /// The sprite's atlas region at this size, added if missing; null if it is too large for the atlas.
  const AtlasRegion* Find(const Sprite& sprite, Vec2 size, float lineWidth) const;
};

}  // namespace engine
