#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

using Notices = OnlineGame;

TEST_F(Notices, AreClaimedOnceAndTheLastDeletionClosesTheScreen) {
  EnterAsGuest();
  const int64_t cash = CurrentPlayer().basicdata().cash();
  ASSERT_TRUE(Play(R"(
      wait gone LoadingPanel
      include gameplay/testing/DismissPopups.steps
      wait object UnreadNoticeRoot_Transform
      press Notice_Button
      press NoticeContentItem_1/Delete_Button
      press PopupDialogPanel/Cancel_Button
      press NoticeContentItem_1/Claim_Button
      collect rewards
      wait hidden NoticeContentItem_1/Claim_Button
      press NoticeTitleItem_2/Display_Button
      press NoticeTitleItem_3/Display_Button
      press NoticeTitleItem_4/Display_Button
      press NoticePanel/Back_Button
      wait hidden UnreadNoticeRoot_Transform
      press Notice_Button
      press NoticeContentItem_1/Delete_Button
      press NoticeContentItem_2/Delete_Button
      press NoticeContentItem_3/Delete_Button
      press NoticeContentItem_4/Delete_Button
      press PopupDialogPanel/Comfirm_Button
      wait gone NoticePanel)"));
  EXPECT_EQ(CurrentPlayer().basicdata().cash(), cash + 1000);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Notices, WhatWentThroughBeforeTheLinkBrokeIsShown) {
  EnterAsGuest();
  ASSERT_TRUE(Play("wait gone LoadingPanel\ninclude gameplay/testing/DismissPopups.steps\npress Notice_Button"));
  const auto loseAnswer = [this](protocol::CommandID answer, const std::string& steps) {
    relay->CutBefore(answer);
    ASSERT_TRUE(Play(steps));
  };
  loseAnswer(protocol::EClaimNoticeReward_Server2Client, "press NoticeContentItem_1/Claim_Button");
  ASSERT_TRUE(Play("wait hidden NoticeContentItem_1/Claim_Button"));
  loseAnswer(protocol::EDeleteNotice_Server2Client, "press NoticeContentItem_1/Delete_Button");
  ASSERT_TRUE(Play("wait object NoticeContentItem_2"));
  EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
}  // namespace gameplay
