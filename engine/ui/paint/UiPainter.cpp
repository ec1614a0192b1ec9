#include "engine/ui/paint/UiPainter.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "engine/core/Log.hpp"
#include "engine/math/Numbers.hpp"

namespace engine {

const UiPainter::ClipState UiPainter::kNoClip{{-1e6f, -1e6f, 2e6f, 2e6f}, {}};

float Affine::Scale() const {
  return std::sqrt(std::abs(x.x * y.y - x.y * y.x));
}

Affine Affine::About(Vec2 point, float degrees, Vec2 scale) const {
  const float c = std::cos(degrees * kDegrees), s = std::sin(degrees * kDegrees);
  const Vec2 across = (x * c - y * s) * scale.x, down = (x * s + y * c) * scale.y;  // y runs down: a turn to the left
  return {across, down, (*this)(point)-across * point.x - down * point.y};
}

void UiPainter::Clear() {
  vertices_.clear();
  corners_.clear();
  commands_.assign(1, {});
  clips_.resize(1, kNoClip);
  tints_.resize(1);
  groups_.clear();
  transforms_.resize(1);
  sector_ = {};
  grey_ = 0;
}

namespace {

PixelRect Common(const PixelRect& a, const PixelRect& b) {
  const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::min(a.Right(), b.Right()) - x, std::min(a.Top(), b.Top()) - y};
}

PixelRect Joined(const PixelRect& a, const PixelRect& b) {
  const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
  return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Top(), b.Top()) - y};
}

PixelRect Around(std::span<const Vec2> points) {
  Vec2 low = points[0], high = points[0];
  for (const Vec2 p : points) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::array<Vec2, 4> CornersOf(const PixelRect& r) {
  return {Vec2{r.x, r.y}, Vec2{r.Right(), r.y}, Vec2{r.Right(), r.Top()}, Vec2{r.x, r.Top()}};
}

PixelRect Moved(const PixelRect& r, const Affine& transform) {
  std::array<Vec2, 4> corners = CornersOf(r);
  for (Vec2& corner : corners) corner = transform(corner);
  return Around(corners);
}

Vec2 Blend(Vec2 a, Vec2 b, float t) {
  return a + (b - a) * t;
}
PaintVertex Blend(const PaintVertex& a, const PaintVertex& b, float t) {
  PaintVertex v = a;
  v.position = Blend(a.position, b.position, t);
  v.uv = Blend(a.uv, b.uv, t);
  v.local = Blend(a.local, b.local, t);
  for (int i = 0; i < 4; ++i)
    v.color[i] =
        static_cast<uint8_t>(static_cast<float>(a.color[i]) + static_cast<float>(b.color[i] - a.color[i]) * t + 0.5f);
  return v;
}
Vec2 PlaceOf(Vec2 point) {
  return point;
}
Vec2 PlaceOf(const PaintVertex& vertex) {
  return vertex.position;
}

/// A convex polygon of few corners, without memory of its own.
template <class T>
struct Polygon {
  std::array<T, 16> corners;
  size_t count = 0;

  Polygon() = default;
  explicit Polygon(std::span<const T> from) {
    for (const T& corner : from) Add(corner);
  }
  void Add(const T& corner) {
    if (count < corners.size()) corners[count++] = corner;
  }
  /// Keeps what lies on the side of the line to which `inward` points.
  void Cut(Vec2 point, Vec2 inward) {
    Polygon kept;
    for (size_t i = 0; i < count; ++i) {
      const T &a = corners[i], &b = corners[(i + 1) % count];
      const float da = Dot(PlaceOf(a) - point, inward), db = Dot(PlaceOf(b) - point, inward);
      if (da >= 0) kept.Add(a);
      if ((da >= 0) != (db >= 0)) kept.Add(Blend(a, b, da / (da - db)));
    }
    *this = kept;
  }
  void Cut(const PixelRect& r) {
    Cut({r.x, r.y}, {1, 0});
    Cut({r.x, r.y}, {0, 1});
    Cut({r.Right(), r.Top()}, {-1, 0});
    Cut({r.Right(), r.Top()}, {0, -1});
  }
  operator std::span<const T>() const { return {corners.data(), count}; }
};

}  // namespace

// ---- state ----

void UiPainter::PushClip(const RoundBox& shape) {
  const Affine& transform = transforms_.back();
  const ClipState& old = clips_.back();
  ClipState clip{Common(Moved(shape.box, transform), old.rect), old.round};
  if (!shape.IsPlain() && transform.IsStraight()) {  // only one set of round corners can act: the innermost
    const float scale = transform.Scale();
    clip.round = {
        Moved(shape.box, transform),
        {shape.radii.left * scale, shape.radii.top * scale, shape.radii.right * scale, shape.radii.bottom * scale},
        0};
  }
  clips_.push_back(clip);
}

