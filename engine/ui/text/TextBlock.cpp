#include "engine/ui/text/TextBlock.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <span>

#include "engine/ui/text/Utf8.hpp"

namespace engine {

namespace {

struct Run {
  std::string text;
  float size;
  Color color;
};

constexpr Color kInheritColor{0, 0, 0, -1};

/// Splits rich text into runs of one style. Anything that isn't a valid tag stays literal text.
std::vector<Run> ParseRichText(const std::string& source, float size) {
  std::vector<Run> runs;
  std::vector<float> sizes{size};
  std::vector<Color> colors{kInheritColor};
  std::string text;
  const auto flush = [&] {
    if (!text.empty()) runs.push_back({std::move(text), sizes.back(), colors.back()});
    text.clear();
  };
  for (size_t i = 0; i < source.size(); ++i) {
    const size_t end = source[i] == '<' ? source.find('>', i) : std::string::npos;
    const std::string_view tag =
        end == std::string::npos ? std::string_view() : std::string_view(source).substr(i + 1, end - i - 1);
    float newSize = 0;
    std::optional<Color> newColor;
    if (tag.starts_with("size=")) std::from_chars(tag.data() + 5, tag.data() + tag.size(), newSize);
    if (tag.starts_with("color=#")) newColor = Color::FromHex(tag.substr(7));
    const bool endsSize = tag == "/size" && sizes.size() > 1;
    const bool endsColor = tag == "/color" && colors.size() > 1;
    if (newSize <= 0 && !newColor && !endsSize && !endsColor) {
      text += source[i];
      continue;
    }
    flush();
    if (endsSize) sizes.pop_back();
    if (endsColor) colors.pop_back();
    if (newSize > 0) sizes.push_back(newSize);
    if (newColor) colors.push_back(*newColor);
    i = end;
  }
  flush();
  return runs;
}

/// Splits a run wherever a fallback font takes over.
std::vector<std::pair<const Font*, std::string_view>> SplitByFont(const Fonts& fonts, std::string_view text) {
  std::vector<std::pair<const Font*, std::string_view>> parts;
  for (size_t byteOffset = 0; byteOffset < text.size();) {
    const size_t from = byteOffset;
    const char32_t character = DecodeUtf8(text, byteOffset);
    const Font* chosen = parts.empty() ? fonts.main.get() : parts.back().first;  // whitespace keeps the font
    if (character > ' ') chosen = fonts.For(character);
    if (parts.empty() || parts.back().first != chosen) parts.emplace_back(chosen, text.substr(from, 0));
    parts.back().second = {parts.back().second.data(), parts.back().second.size() + byteOffset - from};
  }
  return parts;
}

/// CJK text may break between any two characters, except before closing punctuation.
bool MayBreakBefore(char32_t character) {
  constexpr std::u32string_view kClosing = U"、。〉》」』】〕〗！），．：；？ー々";
  const bool isCjk = (character >= 0x2e80 && character < 0xd7a4) || (character >= 0xf900 && character < 0xfb00) ||
                     (character >= 0xff00 && character < 0xffef) || (character >= 0x20000 && character < 0x30000);
  return isCjk && kClosing.find(character) == std::u32string_view::npos;
}

/// Positions glyphs and breaks lines greedily.
class LineBreaker {
 public:
  LineBreaker(TextBlock& block, const TextStyle& style, float width) : block_(block), style_(style), width_(width) {}

  void Add(const Font& font, std::string_view part, float size, const Color& color, uint32_t byteOffset) {
    // Lines break in reading order; EndLine() turns right-to-left stretches around again.
    std::vector<Font::ShapedGlyph> shapedGlyphs = font.Shape(part);
    const bool isRightToLeft =
        !shapedGlyphs.empty() && shapedGlyphs.front().byteOffset > shapedGlyphs.back().byteOffset;
    if (isRightToLeft) std::ranges::reverse(shapedGlyphs);
    for (const Font::ShapedGlyph& shaped : shapedGlyphs) {
      size_t next = shaped.byteOffset;
      const char32_t character = DecodeUtf8(part, next);
      const bool isSpace = character == ' ';
      if (MayBreakBefore(character)) lastBreak_ = block_.glyphs.size();
      block_.glyphs.push_back({&font,
                               shaped.glyph,
                               size,
                               {x_ + shaped.offset.x * size, -shaped.offset.y * size},
                               color,
                               isSpace,
                               byteOffset + shaped.byteOffset});
      cells_.push_back({shaped.offset.x * size, (shaped.advance + style_.spacing) * size, isRightToLeft});
      x_ += cells_.back().advance;
      if (width_ > 0 && !isSpace && x_ > width_ + 0.5f) Break();
      if (isSpace) lastBreak_ = block_.glyphs.size();
    }
  }

