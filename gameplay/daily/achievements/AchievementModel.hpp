#pragma once
#include <map>
#include <set>
#include <vector>

#include "engine/ui/elements/Sprite.hpp"
#include "framework/registry/Feature.hpp"
#include "records/Enumerations.hpp"
#include "records/PBData.pb.h"
#include "records/Tables.pb.h"

namespace gameplay {

/// Joins the achievement table's tiers with the counters in the player's record.
class AchievementModel : public framework::ModelSingleton<AchievementModel> {
 public:
  using Tier = records::AchievementConfig;
  using Type = records::AchievementType;

  void Init() override;
  void OnConfigLoaded() override;

  static const records::AchievementInfo& InfoOf(Type type);  ///< all zero if the record has no entry
  /// The first unclaimed tier, or with `isLast` the one before it. Both are the last tier once all are claimed.
  const Tier* GetProgressingAchievementConfigByType(Type type, bool isLast) const;
  bool IsAchievementAllCompleted(Type type) const;
  void UpdateInProgressAchievementConfigList();
  bool IsAllAchievementCompleted() const { return InitedInProgressAchievementConfigList.empty(); }

  // These two use the tier in progress of the given row's type.
  float GetAchievementProgress(const Tier& row, int64_t currentCondition) const;  ///< above 0; may exceed 1
  bool IsAchievementRewardAvailable(const Tier& row, int64_t currentCondition, int64_t claimedCondition) const;

  engine::Asset<engine::Sprite> GetAchievementIconSprite(int type) const;

  // Each tier's progress ring animates once per launch.
  bool IsAnimated(int tierID) const { return AnimatedAchievementConfigIDList.contains(tierID); }
  void SetAnimated(int tierID) { AnimatedAchievementConfigIDList.insert(tierID); }

  std::set<int> AnimatedAchievementConfigIDList;
  std::map<Type, std::vector<const Tier*>> AchievementTypeConfigListDic;  ///< active tiers, in table order
  std::vector<const Tier*> InitedInProgressAchievementConfigList;         ///< one per unfinished type
  std::vector<Type> ActiveAchievementTypeList;

  // The game doesn't use this yet.
  void ResetAnimatedList() { AnimatedAchievementConfigIDList.clear(); }

 private:
  std::map<int, engine::Asset<engine::Sprite>> achievementIconDic_;
};

}  // namespace gameplay
