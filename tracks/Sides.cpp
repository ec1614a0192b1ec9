/*
 * Works out, metre by metre on both sides of the road, how far kerb, verge, run-off and barrier
 * reach and which grounds and barriers they use. The constructor's order matters: the speed
 * profile gives the braking values, these widen the default verges outside bends, the drawing's
 * stretches override the result, and kerbs follow. Clamping comes last, because it cuts the wanted
 * widths where parts of the lap lie close together. Verges keep plain pointers into the
 * surroundings, which must outlive the Sides object with their lists unchanged.
 */
#include "tracks/Sides.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "tracks/Speeds.hpp"

namespace tracks {

namespace {

constexpr int kBisectionSteps = 7;
constexpr float kKerb = 1.1f;              ///< m
constexpr float kMaxBarrierTaper = 0.25f;  ///< m sideways per metre along the road

/// Morphological dilation along the lap; a negative distance erodes.
void Dilate(std::vector<bool>& on, int metres) {
  // Decisions read this copy, because reading `on` while it changes would let a run spread on and
  // on. Indices wrap at the start line, so `metres` must not exceed the number of stations.
  const std::vector<bool> before = on;
  const int count = static_cast<int>(on.size());
  const bool grows = metres > 0;
  for (int i = 0; i < count; ++i)
    if (before[static_cast<size_t>(i)] == grows)
      for (int k = -std::abs(metres); k <= std::abs(metres); ++k)
        on[static_cast<size_t>((i + k + count) % count)] = grows;
}

/// Limits the change between stations to `step` by lowering the larger values.
void LimitSlope(std::vector<float>& values, float step) {
  const size_t count = values.size();
  // The list is a ring, so a second round carries limits found near its end past station 0. With a
  // step of 0.2, a 1.1 m kerb after zeros becomes 0.2, 0.4, 0.6, 0.8, 1.0, 1.1.
  for (size_t i = 0; i < 2 * count; ++i)
    values[(i + 1) % count] = std::min(values[(i + 1) % count], values[i % count] + step);
  for (size_t i = 2 * count; i > 0; --i)
    values[(i - 1) % count] = std::min(values[(i - 1) % count], values[i % count] + step);
}

template <class T>
const T* Find(const std::vector<T>& all, const std::string& name) {
  for (const T& one : all)
    if (one.name == name) return &one;
  return nullptr;
}

}  // namespace

const Ground* Surroundings::FindGround(const std::string& name) const {
  return Find(grounds, name);
}
const Barrier* Surroundings::FindBarrier(const std::string& name) const {
  return Find(barriers, name);
}
const Lining* Surroundings::FindLining(const std::string& name) const {
  return Find(linings, name);
}

namespace {

/// Reports a name that the surroundings don't have. None is a name too.
template <class T>
const T* Known(const T* found, const std::string& name, Report& report) {
  if (!found && !name.empty() && name != "None") report.Add(0, "the surroundings have no '" + name + "'");
  return found;
}

}  // namespace

Sides::Sides(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, Report& report) {
  ComputeSpeedProfile(lap);
  SetUsualVerges(surroundings, lap, report);
  // After an error the verges stay as SetUsualVerges left them, without kerbs, `soft` or `outer`,
  // so the report must be checked before use.
  if (!report.Ok()) return;
  // Where stretches overlap the later one wins, except that none can take a bridge away again.
  for (const Stretch& stretch : drawing.stretches) ChangeStretch(stretch, surroundings, lap, report);
  CheckClosed(lap, report);
  if (!surroundings.kerb.empty()) PlaceKerbs(lap);
  ClampWidths(lap, surroundings);
}

/// On the outside of bends, barriers stand farther away where cars brake hard.
void Sides::SetUsualVerges(const Surroundings& surroundings, const Lap& lap, Report& report) {
  constexpr float kStraight = 1 / 400.0f;  // 1/m
  constexpr int kAroundBends = 20;         // m
  constexpr float kHardBraking = 0.35f;
  const auto ground = [&](const std::string& name) { return Known(surroundings.FindGround(name), name, report); };
  const auto barrier = [&](const std::string& name) { return Known(surroundings.FindBarrier(name), name, report); };
  Verge usual;
  usual.ground = ground(surroundings.vergeGround);
  usual.runOff = ground(surroundings.runOffGround);
  usual.apron = ground(surroundings.apronGround);
  usual.kind = barrier(surroundings.barrier);
  usual.barrier = surroundings.verge;
  const Barrier* const soft = barrier(surroundings.runOffBarrier);
  for (int side = 0; side < 2; ++side) {
    std::vector<Verge>& verges = verges_[static_cast<size_t>(side)];
    verges.assign(lap.Count(), usual);
    std::vector<bool> outside(lap.Count());
    // Positive curvature bends to the right, so its outside is side 0, the left. Only radii below
    // 400 m count.
    for (size_t i = 0; i < lap.Count(); ++i) outside[i] = lap.At(i).curvature * (side ? -1.0f : 1.0f) > kStraight;
    Dilate(outside, kAroundBends);
    for (size_t i = 0; i < lap.Count(); ++i) {
      if (!outside[i]) continue;
      // A verge of 5 m with 12 m of run-off and braking at 0.5 puts the barrier at 11 m.
      verges[i].barrier += surroundings.runOff * Braking(i);
      if (soft && Braking(i) > kHardBraking) verges[i].kind = soft;
    }
  }
}

void Sides::ChangeStretch(const Stretch& stretch, const Surroundings& surroundings, const Lap& lap, Report& report) {
  const Ground* ground = Known(surroundings.FindGround(stretch.ground), stretch.ground, report);
  const Barrier* barrier = Known(surroundings.FindBarrier(stretch.barrier), stretch.barrier, report);
  const Lining* lining = Known(surroundings.FindLining(stretch.lining), stretch.lining, report);
  const size_t from = lap.Index(lap.Along(stretch.from));
  const size_t to = lap.Index(lap.Along(stretch.to));
  for (int side = 0; side < 2; ++side) {
    if (stretch.side != Side::Both && (stretch.side == Side::Right) != (side == 1)) continue;
    // `to` is excluded and the walk wraps: on a lap of 1000 stations, 990 to 10 covers 20 of them.
    // Equal ends change nothing.
    for (size_t i = from; i != to; i = (i + 1) % lap.Count()) {
      Verge& verge = verges_[static_cast<size_t>(side)][i];
      if (IsGiven(stretch.verge)) verge.barrier = stretch.verge;
      // Equal grounds make ClampWidths leave out the separate run-off strip.
      if (!stretch.ground.empty()) verge.ground = verge.runOff = ground;
      if (!stretch.barrier.empty()) verge.kind = barrier;
      if (stretch.bridge) verge.bridge = true;
      if (!stretch.lining.empty()) verge.lining = lining;
    }
  }
}

void Sides::CheckClosed(const Lap& lap, Report& report) const {
  for (size_t i = 0; i < lap.Count() && report.Ok(); ++i)
    if (!At(0, i).kind || !At(1, i).kind)
      report.Add(0, std::string(At(0, i).kind ? "the right" : "the left") + " side is open at " +
                        lap.Name(static_cast<float>(i)) + "; without a barrier cars fall out of the world");
}

void Sides::ComputeSpeedProfile(const Lap& lap) {
  const size_t count = lap.Count();
  std::vector<float> bends;
  for (size_t i = 0; i < count; ++i) bends.push_back(lap.At(i).curvature);
  speeds_ = Speeds(bends, 1);
  for (size_t i = 0; i < count; ++i) {
    float before = 0;
    for (size_t back = 0; back < 140; back += 4) before = std::max(before, speeds_[(i + count - back) % count]);
    // Losing up to 4 m/s counts as no braking and 30 m/s as full: from 60 down to 43 m/s gives (60
    // - 43 - 4) / 26 = 0.5.
    braking_.push_back(Clamp01((before - speeds_[i] - 4) / 26));
  }
}

void Sides::PlaceKerbs(const Lap& lap) {
  const size_t count = lap.Count();
  for (int side = 0; side < 2; ++side) {
    const float inwards = side ? 1.0f : -1.0f;
    std::vector<bool> on(count);
    for (size_t i = 0; i < count; ++i) {
      const float curvature = lap.At(i).curvature * inwards;
      if (curvature > 1 / 160.0f) on[i] = true;  // apex kerb
      // Exit kerb, where cars run wide.
      const float before = lap.At(i + count - 25).curvature * inwards;
      // If the bend had a radius of 100 m 25 stations back, its outer side gets a kerb once the
      // radius exceeds about 143 m, where curvature is below 0.7 of 0.01.
      if (before < -1 / 130.0f && std::abs(lap.At(i).curvature) < std::abs(before) * 0.7f) on[i] = true;
    }
    // Closes gaps of up to 16 stations, then drops runs that were 8 or shorter, then grows the
    // rest back. Survivors end up 8 longer at both ends, so the taper below lies outside the
    // wanted run.
    Dilate(on, 8);
    Dilate(on, -12);
    Dilate(on, 12);
    std::vector<float> widths(count);
    for (size_t i = 0; i < count; ++i) widths[i] = on[i] ? kKerb : 0;
    LimitSlope(widths, 0.2f);
    for (size_t i = 0; i < count; ++i) verges_[static_cast<size_t>(side)][i].kerb = widths[i];
  }
}

/// Whether the point `away` metres to the right lies in this station's Voronoi region. Beyond it, verges would overlap.
static bool IsInOwnRegion(const Lap& lap, int index, float away) {
  const int count = static_cast<int>(lap.Count());
  const Lap::Station& station = lap.At(static_cast<size_t>(index));
  const Vec3 point = station.position + station.right * away;
  for (int i = 0; i < count; i += 3) {
    constexpr float kOtherLevel = 4.5f;  // m above or below
    const Vec3 off = lap.At(static_cast<size_t>(i)).position - point;
    if (std::abs(off.y) > kOtherLevel) continue;
    const int apart = std::min(std::abs(i - index), count - std::abs(i - index));
    // Near stations get some slack, since this station itself lies `away` metres off: at 10 m they
    // may be as close as 9.6 m. A parallel road 40 m away stops the reach at 19.5 m, where the
    // other road is still 20.5 m off.
    const float least = apart > 60 ? std::abs(away) + 1 : std::abs(away) * 0.97f - 0.1f;
    if (Square(off.x) + Square(off.z) < Square(least)) return false;
  }
  return true;
}

/// How far the verges on one side may reach from the centre line: `wanted`, or less.
static float ReachBeside(const Lap& lap, int index, int side, float wanted) {
  const Lap::Station& station = lap.At(static_cast<size_t>(index));
  const float outwards = side ? 1.0f : -1.0f;
  const float inner = station.curvature * outwards;
  // Inside a bend the cross-sections meet at its centre, so the reach ends at 85 % of the radius:
  // 17 m for a radius of 20 m.
  float high = inner > 0 ? std::min(wanted, 0.85f / inner) : wanted;
  if (IsInOwnRegion(lap, index, high * outwards)) return high;
  // The road's half width counts as fitting without a test; otherwise `low` takes only distances
  // that passed.
  float low = station.half;
  for (int step = 0; step < kBisectionSteps; ++step) {
    const float middle = (low + high) / 2;
    if (IsInOwnRegion(lap, index, middle * outwards))
      low = middle;
    else
      high = middle;
  }
  return low;
}

void Sides::ClampWidths(const Lap& lap, const Surroundings& surroundings) {
  for (int side = 0; side < 2; ++side) {
    std::vector<Verge>& verges = verges_[static_cast<size_t>(side)];
    std::vector<float> barriers;
    std::vector<float> outers;
    for (size_t i = 0; i < verges.size(); ++i) {
      const float half = lap.At(i).half;
      const float wanted = half + verges[i].barrier + surroundings.apron;
      const float room = std::max(0.0f, ReachBeside(lap, static_cast<int>(i), side, wanted) - half);
      // Where room is short, the apron shrinks too: with an apron of 1 m, 6 m of room allow a
      // barrier at 5 m, but 2 m allow 1.4 m instead of 1 m.
      barriers.push_back(std::min(verges[i].barrier, std::max(room - surroundings.apron, room * 0.7f)));
      outers.push_back(room);
    }
    LimitSlope(barriers, kMaxBarrierTaper);
    LimitSlope(outers, kMaxBarrierTaper * 2);
    for (size_t i = 0; i < verges.size(); ++i) {
      Verge& verge = verges[i];
      verge.barrier = barriers[i];
      // The two tapers run separately, so without this the outer edge could end up in front of the
      // barrier.
      verge.outer = std::max(barriers[i] + 0.05f, outers[i]);
      verge.kerb = std::min(verge.kerb, verge.barrier * 0.6f);
      const float grass = std::max(verge.kerb + 2, surroundings.verge);
      // With the barrier at 11 m and 5 m of grass, 6 m of run-off remain.
      const bool hasRunOff = verge.runOff && verge.runOff != verge.ground && verge.barrier > grass;
      verge.soft = hasRunOff ? grass : verge.barrier;
    }
  }
}

}  // namespace tracks
