/*
 * Turns the fields of an image into painter calls from back to front: a body, then the border,
 * then the icon. Loading folds the template's `fill` into `color`, `gradient` and `plate`, so
 * drawing doesn't read `fill`. The body is a backdrop blur, a nine-slice sprite, or a plain sprite
 * or plate, whichever applies first. Outline supplies the rounded shape both for clipping children
 * and for drawing the plate and border, so that they agree.
 */
#include "engine/ui/elements/Image.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/math/Numbers.hpp"

namespace engine {

// `fill` is emptied once it has been taken over, and `filled_` remembers that. If loading runs
// again without a new fill, an image with an icon therefore keeps its plate.
void Image::Loaded() {
  if (fill.stops.empty()) {
    if (icon.sprite && plate && !filled_) {
      plate = false;
      if (color == Color{}) color = Element::kNoColor;  // an icon without a colour of its own inherits the ink
    }
    return;
  }
  plate = filled_ = true;
  // A gradient gets a neutral `color`, since Draw multiplies the two. A plain fill clears the old
  // gradient, which would otherwise still be drawn.
  color = fill.IsPlain() ? fill.stops[0].color : Color{};
  gradient = fill.IsPlain() ? Brush() : std::move(fill);
  fill = {};
}

Vec2 Image::NativeSize() const {
  return picture ? picture->Size() : Vec2{};
}

void Image::SetNativeSize() {
  if (picture) GetElement().SetSize(NativeSize());
}

// The offered width has no influence. A bare plate measures zero, so it adds nothing to an element
// sized by its content.
Vec2 Image::Measure(float, float) {
  const Vec2 native = NativeSize();
  const float side = icon.sprite ? iconSize : 0;
  return {std::max(native.x, side), std::max(native.y, side)};
}

RoundBox Image::Outline(const PaintContext& context) const {
  const PixelRect& rect = context.rect;
  // The four margins stand for the corners, clockwise from the top left.
  const auto& [topLeft, topRight, bottomRight, bottomLeft] = radius;
  float scale = context.scale;  // as in CSS, radii that overlap shrink together
  // Both values compared are pixels per unit. At a scale of 1, radii of 30 in a box of 100 by 40
  // pixels give 40 / 60, so each radius becomes 20 pixels.
  for (const auto& [length, sum] : {std::pair{rect.width, topLeft + topRight},
                                    {rect.width, bottomRight + bottomLeft},
                                    {rect.height, topRight + bottomRight},
                                    {rect.height, bottomLeft + topLeft}})
    if (sum > 0) scale = std::min(scale, length / sum);
  return {rect, {topLeft * scale, topRight * scale, bottomRight * scale, bottomLeft * scale}, 0, !context.snap};
}

void Image::Draw(const PaintContext& context) {
  const RoundBox shape = Outline(context);
  // This painter state outlasts the call, so it is reset at the end.
  context.painter.SetGrey(grey);
  const Color tint = color.a < 0 ? context.ink : color;
  // A copy, so that tinting the stops leaves the `gradient` field unchanged.
  Brush brush = gradient;
  if (gradient.stops.empty())
    brush.stops = {{0, tint}};
  else
    for (Brush::Stop& stop : brush.stops) stop.color = stop.color * tint;

  const bool isRadial = fillMethod == FillMethod::Radial && fillAmount < 1;
  if (isRadial) {
    // Degrees, with 0 at the right and 90 at the top. Origin 2 with an amount of 0.25, clockwise,
    // runs from 90 to 0: the upper right quarter.
    const float start = static_cast<float>(fillOrigin) * 90 - 90;
    const float sweep = Clamp01(fillAmount) * (clockwise ? -360 : 360);
    const PixelRect& rect = context.rect;
    context.painter.PushSector({rect.x + rect.width / 2, rect.y + rect.height / 2}, start, start + sweep);
  }
  // Blur uses the tint without the gradient. Slicing ignores the corner radii and a horizontal or
  // vertical fill, while a radial sector applies to each of these branches.
  if (blur > 0)
    context.painter.Blur(context.rect, blur * context.scale, tint);
  else if (picture && slice != Margins{})
    DrawSliced(context, brush);
  else if (picture || plate)
    DrawPlate(context, shape, brush);
  // Popped before the border and the icon, which stay whole at any fill amount.
  if (isRadial) context.painter.PopSector();

  if (border > 0) {
    const float margin = context.snap ? 0 : 1;
    const float borderWidth = border * context.scale;
    const PixelRect& rect = context.rect;
    context.painter.Fill({rect.x - margin, rect.y - margin, rect.width + 2 * margin, rect.height + 2 * margin},
                         {rect, shape.radii, context.snap ? std::round(borderWidth) : borderWidth}, Brush(borderColor));
  }
  if (icon.sprite) DrawIcon(context);
  context.painter.SetGrey(0);
}

// Needs a picture. The larger ratio wins, so no gap remains: a 100 by 100 sprite in a 200 by 100
// rectangle becomes 200 by 200, and a focal y of 0.5 shifts it by -50, cropping both sides
// equally.
PixelRect Image::CoverRect(const PixelRect& rect) const {
  const Vec2 available{rect.width, rect.height};
  const Vec2 size = picture->Size();
  const Vec2 full = size * std::max(available.x / size.x, available.y / size.y);
  const Vec2 overflow = (available - full) * cover;
  return {rect.x + overflow.x, rect.y + overflow.y, full.x, full.y};
}

void Image::DrawPlate(const PaintContext& context, const RoundBox& shape, const Brush& brush) const {
  // Inset the plate by half of an opaque border, or it would show as a fringe outside.
  const float inset = border > 0 && borderColor.a == 1 ? border * context.scale / 2 : 0;
  const PixelRect& rect = context.rect;
  // A partial fill narrows only this area, while the shape keeps the full rectangle. A half-filled
  // bar thus stays rounded at its origin and ends in a straight cut.
  PixelRect visible = rect;
  const float amount = Clamp01(fillAmount);
  if (fillMethod == FillMethod::Horizontal && amount < 1) {
    visible.width = std::round(rect.width * amount);
    if (fillOrigin == 1) visible.x = rect.Right() - visible.width;
  } else if (fillMethod == FillMethod::Vertical && amount < 1) {
    visible.height = std::round(rect.height * amount);
    if (fillOrigin == 0) visible.y = rect.Top() - visible.height;
  }
  if (picture) {
    context.painter.PushClip({visible});
    context.Draw(picture, cover.x < 0 ? rect : CoverRect(rect), shape, brush);
    context.painter.PopClip();
    return;
  }
  if (!context.snap)
    visible = {visible.x - 1, visible.y - 1, visible.width + 2, visible.height + 2};  // margin for anti-aliasing
  const Margins& r = shape.radii;
  // Radii shrink with the inset to stay concentric with the outer corners, and stop at 0.
  const auto inner = [&](float length) { return std::max(length - inset, 0.0f); };
  context.painter.Fill(visible,
                       {{rect.x + inset, rect.y + inset, rect.width - 2 * inset, rect.height - 2 * inset},
                        {inner(r.left), inner(r.top), inner(r.right), inner(r.bottom)},
                        0,
                        !context.snap},
                       brush);
}

void Image::DrawSliced(const PaintContext& context, const Brush& brush) const {
  const PixelRect& rect = context.rect;
  const float scale = context.scale;
  const Vec2 size = picture->Size() * scale;
  const AtlasRegion* full = context.Find(*picture, size, 0);
  if (!full) return;
  // Rounding puts the cuts on whole pixels, both in the atlas and on screen. With a slice of 10 at
  // a scale of 2, the outer columns take 20 pixels in each, and only the middle one stretches.
  const float left = std::round(slice.left * scale);
  const float right = std::round(slice.right * scale);
  const float top = std::round(slice.top * scale);
  const float bottom = std::round(slice.bottom * scale);
  const float xs[] = {0, left, rect.width - right, rect.width};
  const float ys[] = {0, top, rect.height - bottom, rect.height};
  const float us[] = {0, left, full->size.x - right, full->size.x};
  const float vs[] = {0, top, full->size.y - bottom, full->size.y};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      AtlasRegion piece = *full;
      piece.corner += Vec2{us[column], vs[row]};
      piece.size = {us[column + 1] - us[column], vs[row + 1] - vs[row]};
      const PixelRect cell{rect.x + xs[column], rect.y + ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row]};
      // Skips borders of zero width, and the middle when the rectangle is smaller than its two
      // borders together.
      if (cell.width > 0 && cell.height > 0) context.painter.Sprite(cell, piece, {cell}, brush);
    }
}

void Image::DrawIcon(const PaintContext& context) const {
  const PixelRect& rect = context.rect;
  const float side = std::round(iconSize * context.scale);
  const PixelRect iconRect{std::round(rect.x + (rect.width - side) / 2), std::round(rect.y + (rect.height - side) / 2),
                           side, side};
  // With a plate, `color` belongs to the plate. An inherited colour tints only monochrome icons;
  // others keep their own colours.
  Color tint = plate ? iconColor : color;
  if (tint.a < 0) tint = icon.sprite->IsMonochrome() ? context.ink : Color{};
  context.Draw(icon.sprite, iconRect, {iconRect}, Brush(tint), iconLine);
}

}  // namespace engine
