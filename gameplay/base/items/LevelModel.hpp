#pragma once
#include <cstdint>
#include <string>

#include "framework/registry/Feature.hpp"

namespace gameplay {

/// Converts total experience to a level and the progress within it, using the grade table.
class LevelModel : public framework::ModelSingleton<LevelModel> {
 public:
  int64_t GetPlayerCurrentExperience() const;

  int GetLevelByExperience(int64_t experience) const;
  int64_t GetLevelExpLeftDisplayValue(int64_t experience) const;   ///< gained within the level
  int64_t GetLevelExpRightDisplayValue(int64_t experience) const;  ///< size of the level; 0 at the last one
  std::string GetLevelExpDisplay(int64_t experience) const;        ///< "80/170", or "MAX"
  float GetLevelProgress(int64_t experience) const;                ///< 0 at the last level
  float GetLevelFill(int64_t experience) const;                    ///< for bars and rings: full at the last level
  int64_t GetLevelStartExperience(int level) const;
  bool IsLevelUp(int64_t before, int64_t after) const {
    return GetLevelByExperience(after) > GetLevelByExperience(before);
  }

  // The game doesn't use this yet.
  int GetPlayerCurrentLevel() const { return GetLevelByExperience(GetPlayerCurrentExperience()); }
};

}  // namespace gameplay
