/*
 * Lays out a string, caches the result and paints it glyph by glyph, with an optional selection
 * and caret. Measuring, caret placement and drawing share GetLayout, which takes an available size
 * in units and returns a block in pixels, so callers convert with the scale. The returned
 * reference points into a two-entry cache and holds its content only until the next call that
 * misses. Horizontal alignment places the block in the element and then each line within the
 * block.
 */
#include "engine/ui/elements/Text.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/ui/elements/Canvas.hpp"
#include "engine/ui/text/Utf8.hpp"

namespace engine {

void Text::Loaded() {
  // Each shorthand is moved into the style and replaced by a default Length, so it is applied
  // once.
  if (textSize.given) style.size = std::exchange(textSize, {}).units;
  if (spacing.given) style.spacing = std::exchange(spacing, {}).units;
  if (lineHeight.given) style.lineHeight = std::exchange(lineHeight, {}).units;
}

const TextBlock& Text::GetLayout(Vec2 available, float scale) {
  // Dimensions that can't change the result are zeroed, so that resizing the element doesn't cause
  // a cache miss. Height matters only for shrinking wrapped text, width for wrapping or shrinking.
  if (!wrap || shrink == 0) available.y = 0;  // the height doesn't matter
  if (!wrap && shrink == 0) available.x = 0;
  for (const CachedLayout& cached : cache_)
    if (cached.available.x == available.x && cached.available.y == available.y && cached.scale == scale &&
        cached.text == text && cached.style == style && cached.wrap == wrap && cached.marks == marks)
      return cached.block;
  TextStyle fitted = style;
  const auto layOut = [&] { return TextBlock::LayOut(text, fitted, scale, wrap ? available.x * scale : 0, marks); };
  TextBlock block = layOut();
  if (shrink > 0 && !wrap && available.x > 0 && block.size.x > available.x * scale) {
    // One step is enough on a single line: size 40 that comes out 250 pixels wide where 200 fit
    // becomes 40 * 200 / 250 = 32, but not less than `shrink`.
    fitted.size = std::max(shrink, style.size * available.x * scale / block.size.x);  // width is proportional to size
    block = layOut();
  }
  const auto isTooLarge = [&] { return block.size.y > available.y * scale + 1 || block.breaksWord; };
  // Line breaks change with the size, so wrapped text has to be laid out again for each unit it
  // shrinks. An available height of 0 means no limit, and one pixel of excess is tolerated. At
  // `shrink` the loop ends even if the text is still too large.
  while (wrap && available.y > 0 && isTooLarge() && fitted.size > shrink) {
    fitted.size = std::max(shrink, fitted.size - 1);
    block = layOut();
  }
  // The newest layout goes to entry 0 and the one before it to entry 1. A hit doesn't reorder
  // them.
  std::swap(cache_[0], cache_[1]);
  cache_[0] = {text, style, available, scale, wrap, marks, std::move(block)};
  return cache_[0].block;
}

Vec2 Text::Measure(float width, float scale) {
  // Height 0 turns off the shrinking of wrapped text, so this is its height at full size.
  return text.empty() ? Vec2{} : GetLayout({width, 0}, scale).size / scale;
}

Vec2 Text::PreferredSize() {
  const Canvas* canvas = GetElement().FindCanvas();
  return Measure(GetElement().Size().x - GetElement().pad.Horizontal(), canvas ? canvas->Scale() : 1);
}

Color Text::ShownColor() const {
  // An alpha below 0 means unset. The order is the text's own color, its element's ink, the style,
  // then the nearest ancestor with an ink.
  if (color.a >= 0) return color;
  const Element& element = GetElement();
  if (element.ink.a >= 0) return element.ink;
  if (style.color.a >= 0) return style.color;
  for (const Element* ancestor = element.Parent(); ancestor; ancestor = ancestor->Parent())
    if (ancestor->ink.a >= 0) return ancestor->ink;
  return {};
}

Vec2 Text::OriginOf(const TextBlock& block, const PaintContext& context) const {
  const Margins& pad = GetElement().pad;
  const PixelRect& rect = context.exactRect;
  const Vec2 available = Vec2{rect.width, rect.height} - pad.Sum() * context.scale;
  // The enum runs row by row: MiddleRight is 5, so 5 % 3 = 2 gives 1 (right) and 5 / 3 = 1 gives
  // 0.5 (middle).
  const auto number = static_cast<int>(align);
  const Vec2 fraction{static_cast<float>(number % 3) / 2, static_cast<float>(number / 3) / 2};
  return Vec2{rect.x + pad.left * context.scale, rect.y + pad.top * context.scale} +
         (available - block.size) * fraction;
}

size_t Text::CaretIndexAt(Vec2 screenPoint) {
  const Canvas* canvas = GetElement().FindCanvas();
  const float scale = canvas ? canvas->Scale() : 1;
  const Rect rect = GetElement().LocalRect();
  const TextBlock& block = GetLayout(Vec2{rect.width, rect.height} - GetElement().pad.Sum(), scale);
  const float fraction = static_cast<float>(static_cast<int>(align) % 3) / 2;
  const float left =
      rect.x + GetElement().pad.left + (rect.width - GetElement().pad.Horizontal() - block.size.x / scale) * fraction;
  // From here on x is in pixels from the left edge of the block, like the glyph positions. The
  // height of the point isn't used.
  const float x = (GetObject().ToLocal({screenPoint.x, screenPoint.y, 0}).x - left) * scale;
  if (block.glyphs.empty()) return text.size();
  auto hit = std::ranges::find_if(block.glyphs, [&](const TextBlock::Glyph& glyph) { return x < glyph.right; });
  if (hit == block.glyphs.end()) --hit;
  // The nearer edge wins: for a left-to-right glyph from 10 to 20, x = 12 gives the offset before
  // the letter and x = 16 the one after it. Right-to-left letters swap the two.
  const bool isLeftHalf = x < (hit->pen.x + hit->right) / 2;
  size_t offset = hit->byteOffset;
  if (isLeftHalf == hit->isRightToLeft && offset < text.size()) DecodeUtf8(text, offset);  // behind the letter
  return offset;
}

/// Caret and selection.
void Text::DrawEditing(const TextBlock& block, Vec2 origin, const PaintContext& context, const Color& textColor) const {
  /// The edge that the reader reaches first of the letter behind the caret, or last of the letter before it.
  const auto caretAt = [&](size_t offset) {
    if (block.glyphs.empty()) return std::round(origin.x);
    const TextBlock::Glyph* next = nullptr;
    const TextBlock::Glyph* last = nullptr;
    // The scan covers all glyphs and compares byte offsets, so it doesn't depend on the order of
    // the glyphs. With the caret at the end of the text there is no `next`, and `last` supplies
    // the edge.
    for (const TextBlock::Glyph& glyph : block.glyphs) {
      if (glyph.byteOffset >= offset && (!next || glyph.byteOffset < next->byteOffset)) next = &glyph;
      if (!last || glyph.byteOffset > last->byteOffset) last = &glyph;
    }
    const bool isLeftEdge = next ? !next->isRightToLeft : last->isRightToLeft;
    const TextBlock::Glyph& glyph = next ? *next : *last;
    return std::round(origin.x + (isLeftEdge ? glyph.pen.x : glyph.right));
  };
  constexpr float kWidth = 3;  // units
  constexpr float kMinPixels = 2;
  constexpr float kHeight = 1.1f;  // ems
  constexpr float kSelectionOpacity = 0.35f;
  const float width = std::max(kMinPixels, std::round(kWidth * context.scale));
  const float height = std::round(style.size * context.scale * kHeight);
  // Empty text has no line to follow, so the caret is centered in the element.
  const float middle =
      text.empty() ? context.exactRect.y + context.exactRect.height / 2 : origin.y + block.lineHeight / 2;
  const float top = std::round(middle - height / 2);
  for (const TextBlock::Glyph& glyph : block.glyphs) {
    if (glyph.byteOffset < selectionBegin || glyph.byteOffset >= selectionEnd) continue;
    // Both edges are rounded, not the width, so that glyphs sharing an edge get highlights without
    // a gap or overlap.
    const float left = std::round(origin.x + glyph.pen.x);
    context.painter.Fill({{left, top, std::round(origin.x + glyph.right) - left, height}},
                         Brush(textColor.WithAlpha(textColor.a * kSelectionOpacity)));
  }
  if (caret >= 0) context.painter.Fill({{caretAt(static_cast<size_t>(caret)), top, width, height}}, Brush(textColor));
}

void Text::Draw(const PaintContext& context) {
  // Empty text still needs drawing while it shows a caret.
  if (text.empty() && caret < 0) return;
  const Element& element = GetElement();
  const TextBlock& block = GetLayout(
      Vec2{context.exactRect.width, context.exactRect.height} / context.scale - element.pad.Sum(), context.scale);
  const Vec2 origin = OriginOf(block, context);
  const float fraction = static_cast<float>(static_cast<int>(align) % 3) / 2;
  Color textColor = color;
  if (textColor.a < 0) textColor = element.ink.a < 0 && style.color.a >= 0 ? style.color : context.ink;
  // This comes before the glyphs so that the selection lies behind them.
  DrawEditing(block, origin, context, textColor);
  for (const TextBlock::Line& line : block.lines) {
    const float left = origin.x + (block.size.x - line.width) * fraction;
    for (size_t i = line.begin; i < line.end; ++i) {
      const TextBlock::Glyph& glyph = block.glyphs[i];
      if (glyph.isSpace) continue;
      // Subpixel positioning in quarter pixels keeps small text evenly spaced with few atlas entries per glyph.
      constexpr float kMaxSubpixelSize = 100;
      const float steps = glyph.size < kMaxSubpixelSize ? 4 : 1;
      // For small text, 10.3 becomes floor(41.2 + 0.5) / 4 = 10.25, which is pixel 10 and subpixel
      // step 1. From size 100 on, x is a whole pixel and the step is 0.
      const float x = std::floor((left + glyph.pen.x) * steps + 0.5f) / steps;
      const float pixelX = std::floor(x);
      const AtlasRegion& region =
          glyph.font->Glyph(context.glyphs, glyph.index, glyph.size, static_cast<int>((x - pixelX) * 4));
      const Vec2 position = Vec2{pixelX, std::round(origin.y + glyph.pen.y)} + region.offset;
      // A glyph with its own color still fades with the text, as the alphas are multiplied.
      context.painter.Mask({position.x, position.y, region.size.x, region.size.y}, region,
                           glyph.color.a < 0 ? textColor : glyph.color.WithAlpha(glyph.color.a * textColor.a), true);
    }
  }
}

}  // namespace engine
