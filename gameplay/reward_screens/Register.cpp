/*
 * Registers the modules of three reward screens: common rewards, experience and random boxes.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/reward_screens/CommonReward.hpp"
#include "gameplay/reward_screens/GetExperience.hpp"
#include "gameplay/reward_screens/GetRandomBox.hpp"

namespace gameplay {

void RegisterRewardScreens(FeatureList& features) {
  features.Provide<CommonRewardModule, GetExperienceModule, GetRandomBoxModule>();
}

}  // namespace gameplay