  void EndLine() {
    EndLine(block_.glyphs.size());
    x_ = 0;
  }

 private:
  /// The room that a glyph takes in its line.
  struct Cell {
    float offset;
    float advance;
    bool isRightToLeft;
  };

  void Break() {
    const size_t next = lastBreak_ > begin_ ? lastBreak_ : block_.glyphs.size() - 1;
    if (next == begin_) return;
    if (next != lastBreak_) block_.breaksWord = true;
    const float shift = block_.glyphs[next].pen.x;
    EndLine(next);
    for (size_t i = next; i < block_.glyphs.size(); ++i) block_.glyphs[i].pen.x -= shift;
    x_ -= shift;
  }

  void EndLine(size_t end) {
    float width = 0;
    size_t visibleEnd = end;
    while (visibleEnd > begin_ && block_.glyphs[visibleEnd - 1].isSpace) --visibleEnd;
    if (visibleEnd > begin_) width = visibleEnd < block_.glyphs.size() ? block_.glyphs[visibleEnd].pen.x : x_;
    for (size_t first = begin_; first < visibleEnd; ++first) {
      size_t last = first;
      while (last < visibleEnd && cells_[last].isRightToLeft) ++last;
      if (last > first) Mirror(first, last);
      first = last;
    }
    block_.lines.push_back({begin_, end, width});
    begin_ = lastBreak_ = end;
  }

  /// Lays the glyphs of a range out in the opposite order, in the same room.
  void Mirror(size_t begin, size_t end) {
    float x = block_.glyphs[begin].pen.x - cells_[begin].offset;
    for (size_t i = end; i-- > begin;) {
      block_.glyphs[i].pen.x = x + cells_[i].offset;
      x += cells_[i].advance;
    }
    std::ranges::reverse(std::span(block_.glyphs).subspan(begin, end - begin));
  }

  TextBlock& block_;
  const TextStyle& style_;
  const float width_;
  std::vector<Cell> cells_;  ///< one per glyph, in reading order
  float x_ = 0;
  size_t begin_ = 0;
  size_t lastBreak_ = 0;  ///< the glyph after the last break opportunity
};

}  // namespace

TextBlock TextBlock::LayOut(const std::string& text, const TextStyle& style, float scale, float width, bool richText) {
  TextBlock block;
  if (!style.fonts.main) return block;
  LineBreaker breaker(block, style, width);
  float largest = 0;
  uint32_t runOffset = 0;  // bytes in earlier runs
  std::vector<Run> runs =
      richText ? ParseRichText(text, style.size) : std::vector<Run>{{text, style.size, kInheritColor}};
  if (runs.empty()) runs.push_back({"", style.size, kInheritColor});
  for (const Run& run : runs) {
    const float size = run.size * scale;
    largest = std::max(largest, size);
    const std::string shown = style.capitals ? ToUpperCase(run.text) : run.text;
    for (size_t begin = 0; begin <= shown.size();) {
      const size_t end = std::min(shown.find('\n', begin), shown.size());
      for (const auto& [font, part] : SplitByFont(style.fonts, std::string_view(shown).substr(begin, end - begin)))
        breaker.Add(*font, part, size, run.color, runOffset + static_cast<uint32_t>(part.data() - shown.data()));
      if (end == shown.size()) break;
      breaker.EndLine();
      begin = end + 1;
    }
    runOffset += static_cast<uint32_t>(shown.size());
  }
  breaker.EndLine();

  // Rounding ascent and descent keeps baselines aligned across a screen.
  const Font& font = *style.fonts.main;
  const float ascent = std::round(font.ascent * largest);
  const float descent = std::round(font.descent * largest);
  block.lineHeight = style.lineHeight > 0 ? style.lineHeight * largest : ascent + descent;
  const float baseline = std::floor((block.lineHeight - ascent - descent) / 2) + ascent;
  for (size_t i = 0; i < block.lines.size(); ++i) {
    for (size_t g = block.lines[i].begin; g < block.lines[i].end; ++g)
      block.glyphs[g].pen.y += block.lineHeight * static_cast<float>(i) + baseline;
    block.size.x = std::max(block.size.x, block.lines[i].width);
  }
  block.size.y = block.lineHeight * static_cast<float>(block.lines.size());
  return block;
}

}  // namespace engine
