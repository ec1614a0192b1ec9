#pragma once
#include <vector>

#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// Opens the experience screen directly. Nothing calls it: the screen takes its data from reward stages.
class GetExperienceManager : public framework::ManagerSingleton<GetExperienceManager> {
 public:
  void ShowGetExperience(int64_t lastExperience, int64_t nextExperience,
                         std::vector<records::ItemInfo> experienceRewardList, framework::Callback finishCallback) {
    LastExperience = lastExperience;
    NextExperience = nextExperience;
    ExperienceRewardList = std::move(experienceRewardList);
    FinishCallback = std::move(finishCallback);
    framework::Send(framework::PanelMessageID::GetExperiencePanel_Open);
  }

  int64_t LastExperience = 0;
  int64_t NextExperience = 0;
  std::vector<records::ItemInfo> ExperienceRewardList;
  framework::Callback FinishCallback;
};

}  // namespace gameplay
