#pragma once
#include "framework/popups/PopupMessageManager.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"

// What notices and mails share.
namespace gameplay {

/// Fills `root` with a left-aligned row of rewards, such as "x1,000" beside each icon.
inline framework::EntityRef<CommonRewardItemGroup> ShowMessageRewards(engine::Object& root, const RewardDic& rewards) {
  constexpr int kMaxInlineCount = 3;  // more of them fit only with the amount under the icon
  constexpr float kScale = 0.7f;
  constexpr float kInlineSpacing = 40;
  constexpr float kStackedSpacing = 16;
  constexpr int kFontSize = 50;
  constexpr engine::Vec3 kTextOffset{90, 0, 0};

  const bool isInline = rewards.size() <= kMaxInlineCount;
  const auto group = CommonRewardItemManager::Instance().CreateRewardItemGroup(
      &root, rewards, true, kScale, isInline ? kInlineSpacing : kStackedSpacing);
  group->GetCurrentRoot().along = engine::Along::Start;
  group->ApplyPreset(isInline ? RewardPreset::Inline : RewardPreset::Stacked);
  group->SetAmountPrefix("x");
  if (isInline) {
    group->SetFontSize(kFontSize);
    group->CustomizeTextOffset(kTextOffset, engine::TextAlign::MiddleLeft, true);
  }
  return group;
}

/// Calls `erase` at once, or after a question if rewards would be lost.
inline void ConfirmDeleteMessage(bool hasUnclaimedRewards, framework::Callback erase) {
  if (!hasUnclaimedRewards) return erase();
  framework::PopupMessageManager::Instance().ShowDialog(
      "Unclaimed Rewards Remaining", "You still have unclaimed rewards. Are you sure you want to delete this message?",
      [erase = std::move(erase)](bool confirmed) {
        if (confirmed) erase();
      });
}

}  // namespace gameplay
