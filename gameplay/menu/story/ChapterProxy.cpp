#include "gameplay/menu/story/ChapterProxy.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"

namespace gameplay {

void ChapterProxy::SendClaimRewardRequest(int chapterID) {
  protocol::ClaimChapterReward_Client2Server request;
  request.set_chapterid(chapterID);
  const auto onAnswer = [](const protocol::ClaimChapterReward_Server2Client& answer) {
    if (WasRefused(answer))
      return framework::PopupMessageManager::Instance().ShowWarning("Error",
                                                                    "Failed to claim reward, please try again later");
    // The chapter counts as claimed only once the player has seen what it gave. If the answer was lost, that may have
    // arrived all the same.
    CommonRewardManager::Instance().StartShowReward([answer] {
      ReplaceRecord(answer);
      framework::Send(framework::PanelMessageID::SelectChapterPanel_Refresh);
    });
  };
  Request<protocol::ClaimChapterReward_Server2Client>(request, onAnswer, {.replaceRecord = false});
}

}  // namespace gameplay
