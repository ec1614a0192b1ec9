#include "tracks/Sides.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "tracks/Speeds.hpp"

namespace tracks {

namespace {

constexpr float kKerb = 1.1f;       ///< m
constexpr float kBroadest = 0.25f;  ///< m that a barrier's line may turn away from the road for each metre along it

/// Widens what is on by some metres to both sides of the lap, or with a number below 0 narrows it.
void Grow(std::vector<bool>& on, int metres) {
  const std::vector<bool> before = on;
  const int count = static_cast<int>(on.size());
  const bool grows = metres > 0;
  for (int i = 0; i < count; ++i)
    if (before[static_cast<size_t>(i)] == grows)
      for (int k = -std::abs(metres); k <= std::abs(metres); ++k)
        on[static_cast<size_t>((i + k + count) % count)] = grows;
}

/// Lets a value change by at most `step` from station to station, by making larger ones smaller.
void Ease(std::vector<float>& values, float step) {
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

  Drive(lap);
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
    for (size_t i = 0; i < lap.Count(); ++i) outside[i] = lap.At(i).bend * (side ? -1.0f : 1.0f) > 1 / 400.0f;
    Grow(outside, 20);
    for (size_t i = 0; i < lap.Count(); ++i) {
      if (!outside[i]) continue;
      verges[i].barrier += surroundings.runOff * Braking(i);
      if (soft && Braking(i) > 0.35f) verges[i].kind = soft;
    }
  }
  for (const Stretch& stretch : drawing.stretches) {
    const size_t from = lap.Index(lap.Along(stretch.from)), to = lap.Index(lap.Along(stretch.to));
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
  if (!surroundings.kerb.empty()) LayKerbs(lap);
  Limit(lap, surroundings);
}

void Sides::Drive(const Lap& lap) {
  const size_t count = lap.Count();
  std::vector<float> bends;
  for (size_t i = 0; i < count; ++i) bends.push_back(lap.At(i).bend);
  speeds_ = Speeds(bends, 1);
  for (size_t i = 0; i < count; ++i) {
    float before = 0;
    for (size_t back = 0; back < 140; back += 4) before = std::max(before, speeds_[(i + count - back) % count]);
    braking_.push_back(Clamp01((before - speeds_[i] - 4) / 26));
  }
}

void Sides::LayKerbs(const Lap& lap) {
  const size_t count = lap.Count();
  for (int side = 0; side < 2; ++side) {
    const float inwards = side ? 1.0f : -1.0f;
    std::vector<bool> on(count);
    for (size_t i = 0; i < count; ++i) {
      const float bend = lap.At(i).bend * inwards;
      if (bend > 1 / 160.0f) on[i] = true;  // where cars cut the corner
      // Where it ends they drift out.
      const float before = lap.At(i + count - 25).bend * inwards;
      if (before < -1 / 130.0f && std::abs(lap.At(i).bend) < std::abs(before) * 0.7f) on[i] = true;
    }
    Grow(on, 8);
    Grow(on, -12);
    Grow(on, 12);
    std::vector<float> widths(count);
    for (size_t i = 0; i < count; ++i) widths[i] = on[i] ? kKerb : 0;
    Ease(widths, 0.2f);
    for (size_t i = 0; i < count; ++i) verges_[static_cast<size_t>(side)][i].kerb = widths[i];
  }
}

void Sides::Limit(const Lap& lap, const Surroundings& surroundings) {
  const int count = static_cast<int>(lap.Count());
  for (int side = 0; side < 2; ++side) {
    std::vector<Verge>& verges = verges_[static_cast<size_t>(side)];
    const float outwards = side ? 1.0f : -1.0f;
    std::vector<float> barriers, outers;
    for (int i = 0; i < count; ++i) {
      const Lap::Station& station = lap.At(static_cast<size_t>(i));
      Verge& verge = verges[static_cast<size_t>(i)];
      // No point may lie nearer to another part of the road than to this one, or sides would overlap.
      const auto isFree = [&](float away) {
        const Vec3 point = station.place + station.right * (away * outwards);
        for (int k = 0; k < count; k += 3) {
          const Vec3 off = lap.At(static_cast<size_t>(k)).place - point;
          if (std::abs(off.y) > 4.5f) continue;
          const int apart = std::min(std::abs(k - i), count - std::abs(k - i));
          const float least = apart > 60 ? away + 1 : away * 0.97f - 0.1f;
          if (Square(off.x) + Square(off.z) < Square(least)) return false;
        }
        return true;
      };
      float low = station.half, high = station.half + verge.barrier + surroundings.apron;
      const float inner = station.bend * outwards;
      if (inner > 0) high = std::min(high, 0.85f / inner);
      if (!isFree(high))
        for (int step = 0; step < 7; ++step) (isFree((low + high) / 2) ? low : high) = (low + high) / 2;
      else
        low = high;
      const float room = std::max(0.0f, low - station.half);
      barriers.push_back(std::min(verge.barrier, std::max(room - surroundings.apron, room * 0.7f)));
      outers.push_back(room);
    }
    Ease(barriers, kBroadest);
    Ease(outers, kBroadest * 2);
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
