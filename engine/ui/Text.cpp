#include "engine/ui/Text.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/ui/Canvas.hpp"

namespace engine {

void Text::Loaded() {
  if (textSize.given) style.size = std::exchange(textSize, {}).units;
  if (spacing.given) style.spacing = std::exchange(spacing, {}).units;
  if (lineHeight.given) style.lineHeight = std::exchange(lineHeight, {}).units;
}

const TextBlock& Text::Lay(Vec2 room, float scale) {
  if (!wrap || shrink == 0) room.y = 0;  // then the height plays no part
  if (!wrap && shrink == 0) room.x = 0;
  for (const Laid& known : laid_)
    if (known.room.x == room.x && known.room.y == room.y && known.scale == scale && known.text == text &&
        known.style == style && known.wrap == wrap && known.marks == marks)
      return known.block;
  TextStyle fitting = style;
  const auto lay = [&] { return TextBlock::LayOut(text, fitting, scale, wrap ? room.x * scale : 0, marks); };
  TextBlock block = lay();
  if (shrink > 0 && !wrap && room.x > 0 && block.size.x > room.x * scale) {
    fitting.size = std::max(shrink, style.size * room.x * scale / block.size.x);  // widths grow with the size
    block = lay();
  }
  const auto isTooLarge = [&] { return block.size.y > room.y * scale + 1 || block.cutsWord; };
  while (wrap && room.y > 0 && isTooLarge() && fitting.size > shrink) {
    fitting.size = std::max(shrink, fitting.size - 1);
    block = lay();
  }
  std::swap(laid_[0], laid_[1]);
  laid_[0] = {text, style, room, scale, wrap, marks, std::move(block)};
  return laid_[0].block;
}

Vec2 Text::Preferred(float width, float scale) {
  return text.empty() ? Vec2{} : Lay({width, 0}, scale).size / scale;
}

Vec2 Text::PreferredSize() {
  const Canvas* canvas = GetElement().FindCanvas();
  return Preferred(GetElement().Size().x - GetElement().pad.Across(), canvas ? canvas->Scale() : 1);
}

Color Text::ShownColor() const {
  if (color.a >= 0) return color;
  const Element& own = GetElement();
  if (own.ink.a >= 0) return own.ink;
  if (style.color.a >= 0) return style.color;
  for (const Element* above = own.Parent(); above; above = above->Parent())
    if (above->ink.a >= 0) return above->ink;
  return {};
}

Vec2 Text::CornerOf(const TextBlock& block, const PaintContext& context) const {
  const Margins& pad = GetElement().pad;
  const PixelRect& at = context.exact;
  const Vec2 room = Vec2{at.width, at.height} - pad.Sum() * context.scale;
  const auto number = static_cast<int>(align);
  const Vec2 share{static_cast<float>(number % 3) / 2, static_cast<float>(number / 3) / 2};
  return Vec2{at.x + pad.left * context.scale, at.y + pad.top * context.scale} + (room - block.size) * share;
}

size_t Text::CharacterAt(Vec2 screenPoint) {
  const Canvas* canvas = GetElement().FindCanvas();
  const float scale = canvas ? canvas->Scale() : 1;
  const Rect rect = GetElement().LocalRect();
  const TextBlock& block = Lay(Vec2{rect.width, rect.height} - GetElement().pad.Sum(), scale);
  const float share = static_cast<float>(static_cast<int>(align) % 3) / 2;
  const float left =
      rect.x + GetElement().pad.left + (rect.width - GetElement().pad.Across() - block.size.x / scale) * share;
  const float at = (GetObject().ToLocal({screenPoint.x, screenPoint.y, 0}).x - left) * scale;
  for (size_t i = 0; i < block.glyphs.size(); ++i) {
    const float end = i + 1 < block.glyphs.size() ? block.glyphs[i + 1].pen.x : block.size.x;
    if (at < (block.glyphs[i].pen.x + end) / 2) return block.glyphs[i].at;
  }
  return text.size();
}

void Text::DrawCaret(const TextBlock& block, Vec2 corner, const PaintContext& context, const Color& own) const {
  float x = block.size.x;
  for (size_t i = block.glyphs.size(); i-- > 0;)
    if (block.glyphs[i].at >= static_cast<uint32_t>(caret)) x = block.glyphs[i].pen.x;
  const float width = std::max(2.0f, std::round(3 * context.scale));
  const float height = std::round(style.size * context.scale * 1.1f);
  const float middle = text.empty() ? context.exact.y + context.exact.height / 2 : corner.y + block.lineHeight / 2;
  context.painter.Fill({{std::round(corner.x + x), std::round(middle - height / 2), width, height}}, Brush(own));
}

void Text::Draw(const PaintContext& context) {
  if (text.empty() && caret < 0) return;
  const Element& element = GetElement();
  const TextBlock& block =
      Lay(Vec2{context.exact.width, context.exact.height} / context.scale - element.pad.Sum(), context.scale);
  const Vec2 corner = CornerOf(block, context);
  const float share = static_cast<float>(static_cast<int>(align) % 3) / 2;
  const Color own = color.a >= 0 ? color : element.ink.a < 0 && style.color.a >= 0 ? style.color : context.ink;
  if (caret >= 0) DrawCaret(block, corner, context, own);
  for (const TextBlock::Line& line : block.lines) {
    const float left = corner.x + (block.size.x - line.width) * share;
    for (size_t i = line.begin; i < line.end; ++i) {
      const TextBlock::Glyph& glyph = block.glyphs[i];
      if (glyph.isSpace) continue;
      // Baselines on whole pixels, small letters on quarters: evenly spaced, and few copies in the atlas.
      const float steps = glyph.size < 100 ? 4 : 1, x = std::floor((left + glyph.pen.x) * steps + 0.5f) / steps;
      const float whole = std::floor(x);
      const AtlasPicture& picture =
          glyph.font->Glyph(context.letters, glyph.index, glyph.size, static_cast<int>((x - whole) * 4));
      const Vec2 at = Vec2{whole, std::round(corner.y + glyph.pen.y)} + picture.offset;
      context.painter.Mask({at.x, at.y, picture.size.x, picture.size.y}, picture,
                           glyph.color.a < 0 ? own : glyph.color.WithAlpha(glyph.color.a * own.a), true);
    }
  }
}

}  // namespace engine
