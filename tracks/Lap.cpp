/*
 * Turns a drawing's corners into a closed lap of evenly spaced stations, and answers queries about
 * places along it. Each corner becomes an arc in its own coordinates, the arcs are placed with
 * straights between them, and the resulting loop is resampled from the start line on. Heights and
 * widths come after that because they are looked up by station, and the checks for crossings and
 * grid slope come last because they need both. Problems go to the shared report, which also ends
 * construction early, so the queries have stations to work on only after a successful build.
 */
#include "tracks/Lap.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "tracks/LapCurve.hpp"

namespace tracks {

namespace {

constexpr float kStep = 0.5f;         ///< m, integration step of the arcs
constexpr float kMinInnerRadius = 4;  ///< m, of the road's inner edge
constexpr float kHeadroom = 6;        ///< m, between a road and one that crosses it
constexpr float kGridSlope = 0.025f;  ///< maximum gradient; parked cars roll on more
constexpr float kGridLength = 310;    ///< m behind the line: 30 grid slots

std::string Metres(float value) {
  return std::to_string(RoundToInt(value)) + " m";
}

Vec2 RotateClockwise(Vec2 v, float radians) {  ///< to the right
  const float c = std::cos(radians);
  const float s = std::sin(radians);
  return {v.x * c + v.y * s, v.y * c - v.x * s};
}

/// Curvature as a fraction of the arc's maximum: a smoothstep ramp at entry and exit.
float CurvatureRamp(float fraction, float ease) {
  // Each ramp takes half of the eased share: with an ease of 0.4 the curvature rises over the
  // first 20% of the arc and falls over the last 20%.
  const float ramp = ease / 2;
  const float in = std::min(fraction, 1 - fraction);
  if (in >= ramp) return 1;
  const float t = in / ramp;
  return t * t * (3 - 2 * t);
}

// Degrees. A radius of 100 m gives 2.5; the cap of 4 applies below about 39 m.
float DefaultBankAngle(float radius) {
  return std::min(4.0f, 25 / std::sqrt(radius));
}

/// A point of the centre line, before heights and widths.
struct CurvePoint {
  Vec2 at;
  Vec2 forward;
  float curvature;
  float crossSlope;
};

/// The curve at a corner, in coordinates of its own: it begins at the origin and heads along y.
struct Arc {
  float length;   ///< m
  float tangent;  ///< m from the corner to each end
  std::vector<CurvePoint> points;
};

/// The densely sampled centre line from the first corner on.
struct CentreLine {
  std::vector<CurvePoint> points;
  std::vector<float> middles;  ///< m to the middle of each corner
  float length = 0;
};

/// From a corner to the next.
Vec2 WayFrom(const std::vector<Corner>& corners, size_t i) {
  return corners[(i + 1) % corners.size()].at - corners[i % corners.size()].at;
}

void CheckCorner(const Corner& corner, float turn, float halfWidth, Report& report) {
  // Near 180 degrees the divisor of the tangent in MakeArc approaches zero, and the ends of the
  // arc would move far away from the corner.
  if (std::abs(turn) > 165 * kDegrees) report.Add(0, "'" + corner.name + "' turns back on itself: make it two corners");
  // A 12 m wide road has a half width of 6 m, so its centre line needs a radius of at least 10 m.
  if (corner.radius < halfWidth + kMinInnerRadius)
    report.Add(0, "'" + corner.name + "' is too tight for its road: its radius is " + Metres(corner.radius) +
                      " and must be " + Metres(halfWidth + kMinInnerRadius) + " or more");
}

// Integrates the heading, then the position, along the arc. A positive turn is to the right, and
// so is positive curvature.
Arc MakeArc(const Corner& corner, float turn) {
  const float ease = std::clamp(corner.ease, 0.05f, 1.0f);
  Arc arc;
  // Each ramp averages half the full curvature, so the whole arc averages 1 - ease / 2 of it and
  // must be longer by that factor to complete the turn. For 90 degrees at 50 m with an ease of 0.4
  // that is 78.5 / 0.8 = 98 m.
  arc.length = std::abs(turn) * corner.radius / (1 - ease / 2);
  // At least two steps, so that even a corner without a turn, whose arc has no length, gets its
  // points and no division by zero.
  const int steps = std::max(2, TruncateToInt(arc.length / kStep));
  const float step = arc.length / static_cast<float>(steps);
  const float side = turn < 0 ? -1.0f : 1.0f;
  const float bank = std::tan((IsGiven(corner.bank) ? corner.bank : DefaultBankAngle(corner.radius)) * kDegrees);
  Vec2 at;
  float heading = 0;
  for (int k = 0; k <= steps; ++k) {
    const float fraction = static_cast<float>(k) / static_cast<float>(steps);
    const float steering = CurvatureRamp(fraction, ease);
    // The cross slope has the opposite sign of the curvature: in a right turn the right side,
    // which is the inner one, lies lower. It fades in and out with the steering, so the straights
    // are flat.
    arc.points.push_back(
        {at, RotateClockwise({0, 1}, heading), side * steering / corner.radius, -side * steering * bank});
    // The heading half a step on, from the curvature there. Moving along it follows the curve more
    // closely than the heading at the beginning of the step would.
    const float middle =
        heading + side * CurvatureRamp(fraction + 0.5f / static_cast<float>(steps), ease) * step / corner.radius / 2;
    at += RotateClockwise({0, 1}, middle) * step;
    // The middle is half the step's turn ahead, so this adds the whole turn.
    heading = 2 * middle - heading;
  }
  // The arc is symmetric, so both ends are equally far from the corner, at a distance T. The end
  // lies at y = T + T cos(heading), which is solved for T here. A plain quarter circle of 50 m
  // ends at y = 50 and gives T = 50.
  arc.tangent = arc.points.back().at.y / (1 + std::cos(heading));
  return arc;
}

/// Places the arcs at their corners, with straights between them.
CentreLine JoinArcs(const std::vector<Corner>& corners, const std::vector<Arc>& arcs, Report& report) {
  CentreLine line;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Arc& arc = arcs[i];
    const size_t next = (i + 1) % corners.size();
    const float room = WayFrom(corners, i).Length();
    const float straight = room - arc.tangent - arcs[next].tangent;
    // Neighbouring arcs share the way between their corners, so both tangents must fit into it.
    // The loop goes on after a report to find other such pairs; the caller then discards the line.
    if (straight < 0)
      report.Add(0, "the bends of '" + corners[i].name + "' and '" + corners[next].name + "' need " +
                        Metres(arc.tangent + arcs[next].tangent) + " between the corners, there are " + Metres(room));
    const Vec2 in = WayFrom(corners, i + corners.size() - 1).Normalized();
    const Vec2 begin = corners[i].at - in * arc.tangent;
    const float heading = std::atan2(in.x, in.y);
    line.middles.push_back(line.length + arc.length / 2);
    // Only arcs add points. A straight is the gap between the last point of one arc and the first
    // of the next, which Resample fills by interpolation.
    for (const CurvePoint& point : arc.points)
      line.points.push_back({begin + RotateClockwise(point.at, heading), RotateClockwise(point.forward, heading),
                             point.curvature, point.crossSlope});
    line.length += arc.length + std::max(0.0f, straight);
  }
  return line;
}

/// Stations at equal distances, from the start line on.
std::vector<Lap::Station> Resample(const CentreLine& line, float start) {
  const std::vector<CurvePoint>& points = line.points;
  // Distance along the chords up to each point. The extra last entry leads back to the first point
  // and closes the loop.
  std::vector<float> travelled{0};
  for (size_t i = 1; i <= points.size(); ++i)
    travelled.push_back(travelled.back() + Distance(points[i % points.size()].at, points[i - 1].at));
  // Chords are slightly shorter than the arcs they span, so distances in terms of the nominal
  // length are scaled to fit the table.
  const float scale = travelled.back() / line.length;
  // One station per metre, nearly: a lap of 1000.4 m gets 1000 stations, 1.0004 m apart.
  std::vector<Lap::Station> stations(static_cast<size_t>(RoundToInt(line.length)));
  for (size_t i = 0; i < stations.size(); ++i) {
    const float along =
        Repeat(start + line.length * static_cast<float>(i) / static_cast<float>(stations.size()), line.length) * scale;
    // Finds the first entry beyond the distance. Leaving the last entry out of the search keeps
    // the index within the table even if rounding reaches its end, and the leading 0 ensures that
    // there is an entry before. Points that coincide are skipped, so the interpolation has a span
    // to divide by.
    const auto later = std::upper_bound(travelled.begin(), travelled.end() - 1, along);
    const size_t to = static_cast<size_t>(later - travelled.begin());
    const size_t from = to - 1;
    const CurvePoint& a = points[from];
    const CurvePoint& b = points[to % points.size()];
    const float t = InverseLerp(travelled[from], travelled[to], along);
    const Vec2 at = Lerp(a.at, b.at, t);
    const Vec2 forward = Lerp(a.forward, b.forward, t).Normalized();
    // Height and half width stay 0 until SetHeights.
    stations[i] = {{at.x, 0, at.y},
                   {forward.x, 0, forward.y},
                   {forward.y, 0, -forward.x},
                   Lerp(a.curvature, b.curvature, t),
                   0,
                   Lerp(a.crossSlope, b.crossSlope, t)};
  }
  return stations;
}

}  // namespace

