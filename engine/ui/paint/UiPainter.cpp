/*
 * Turns boxes, sprites, glyphs, meshes and lines into clipped, transformed vertices, with indices
 * and a command list that gives the drawing order. Boxes run through Paint, the sector, the
 * gradient bands and vertex building; glyphs, meshes and lines usually join at ClipAndEmit, and
 * EmitFan finally appends to the last command, which must therefore be a triangle run. Clip, tint,
 * transform, grey and sector are read at the moment of painting, so pushes and pops must pair up
 * and later changes don't affect vertices already made. Groups are tidied when they close, by
 * editing the command list but not the vertices.
 */
#include "engine/ui/paint/UiPainter.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "engine/core/Log.hpp"
#include "engine/math/Numbers.hpp"

namespace engine {

// Bottom entry of the clip stack: a rectangle from -1e6 to 1e6 on both axes and a plain box, so
// ClipAndEmit needs no special case for painting without a clip.
const UiPainter::ClipState UiPainter::kNoClip{{-1e6f, -1e6f, 2e6f, 2e6f}, {}};

// Square root of the area factor, so it is exact for uniform scaling and an average otherwise:
// axes scaled by 2 and 8 give 4. Radii, strokes and blur use it because they have a single value
// for both directions.
float Affine::Scale() const {
  return std::sqrt(std::abs(x.x * y.y - x.y * y.x));
}

// Scales first, then rotates, then applies this transform. The translation is solved so that
// `point` lands where this transform alone would put it. At 90 degrees and scale 1, a step of (1,
// 0) becomes (0, -1), which is up on the screen.
Affine Affine::About(Vec2 point, float degrees, Vec2 scale) const {
  const float c = std::cos(degrees * kDegrees);
  const float s = std::sin(degrees * kDegrees);
  const Vec2 across = (x * c - y * s) * scale.x;  // counterclockwise, as y points down
  const Vec2 down = (x * s + y * c) * scale.y;
  return {across, down, (*this)(point)-across * point.x - down * point.y};
}

// Leaves one empty triangle run for EmitFan to extend, and cuts the stacks back to their bottom
// entries, so pushes left over from the last use don't leak into the next.
void UiPainter::Clear() {
  vertices_.clear();
  indices_.clear();
  commands_.assign(1, {});
  clips_.resize(1, kNoClip);
  tints_.resize(1);
  groups_.clear();
  transforms_.resize(1);
  sector_ = {};
  grey_ = 0;
}

namespace {

// Disjoint inputs give a negative size: spans 0 to 10 and 15 to 20 give x = 15 and width -5. Paint
// and Blur treat that as empty, and as a clip rectangle it leaves nothing of a polygon.
PixelRect Intersection(const PixelRect& a, const PixelRect& b) {
  const float x = std::max(a.x, b.x);
  const float y = std::max(a.y, b.y);
  return {x, y, std::min(a.Right(), b.Right()) - x, std::min(a.Top(), b.Top()) - y};
}

PixelRect Union(const PixelRect& a, const PixelRect& b) {
  const float x = std::min(a.x, b.x);
  const float y = std::min(a.y, b.y);
  return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Top(), b.Top()) - y};
}

