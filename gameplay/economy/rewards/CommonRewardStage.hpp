#pragma once
#include <deque>
#include <string>

#include "framework/bus/MessageParams.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

enum class ShowRewardPanelType { CommonRewardPanel = 0, GetExperiencePanel = 1, GetRandomBoxPanel = 2 };

/// One reward push as the screens see it. It travels on the bus as a `std::shared_ptr<CommonRewardStage>`.
struct CommonRewardStage {
  records::AddPropertyReason Reason{};
  ShowRewardPanelType RewardPanelType = ShowRewardPanelType::CommonRewardPanel;
  std::deque<records::ItemInfo> RewardInfoQueue;  ///< screens pop the items as they show them
  framework::Callback AllFinishCallback;          ///< once, after the stage's screen has closed
  framework::Callback FlyToTargetCallback;        ///< whenever the player collects
  std::string Title;                              ///< replaces the default title if not empty
};

}  // namespace gameplay
