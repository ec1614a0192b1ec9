#pragma once
#include <array>

#include "engine/core/Fields.hpp"

namespace vehicle_sim {

/// Paths that a track can have at most: the race track and four through the pit lane.
constexpr size_t kMostPaths = 5;
using PathNumbers = std::array<int, kMostPaths>;
using PathSwitches = std::array<bool, kMostPaths>;

/// How a path's straightness becomes a speed.
struct SpeedPreset {
  FIELDS(SpeedPreset)
  FIELD(float, maxTargetSpeed);           ///< km/h on a full straight
  FIELD(bool, changeSpeedAtEdge);         ///< the two multipliers count
  FIELD(float, speedStraightThreshold);   ///< straightness above which a place counts as straight
  FIELD(float, speedStraightMultiplier);  ///< times the straightness there
  FIELD(float, speedCurveMultiplier);     ///< times the straightness in bends
  FIELD(float, targetSpeedMultiplier);    ///< times all
};
using SpeedPresets = std::array<SpeedPreset, kMostPaths>;

}  // namespace vehicle_sim