// Needs at least one point, as the first one seeds both corners.
PixelRect BoundingRect(std::span<const Vec2> points) {
  Vec2 low = points[0];
  Vec2 high = points[0];
  for (const Vec2 p : points) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// In order around the rectangle, so that the result is a valid polygon for clipping and for a fan.
// Since y points down, Top() is the lower edge on the screen.
std::array<Vec2, 4> CornersOf(const PixelRect& r) {
  return {Vec2{r.x, r.y}, Vec2{r.Right(), r.y}, Vec2{r.Right(), r.Top()}, Vec2{r.x, r.Top()}};
}

// For a rotated rectangle this is the larger upright box around it, not the rotated shape itself.
PixelRect TransformedBounds(const PixelRect& r, const Affine& transform) {
  std::array<Vec2, 4> corners = CornersOf(r);
  for (Vec2& corner : corners) corner = transform(corner);
  return BoundingRect(corners);
}

Vec2 Interpolate(Vec2 a, Vec2 b, float t) {
  return a + (b - a) * t;
}
PaintVertex Interpolate(const PaintVertex& a, const PaintVertex& b, float t) {
  PaintVertex v = a;
  v.position = Interpolate(a.position, b.position, t);
  v.uv = Interpolate(a.uv, b.uv, t);
  v.local = Interpolate(a.local, b.local, t);
  for (int i = 0; i < 4; ++i)
    v.color[i] =
        static_cast<uint8_t>(static_cast<float>(a.color[i]) + static_cast<float>(b.color[i] - a.color[i]) * t + 0.5f);
  return v;
}
// These two overloads let Polygon clip bare points and full vertices with the same code.
Vec2 PositionOf(Vec2 point) {
  return point;
}
Vec2 PositionOf(const PaintVertex& vertex) {
  return vertex.position;
}

float QuadrantRadius(const Margins& radii, bool isLeft, bool isUpper) {
  const auto& [upperLeft, upperRight, lowerRight, lowerLeft] = radii;
  if (isUpper) return isLeft ? upperLeft : upperRight;
  return isLeft ? lowerLeft : lowerRight;
}

/// A convex polygon of fixed capacity, to avoid allocations.
template <class T>
struct Polygon {
  // Cutting a convex polygon with a line adds at most one corner. A rectangle has 4, the sector
  // adds up to 2, a gradient band 2, the clip rectangle 4 and a rounded quadrant 2, which makes
  // 14. A new clipping stage has to fit into the rest, as Add silently drops what is beyond the
  // capacity.
  std::array<T, 16> corners;
  size_t count = 0;

  Polygon() = default;
  explicit Polygon(std::span<const T> from) {
    for (const T& corner : from) Add(corner);
  }
  void Add(const T& corner) {
    if (count < corners.size()) corners[count++] = corner;
  }
  /// Clips against a line, keeping the side that `inward` points to.
  void Clip(Vec2 point, Vec2 inward) {
    // One Sutherland-Hodgman step: walk the edges, keep the corners with a distance of at least 0
    // and insert a point wherever an edge changes sides. `inward` needn't have unit length,
    // because just the sign and the ratio of the distances count.
    Polygon kept;
    for (size_t i = 0; i < count; ++i) {
      const T& a = corners[i];
      const T& b = corners[(i + 1) % count];
      const float da = Dot(PositionOf(a) - point, inward);
      const float db = Dot(PositionOf(b) - point, inward);
      if (da >= 0) kept.Add(a);
      // The signs differ here, so the divisor can't be 0. With da = 3 and db = -1 the cut is at t
      // = 3 / 4.
      if ((da >= 0) != (db >= 0)) kept.Add(Interpolate(a, b, da / (da - db)));
    }
    *this = kept;
  }
  void Clip(const PixelRect& r) {
    Clip({r.x, r.y}, {1, 0});
    Clip({r.x, r.y}, {0, 1});
    Clip({r.Right(), r.Top()}, {-1, 0});
    Clip({r.Right(), r.Top()}, {0, -1});
  }
  // A view into this object, so it must not outlive the polygon.
  operator std::span<const T>() const { return {corners.data(), count}; }
};

}  // namespace

// ---- state ----

void UiPainter::PushClip(const RoundBox& shape) {
  // The rectangle shrinks with each nested clip, while the rounded box is inherited unless this
  // shape brings its own. A rotated shape clips to its upright bounds and leaves the inherited
  // rounding in place.
  const Affine& transform = transforms_.back();
  const ClipState& old = clips_.back();
  ClipState clip{Intersection(TransformedBounds(shape.box, transform), old.rect), old.round};
  if (!shape.IsPlain() && transform.IsAxisAligned()) {  // only the innermost rounded clip applies
    const float scale = transform.Scale();
    clip.round = {
        TransformedBounds(shape.box, transform),
        {shape.radii.left * scale, shape.radii.top * scale, shape.radii.right * scale, shape.radii.bottom * scale},
        0};
  }
  clips_.push_back(clip);
}

void UiPainter::PushTint(float brightness, float alpha) {
  // Vertex colours are premultiplied, so alpha has to scale the colour channels too: brightness 1
  // and alpha 0.5 multiply all four by 0.5. Nested tints multiply.
  const float light = brightness * alpha;
  tints_.push_back(tints_.back() * Color{light, light, light, alpha});
}

void UiPainter::PushCommand(const Command& command) {
  commands_.push_back(command);
  // The new run starts where the indices end now, so later triangles are drawn after this command.
  // It has no picture yet, so the next picture has to be bound again.
  commands_.push_back({.first = indices_.size(), .end = indices_.size()});
}

void UiPainter::SetGrey(float amount) {
  grey_ = static_cast<uint8_t>(Clamp01(amount) * 255);
}

namespace {

/// The last opacity group of a command list, from kBeginGroup to kEndGroup. Each group costs two changes of render
/// target, and a screen that fades has dozens, so what can be spared is taken out. A run of triangles, which may be
/// empty, follows every other command.
class LastGroup {
 public:
  using Command = UiPainter::Command;
  // Must be created right after kEndGroup was pushed: that command is then second to last,
  // followed by its empty run.
  LastGroup(std::vector<Command>& commands, size_t begin)
      : commands_(commands), begin_(begin), end_(commands.size() - 2) {}

