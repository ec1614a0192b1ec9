#pragma once
#include <array>

#include "tracks/Lap.hpp"
#include "tracks/Surroundings.hpp"

namespace tracks {

/// What lies beside the road at each station, on one side. Widths in m from the road's edge outwards.
struct Verge {
  float kerb = 0;
  float soft = 0;  ///< to the end of the first ground; what is left to the barrier is run-off
  float barrier = 0;
  float outer = 0;  ///< where the land begins
  const Ground *ground = nullptr, *runOff = nullptr, *apron = nullptr;
  const Barrier* kind = nullptr;  ///< none: open
  bool bridge = false;
  const Lining* lining = nullptr;

  bool IsBuried() const { return lining && lining->buried; }
  bool IsOpen() const { return !bridge && !IsBuried(); }  ///< the land lies beside the road, not below or above
};

/// Both sides of the whole lap.
class Sides {
 public:
  Sides(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, Report& report);

  /// Left is 0, right is 1.
  const Verge& At(int side, size_t station) const {
    const auto& list = verges_[static_cast<size_t>(side)];
    return list[station % list.size()];
  }
  /// m/s that a quick car has there.
  float Speed(size_t station) const { return speeds_[station % speeds_.size()]; }
  /// 0 to 1: how much slower than a moment ago.
  float Braking(size_t station) const { return braking_[station % braking_.size()]; }

 private:
  void Drive(const Lap& lap);
  void LayKerbs(const Lap& lap);
  void Limit(const Lap& lap, const Surroundings& surroundings);

  std::array<std::vector<Verge>, 2> verges_;
  std::vector<float> speeds_, braking_;
};

}  // namespace tracks
