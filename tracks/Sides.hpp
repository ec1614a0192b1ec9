#pragma once
#include <array>

#include "tracks/Lap.hpp"
#include "tracks/Surroundings.hpp"

namespace tracks {

/// The cross-section beside the road at one station, on one side. Distances in m from the road's edge.
struct Verge {
  float kerb = 0;
  float soft = 0;  ///< end of the verge; run-off follows up to the barrier
  float barrier = 0;
  float outer = 0;  ///< where the terrain begins
  const Ground* ground = nullptr;
  const Ground* runOff = nullptr;
  const Ground* apron = nullptr;
  const Barrier* kind = nullptr;
  bool bridge = false;
  const Lining* lining = nullptr;

  bool IsBuried() const { return lining && lining->buried; }
  bool IsOpen() const { return !bridge && !IsBuried(); }  ///< neither on a bridge nor underground
};

/// Verges, kerbs, run-off areas and barriers along the whole lap.
class Sides {
 public:
  Sides(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, Report& report);

  /// Left is 0, right is 1.
  const Verge& At(int side, size_t station) const {
    const auto& list = verges_[static_cast<size_t>(side)];
    return list[station % list.size()];
  }
  /// Speed of a fast car, m/s.
  float Speed(size_t station) const { return speeds_[station % speeds_.size()]; }
  /// How hard cars have just braked, 0 to 1.
  float Braking(size_t station) const { return braking_[station % braking_.size()]; }

 private:
  void ComputeSpeedProfile(const Lap& lap);
  void SetUsualVerges(const Surroundings& surroundings, const Lap& lap, Report& report);
  void ChangeStretch(const Stretch& stretch, const Surroundings& surroundings, const Lap& lap, Report& report);
  void CheckClosed(const Lap& lap, Report& report) const;
  void PlaceKerbs(const Lap& lap);
  void ClampWidths(const Lap& lap, const Surroundings& surroundings);

  std::array<std::vector<Verge>, 2> verges_;
  std::vector<float> speeds_;
  std::vector<float> braking_;
};

}  // namespace tracks