  /// A group that is the only content is folded into this one.
  void FoldOnlyChild() {
    // With a single child the list reads begin, run, child begin, run, ..., child end, run, end,
    // run. The child is thus 2 away from either end, and both runs between must be empty.
    const size_t childBegin = begin_ + 2;
    const size_t childEnd = end_ - 2;
    const bool hasOnlyGroups = IsEmptyRun(begin_ + 1) && IsEmptyRun(end_ - 1);
    if (end_ < begin_ + 4 || !hasOnlyGroups || commands_[childEnd].kind != Command::kEndGroup) return;
    if (BeginOf(childEnd) != childBegin) return;  // there are several
    // Nested opacities multiply: 0.5 within 0.5 becomes one group of 0.25. The child was tidied
    // when it closed, so one level is enough here.
    commands_[begin_].amount *= commands_[childBegin].amount;
    // The rear pair goes first, so that the indices at the front still hold for the second call.
    // Four commands before the end disappear: a group from 1 to 7 with a child from 3 to 5 then
    // ends at 3.
    Erase(childEnd, end_);
    Erase(begin_ + 1, begin_ + 3);
    end_ -= 4;
  }

  // Below half a step of an 8-bit channel, opacity rounds to 0. The other case is a group with
  // nothing but one empty run inside.
  bool ShowsNothing() const {
    constexpr float kInvisible = 0.5f / 255;
    return commands_[begin_].amount < kInvisible || (end_ == begin_ + 2 && IsEmptyRun(begin_ + 1));
  }
  // The run after the group stays, so the list still ends with a run; an empty run before the
  // group would be redundant beside it. Indices of the removed triangles remain in the buffer, but
  // no command refers to them.
  void Remove() { Erase(IsEmptyRun(begin_ - 1) ? begin_ - 1 : begin_, end_ + 1); }

  /// The group before is joined to this one if both are equally opaque and don't overlap.
  void JoinWithPrevious() {
    // Anything painted between the two groups must stay between them in order, so the run there
    // has to be empty.
    if (begin_ < 2 || !IsEmptyRun(begin_ - 1) || commands_[begin_ - 2].kind != Command::kEndGroup) return;
    const size_t previousEnd = begin_ - 2;
    const PixelRect& a = commands_[previousEnd].area;
    const PixelRect& b = commands_[begin_].area;
    // Strict comparisons let groups that merely touch be joined, such as x from 0 to 100 and from
    // 100 to 200. Overlapping ones must stay apart: in a shared layer the upper would cover the
    // lower instead of blending with it.
    const bool overlaps = a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
    if (commands_[previousEnd].amount != commands_[begin_].amount || overlaps) return;
    commands_[begin_].area = Union(a, b);
    const size_t previousBegin = BeginOf(previousEnd);
    commands_[previousBegin].area = commands_[begin_].area;
    // Drops the previous end, the empty run and this begin, hence 3 fewer commands before the end.
    // Enclosing groups that are still open begin at lower indices, so the positions stored in
    // `groups_` stay valid.
    Erase(previousEnd, begin_ + 1);
    begin_ = previousBegin;
    end_ -= 3;
  }

  /// Area and opacity stand at both ends.
  void CopyBeginToEnd() {
    commands_[end_].area = commands_[begin_].area;
    commands_[end_].amount = commands_[begin_].amount;
  }

 private:
  bool IsEmptyRun(size_t index) const { return commands_[index].first == commands_[index].end; }
  void Erase(size_t first, size_t last) {
    commands_.erase(commands_.begin() + static_cast<ptrdiff_t>(first),
                    commands_.begin() + static_cast<ptrdiff_t>(last));
  }
  // Walks backwards, counting ends up and begins down, so that complete groups nested inside are
  // skipped. `end` must be a kEndGroup with a matching begin.
  size_t BeginOf(size_t end) const {
    size_t index = end;
    for (int depth = 1; depth > 0;) {
      --index;
      depth += (commands_[index].kind == Command::kEndGroup) - (commands_[index].kind == Command::kBeginGroup);
    }
    return index;
  }

  std::vector<Command>& commands_;
  size_t begin_;
  size_t end_;
};

}  // namespace

void UiPainter::BeginGroup(float alpha) {
  // Sizes are taken before the push, so they are the index of the begin command itself and of the
  // first vertex painted inside.
  groups_.emplace_back(commands_.size(), vertices_.size());
  PushCommand({.kind = Command::kBeginGroup, .amount = alpha});
}

