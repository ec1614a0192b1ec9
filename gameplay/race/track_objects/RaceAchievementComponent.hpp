#pragma once
#include <algorithm>
#include <map>

#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace gameplay {

/// Tallies of achievement conditions within one race. No race has it in its list of components at present.
class RaceAchievementComponent : public IRaceSceneComponent {
 public:
  using Type = records::AchievementType;

  void AchievementConditionSetOnce(Type type, int64_t value) { SetOnceDic.try_emplace(type, value); }
  void AchievementConditionSetMax(Type type, int64_t value) {
    int64_t& largest = SetMaxDic.try_emplace(type, value).first->second;
    largest = std::max(largest, value);
  }
  void AchievementConditionAppend(Type type, int64_t value) { AppendDic[type] += value; }

  std::map<Type, int64_t> SetOnceDic;  ///< the first value
  std::map<Type, int64_t> SetMaxDic;   ///< the largest
  std::map<Type, int64_t> AppendDic;   ///< the sum
};

}  // namespace gameplay
