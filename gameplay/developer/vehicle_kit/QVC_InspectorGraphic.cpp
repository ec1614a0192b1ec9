/*
 * Rasterizes a labelled graph into a picture that it shares with its users. Values become pixel
 * positions through PixelX() and PixelY(), curves become short line segments, and text is copied
 * from a glyph atlas; all of it ends in SetPixel(), whose margin does the clipping. Lines and
 * curves are held inside the plot area, while text may also use the border.
 */
#include "gameplay/developer/vehicle_kit/QVC_InspectorGraphic.hpp"

#include "engine/core/Text.hpp"
#include "engine/ui/text/Utf8.hpp"
#include "gameplay/developer/vehicle_kit/KitView.hpp"

namespace gameplay {

using engine::Color;
using engine::Vec2;

namespace {

constexpr int kAtlasColumns = 20;
constexpr int kAtlasRows = 8;
constexpr float kCellWidth = 53;       // px
constexpr float kBaseSpacing = 0.35f;  // of a cell
/// The atlas's characters in cell order. Others draw the empty cell after the last.
constexpr std::u32string_view kCharMap =
    U"!\"#$%&'()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUWVXYZ[\\]^_`abcdefghijklmnopqrstuvwxyz{|}~"
    U"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥ƒáíóúñÑªº¿¬½¼¡«»ßπµ∞±≥≤÷≃°··√² ";

int NearestPixel(float position) {
  return static_cast<int>(std::lrint(position));
}

}  // namespace

QVC_InspectorGraphic::QVC_InspectorGraphic(int size, const Axis& x, const Axis& y,
                                           engine::Asset<engine::Picture> charTable)
    : size_(static_cast<float>(size)),
      x_(x),
      y_(y),
      curveBrush_(std::make_shared<engine::Picture>(size, size, engine::ToPixel({0.5f, 0.5f, 0.5f, 0.5f}))),
      charTable_(std::move(charTable)) {
  // Runs last because it needs the axes, the picture and the atlas. The grey fill from the
  // initializer survives only in the border, as the plot area is cleared first.
  CreateBackground();
}

void QVC_InspectorGraphic::CreateBackground() {
  constexpr Color kVerticalGrid{0, 0.4f, 0, 0.4f};
  constexpr Color kHorizontalGrid{0, 0.15f, 0, 0.15f};
  constexpr TextStyle kLabel{.fontSize = 0.2f, .spacing = 0.1f, .color = {0.5f, 0.5f, 0.5f, 1}};
  const int end = NearestPixel(size_ - kBorder);
  for (int row = NearestPixel(kBorder); row < end; ++row)
    for (int column = NearestPixel(kBorder); column < end; ++column) curveBrush_->Set(column, row, {});

  // Stops short of the far edge: a range of 100 with lines every 25 gives 0, 25, 50 and 75. The
  // line at 0 lies exactly on the margin, where SetPixel() drops it, so only its label shows. The
  // spacing must be positive for the loop to end.
  for (float offset = 0; offset < x_.range; offset += x_.linesDistance) {
    const float x = kBorder + offset * PlotSize() / x_.range;
    DrawVertical(x, kVerticalGrid);
    DrawString(engine::FormatFixed(x_.start + offset, x_.decimals), Alignment::Right, {x - 7, 17}, kLabel);
  }
  for (float offset = 0; offset < y_.range; offset += y_.linesDistance) {
    const float y = kBorder + offset * PlotSize() / y_.range;
    DrawHorizontal(y, kHorizontalGrid);
    DrawString(engine::FormatFixed(y_.start + offset, y_.decimals), Alignment::Center, {size_ - 20, y - 7}, kLabel);
  }
}

// Both bounds are exclusive, and a NaN coordinate fails the comparison, so undefined function
// values leave no mark.
void QVC_InspectorGraphic::SetPixel(Vec2 position, const Color& color, float margin) {
  const auto isInside = [&](float coordinate) { return coordinate > margin && coordinate < size_ - margin; };
  if (isInside(position.x) && isInside(position.y))
    curveBrush_->Set(NearestPixel(position.x), NearestPixel(position.y), engine::ToPixel(color));
}

void QVC_InspectorGraphic::DrawLine(Vec2 from, Vec2 to, const Color& color) {
  constexpr float kMaxSamples = 10000;
  const float length = (to - from).Length();
  // Negated so that a NaN length is turned away too, along with the huge segments that a curve
  // makes near a pole.
  if (!(length <= kMaxSamples)) return;
  SetPixel(from, color, kBorder);
  // Steps about one pixel at a time: a length of 5 gives samples at 0 to 4. The end is left to the
  // next segment. With a length of 0 the loop doesn't run, so nothing divides by zero.
  for (float step = 1; step < length; ++step) SetPixel(from + (to - from) * (step / length), color, kBorder);
}

void QVC_InspectorGraphic::DrawVertical(float x, const Color& color) {
  DrawLine({x, kBorder}, {x, size_ - kBorder}, color);
}

void QVC_InspectorGraphic::DrawHorizontal(float y, const Color& color) {
  DrawLine({kBorder, y}, {size_ - kBorder, y}, color);
}

void QVC_InspectorGraphic::DrawCurve(const std::function<float(float)>& function, const Color& color) {
  std::optional<Vec2> previous;
  for (float sample = 0; sample < size_; ++sample) {
    // Spreads the samples over the plot's range, not the picture's: at 320 px the plot is 260 px
    // wide, so neighbours lie 0.81 px apart and leave no gaps sideways.
    const float value = x_.start + sample * x_.range / size_;
    const Vec2 point{PixelX(value), PixelY(function(value))};
    if (previous) DrawLine(*previous, point, color);
    previous = point;
  }
}

void QVC_InspectorGraphic::DrawString(std::string_view text, Alignment alignment, Vec2 anchor, const TextStyle& style) {
  std::u32string characters;
  for (size_t offset = 0; offset < text.size();) characters += engine::DecodeUtf8(text, offset);
  const float cell = style.fontSize * kCellWidth;
  // Cells overlap, since glyphs are narrower than their cell. Grid labels have cells of 10.6 px
  // but advance by 4.77 px.
  const float advance = cell * (style.spacing + kBaseSpacing);
  const auto count = static_cast<float>(characters.size());
  const Vec2 direction = style.isRotated ? Vec2{0, 1} : Vec2{1, 0};
  float position = 0;
  if (alignment == Alignment::Left) position = -advance * count;
  // The last glyph takes a whole cell, the others one advance each: three label characters span
  // 20.14 px and start 10.07 px before the anchor.
  if (alignment == Alignment::Center) position = -(cell + advance * (count - 1)) / 2;
  for (const char32_t character : characters) {
    DrawGlyph(character, anchor + direction * position, style);
    position += advance;
  }
}

void QVC_InspectorGraphic::DrawGlyph(char32_t character, Vec2 origin, const TextStyle& style) {
  constexpr engine::Pixel kInk{255, 255, 255, 255};
  if (!charTable_) return;
  // find() returns the largest possible value for an unknown character, which min() turns into the
  // index after the last.
  const int index = static_cast<int>(std::min(kCharMap.find(character), kCharMap.size()));
  const int width = charTable_->Width() / kAtlasColumns;
  const int height = charTable_->Height() / kAtlasRows;
  const int left = index % kAtlasColumns * width;
  // The atlas is read from its top row, but picture rows count from the bottom. 'A' has index 32,
  // so it sits in column 12 of the second row, 6 cell heights up.
  const int bottom = (kAtlasRows - 1 - index / kAtlasColumns) * height;
  const int samples = std::max(1, static_cast<int>(std::ceil(style.fontSize)));  // so that enlarging leaves no gaps
  // A font size of 1.5 reads each atlas pixel twice in both directions and sets the copies 0.75 px
  // apart.
  const float step = style.fontSize / static_cast<float>(samples);
  for (int row = 0; row < height * samples; ++row)
    for (int column = 0; column < width * samples; ++column) {
      // Only pure white counts as ink, so softened edges are skipped.
      if (charTable_->Get(left + column / samples, bottom + row / samples) != kInk) continue;
      const Vec2 offset = Vec2{static_cast<float>(column), static_cast<float>(row)} * step;
      // The rotation is a quarter turn anticlockwise, matching the upward direction in
      // DrawString().
      SetPixel(origin + (style.isRotated ? Vec2{-offset.y, offset.x} : offset), style.color, 0);
    }
}

}  // namespace gameplay
