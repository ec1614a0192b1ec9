#include "gameplay/social/notice/NoticeProxy.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/social/notice/NoticeModel.hpp"

namespace gameplay {

static void RefreshNoticeScreen() {
  framework::Send(framework::PanelMessageID::NoticePanel_Refresh);
}

static void OnNoticeDeleted() {
  NoticeModel& notices = NoticeModel::Instance();
  notices.ReInitNoticeConfigList();
  if (notices.HasNotice()) notices.SelectNotice(*notices.ShowingNoticeConfigList.front());
  RefreshNoticeScreen();
  framework::Send(framework::PanelMessageID::MainMenuPanel_Refresh);
}

static void OnNoticeRewardClaimed() {
  CommonRewardManager::Instance().StartShowReward(RefreshNoticeScreen);
}

void NoticeProxy::SendReadNotice(int noticeID) {
  protocol::ReadNotice_Client2Server request;
  request.set_noticeid(noticeID);
  Request(request, Outcome<protocol::ReadNotice_Server2Client>(RefreshNoticeScreen, {}));
}

void NoticeProxy::SendDeleteNotice(int noticeID) {
  protocol::DeleteNotice_Client2Server request;
  request.set_noticeid(noticeID);
  Request(request, Outcome<protocol::DeleteNotice_Server2Client>(OnNoticeDeleted, {}));
}

void NoticeProxy::SendClaimNoticeReward(int noticeID) {
  protocol::ClaimNoticeReward_Client2Server request;
  request.set_noticeid(noticeID);
  Request(request, Outcome<protocol::ClaimNoticeReward_Server2Client>(OnNoticeRewardClaimed, {}));
}

}  // namespace gameplay