void UiPainter::EndGroup() {
  const auto [begin, first] = groups_.back();
  groups_.pop_back();
  // The area could not be known at the start. Vertices are already transformed and clipped, so it
  // is in screen pixels and doesn't reach beyond the clip on their account.
  PixelRect area{};
  for (size_t i = first; i < vertices_.size(); ++i) {
    const Vec2 p = vertices_[i].position;
    area = i == first ? PixelRect{p.x, p.y, 0, 0} : Union(area, {p.x, p.y, 0, 0});
  }
  // A blur has no vertices, so its area has to come from its command.
  for (size_t i = begin + 1; i < commands_.size(); ++i)
    if (commands_[i].kind == Command::kBlur) area = Union(area, commands_[i].area);
  // Grown to whole pixels, so the layer covers partly touched ones: 10.4 to 20.2 becomes 10 to 21,
  // a width of 11.
  const float left = std::floor(area.x);
  const float top = std::floor(area.y);
  commands_[begin].area = {left, top, std::ceil(area.Right()) - left, std::ceil(area.Top()) - top};
  PushCommand({.kind = Command::kEndGroup, .area = commands_[begin].area, .amount = commands_[begin].amount});
  LastGroup group(commands_, begin);
  // Order matters: folding may lower the opacity enough to make the group invisible, and joining
  // compares the final opacity.
  group.FoldOnlyChild();
  if (group.ShowsNothing()) return group.Remove();
  group.JoinWithPrevious();
  group.CopyBeginToEnd();
}

// There is one current sector, not a stack: this replaces the one before, and PopSector switches
// it off. Angles may come in either order.
void UiPainter::PushSector(Vec2 center, float from, float to) {
  sector_ = {true, center, std::min(from, to), std::max(from, to)};
}

void UiPainter::BindPicture(const Asset<engine::Picture>& picture) {
  if (commands_.back().picture == picture) return;
  // A run without a picture simply adopts this one, even if it has triangles, since their source
  // isn't a picture. A run that already has another must end here. Pictures A, B, A therefore take
  // three runs, while atlas sprites and glyphs fit into any of them.
  if (commands_.back().picture) commands_.push_back({.first = indices_.size(), .end = indices_.size()});
  commands_.back().picture = picture;
}

// Expects a premultiplied colour. Clamping keeps bright tints from wrapping around in 8 bits.
void UiPainter::PackColor(const Color& color, uint8_t* to) const {
  const Color tinted = color * tints_.back();
  const float parts[] = {tinted.r, tinted.g, tinted.b, tinted.a};
  for (int i = 0; i < 4; ++i) to[i] = static_cast<uint8_t>(Clamp01(parts[i]) * 255 + 0.5f);
}

// ---- tessellation ----

void UiPainter::Paint(const PixelRect& part, const RoundBox& shape, const Shading& shading) {
  if (part.width <= 0 || part.height <= 0 || shape.box.width <= 0 || shape.box.height <= 0) return;
  // Split at gradient stops and between unequal corners, so that vertex interpolation is exact in each cell.
  std::array<float, 24> xs;
  std::array<float, 24> ys;
  size_t nx = 0;
  size_t ny = 0;
  xs[nx++] = part.x;
  ys[ny++] = part.y;
  const auto add = [](std::array<float, 24>& list, size_t& n, float position) {
    // Keeps one slot free for the far edge, which is added last; lines that don't fit are left
    // out.
    if (n + 1 < list.size()) list[n++] = position;
  };
  const PixelRect& rect = shading.rect;
  if (!shading.brush->IsPlain())
    for (const Brush::Stop& stop : shading.brush->stops) {
      // Just these two directions give grid lines here. Other angles, 0 and 270 included, are
      // handled by SplitAtStops.
      if (shading.brush->degrees == 180) add(ys, ny, rect.y + rect.height * stop.position);
      if (shading.brush->degrees == 90) add(xs, nx, rect.x + rect.width * stop.position);
    }
  const auto& [c1, c2, c3, c4] = shape.radii;
  const PixelRect& box = shape.box;
  Vec2 split{box.x + box.width / 2, box.y + box.height / 2};
  if (c1 != c2 || c2 != c3 || c3 != c4) {
    const float left = std::max(c1, c4);
    const float right = std::max(c2, c3);
    const float top = std::max(c1, c2);
    const float bottom = std::max(c3, c4);
    // The middle of the space left between the larger radii of both sides, so no corner arc
    // crosses it. A box from 0 to 100 with 20 on the left and 0 on the right splits at 20 + 80 / 2
    // = 60. Rounding puts the seam on a whole pixel.
    split = {std::round(box.x + left + (box.width - left - right) / 2),
             std::round(box.y + top + (box.height - top - bottom) / 2)};
    add(xs, nx, split.x);
    add(ys, ny, split.y);
  }
  xs[nx++] = part.Right();
  ys[ny++] = part.Top();
  for (auto [list, n] : {std::pair{&xs, nx}, std::pair{&ys, ny}}) {
    // Must precede sorting, while the edges of `part` are still first and last. Lines outside
    // `part` collapse onto an edge and give empty cells, which are skipped below.
    for (size_t i = 0; i < n; ++i) (*list)[i] = std::clamp((*list)[i], (*list)[0], (*list)[n - 1]);
    std::sort(list->begin(), list->begin() + static_cast<std::ptrdiff_t>(n));
  }
  for (size_t j = 0; j + 1 < ny; ++j)
    for (size_t i = 0; i + 1 < nx; ++i) {
      const PixelRect cell{xs[i], ys[j], xs[i + 1] - xs[i], ys[j + 1] - ys[j]};
      if (cell.width <= 0 || cell.height <= 0) continue;
      // The shader's distance field is symmetric, so with unequal radii each quadrant gets its own box.
      const bool isLeft = cell.x < split.x;
      const bool isUpper = cell.y < split.y;
      // Distance from the split to the outer edge of this side. With the split at 60 of 100, cells
      // on the left act as part of a box of half width 60, those on the right of one of 40.
      const Vec2 half{isLeft ? split.x - box.x : box.Right() - split.x,
                      isUpper ? split.y - box.y : box.Top() - split.y};
      // A square box with a stroke or soft edges gets 0, not -1, and so keeps its distance field.
      const float radius = shape.IsPlain() ? -1 : QuadrantRadius(shape.radii, isLeft, isUpper);
      ClipToSector(CornersOf(cell), {split, half, radius, shape.stroke}, shading);
    }
}