Lap::Lap(const TrackDrawing& drawing, Report& report) : report_(report) {
  if (drawing.corners.size() < 3) {
    report.Add(0, "a lap needs three corners or more");
    return;
  }
  BuildCentreLine(drawing);
  if (!report.Ok()) return;
  SetHeights(drawing);
  Check();
}

void Lap::BuildCentreLine(const TrackDrawing& drawing) {
  const std::vector<Corner>& corners = drawing.corners;
  std::vector<Arc> arcs;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Vec2 in = WayFrom(corners, i + corners.size() - 1).Normalized();
    const Vec2 out = WayFrom(corners, i).Normalized();
    // The angle from the way in to the way out, positive to the right: coming along y and leaving
    // along x gives +90 degrees.
    const float turn = std::atan2(out.x * in.y - out.y * in.x, Dot(in, out));
    const float width = IsGiven(corners[i].width) ? corners[i].width : drawing.width;
    CheckCorner(corners[i], turn, width / 2, report_);
    arcs.push_back(MakeArc(corners[i], turn));
  }
  const CentreLine line = JoinArcs(corners, arcs, report_);
  if (!report_.Ok()) return;

  length_ = line.length;
  // Measured from the beginning of the first arc at first. Along needs these and the length to
  // find the start line, after which they are shifted to count from it.
  for (size_t i = 0; i < corners.size(); ++i) corners_.push_back({corners[i].name, line.middles[i]});
  const float start = Along(drawing.start);
  for (auto& [name, along] : corners_) along = Repeat(along - start, length_);
  stations_ = Resample(line, start);
}