void UiPainter::PushTint(float brightness, float alpha) {
  const float light = brightness * alpha;
  tints_.push_back(tints_.back() * Color{light, light, light, alpha});
}

void UiPainter::Interrupt(const Command& command) {
  commands_.push_back(command);
  commands_.push_back({.first = corners_.size(), .end = corners_.size()});
}

void UiPainter::SetGrey(float amount) {
  grey_ = static_cast<uint8_t>(Clamp01(amount) * 255);
}

void UiPainter::BeginGroup(float alpha) {
  groups_.emplace_back(commands_.size(), vertices_.size());
  Interrupt({.kind = Command::kBeginGroup, .amount = alpha});
}

void UiPainter::EndGroup() {
  const auto [begin, first] = groups_.back();
  groups_.pop_back();
  PixelRect area{};
  for (size_t i = first; i < vertices_.size(); ++i) {
    const Vec2 p = vertices_[i].position;
    area = i == first ? PixelRect{p.x, p.y, 0, 0} : Joined(area, {p.x, p.y, 0, 0});
  }
  for (size_t i = begin + 1; i < commands_.size(); ++i)
    if (commands_[i].kind == Command::kBlur) area = Joined(area, commands_[i].area);
  const float left = std::floor(area.x), top = std::floor(area.y);
  commands_[begin].area = {left, top, std::ceil(area.Right()) - left, std::ceil(area.Top()) - top};
  Interrupt({.kind = Command::kEndGroup, .area = commands_[begin].area, .amount = commands_[begin].amount});
}

void UiPainter::PushSector(Vec2 center, float from, float to) {
  sector_ = {true, center, std::min(from, to), std::max(from, to)};
}

void UiPainter::Use(const Asset<engine::Picture>& picture) {
  if (commands_.back().picture == picture) return;
  if (commands_.back().picture) commands_.push_back({.first = corners_.size(), .end = corners_.size()});
  commands_.back().picture = picture;
}

void UiPainter::Pack(const Color& color, uint8_t* to) const {
  const Color tinted = color * tints_.back();
  const float parts[] = {tinted.r, tinted.g, tinted.b, tinted.a};
  for (int i = 0; i < 4; ++i) to[i] = static_cast<uint8_t>(Clamp01(parts[i]) * 255 + 0.5f);
}

// ---- pieces ----

void UiPainter::Paint(const PixelRect& part, const RoundBox& shape, const Ink& ink) {
  if (part.width <= 0 || part.height <= 0 || shape.box.width <= 0 || shape.box.height <= 0) return;
  // Cut where colours or corners change, so that plain blending between corners draws each piece right.
  std::array<float, 24> xs, ys;
  size_t nx = 0, ny = 0;
  xs[nx++] = part.x, ys[ny++] = part.y;
  const auto add = [](std::array<float, 24>& list, size_t& n, float at) {
    if (n + 1 < list.size()) list[n++] = at;
  };
  const PixelRect& place = ink.place;
  if (!ink.brush->IsPlain())
    for (const Brush::Stop& stop : ink.brush->stops) {
      if (ink.brush->degrees == 180) add(ys, ny, place.y + place.height * stop.at);
      if (ink.brush->degrees == 90) add(xs, nx, place.x + place.width * stop.at);
    }
  const auto& [c1, c2, c3, c4] = shape.radii;
  const PixelRect& box = shape.box;
  Vec2 split{box.x + box.width / 2, box.y + box.height / 2};
  if (c1 != c2 || c2 != c3 || c3 != c4) {
    const float left = std::max(c1, c4), right = std::max(c2, c3), top = std::max(c1, c2), bottom = std::max(c3, c4);
    split = {std::round(box.x + left + (box.width - left - right) / 2),
             std::round(box.y + top + (box.height - top - bottom) / 2)};
    add(xs, nx, split.x), add(ys, ny, split.y);
  }
  xs[nx++] = part.Right(), ys[ny++] = part.Top();
  for (auto [list, n] : {std::pair{&xs, nx}, std::pair{&ys, ny}}) {
    for (size_t i = 0; i < n; ++i) (*list)[i] = std::clamp((*list)[i], (*list)[0], (*list)[n - 1]);
    std::sort(list->begin(), list->begin() + static_cast<std::ptrdiff_t>(n));
  }
  for (size_t j = 0; j + 1 < ny; ++j)
    for (size_t i = 0; i + 1 < nx; ++i) {
      const PixelRect cell{xs[i], ys[j], xs[i + 1] - xs[i], ys[j + 1] - ys[j]};
      if (cell.width <= 0 || cell.height <= 0) continue;
      // The shader mirrors one corner about a centre; with unlike corners each quarter gets a box of its own.
      const bool isLeft = cell.x < split.x, isUpper = cell.y < split.y;
      const Vec2 half{isLeft ? split.x - box.x : box.Right() - split.x,
                      isUpper ? split.y - box.y : box.Top() - split.y};
      const float radius = shape.IsPlain() ? -1 : isUpper ? (isLeft ? c1 : c2) : (isLeft ? c4 : c3);
      Piece(CornersOf(cell), {split, half, radius, shape.stroke}, ink);
    }
}

