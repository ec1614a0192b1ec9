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

Sides::Sides(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, Report& report) {
  const auto known = [&](const auto* found, const std::string& name) {
    if (!found && !name.empty() && name != "None") report.Add(0, "the surroundings have no '" + name + "'");
    return found;
  };
  const auto ground = [&](const std::string& name) { return known(surroundings.FindGround(name), name); };
  const auto barrier = [&](const std::string& name) { return known(surroundings.FindBarrier(name), name); };

  ComputeSpeedProfile(lap);
  Verge usual;
  usual.ground = ground(surroundings.vergeGround);
  usual.runOff = ground(surroundings.runOffGround);
  usual.apron = ground(surroundings.apronGround);
  usual.kind = barrier(surroundings.barrier);
  usual.barrier = surroundings.verge;
  const Barrier* const soft = barrier(surroundings.runOffBarrier);
  if (!report.Ok()) return;

  for (int side = 0; side < 2; ++side) {
    std::vector<Verge>& verges = verges_[static_cast<size_t>(side)];
    verges.assign(lap.Count(), usual);
    std::vector<bool> outside(lap.Count());
    for (size_t i = 0; i < lap.Count(); ++i) outside[i] = lap.At(i).curvature * (side ? -1.0f : 1.0f) > 1 / 400.0f;
    Dilate(outside, 20);
    for (size_t i = 0; i < lap.Count(); ++i) {
      if (!outside[i]) continue;
      verges[i].barrier += surroundings.runOff * Braking(i);
      if (soft && Braking(i) > 0.35f) verges[i].kind = soft;
    }
  }
  for (const Stretch& stretch : drawing.stretches) {
    const size_t from = lap.Index(lap.Along(stretch.from));
    const size_t to = lap.Index(lap.Along(stretch.to));
    for (int side = 0; side < 2; ++side) {
      if (stretch.side != Side::Both && (stretch.side == Side::Right) != (side == 1)) continue;
      for (size_t i = from; i != to; i = (i + 1) % lap.Count()) {
        Verge& verge = verges_[static_cast<size_t>(side)][i];
        if (IsGiven(stretch.verge)) verge.barrier = stretch.verge;
        if (!stretch.ground.empty()) verge.ground = verge.runOff = ground(stretch.ground);
        if (!stretch.barrier.empty()) verge.kind = barrier(stretch.barrier);
        if (stretch.bridge) verge.bridge = true;
        if (!stretch.lining.empty()) verge.lining = known(surroundings.FindLining(stretch.lining), stretch.lining);
      }
    }
  }
  for (size_t i = 0; i < lap.Count() && report.Ok(); ++i)
    if (!At(0, i).kind || !At(1, i).kind)
      report.Add(0, std::string(At(0, i).kind ? "the right" : "the left") + " side is open at " +
                        lap.Name(static_cast<float>(i)) + "; without a barrier cars fall out of the world");
  if (!surroundings.kerb.empty()) PlaceKerbs(lap);
  ClampWidths(lap, surroundings);
}

void Sides::ComputeSpeedProfile(const Lap& lap) {
  const size_t count = lap.Count();
  std::vector<float> bends;
  for (size_t i = 0; i < count; ++i) bends.push_back(lap.At(i).curvature);
  speeds_ = Speeds(bends, 1);
  for (size_t i = 0; i < count; ++i) {
    float before = 0;
    for (size_t back = 0; back < 140; back += 4) before = std::max(before, speeds_[(i + count - back) % count]);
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
      if (before < -1 / 130.0f && std::abs(lap.At(i).curvature) < std::abs(before) * 0.7f) on[i] = true;
    }
    Dilate(on, 8);
    Dilate(on, -12);
    Dilate(on, 12);
    std::vector<float> widths(count);
    for (size_t i = 0; i < count; ++i) widths[i] = on[i] ? kKerb : 0;
    LimitSlope(widths, 0.2f);
    for (size_t i = 0; i < count; ++i) verges_[static_cast<size_t>(side)][i].kerb = widths[i];
  }
}

void Sides::ClampWidths(const Lap& lap, const Surroundings& surroundings) {
  const int count = static_cast<int>(lap.Count());
  for (int side = 0; side < 2; ++side) {
    std::vector<Verge>& verges = verges_[static_cast<size_t>(side)];
    const float outwards = side ? 1.0f : -1.0f;
    std::vector<float> barriers;
    std::vector<float> outers;
    for (int i = 0; i < count; ++i) {
      const Lap::Station& station = lap.At(static_cast<size_t>(i));
      Verge& verge = verges[static_cast<size_t>(i)];
      // Stay within this station's Voronoi region, or verges would overlap.
      const auto isFree = [&](float away) {
        const Vec3 point = station.position + station.right * (away * outwards);
        for (int k = 0; k < count; k += 3) {
          const Vec3 off = lap.At(static_cast<size_t>(k)).position - point;
          if (std::abs(off.y) > 4.5f) continue;
          const int apart = std::min(std::abs(k - i), count - std::abs(k - i));
          const float least = apart > 60 ? away + 1 : away * 0.97f - 0.1f;
          if (Square(off.x) + Square(off.z) < Square(least)) return false;
        }
        return true;
      };
      float low = station.half;
      float high = station.half + verge.barrier + surroundings.apron;
      const float inner = station.curvature * outwards;
      if (inner > 0) high = std::min(high, 0.85f / inner);
      if (!isFree(high))
        for (int step = 0; step < kBisectionSteps; ++step) {
          const float middle = (low + high) / 2;
          if (isFree(middle))
            low = middle;
          else
            high = middle;
        }
      else
        low = high;
      const float room = std::max(0.0f, low - station.half);
      barriers.push_back(std::min(verge.barrier, std::max(room - surroundings.apron, room * 0.7f)));
      outers.push_back(room);
    }
    LimitSlope(barriers, kMaxBarrierTaper);
    LimitSlope(outers, kMaxBarrierTaper * 2);
    for (size_t i = 0; i < verges.size(); ++i) {
      Verge& verge = verges[i];
      verge.barrier = barriers[i];
      verge.outer = std::max(barriers[i] + 0.05f, outers[i]);
      verge.kerb = std::min(verge.kerb, verge.barrier * 0.6f);
      const float grass = std::max(verge.kerb + 2, surroundings.verge);
      const bool hasRunOff = verge.runOff && verge.runOff != verge.ground && verge.barrier > grass;
      verge.soft = hasRunOff ? grass : verge.barrier;
    }
  }
}

}  // namespace tracks
