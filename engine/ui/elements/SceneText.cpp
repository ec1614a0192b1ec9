/*
 * Lays out the text at a fixed resolution, copies its glyphs from a temporary atlas into one
 * picture, and draws that as a quad in the world. Draw calls Prepare, which rasterizes again only
 * when the text or style differs from the cached copy. Colour, size, alignment and lighting are
 * applied to the quad, so changing them costs no new picture.
 */
#include "engine/ui/elements/SceneText.hpp"

#include <algorithm>
#include <cmath>

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

namespace {
constexpr float kPixelsPerEm = 96;  ///< enough for a number plate that fills the screen
constexpr int kMargin = 2;          ///< keeps the edges transparent in mipmaps
}  // namespace

void SceneText::Rasterize() {
  // Cached before the early return below, so that text without glyphs isn't laid out again in
  // every frame.
  cachedText_ = text;
  cachedStyle_ = style;
  picture_ = nullptr;
  // Dividing by the style's size makes an em 96 pixels whatever that size is: a size of 24 gives a
  // scale of 4.
  const TextBlock block = TextBlock::LayOut(text, style, kPixelsPerEm / style.size, 0);
  if (block.glyphs.empty()) return;
  const int width = static_cast<int>(std::ceil(block.size.x)) + 2 * kMargin;
  const int height = static_cast<int>(std::ceil(block.size.y)) + 2 * kMargin;
  // Transparent but white, so that filtering at the glyphs' edges doesn't blend in a dark fringe.
  picture_ = std::make_shared<Picture>(width, height, Pixel{255, 255, 255, 0});
  std::vector<Pixel>& pixels = picture_->MutablePixels();
  Atlas atlas(1);
  for (const TextBlock::Glyph& glyph : block.glyphs) {
    if (glyph.isSpace) continue;
    const AtlasRegion& region = glyph.font->Glyph(atlas, glyph.index, glyph.size, 0);
    const uint8_t* page = atlas.Pages()[static_cast<size_t>(region.page)].pixels.get();
    // Negative alpha means that the glyph has no colour of its own. White then leaves the choice
    // to the quad's vertex colour.
    const Pixel ink = glyph.color.a < 0 ? Pixel{255, 255, 255, 255} : ToPixel(glyph.color);
    const auto left = static_cast<int>(std::lround(glyph.pen.x + region.offset.x)) + kMargin;
    const auto top = static_cast<int>(std::lround(glyph.pen.y + region.offset.y)) + kMargin;
    for (int y = 0; y < static_cast<int>(region.size.y); ++y)
      for (int x = 0; x < static_cast<int>(region.size.x); ++x) {
        const int column = left + x;
        // The picture's rows run from the bottom up, the glyph's from the top down.
        const int row = height - 1 - top - y;
        if (column < 0 || row < 0 || column >= width || row >= height) continue;
        const int from =
            (static_cast<int>(region.corner.y) + y) * Atlas::kPageSize + static_cast<int>(region.corner.x) + x;
        Pixel& to = pixels[static_cast<size_t>(row * width + column)];
        // Glyph boxes can overlap, and the maximum keeps the empty part of one from erasing its
        // neighbour.
        to = {ink.r, ink.g, ink.b, std::max(to.a, page[static_cast<size_t>(from)])};
      }
  }
}

void SceneText::Prepare() {
  if (cachedText_ == text && cachedStyle_ == style) return;
  Rasterize();
  if (picture_) picture_->GetTexture();
}

void SceneText::Draw(DrawList& list) {
  if (list.IsShadowPass()) return;
  Prepare();
  if (!picture_) return;
  const Object& object = GetObject();
  // Converts pixels to metres: with a size of 0.2 m per em, 480 pixels are 480 * 0.2 / 96 = 1 m.
  const Vec2 quadSize =
      Vec2{static_cast<float>(picture_->Width()), static_cast<float>(picture_->Height())} * (size / kPixelsPerEm);
  const auto alignIndex = static_cast<int>(align);
  QuadVertex vertices[4];
  for (int i = 0; i < 4; ++i) {
    const auto u = static_cast<float>(i % 2);
    const auto v = static_cast<float>(i / 2);
    // The index holds the column in its remainder by 3 and the row in its quotient. Index 4 gives
    // 1 and 1, which centres the quad on the origin; row 0 puts its top edge there and row 2 its
    // bottom edge.
    const Vec3 corner{(u - static_cast<float>(alignIndex % 3) / 2) * quadSize.x,
                      (v - 1 + static_cast<float>(alignIndex / 3) / 2) * quadSize.y, 0};
    vertices[i] = {
        list.BiasTowardsEye(object.ToWorld(corner)), {u, v}, ToPixel(color), lit ? uint8_t{255} : uint8_t{0}};
  }
  // Whatever the alignment, no corner is further from the origin than the quad's diagonal.
  if (list.IsVisible(object.Position(), quadSize.Length()))
    list.AddQuads(*this, vertices, picture_.get(), object.Position());
}

}  // namespace engine