void UiPainter::ClipToSector(std::span<const Vec2> corners, const BoxParams& boxParams, const Shading& shading) {
  if (!sector_.on) return SplitAtStops(corners, boxParams, shading);
  // A sector of more than 180 degrees isn't convex; split it in two.
  const int parts = sector_.to - sector_.from > 180 ? 2 : 1;
  const float sweep = (sector_.to - sector_.from) / static_cast<float>(parts);
  for (int part = 0; part < parts; ++part) {
    const float from = (sector_.from + sweep * static_cast<float>(part)) * kDegrees;
    const float to = from + sweep * kDegrees;
    Polygon<Vec2> polygon(corners);
    // The normals point into the sector, with y down. From 0 to 90 degrees they are (0, -1) and
    // (1, 0), which keeps what is above and to the right of the centre.
    polygon.Clip(sector_.center, {-std::sin(from), -std::cos(from)});
    polygon.Clip(sector_.center, {std::sin(to), std::cos(to)});
    if (polygon.count > 2) SplitAtStops(polygon, boxParams, shading);
  }
}

void UiPainter::SplitAtStops(std::span<const Vec2> corners, const BoxParams& boxParams, const Shading& shading) {
  const Brush& brush = *shading.brush;
  if (brush.IsPlain() || brush.degrees == 180 || brush.degrees == 90) return BuildVertices(corners, boxParams, shading);
  // Split a diagonal gradient into bands between its stops. Axis-aligned ones were split in Paint.
  const auto [direction, length] = brush.LineIn({shading.rect.width, shading.rect.height});
  const Vec2 centroid{shading.rect.x + shading.rect.width / 2, shading.rect.y + shading.rect.height / 2};
  // There is one band more than there are stops, as the first and last are open outwards.
  // Positions are measured from the middle: 0.25 on a length of 200 is (0.25 - 0.5) * 200 = -50
  // along `direction`.
  for (size_t i = 0; i <= brush.stops.size(); ++i) {
    Polygon<Vec2> band(corners);
    if (i > 0) band.Clip(centroid + direction * ((brush.stops[i - 1].position - 0.5f) * length), direction);
    if (i < brush.stops.size())
      band.Clip(centroid + direction * ((brush.stops[i].position - 0.5f) * length), -direction);
    if (band.count > 2) BuildVertices(band, boxParams, shading);
  }
}

void UiPainter::BuildVertices(std::span<const Vec2> corners, const BoxParams& boxParams, const Shading& shading) {
  const Affine& transform = transforms_.back();
  const float scale = transform.Scale();
  const Vec2 size{shading.rect.width, shading.rect.height};
  const Vec2 corner{shading.rect.x, shading.rect.y};
  Vec2 centroid;
  for (const Vec2 p : corners) centroid += p / static_cast<float>(corners.size());
  Polygon<PaintVertex> out;
  for (const Vec2 p : corners) {
    // Two stops at one position give a corner two possible colours; the nudge picks the one of
    // this polygon. Position and texture coordinates use the exact corner, so neighbours still
    // meet without a gap.
    const Vec2 inside = (Interpolate(p, centroid, 1e-4f) - corner) / size;  // nudged to this side of a hard stop
    PaintVertex vertex{};
    vertex.position = transform(p);
    vertex.uv = shading.uvCorner + (p - corner) / size * shading.uvSize;
    PackColor(shading.brush->At(inside, size), vertex.color);
    // Scaled to screen pixels but not rotated: the distance to the box is the same in its own
    // axes, so rounded boxes also work under rotation.
    vertex.local = (p - boxParams.center) * scale;
    vertex.half = boxParams.half * scale;
    vertex.radius = boxParams.radius < 0 ? -1 : boxParams.radius * scale;
    vertex.stroke = boxParams.stroke * scale;
    vertex.source = shading.source;
    vertex.page = shading.page;
    vertex.grey = grey_;
    out.Add(vertex);
  }
  ClipAndEmit(out);
}

