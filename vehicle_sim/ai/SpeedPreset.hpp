#pragma once
#include <array>

#include "engine/core/Fields.hpp"

namespace vehicle_sim {

/// The most paths a track can have: the race track and four pit lanes.
constexpr size_t kMaxPaths = 5;
using PerPathIndices = std::array<int, kMaxPaths>;
using PerPathFlags = std::array<bool, kMaxPaths>;

/// Maps a waypoint's straightness (0 to 1) to a target speed.
struct SpeedPreset {
  FIELDS(SpeedPreset)
  FIELD(float, maxTargetSpeed);           ///< km/h on a full straight
  FIELD(bool, changeSpeedAtEdge);         ///< enables the straight and curve multipliers
  FIELD(float, speedStraightThreshold);   ///< straightness above which a waypoint counts as a straight
  FIELD(float, speedStraightMultiplier);  ///< multiplies the straightness on straights
  FIELD(float, speedCurveMultiplier);     ///< multiplies the straightness in corners
  FIELD(float, targetSpeedMultiplier);    ///< multiplies the result

  static SpeedPreset Default(float maxTargetSpeed) {
    return {.maxTargetSpeed = maxTargetSpeed,
            .speedStraightThreshold = 0.7f,
            .speedStraightMultiplier = 1.1f,
            .speedCurveMultiplier = 0.9f,
            .targetSpeedMultiplier = 1};
  }
};
using SpeedPresets = std::array<SpeedPreset, kMaxPaths>;

}  // namespace vehicle_sim
