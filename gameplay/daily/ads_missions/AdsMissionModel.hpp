#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/ui/elements/Image.hpp"
#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Missions that advance by watching rewarded videos. A group is one mission; the targets of its stages are cumulative
/// counts of today's videos.
class AdsMissionModel : public framework::ModelSingleton<AdsMissionModel> {
 public:
  using Stage = records::AdsMissionConfig;
  using Stages = std::vector<const Stage*>;

  void OnConfigLoaded() override;
  void AddOneConfig(const Stage& stage);

  const Stages& GetGroupConfig(int groupID) const;  ///< empty, with an error logged, for an unknown group
  std::string GetGroupTitle(int groupID) const;
  engine::Color GetThemeColor(int groupID) const;

  int GetTodayGroupAdsWatchedCount(int groupID) const;
  bool IsStageCompleted(const Stage& stage) const;
  int GetCurrentClaimingStageIndex(int groupID) const;  ///< the first incomplete stage, else the last; -1 without any
  const Stage* GetCurrentClaimingStageConfig(int groupID) const;
  // Videos watched and needed since the previous stage.
  int GetProgressNumerator(const Stage& stage) const;
  int GetProgressDenominator(const Stage& stage) const;

  bool IsGroupActive(int groupID) const;  ///< its current stage has started and not ended
  void SetGroupID(int groupID);
  void SelectNextActiveGroup();

  std::map<int, Stages> GroupIDConfigDic;
  std::vector<int> GroupIDList;
  int CurrentGroupID = 0;
  std::map<int, std::string> GroupIDThemeHexColorDic;
  std::map<int, std::string> GroupIDTitleDic;

 private:
  int PreviousTarget(const Stage& stage) const;
};

}  // namespace gameplay