// Makes count - 2 triangles that share the first corner, 0 1 2 and 0 2 3 for a quad, so the
// polygon must be convex. Extending the last command relies on its run reaching to the end of the
// indices.
void UiPainter::EmitFan(std::span<const PaintVertex> polygon) {
  const auto first = static_cast<uint32_t>(vertices_.size());
  vertices_.insert(vertices_.end(), polygon.begin(), polygon.end());
  for (uint32_t i = 2; i < polygon.size(); ++i)
    for (const uint32_t index : {first, first + i - 1, first + i}) indices_.push_back(index);
  commands_.back().end = indices_.size();
}

void UiPainter::ClipAndEmit(std::span<const PaintVertex> polygon) {
  const PixelRect& r = clips_.back().rect;
  Vec2 low = polygon[0].position;
  Vec2 high = low;
  for (const PaintVertex& vertex : polygon) {
    low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
    high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
  }
  // Polygons that just touch the clip from outside are dropped too. Those entirely inside skip the
  // cutting and its copy.
  if (high.x <= r.x || low.x >= r.Right() || high.y <= r.y || low.y >= r.Top()) return;
  if (low.x >= r.x && high.x <= r.Right() && low.y >= r.y && high.y <= r.Top())
    return ApplyRoundedClip(polygon, low, high);
  Polygon<PaintVertex> cut(polygon);
  cut.Clip(r);
  // The bounds are those before cutting. They can only be too large, which at worst costs an
  // unneeded pass for rounded corners.
  if (cut.count > 2) ApplyRoundedClip(cut, low, high);
}

void UiPainter::ApplyRoundedClip(std::span<const PaintVertex> polygon, Vec2 low, Vec2 high) {
  const RoundBox& round = clips_.back().round;
  const PixelRect& box = round.box;
  const float maxRadius = std::max({round.radii.left, round.radii.top, round.radii.right, round.radii.bottom});
  // The straight edges are already cut by the clip rectangle, which lies within the rounded box,
  // so just polygons that reach a corner need more.
  const bool isBetweenCorners = (low.x >= box.x + maxRadius && high.x <= box.Right() - maxRadius) ||
                                (low.y >= box.y + maxRadius && high.y <= box.Top() - maxRadius);
  // A vertex holds one rounded box, so shapes with a radius or stroke keep their own and get the
  // rectangular clip alone. The first vertex speaks for the whole polygon.
  if (round.IsPlain() || isBetweenCorners || polygon[0].radius > 0 || polygon[0].stroke > 0) return EmitFan(polygon);

  // The clip's rounded corners apply to geometry that has none of its own, with one radius per quadrant.
  const Vec2 center{box.x + box.width / 2, box.y + box.height / 2};
  const Vec2 half{box.width / 2, box.height / 2};
  const auto& [c1, c2, c3, c4] = round.radii;
  const bool equalRadii = c1 == c2 && c2 == c3 && c3 == c4;
  // In the order upper left, upper right, lower left, lower right. With equal radii one box
  // describes all four corners, so nothing is split.
  for (int quadrant = 0; quadrant < (equalRadii ? 1 : 4); ++quadrant) {
    Polygon<PaintVertex> piece(polygon);
    const bool isLeft = quadrant % 2 == 0;
    const bool isUpper = quadrant < 2;
    if (!equalRadii) {
      piece.Clip(center, {isLeft ? -1.0f : 1.0f, 0});
      piece.Clip(center, {0, isUpper ? -1.0f : 1.0f});
      if (piece.count < 3) continue;
    }
    for (size_t i = 0; i < piece.count; ++i) {
      // No scaling here, unlike in BuildVertices: positions and the clip box are both in screen
      // pixels already.
      piece.corners[i].local = piece.corners[i].position - center;
      piece.corners[i].half = half;
      piece.corners[i].radius = QuadrantRadius(round.radii, isLeft, isUpper);
      piece.corners[i].stroke = 0;
    }
    EmitFan(piece);
  }
}

// ---- painting ----