void Lap::SetHeights(const TrackDrawing& drawing) {
  std::vector<LapCurve::Key> heights;
  std::vector<LapCurve::Key> widths;
  for (size_t i = 0; i < corners_.size(); ++i) {
    const Corner& corner = drawing.corners[i];
    // Corners without a height add no key, so the curve passes them by; a missing width falls back
    // to that of the drawing.
    if (IsGiven(corner.height)) heights.push_back({corners_[i].second, corner.height});
    widths.push_back({corners_[i].second, IsGiven(corner.width) ? corner.width : drawing.width});
  }
  const LapCurve height(heights, length_);
  const LapCurve width(widths, length_);
  const size_t count = stations_.size();
  std::vector<float> unsmoothed;
  for (size_t i = 0; i < count; ++i) unsmoothed.push_back(height.At(static_cast<float>(i)));
  // A Gaussian filter rounds off crests and dips, or cars would jump.
  constexpr int kReach = 24;
  for (size_t i = 0; i < count; ++i) {
    float sum = 0;
    float weights = 0;
    for (int k = -kReach; k <= kReach; ++k) {
      const float weight = std::exp(-Square(static_cast<float>(k) / 10));
      // Adding the count before the negative offset wraps round the start line: with 500 stations,
      // station 3 and an offset of -10 give 493. The weight has dropped to 0.3% at the ends of the
      // reach.
      sum += weight * unsmoothed[(i + count + static_cast<size_t>(k)) % count];
      weights += weight;
    }
    stations_[i].position.y = sum / weights;
    stations_[i].half = width.At(static_cast<float>(i)) / 2;
  }
  // Needs the smoothed heights of both neighbours, hence a loop of its own. The direction now
  // includes the gradient, while the right vector stays level.
  for (size_t i = 0; i < count; ++i)
    stations_[i].forward = (At(i + 1).position - At(i + count - 1).position).Normalized();
}

