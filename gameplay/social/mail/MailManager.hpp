/*
 * Turns what a player does with a mail into a request that names the mail and its new state.
 */
#pragma once
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/social/mail/MailProxy.hpp"

namespace gameplay {

/// What the player can do with a mail.
class MailManager : public framework::ManagerSingleton<MailManager> {
 public:
  void ReadMail(uint64_t mailID) { MailProxy::Instance().OperateMail(mailID, records::Read); }
  void DeleteMail(uint64_t mailID) { MailProxy::Instance().OperateMail(mailID, records::Delete); }
  void ClaimMailReward(uint64_t mailID) {
    MailProxy::Instance().OperateMail(mailID, records::ClaimReward,
                                      [] { CommonRewardManager::Instance().StartShowReward(); });
  }

  // A mail has one state, so New and Read both leave a non-empty reward list unclaimed.
  static bool HasUnclaimedRewards(const records::MailInfo& mail) {
    return !mail.rewardlist().empty() && mail.state() != records::ClaimReward;
  }
};

}  // namespace gameplay