void UiPainter::Piece(std::span<const Vec2> corners, const Mold& mold, const Ink& ink) {
  if (!sector_.on) return Shade(corners, mold, ink);
  // A part of a turn wider than half of it isn't convex: two parts are.
  const int parts = sector_.to - sector_.from > 180 ? 2 : 1;
  const float turn = (sector_.to - sector_.from) / static_cast<float>(parts);
  for (int part = 0; part < parts; ++part) {
    const float from = (sector_.from + turn * static_cast<float>(part)) * kDegrees, to = from + turn * kDegrees;
    Polygon<Vec2> polygon(corners);
    polygon.Cut(sector_.center, {-std::sin(from), -std::cos(from)});
    polygon.Cut(sector_.center, {std::sin(to), std::cos(to)});
    if (polygon.count > 2) Shade(polygon, mold, ink);
  }
}

void UiPainter::Shade(std::span<const Vec2> corners, const Mold& mold, const Ink& ink) {
  const Brush& brush = *ink.brush;
  if (brush.IsPlain() || brush.degrees == 180 || brush.degrees == 90) return Shape(corners, mold, ink);
  // Across a slanting gradient lie bands between its stops; along the axes they were cut before.
  const auto [way, length] = brush.Line({ink.place.width, ink.place.height});
  const Vec2 middle{ink.place.x + ink.place.width / 2, ink.place.y + ink.place.height / 2};
  for (size_t i = 0; i <= brush.stops.size(); ++i) {
    Polygon<Vec2> band(corners);
    if (i > 0) band.Cut(middle + way * ((brush.stops[i - 1].at - 0.5f) * length), way);
    if (i < brush.stops.size()) band.Cut(middle + way * ((brush.stops[i].at - 0.5f) * length), -way);
    if (band.count > 2) Shape(band, mold, ink);
  }
}

void UiPainter::Shape(std::span<const Vec2> corners, const Mold& mold, const Ink& ink) {
  const Affine& transform = transforms_.back();
  const float scale = transform.Scale();
  const Vec2 size{ink.place.width, ink.place.height}, corner{ink.place.x, ink.place.y};
  Vec2 middle;
  for (const Vec2 p : corners) middle += p / static_cast<float>(corners.size());
  Polygon<PaintVertex> out;
  for (const Vec2 p : corners) {
    const Vec2 inside = (Blend(p, middle, 1e-4f) - corner) / size;  // this piece's side of a hard change of colour
    PaintVertex vertex{};
    vertex.position = transform(p);
    vertex.uv = ink.uvCorner + (p - corner) / size * ink.uvSize;
    Pack(ink.brush->At(inside, size), vertex.color);
    vertex.local = (p - mold.center) * scale;
    vertex.half = mold.half * scale;
    vertex.radius = mold.radius < 0 ? -1 : mold.radius * scale;
    vertex.stroke = mold.stroke * scale;
    vertex.source = ink.source;
    vertex.page = ink.page;
    vertex.grey = grey_;
    out.Add(vertex);
  }
  Emit(out);
}

void UiPainter::EmitWhole(std::span<const PaintVertex> polygon) {
  const auto first = static_cast<uint32_t>(vertices_.size());
  vertices_.insert(vertices_.end(), polygon.begin(), polygon.end());
  for (uint32_t i = 2; i < polygon.size(); ++i)
    for (const uint32_t corner : {first, first + i - 1, first + i}) corners_.push_back(corner);
  commands_.back().end = corners_.size();
}

void UiPainter::Emit(std::span<const PaintVertex> polygon) {
  const PixelRect& r = clips_.back().rect;
  Vec2 low = polygon[0].position, high = low;
  for (const PaintVertex& vertex : polygon) {
    low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
    high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
  }
  if (high.x <= r.x || low.x >= r.Right() || high.y <= r.y || low.y >= r.Top()) return;
  if (low.x >= r.x && high.x <= r.Right() && low.y >= r.y && high.y <= r.Top()) return Round(polygon, low, high);
  Polygon<PaintVertex> cut(polygon);
  cut.Cut(r);
  if (cut.count > 2) Round(cut, low, high);
}