void Lap::Check() const {
  const int count = static_cast<int>(stations_.size());
  const auto at = [&](int i) -> const Station& { return At(static_cast<size_t>(i)); };

  constexpr int kCoarse = 4;
  int reported = -1000;
  for (int i = 0; i < count; i += kCoarse)
    for (int k = i + 60; k < std::min(count, i + count - 60); k += kCoarse) {
      const Station& a = at(i);
      const Station& b = at(k);
      const Vec3 off = b.position - a.position;
      if (std::abs(off.y) >= kHeadroom || Square(off.x) + Square(off.z) > Square(a.half + b.half + 1)) continue;
      if (i - reported > 40)
        report_.Add(0, "the track meets itself at one height, at " + Name(static_cast<float>(i)) + " and " +
                           Name(static_cast<float>(k)) + ": leave " + Metres(kHeadroom) + " between");
      // Moves on with every hit, reported or not, so a long stretch side by side gives one message
      // instead of one for each station.
      reported = i;
      break;
    }

  for (int back = 0; back < static_cast<int>(kGridLength); ++back) {
    const Station& station = at(count - back % count);
    // The direction has unit length, so its y is the sine of the slope; uphill and downhill count
    // alike.
    if (std::abs(station.forward.y) <= kGridSlope) continue;
    report_.Add(0, "the grid lies on a slope, " + Metres(static_cast<float>(back)) + " behind the line (" +
                       Name(static_cast<float>(count - back)) + "): cars would roll away");
    break;
  }
}

size_t Lap::Index(float along) const {
  const float fraction = Repeat(along, length_) / length_;
  // The modulo catches a product that rounds up to the number of stations.
  return static_cast<size_t>(fraction * static_cast<float>(stations_.size())) % stations_.size();
}

Lap::Station Lap::Interpolate(float along) const {
  const float position = Repeat(along, length_) / length_ * static_cast<float>(stations_.size());
  const auto first = static_cast<size_t>(position);
  const float t = position - static_cast<float>(first);
  const Station& a = At(first);
  const Station& b = At(first + 1);
  return {Lerp(a.position, b.position, t),
          Lerp(a.forward, b.forward, t).Normalized(),
          Lerp(a.right, b.right, t).Normalized(),
          Lerp(a.curvature, b.curvature, t),
          Lerp(a.half, b.half, t),
          Lerp(a.crossSlope, b.crossSlope, t)};
}

// Metres after the named corner's middle, or from the origin if no corner is named; negative
// values lie before it. On a lap of 1000 m, 100 m after a corner at 950 is 50. An unknown name is
// reported and yields 0.
float Lap::Along(const LapPosition& position) const {
  if (position.corner.empty()) return Repeat(position.after, length_);
  for (const auto& [name, along] : corners_)
    if (name == position.corner) return Repeat(along + position.after, length_);
  report_.Add(0, "there is no corner '" + position.corner + "'");
  return 0;
}

std::string Lap::Name(float along) const {
  const std::pair<std::string, float>* nearest = &corners_.front();
  // Signed distance the shorter way round. On a lap of 1000 m with a corner at 990, a place at 10
  // is +20 and one at 970 is -20.
  const auto off = [&](const auto& corner) {
    const float forward = Repeat(along - corner.second, length_);
    return forward > length_ / 2 ? forward - length_ : forward;
  };
  for (const auto& corner : corners_)
    if (std::abs(off(corner)) < std::abs(off(*nearest))) nearest = &corner;
  const int metres = RoundToInt(off(*nearest));
  return nearest->first + (metres < 0 ? " " : " +") + std::to_string(metres);
}

// Positive metres are to the right. The cross slope acts up to 1.5 m beyond the road's edge, and
// further out the height stays constant: with a half width of 6 and a slope of -0.04, a point 10 m
// out is 7.5 * 0.04 = 0.3 m lower.
Vec3 Lap::LateralPoint(const Station& station, float metres) {
  const float edge = station.half + 1.5f;
  return station.position + station.right * metres + Vec3::kUp * (std::clamp(metres, -edge, edge) * station.crossSlope);
}

Pose Lap::PoseAt(float along, float aside) const {
  const Station station = Interpolate(along);
  // Tilting the right vector by the cross slope makes the cross product with the direction the
  // road's normal, so the pose leans with the bank and the gradient.
  const Vec3 across = station.right + Vec3::kUp * station.crossSlope;
  return {LateralPoint(station, aside), Quat::Look(station.forward, Cross(station.forward, across)), Vec3::kOne};
}

bool Lap::IsClockwise() const {
  float turn = 0;
  // Stations are evenly spaced, so the sum of their curvatures is proportional to the net turn of
  // the lap, and its sign tells the direction.
  for (const Station& station : stations_) turn += station.curvature;
  return turn > 0;
}

}  // namespace tracks
