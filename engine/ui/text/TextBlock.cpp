/*
 * Turns a string into positioned glyphs and lines. Tags split it into runs of one size and colour,
 * whose texts are joined again so that embedding levels are found across tags. Each run is then
 * cut at line breaks and into parts of one font and level, and the parts go to the line breaker in
 * reading order. It shapes them, wraps greedily and, as each line ends, puts its glyphs in visual
 * order. Vertical positions come last, since they depend on the largest size in the whole text.
 */
#include "engine/ui/text/TextBlock.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <span>

#include "engine/ui/text/Direction.hpp"
#include "engine/ui/text/Utf8.hpp"

namespace engine {

namespace {

struct Run {
  std::string text;
  float size;
  Color color;
  // Both offsets are set by LayOut, once the text has its final case.
  size_t begin = 0;  ///< in the shown text of all runs
  size_t end = 0;
};

constexpr Color kInheritColor{0, 0, 0, -1};

/// Splits rich text into runs of one style. Anything that isn't a valid tag stays literal text.
std::vector<Run> ParseRichText(const std::string& source, float size) {
  std::vector<Run> runs;
  // Two separate stacks, so size and colour tags may close in any order. The first entries are
  // never popped, which keeps back() valid.
  std::vector<float> sizes{size};
  std::vector<Color> colors{kInheritColor};
  std::string text;
  const auto flush = [&] {
    if (!text.empty()) runs.push_back({.text = std::move(text), .size = sizes.back(), .color = colors.back()});
    text.clear();
  };
  for (size_t i = 0; i < source.size(); ++i) {
    const size_t end = source[i] == '<' ? source.find('>', i) : std::string::npos;
    const std::string_view tag =
        end == std::string::npos ? std::string_view() : std::string_view(source).substr(i + 1, end - i - 1);
    float newSize = 0;
    std::optional<Color> newColor;
    // A number that can't be parsed leaves 0, so the tag stays literal, as it does for a size of 0
    // or less.
    if (tag.starts_with("size=")) std::from_chars(tag.data() + 5, tag.data() + tag.size(), newSize);
    if (tag.starts_with("color=#")) newColor = Color::FromHex(tag.substr(7));
    const bool endsSize = tag == "/size" && sizes.size() > 1;
    const bool endsColor = tag == "/color" && colors.size() > 1;
    if (newSize <= 0 && !newColor && !endsSize && !endsColor) {
      // Only this one character becomes literal and the scan goes on right after it, so in "1 < 2
      // <size=40>x" the real tag is still found.
      text += source[i];
      continue;
    }
    // The text so far takes its style from the tops of the stacks, so it has to be stored before
    // they change.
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

/// Text of one font and one embedding level.
struct Part {
  const Font* font;
  uint8_t level;
  size_t begin;
  size_t end;
};

std::vector<Part> SplitIntoParts(const Fonts& fonts, const std::string& text, const std::vector<uint8_t>& levels,
                                 size_t begin, size_t end) {
  std::vector<Part> parts;
  for (size_t next = begin; next < end;) {
    const size_t from = next;
    const char32_t character = DecodeUtf8(text, next);
    // The skipped mark leaves a gap in the bytes, so the next character starts a new part and no
    // part contains the mark.
    if (IsDirectionMark(character)) continue;
    const uint8_t level = levels.empty() ? 0 : levels[from];
    const Font* chosen = parts.empty() ? fonts.main.get() : parts.back().font;  // whitespace keeps the font
    if (character > ' ') chosen = fonts.For(character);
    const bool goesOn =
        !parts.empty() && parts.back().font == chosen && parts.back().level == level && parts.back().end == from;
    if (!goesOn) parts.push_back({chosen, level, from, from});
    parts.back().end = next;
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
  // Keeps references to the block and the style, which must outlive it. A width of 0 never breaks.
  LineBreaker(TextBlock& block, const TextStyle& style, float width) : block_(block), style_(style), width_(width) {}

  void Add(const Part& part, std::string_view text, float size, const Color& color) {
    // Lines break in reading order; EndLine() puts their glyphs in the order in which they stand.
    const bool isRightToLeft = part.level % 2 != 0;
    std::vector<Font::ShapedGlyph> shapedGlyphs = part.font->Shape(text, isRightToLeft);
    // HarfBuzz returns glyphs from left to right; reversing them restores reading order.
    if (isRightToLeft) std::ranges::reverse(shapedGlyphs);
    for (const Font::ShapedGlyph& shaped : shapedGlyphs) {
      size_t next = shaped.byteOffset;
      const char32_t character = DecodeUtf8(text, next);
      const bool isSpace = character == ' ';
      // Set before the glyph is added, so the break falls in front of it. A space sets it
      // afterwards, so the break falls behind the space.
      if (MayBreakBefore(character)) lastBreak_ = block_.glyphs.size();
      const Cell cell{shaped.offset.x * size, (shaped.advance + style_.spacing) * size, part.level};
      block_.glyphs.push_back({.font = part.font,
                               .index = shaped.glyph,
                               .size = size,
                               .pen = {x_ + cell.offset, -shaped.offset.y * size},
                               .right = x_ + cell.advance,
                               .color = color,
                               .isSpace = isSpace,
                               .isRightToLeft = isRightToLeft,
                               .byteOffset = static_cast<uint32_t>(part.begin) + shaped.byteOffset});
      cells_.push_back(cell);
      x_ += cells_.back().advance;
      // Spaces may hang over the edge. Half a pixel is tolerated: at a width of 100, 100.4 still
      // fits and 100.6 breaks.
      if (width_ > 0 && !isSpace && x_ > width_ + 0.5f) Break();
      if (isSpace) lastBreak_ = block_.glyphs.size();
    }
  }

  // Ends the line after all glyphs so far. Without new glyphs it adds an empty line, which is how
  // blank lines get their height.
  void EndLine() {
    EndLine(block_.glyphs.size());
    x_ = 0;
  }

 private:
  /// The room that a glyph takes in its line.
  struct Cell {
    float offset;
    float advance;
    uint8_t level;
  };

  // Moves the glyphs after the last opportunity to a new line, or just the newest glyph if the
  // line has none. With "ab cd" in glyphs 25 wide and a width of 100, the d reaches 125: the line
  // ends after the space with a width of 50, c and d move left by 75, and the next glyph starts at
  // 50.
  void Break() {
    const size_t next = lastBreak_ > begin_ ? lastBreak_ : block_.glyphs.size() - 1;
    // A single glyph wider than the line stays, as an empty line before it would not help.
    if (next == begin_) return;
    if (next != lastBreak_) block_.breaksWord = true;
    const float shift = block_.glyphs[next].pen.x;
    EndLine(next);
    for (size_t i = next; i < block_.glyphs.size(); ++i) {
      block_.glyphs[i].pen.x -= shift;
      block_.glyphs[i].right -= shift;
    }
    x_ -= shift;
  }

  void EndLine(size_t end) {
    float width = 0;
    // Trailing spaces belong to the line's range but count neither for its width nor for the
    // reordering.
    size_t visibleEnd = end;
    while (visibleEnd > begin_ && block_.glyphs[visibleEnd - 1].isSpace) --visibleEnd;
    if (visibleEnd > begin_) width = visibleEnd < block_.glyphs.size() ? block_.glyphs[visibleEnd].pen.x : x_;
    if (visibleEnd > begin_) Reorder(begin_, visibleEnd);
    block_.lines.push_back({begin_, end, width});
    // Forgets opportunities in the finished line, so that the next Break() can't return to them.
    begin_ = lastBreak_ = end;
  }

  /// Reverses each stretch of a level or a higher one, from the highest level down.
  void Reorder(size_t begin, size_t end) {
    const std::span cells = std::span(cells_).subspan(begin, end - begin);
    const std::span glyphs = std::span(block_.glyphs).subspan(begin, end - begin);
    // The range is never empty here, as max requires; EndLine checks it.
    const int highest = std::ranges::max(cells, {}, &Cell::level).level;
    if (highest == 0) return;
    float x = glyphs.front().pen.x - cells.front().offset;
    // With levels 0 1 1 2 2 for a B C 1 2, level 2 gives a B C 2 1, then level 1 gives a 1 2 C B:
    // the number still reads from left to right.
    for (int level = highest; level > 0; --level)
      for (size_t first = 0; first < cells.size(); ++first) {
        size_t last = first;
        while (last < cells.size() && cells[last].level >= level) ++last;
        std::ranges::reverse(cells.subspan(first, last - first));
        std::ranges::reverse(glyphs.subspan(first, last - first));
        // The loop's increment also skips the glyph at `last`, which is known to be below this
        // level.
        first = last;
      }
    // The pens still hold positions in reading order, so they are laid out anew from the cells,
    // which were reversed alongside.
    for (size_t i = 0; i < cells.size(); ++i) {
      glyphs[i].pen.x = x + cells[i].offset;
      x += cells[i].advance;
      glyphs[i].right = x;
    }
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
  std::vector<Run> runs = richText ? ParseRichText(text, style.size) : std::vector<Run>();
  // Even an empty text gets a run, so that it has one line with the height of the style's size.
  if (runs.empty()) runs.push_back({.text = richText ? "" : text, .size = style.size, .color = kInheritColor});
  std::string shown;
  for (Run& run : runs) {
    run.begin = shown.size();
    shown += style.capitals ? ToUpperCase(run.text) : run.text;
    run.end = shown.size();
  }
  // Levels are taken from the joined text, so a tag within a sentence doesn't start a new
  // paragraph.
  const std::vector<uint8_t> levels = EmbeddingLevels(shown);
  for (const Run& run : runs) {
    const float size = run.size * scale;
    largest = std::max(largest, size);
    // A run may start in the middle of a line, so only a line break ends one here. For "a\n" the
    // second pass has nothing to add, and the last EndLine() below makes the empty second line.
    for (size_t begin = run.begin; begin <= run.end;) {
      const size_t end = std::min(shown.find('\n', begin), run.end);
      for (const Part& part : SplitIntoParts(style.fonts, shown, levels, begin, end))
        breaker.Add(part, std::string_view(shown).substr(part.begin, part.end - part.begin), size, run.color);
      if (end == run.end) break;
      breaker.EndLine();
      begin = end + 1;
    }
  }
  breaker.EndLine();

  // Rounding ascent and descent keeps baselines aligned across a screen.
  const Font& font = *style.fonts.main;
  const float ascent = std::round(font.ascent * largest);
  const float descent = std::round(font.descent * largest);
  block.lineHeight = style.lineHeight > 0 ? style.lineHeight * largest : ascent + descent;
  // Spare height is split above and below: a line height of 40 with ascent 24 and descent 6 puts
  // the baseline at 5 + 24 = 29.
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
