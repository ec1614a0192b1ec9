/*
 * Sorts the active rows of the achievement table by type and works out, from the claimed condition
 * in the player's record, which tier of a type is in progress. Loading the table fills the lists
 * by type; UpdateInProgressAchievementConfigList then derives the list of unfinished types from
 * them and has to run again whenever the record changes. Progress and reward checks take any row
 * of a type and look up the tier in progress themselves.
 */
#include "gameplay/daily/achievements/AchievementModel.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "records/OrderedMap.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

void AchievementModel::Init() {
  for (const records::NamedValue& type : records::ValuesOf<Type>())
    achievementIconDic_[type.value] =
        framework::ResourcesManager::Instance().LoadSprite("Sprites/AchievementIcon/" + std::to_string(type.value));
}

void AchievementModel::OnConfigLoaded() {
  // Without clearing, a second load would add every tier again.
  AchievementTypeConfigListDic.clear();
  ActiveAchievementTypeList.clear();
  for (const Tier& tier : framework::AchievementConfigModel::Instance().List()) {
    if (!tier.isactive()) continue;
    const auto type = static_cast<Type>(tier.achievementtype());
    std::vector<const Tier*>& tiers = AchievementTypeConfigListDic[type];
    // Tested before the push, so a type is listed once, at its first active tier.
    if (tiers.empty()) ActiveAchievementTypeList.push_back(type);
    tiers.push_back(&tier);
  }
}

const records::AchievementInfo& AchievementModel::InfoOf(Type type) {
  return records::ValueOf(CurrentPlayer().achievementdata().mapachievementinfo().infomap(), static_cast<int>(type));
}

// Takes the first tier whose target is above the claimed condition, which relies on targets rising
// in table order. With targets 3, 10 and 30 and 3 claimed, it returns the tier of 10, or with
// isLast the tier of 3. A tier that is reached but unclaimed is still in progress.
const AchievementModel::Tier* AchievementModel::GetProgressingAchievementConfigByType(Type type, bool isLast) const {
  const auto found = AchievementTypeConfigListDic.find(type);
  if (found == AchievementTypeConfigListDic.end()) {
    engine::LogError("achievement type " + std::to_string(static_cast<int>(type)) + " has no active tier");
    return nullptr;
  }
  // Starting at the front means that isLast returns the first tier itself while nothing is
  // claimed.
  const Tier* previous = found->second.front();
  for (const Tier* tier : found->second) {
    if (tier->achievementpoint() > InfoOf(type).claimedcondition()) return isLast ? previous : tier;
    previous = tier;
  }
  return previous;
}

bool AchievementModel::IsAchievementAllCompleted(Type type) const {
  // A type without active tiers counts as not completed.
  return AchievementTypeConfigListDic.contains(type) &&
         !tables::TierInProgress(framework::ConfigTables(), type, InfoOf(type).claimedcondition());
}

void AchievementModel::UpdateInProgressAchievementConfigList() {
  InitedInProgressAchievementConfigList.clear();
  // Each listed type has at least one tier, so the lookup below adds no null pointer.
  for (const Type type : ActiveAchievementTypeList)
    if (!IsAchievementAllCompleted(type))
      InitedInProgressAchievementConfigList.push_back(GetProgressingAchievementConfigByType(type, false));
}

float AchievementModel::GetAchievementProgress(const Tier& row, int64_t currentCondition) const {
  constexpr float kNoProgress = 0.0001f;
  const Tier* tier = GetProgressingAchievementConfigByType(static_cast<Type>(row.achievementtype()), false);
  // A missing tier, a target of zero or a count of zero ends here, which also keeps the division
  // valid.
  if (!tier || tier->achievementpoint() <= 0 || currentCondition <= 0) return kNoProgress;
  return static_cast<float>(currentCondition) / static_cast<float>(tier->achievementpoint());
}

bool AchievementModel::IsAchievementRewardAvailable(const Tier& row, int64_t currentCondition,
                                                    int64_t claimedCondition) const {
  const Tier* tier = GetProgressingAchievementConfigByType(static_cast<Type>(row.achievementtype()), false);
  // Once all tiers are claimed, the lookup returns the last one, and only the first comparison
  // then keeps its reward from being offered again.
  return tier && claimedCondition < tier->achievementpoint() && currentCondition >= tier->achievementpoint();
}

engine::Asset<engine::Sprite> AchievementModel::GetAchievementIconSprite(int type) const {
  const auto found = achievementIconDic_.find(type);
  // A sprite that failed to load is stored as an empty entry, so finding the key isn't enough.
  if (found != achievementIconDic_.end() && found->second) return found->second;
  engine::LogWarning("achievement type " + std::to_string(type) + " has no icon");
  return {};
}

}  // namespace gameplay
