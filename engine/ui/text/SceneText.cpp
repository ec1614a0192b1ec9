/*
 * Draws text in the scene as one textured quad. Paint lays the text out, rasterizes its glyphs
 * through a temporary atlas and copies them into a picture. Draw repeats that only when the text
 * or its style has changed; colour, size, alignment and lighting are applied to the quad each time
 * and need no new picture.
 */
#include "engine/ui/text/SceneText.hpp"

#include <algorithm>
#include <cmath>

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

namespace {
constexpr float kPixels = 96;  ///< an em; enough for a plate that fills the screen's width
constexpr int kMargin = 2;     ///< so that smaller versions of the picture keep clear edges
}  // namespace

void SceneText::Paint() {
  // Remembered before anything can return, so text without glyphs isn't laid out again on every
  // draw.
  painted_ = text;
  paintedStyle_ = style;
  picture_ = nullptr;
  // This scale makes an em of the style's size 96 pixels, whatever that size is. A width of 0
  // turns wrapping off.
  const TextBlock block = TextBlock::LayOut(text, style, kPixels / style.size, 0);
  if (block.glyphs.empty()) return;
  const int width = static_cast<int>(std::ceil(block.size.x)) + 2 * kMargin;
  const int height = static_cast<int>(std::ceil(block.size.y)) + 2 * kMargin;
  picture_ = std::make_shared<Picture>(width, height, Pixel{255, 255, 255, 0});
  std::vector<Pixel>& pixels = picture_->MutablePixels();
  Atlas atlas(1);
  for (const TextBlock::Glyph& glyph : block.glyphs) {
    if (glyph.isSpace) continue;
    const AtlasPicture& letter = glyph.font->Glyph(atlas, glyph.index, glyph.size, 0);
    const std::vector<uint8_t>& page = atlas.Pages()[static_cast<size_t>(letter.page)].pixels;
    // Letters without a colour of their own are white, which leaves their colour to the quad.
    const Pixel ink = glyph.color.a < 0 ? Pixel{255, 255, 255, 255} : ToPixel(glyph.color);
    const auto left = static_cast<int>(std::lround(glyph.pen.x + letter.offset.x)) + kMargin;
    const auto top = static_cast<int>(std::lround(glyph.pen.y + letter.offset.y)) + kMargin;
    for (int y = 0; y < static_cast<int>(letter.size.y); ++y)
      for (int x = 0; x < static_cast<int>(letter.size.x); ++x) {
        // Layout counts rows downwards, the picture upwards: with a height of 100 and a top of 10,
        // the letter's first row lands in row 89.
        const int column = left + x, row = height - 1 - top - y;
        if (column < 0 || row < 0 || column >= width || row >= height) continue;
        const int from = (static_cast<int>(letter.corner.y) + y) * Atlas::kSide + static_cast<int>(letter.corner.x) + x;
        Pixel& to = pixels[static_cast<size_t>(row * width + column)];
        // The maximum keeps the empty corner of one letter's box from erasing a neighbour that it
        // overlaps.
        to = {ink.r, ink.g, ink.b, std::max(to.a, page[static_cast<size_t>(from)])};
      }
  }
}

void SceneText::Draw(DrawList& list) {
  if (list.IsShadowPass()) return;
  if (painted_ != text || paintedStyle_ != style) Paint();
  if (!picture_) return;
  const Object& at = GetObject();
  const Vec2 whole =
      Vec2{static_cast<float>(picture_->Width()), static_cast<float>(picture_->Height())} * (size / kPixels);
  const auto place = static_cast<int>(align);
  QuadVertex corners[4];
  for (int i = 0; i < 4; ++i) {
    const auto u = static_cast<float>(i % 2), v = static_cast<float>(i / 2);
    // The alignment's index gives a column and a row of a 3 by 3 grid. Index 4 is the centre, so x
    // and y run from -0.5 to 0.5 of the whole; index 0 puts the upper left corner on the object.
    const Vec3 corner{(u - static_cast<float>(place % 3) / 2) * whole.x,
                      (v - 1 + static_cast<float>(place / 3) / 2) * whole.y, 0};
    corners[i] = {list.BiasTowardsEye(at.ToWorld(corner)), {u, v}, ToPixel(color), lit ? uint8_t{255} : uint8_t{0}};
  }
  // The diagonal is a sufficient radius for every alignment, as no corner is farther from the
  // object.
  if (list.IsVisible(at.Position(), whole.Length())) list.AddQuads(*this, corners, picture_.get(), at.Position());
}

}  // namespace engine