void UiPainter::Fill(const PixelRect& part, const RoundBox& shape, const Brush& brush) {
  // The brush spans the whole box and not `part`, so a shape painted in pieces shows one
  // continuous gradient.
  Paint(part, shape, {shape.box, &brush});
}

// Just the overlap with the shape is painted, but the texture stays mapped over `rect`, so it is
// cropped and not squeezed.
void UiPainter::Sprite(const PixelRect& rect, const AtlasRegion& picture, const RoundBox& shape, const Brush& tint) {
  constexpr float side = Atlas::kPageSize;
  Paint(Intersection(rect, shape.box), shape,
        {rect, &tint, PaintVertex::kSprite, static_cast<uint8_t>(picture.page), picture.corner / side,
         picture.size / side});
}

void UiPainter::Mask(const PixelRect& rect, const AtlasRegion& mask, const Color& color, bool isGlyph) {
  if (mask.size.x == 0) return;
  constexpr float side = Atlas::kPageSize;
  const uint8_t source = isGlyph ? PaintVertex::kGlyph : PaintVertex::kIcon;
  const uint8_t page = static_cast<uint8_t>(mask.page);
  const Vec2 corner = mask.corner / side;
  const Vec2 size = mask.size / side;
  if (sector_.on) {
    // A sector can cut the quad into other polygons, so this takes the general stages. The default
    // box parameters mean no rounded box.
    const Brush brush(color);
    return ClipToSector(CornersOf(rect), {}, {rect, &brush, source, page, corner, size});
  }
  // Fast path: most of a screen's triangles are glyphs.
  const Affine& transform = transforms_.back();
  PaintVertex vertex{};
  PackColor(Premultiplied(color), vertex.color);
  vertex.radius = -1;
  vertex.source = source;
  vertex.page = page;
  vertex.grey = grey_;
  std::array<PaintVertex, 4> quad;
  // Same order of corners as CornersOf. A single colour needs no splitting, so the quad can go
  // straight to clipping.
  constexpr Vec2 kUnitQuad[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  for (size_t i = 0; i < 4; ++i) {
    quad[i] = vertex;
    quad[i].position = transform(Vec2{rect.x, rect.y} + Vec2{rect.width, rect.height} * kUnitQuad[i]);
    quad[i].uv = corner + size * kUnitQuad[i];
  }
  ClipAndEmit(quad);
}

void UiPainter::Picture(const PixelRect& rect, const Asset<engine::Picture>& picture, const Rect& uv,
                        const RoundBox& shape, const Brush& tint, bool premultiplied) {
  // Must come before Paint, so that the triangles land in the run that has this picture.
  BindPicture(picture);
  Paint(Intersection(rect, shape.box), shape,
        {rect,
         &tint,
         premultiplied ? PaintVertex::kPremultiplied : PaintVertex::kPicture,
         0,
         {uv.x, uv.y},
         {uv.width, uv.height}});
}

// Each triangle gets vertices of its own, because it is clipped alone. Indices must lie within
// `vertices`; one or two left over at the end are ignored. The current sector has no effect here.
void UiPainter::Triangles(std::span<const MeshVertex> vertices, std::span<const uint32_t> indices,
                          const Asset<engine::Picture>& picture) {
  if (picture) BindPicture(picture);
  const Affine& transform = transforms_.back();
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    std::array<PaintVertex, 3> triangle{};
    for (size_t k = 0; k < 3; ++k) {
      const MeshVertex& point = vertices[indices[i + k]];
      PaintVertex& vertex = triangle[k];
      vertex.position = transform(point.position);
      vertex.uv = point.uv;
      PackColor(Premultiplied(point.color), vertex.color);
      vertex.radius = -1;
      vertex.source = picture ? PaintVertex::kPicture : PaintVertex::kNone;
      vertex.grey = grey_;
    }
    ClipAndEmit(triangle);
  }
}

void UiPainter::Blur(const PixelRect& rect, float radius, const Color& tint) {
  // A rotated rectangle blurs its upright bounds. Tint, grey and scale are resolved now, as the
  // command has no vertices to carry them.
  const PixelRect area = Intersection(TransformedBounds(rect, transforms_.back()), clips_.back().rect);
  if (area.width <= 0 || area.height <= 0) return;
  PushCommand({.kind = Command::kBlur,
               .area = area,
               .amount = radius * transforms_.back().Scale(),
               .grey = static_cast<float>(grey_) / 255,
               .color = Premultiplied(tint) * tints_.back()});
}