void UiPainter::Round(std::span<const PaintVertex> polygon, Vec2 low, Vec2 high) {
  const RoundBox& round = clips_.back().round;
  const PixelRect& box = round.box;
  const float most = std::max({round.radii.left, round.radii.top, round.radii.right, round.radii.bottom});
  const bool isBetweenCorners =
      (low.x >= box.x + most && high.x <= box.Right() - most) || (low.y >= box.y + most && high.y <= box.Top() - most);
  if (round.IsPlain() || isBetweenCorners || polygon[0].radius > 0 || polygon[0].stroke > 0) return EmitWhole(polygon);

  // The clip's corners act on what has none of its own; each quarter of its box has its own radius.
  const Vec2 center{box.x + box.width / 2, box.y + box.height / 2}, half{box.width / 2, box.height / 2};
  const auto& [c1, c2, c3, c4] = round.radii;
  const bool alike = c1 == c2 && c2 == c3 && c3 == c4;
  for (int quarter = 0; quarter < (alike ? 1 : 4); ++quarter) {
    Polygon<PaintVertex> piece(polygon);
    const bool isLeft = quarter % 2 == 0, isUpper = quarter < 2;
    if (!alike) {
      piece.Cut(center, {isLeft ? -1.0f : 1.0f, 0});
      piece.Cut(center, {0, isUpper ? -1.0f : 1.0f});
      if (piece.count < 3) continue;
    }
    for (size_t i = 0; i < piece.count; ++i) {
      piece.corners[i].local = piece.corners[i].position - center;
      piece.corners[i].half = half;
      piece.corners[i].radius = isUpper ? (isLeft ? c1 : c2) : (isLeft ? c4 : c3);
      piece.corners[i].stroke = 0;
    }
    EmitWhole(piece);
  }
}

// ---- painting ----

void UiPainter::Fill(const PixelRect& part, const RoundBox& shape, const Brush& brush) {
  Paint(part, shape, {shape.box, &brush});
}

void UiPainter::Sprite(const PixelRect& place, const AtlasPicture& picture, const RoundBox& shape, const Brush& tint) {
  constexpr float side = Atlas::kSide;
  Paint(Common(place, shape.box), shape,
        {place, &tint, PaintVertex::kSprite, static_cast<uint8_t>(picture.page), picture.corner / side,
         picture.size / side});
}

void UiPainter::Mask(const PixelRect& place, const AtlasPicture& mask, const Color& color, bool isLetter) {
  if (mask.size.x == 0) return;
  constexpr float side = Atlas::kSide;
  const uint8_t source = isLetter ? PaintVertex::kLetter : PaintVertex::kIcon, page = static_cast<uint8_t>(mask.page);
  const Vec2 corner = mask.corner / side, size = mask.size / side;
  if (sector_.on) {
    const Brush brush(color);
    return Piece(CornersOf(place), {}, {place, &brush, source, page, corner, size});
  }
  // Most of a screen's triangles are letters: they take a shorter way than boxes.
  const Affine& transform = transforms_.back();
  PaintVertex vertex{};
  Pack(Premultiplied(color), vertex.color);
  vertex.radius = -1;
  vertex.source = source;
  vertex.page = page;
  vertex.grey = grey_;
  std::array<PaintVertex, 4> quad;
  constexpr Vec2 kShares[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  for (size_t i = 0; i < 4; ++i) {
    quad[i] = vertex;
    quad[i].position = transform(Vec2{place.x, place.y} + Vec2{place.width, place.height} * kShares[i]);
    quad[i].uv = corner + size * kShares[i];
  }
  Emit(quad);
}

void UiPainter::Picture(const PixelRect& place, const Asset<engine::Picture>& picture, const Rect& uv,
                        const RoundBox& shape, const Brush& tint, bool premultiplied) {
  Use(picture);
  Paint(Common(place, shape.box), shape,
        {place,
         &tint,
         premultiplied ? PaintVertex::kDrawn : PaintVertex::kPicture,
         0,
         {uv.x, uv.y},
         {uv.width, uv.height}});
}

void UiPainter::Triangles(std::span<const MeshCorner> points, std::span<const uint32_t> corners,
                          const Asset<engine::Picture>& picture) {
  if (picture) Use(picture);
  const Affine& transform = transforms_.back();
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    std::array<PaintVertex, 3> triangle{};
    for (size_t k = 0; k < 3; ++k) {
      const MeshCorner& point = points[corners[i + k]];
      PaintVertex& vertex = triangle[k];
      vertex.position = transform(point.position);
      vertex.uv = point.uv;
      Pack(Premultiplied(point.color), vertex.color);
      vertex.radius = -1;
      vertex.source = picture ? PaintVertex::kPicture : PaintVertex::kNone;
      vertex.grey = grey_;
    }
    Emit(triangle);
  }
}

