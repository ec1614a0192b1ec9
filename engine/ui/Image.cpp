/*
 * Draws a plate, picture or icon into the pixel rectangle that layout gave its element. Loaded
 * first turns the template's shorthand into the fields that drawing reads. Draw then takes the
 * rounded shape from Outline, mixes a brush, paints one body (blur, sliced picture, or plate or
 * plain picture) and puts border and icon over it. Grey level and sector are state of the shared
 * painter, so Draw sets them and takes them back itself.
 */
#include "engine/ui/Image.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/math/Numbers.hpp"

namespace engine {

// A plain fill becomes `color`, any other becomes `gradient`, with `color` back at its default
// because Draw multiplies the stops by it. The fill is emptied afterwards, and filled_ remembers
// it: a later call that finds an icon and no new fill then leaves the plate on.
void Image::Loaded() {
  if (fill.stops.empty()) {
    if (icon.sprite && plate && !filled_) plate = false, color = Element::kNoColor;
    return;
  }
  plate = filled_ = true;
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

// Takes the larger of picture and icon in each direction: a picture of 20 by 60 with an icon of 38
// gives 38 by 60. A bare plate asks for nothing.
Vec2 Image::Preferred(float, float) {
  const Vec2 native = NativeSize();
  const float side = icon.sprite ? iconSize : 0;
  return {std::max(native.x, side), std::max(native.y, side)};
}

// Radii are in units and come out in pixels. One common factor shrinks all four, so the corners
// keep their proportions: at scale 1, radii of 30 on a place 100 by 40 need 60 along the short
// side, so the factor is 40 / 60 and each becomes 20.
RoundBox Image::Outline(const PaintContext& context) const {
  const PixelRect& at = context.place;
  const auto& [a, b, c, d] = radius;
  float scale = context.scale;  // neighbours that don't fit a side get smaller together
  for (const auto& [length, sum] :
       {std::pair{at.width, a + b}, {at.width, c + d}, {at.height, b + c}, {at.height, d + a}})
    if (sum > 0) scale = std::min(scale, length / sum);
  return {at, {a * scale, b * scale, c * scale, d * scale}, 0, !context.snap};
}

void Image::Draw(const PaintContext& context) {
  const RoundBox shape = Outline(context);
  context.painter.SetGrey(grey);
  const Color own = color.a < 0 ? context.ink : color;
  Brush brush = gradient;
  if (gradient.stops.empty())
    brush.stops = {{0, own}};
  else
    for (Brush::Stop& stop : brush.stops) stop.color = stop.color * own;

  const bool isRound = fillMethod == FillMethod::Radial && fillAmount < 1;
  if (isRound) {
    // Angles count anticlockwise from the right, so origin 0 starts at -90, the bottom. Origin 2
    // with a quarter filled clockwise runs from 90 to 0, from the top to the right.
    const float start = static_cast<float>(fillOrigin) * 90 - 90, turn = Clamp01(fillAmount) * (clockwise ? -360 : 360);
    const PixelRect& at = context.place;
    context.painter.PushSector({at.x + at.width / 2, at.y + at.height / 2}, start, start + turn);
  }
  if (blur > 0)
    context.painter.Blur(context.place, blur * context.scale, own);
  else if (picture && slice != Margins{})
    DrawSliced(context, brush);
  else if (picture || plate)
    DrawPlate(context, shape, brush);
  // Ends the sector before border and icon, which are drawn whole however little is filled.
  if (isRound) context.painter.PopSector();

  if (border > 0) {
    const float spill = context.snap ? 0 : 1, line = border * context.scale;
    const PixelRect& at = context.place;
    context.painter.Fill({at.x - spill, at.y - spill, at.width + 2 * spill, at.height + 2 * spill},
                         {at, shape.radii, context.snap ? std::round(line) : line}, Brush(borderColor));
  }
  if (icon.sprite) DrawIcon(context);
  context.painter.SetGrey(0);
}

// The larger ratio makes the picture cover both directions, so `spare` is zero or negative. A
// square picture of 100 in a place of 200 by 100 becomes 200 by 200; with a cover of 0.5 it moves
// by -50 and loses the same at both ends. Needs a picture whose size isn't zero.
PixelRect Image::Covering(const PixelRect& at) const {
  const Vec2 room{at.width, at.height}, size = picture->Size();
  const Vec2 whole = size * std::max(room.x / size.x, room.y / size.y), spare = (room - whole) * cover;
  return {at.x + spare.x, at.y + spare.y, whole.x, whole.y};
}

void Image::DrawPlate(const PaintContext& context, const RoundBox& shape, const Brush& brush) const {
  // Under a solid border the plate ends half-way, or its colour would show as a fringe outside.
  const float less = border > 0 && borderColor.a == 1 ? border * context.scale / 2 : 0;
  // `part` is what a partial fill leaves visible, while the shape keeps the whole place. Rounded
  // corners are therefore cut off by the fill and not squeezed into it.
  const PixelRect& at = context.place;
  PixelRect part = at;
  const float amount = Clamp01(fillAmount);
  if (fillMethod == FillMethod::Horizontal && amount < 1) {
    part.width = std::round(at.width * amount);
    if (fillOrigin == 1) part.x = at.Right() - part.width;
  } else if (fillMethod == FillMethod::Vertical && amount < 1) {
    part.height = std::round(at.height * amount);
    if (fillOrigin == 0) part.y = at.Top() - part.height;
  }
  if (picture) {
    context.painter.PushClip({part});
    context.Draw(picture, cover.x < 0 ? at : Covering(at), shape, brush);
    context.painter.PopClip();
    return;
  }
  if (!context.snap) part = {part.x - 1, part.y - 1, part.width + 2, part.height + 2};  // room for the soft edge
  const Margins& r = shape.radii;
  // Radii shrink with the inset so that the corners stay parallel to the border: radius 10 with an
  // inset of 2 becomes 8, and never less than 0.
  const auto inner = [&](float length) { return std::max(length - less, 0.0f); };
  context.painter.Fill(part,
                       {{at.x + less, at.y + less, at.width - 2 * less, at.height - 2 * less},
                        {inner(r.left), inner(r.top), inner(r.right), inner(r.bottom)},
                        0,
                        !context.snap},
                       brush);
}

// Cuts place and picture into three by three pieces; the corners keep their size and the rest
// stretches. With borders of 20, a place 300 wide gets columns of 20, 260 and 20. At a width of 30
// the middle one would be -10 and is skipped. Draws nothing while the picture can't be found in
// the atlas.
void Image::DrawSliced(const PaintContext& context, const Brush& brush) const {
  const PixelRect& at = context.place;
  const float scale = context.scale;
  const Vec2 size = picture->Size() * scale;
  const AtlasPicture* whole = context.Find(*picture, size, 0);
  if (!whole) return;
  const float left = std::round(slice.left * scale), right = std::round(slice.right * scale);
  const float top = std::round(slice.top * scale), bottom = std::round(slice.bottom * scale);
  const float xs[] = {0, left, at.width - right, at.width}, ys[] = {0, top, at.height - bottom, at.height};
  const float us[] = {0, left, whole->size.x - right, whole->size.x};
  const float vs[] = {0, top, whole->size.y - bottom, whole->size.y};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      AtlasPicture piece = *whole;
      piece.corner += Vec2{us[column], vs[row]};
      piece.size = {us[column + 1] - us[column], vs[row + 1] - vs[row]};
      const PixelRect cell{at.x + xs[column], at.y + ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row]};
      if (cell.width > 0 && cell.height > 0) context.painter.Sprite(cell, piece, {cell}, brush);
    }
}

void Image::DrawIcon(const PaintContext& context) const {
  const PixelRect& at = context.place;
  const float side = std::round(iconSize * context.scale);
  const PixelRect place{std::round(at.x + (at.width - side) / 2), std::round(at.y + (at.height - side) / 2), side,
                        side};
  // On a plate iconColor counts, otherwise `color`. Alpha below 0 means the ink of the letters,
  // but a sprite that doesn't take a colour gets the default one instead.
  Color own = plate ? iconColor : color;
  if (own.a < 0) own = icon.sprite->TakesColor() ? context.ink : Color{};
  context.Draw(icon.sprite, place, {place}, Brush(own), iconLine);
}

}  // namespace engine