void UiPainter::Arc(Vec2 center, float radius, float from, float to, float width, const Color& color) {
  if (from == to) return;
  // The ring lies inside this circle: radius 20 and width 4 give an outer radius of 22 and an
  // inner one of 18.
  const float outer = radius + width / 2;
  const PixelRect box{center.x - outer, center.y - outer, 2 * outer, 2 * outer};
  const PixelRect around{box.x - 1, box.y - 1, box.width + 2, box.height + 2};  // margin for anti-aliasing
  // Restored at the end, so an arc may be drawn while a sector is in force; meanwhile its own
  // sector replaces that one.
  const Sector before = sector_;
  PushSector(center, from, to);
  Fill(around, {box, {outer, outer, outer, outer}, width}, Brush(color));
  sector_ = before;
}

// A triangle strip four vertices wide, whose transparent outer vertices give a one-pixel anti-aliased edge. Joins are
// mitred, so curves must be finely tessellated.
void UiPainter::Line(std::span<const Vec2> points, float width, bool closed, const Color& color) {
  struct Row {
    Vec2 position;
    Vec2 side;
    bool transparent;
  };
  const size_t n = points.size();
  if (n < 2) return;
  std::vector<Row> rows;
  // An open line needs n + 2 rows, for the extra one at each end, and a closed one n + 1.
  rows.reserve(n + 3);
  for (size_t i = 0; i < n; ++i) {
    const Vec2 current = points[i];
    const Vec2 before = closed || i ? points[(i + n - 1) % n] : current;
    const Vec2 after = closed || i + 1 < n ? points[(i + 1) % n] : current;
    // At the ends of an open line, and where two points coincide, the missing direction is taken
    // from the other neighbour.
    const Vec2 in = (before == current ? after - current : current - before).Normalized();
    const Vec2 out = (after == current ? current - before : after - current).Normalized();
    const Vec2 along = (in + out).Normalized();
    constexpr float kMinMiterCosine = 0.4f;  // limits the spikes at sharp joins
    // Lengthened so that the stroke keeps its width through the bend. At a right angle the cosine
    // is 0.71 and the side 1.41 long; the limit caps it at 1 / 0.4 = 2.5.
    const Vec2 side = Vec2{-along.y, along.x} * (1 / std::max(kMinMiterCosine, Dot(along, in)));
    const bool isFirst = !closed && i == 0;
    const bool isLast = !closed && i + 1 == n;
    if (isFirst) rows.push_back({current - along * 0.5f, side, true});
    float inset = 0;
    // The opaque row moves half a unit inwards and the transparent one half a unit outwards, so
    // the fade is centred on the end point.
    if (isFirst) inset = 0.5f;
    if (isLast) inset = -0.5f;
    rows.push_back({current + along * inset, side, false});
    if (isLast) rows.push_back({current + along * 0.5f, side, true});
  }
  // Repeats the first row, so the last span leads back to the start.
  if (closed) rows.push_back(rows.front());

  const Affine& transform = transforms_.back();
  PaintVertex solid{};
  PaintVertex transparent{};
  PackColor(Premultiplied(color), solid.color);
  solid.radius = transparent.radius = -1;
  const float half = width / 2;
  // The fade straddles the nominal edge: width 3 gives -2, -1, 1 and 2, opaque between the inner
  // two.
  const float offsets[] = {-half - 0.5f, -half + 0.5f, half - 0.5f, half + 0.5f};
  const auto corner = [&](const Row& row, int i) {
    PaintVertex vertex = row.transparent || i == 0 || i == 3 ? transparent : solid;
    vertex.position = transform(row.position + row.side * offsets[i]);
    return vertex;
  };
  for (size_t r = 0; r + 1 < rows.size(); ++r)
    for (int i = 0; i < 3; ++i)
      ClipAndEmit(
          std::array{corner(rows[r], i), corner(rows[r], i + 1), corner(rows[r + 1], i + 1), corner(rows[r + 1], i)});
}

// Works on vertices after clipping, so their number and positions depend on the clip. The tint
// must be the one in force when they were painted. Without vertices from `first` on, `edit` gets
// an empty span.
void UiPainter::Recolor(size_t first, const std::function<void(std::span<ColoredVertex>)>& edit) {
  const Color tint = tints_.back();
  std::vector<ColoredVertex> corners;
  for (size_t i = first; i < vertices_.size(); ++i) {
    const uint8_t* c = vertices_[i].color;
    // Avoids a division by 0 for transparent vertices, whose colour is 0 anyway.
    const float a = std::max<float>(c[3], 1);
    corners.push_back({vertices_[i].position,
                       {static_cast<float>(c[0]) / a, static_cast<float>(c[1]) / a, static_cast<float>(c[2]) / a,
                        tint.a > 0 ? static_cast<float>(c[3]) / 255 / tint.a : 0}});
  }
  edit(corners);
  for (size_t i = 0; i < corners.size(); ++i) PackColor(Premultiplied(corners[i].color), vertices_[first + i].color);
}

}  // namespace engine