void UiPainter::Blur(const PixelRect& place, float radius, const Color& tint) {
  const PixelRect area = Common(Moved(place, transforms_.back()), clips_.back().rect);
  if (area.width <= 0 || area.height <= 0) return;
  Interrupt({.kind = Command::kBlur,
             .area = area,
             .amount = radius * transforms_.back().Scale(),
             .grey = static_cast<float>(grey_) / 255,
             .color = Premultiplied(tint) * tints_.back()});
}

void UiPainter::Arc(Vec2 center, float radius, float from, float to, float width, const Color& color) {
  if (from == to) return;
  const float outer = radius + width / 2;
  const PixelRect box{center.x - outer, center.y - outer, 2 * outer, 2 * outer};
  const PixelRect around{box.x - 1, box.y - 1, box.width + 2, box.height + 2};  // room for the soft edge
  const Sector before = sector_;
  PushSector(center, from, to);
  Fill(around, {box, {outer, outer, outer, outer}, width}, Brush(color));
  sector_ = before;
}

// A strip four corners wide: the outer ones are clear and stand half a pixel outside the edge, which smooths it. Joins
// are mitred, so curves must come as many short pieces.
void UiPainter::Line(std::span<const Vec2> points, float width, bool closed, const Color& color) {
  struct Row {
    Vec2 at, side;
    bool clear;
  };
  const size_t n = points.size();
  if (n < 2) return;
  std::vector<Row> rows;
  rows.reserve(n + 3);
  for (size_t i = 0; i < n; ++i) {
    const Vec2 here = points[i];
    const Vec2 before = closed || i ? points[(i + n - 1) % n] : here,
               after = closed || i + 1 < n ? points[(i + 1) % n] : here;
    const Vec2 in = (before == here ? after - here : here - before).Normalized();
    const Vec2 out = (after == here ? here - before : after - here).Normalized();
    const Vec2 along = (in + out).Normalized();
    const Vec2 side = Vec2{-along.y, along.x} * (1 / std::max(0.4f, Dot(along, in)));
    const bool isFirst = !closed && i == 0, isLast = !closed && i + 1 == n;
    if (isFirst) rows.push_back({here - along * 0.5f, side, true});
    rows.push_back({here + along * (isFirst ? 0.5f : isLast ? -0.5f : 0.0f), side, false});
    if (isLast) rows.push_back({here + along * 0.5f, side, true});
  }
  if (closed) rows.push_back(rows.front());

  const Affine& transform = transforms_.back();
  PaintVertex solid{}, clear{};
  Pack(Premultiplied(color), solid.color);
  solid.radius = clear.radius = -1;
  const float half = width / 2, reach[] = {-half - 0.5f, -half + 0.5f, half - 0.5f, half + 0.5f};
  const auto corner = [&](const Row& row, int i) {
    PaintVertex vertex = row.clear || i == 0 || i == 3 ? clear : solid;
    vertex.position = transform(row.at + row.side * reach[i]);
    return vertex;
  };
  for (size_t r = 0; r + 1 < rows.size(); ++r)
    for (int i = 0; i < 3; ++i)
      Emit(std::array{corner(rows[r], i), corner(rows[r], i + 1), corner(rows[r + 1], i + 1), corner(rows[r + 1], i)});
}

void UiPainter::Recolor(size_t first, const std::function<void(std::span<ColoredVertex>)>& change) {
  const Color tint = tints_.back();
  std::vector<ColoredVertex> corners;
  for (size_t i = first; i < vertices_.size(); ++i) {
    const uint8_t* c = vertices_[i].color;
    const float a = std::max<float>(c[3], 1);
    corners.push_back({vertices_[i].position,
                       {static_cast<float>(c[0]) / a, static_cast<float>(c[1]) / a, static_cast<float>(c[2]) / a,
                        tint.a > 0 ? static_cast<float>(c[3]) / 255 / tint.a : 0}});
  }
  change(corners);
  for (size_t i = 0; i < corners.size(); ++i) Pack(Premultiplied(corners[i].color), vertices_[first + i].color);
}

}  // namespace engine
