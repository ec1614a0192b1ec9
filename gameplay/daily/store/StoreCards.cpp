/*
 * Fills the store's cards and group rows from store table rows. StoreCard::ShowOffer creates the
 * pay button and reward icons on first use and updates them afterwards; StoreItem and
 * StorePromotingItem add their own title, layout and video marks around it. StoreGroupItem keeps a
 * pool of StoreItem cards, so a list cell can be refilled with another group. Each Refresh must
 * therefore set everything that the previous offer may have changed.
 */
#include "gameplay/daily/store/StoreCards.hpp"

#include "engine/ui/text/Utf8.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"

namespace gameplay {

namespace {
constexpr float kRewardScale = 0.8f;
}

void StoreCard::ShowOffer(const records::StoreConfig& offer, bool isHorizontal) {
  // The button and the reward group are created together, so checking one covers both.
  if (consumeButton_) {
    consumeButton_->UpdateAssociatedConfigID(offer.id());
    rewardGroup_->ChangeItemInfo(offer.rewarddic());
  } else {
    constexpr float kRowSpacing = 30;
    constexpr float kColumnSpacing = 12;
    consumeButton_ = framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
        consumeRoot.Get(), records::ConsumeModuleType::StoreItem, offer.id(),
        [] { CommonRewardManager::Instance().StartShowReward(); });
    rewardGroup_ = CommonRewardItemManager::Instance().CreateRewardItemGroup(
        rewardRoot.Get(), offer.rewarddic(), isHorizontal, kRewardScale, isHorizontal ? kRowSpacing : kColumnSpacing);
    // Attached once, at creation, so later refreshes don't register the tap again. It goes through
    // consumeButton_, which by then holds the current offer's ID.
    OnClick(purchaseButton, [this] { consumeButton_->OnConsumeClick(); });
  }
  // The icons must let taps through to the purchase button beneath them.
  rewardGroup_->SetBlockRaycast(false);
}

void StoreCard::ShowAmountsBesideIcons() {
  constexpr int kFontSize = 46;
  constexpr engine::Vec3 kTextOffset{86, 0, 0};
  rewardGroup_->ApplyPreset(RewardPreset::Inline);
  rewardGroup_->SetFontSize(kFontSize);
  rewardGroup_->CustomizeTextOffset(kTextOffset, engine::TextAlign::MiddleLeft, true);
}

void StoreItem::Awake() {
  // A video may finish loading after the card is shown, so the footer is brought up to date then
  // too.
  framework::Listen<&StoreItem::RefreshVideoFooter>(framework::CoreMessageID::VideoAdsLoadSuccess, this);
}

void StoreItem::Refresh(const records::StoreConfig& offer) {
  gameObject->name = "StoreItem_" + std::to_string(offer.id());
  titleText->text = engine::ToUpperCase(offer.storeitemname());
  // The group type's name selects the background: Package shows the child "PackageBG_Transform"
  // and hides its siblings.
  const std::string background =
      std::string(records::NameOf(static_cast<records::StoreGroupType>(offer.storegrouptype()))) + "BG_Transform";
  for (const auto& child : backgrounds->Children()) child->SetActive(child->name == background);

  ShowOffer(offer, false);
  // Several rewards form a left-aligned list; a single one stands in the middle at full size.
  const bool isList = offer.rewarddic_size() > 1;
  if (isList)
    ShowAmountsBesideIcons();
  else
    rewardGroup_->ApplyPreset(RewardPreset::Stacked);
  // The group was created at scale 0.8, so a single reward's root is enlarged by 1 / 0.8 = 1.25,
  // which brings it back to 1.
  rewardRoot->SetLocalScale(engine::Vec3::kOne / (isList ? 1 : kRewardScale));
  rewardGroup_->GetCurrentRoot().along = isList ? engine::Along::Start : engine::Along::Center;
  rewardGroup_->GetCurrentRoot().across = isList ? engine::Across::Start : engine::Across::Center;
  RefreshVideoFooter();
}

void StoreItem::RefreshVideoFooter() {
  // The null check covers a video message that arrives before the first Refresh has created the
  // button.
  videoFooter->SetActive(consumeButton_ && consumeButton_->IsConsumeWatchAds());
  videoText->text = consumeRoot->IsActiveSelf() ? "Watch a video" : "No more videos today";
}

void StorePromotingItem::Refresh(size_t index) {
  const auto& offers = StoreModel::Instance().PromotingConfigList;
  const records::StoreConfig& offer = *offers[index];
  gameObject->name = "StorePromotingItem_" + std::to_string(offer.id());
  titleText->text = engine::ToUpperCase(offer.storeitemname());
  // The index counts from 0 and the label from 1, so the first of three offers reads "1/3".
  pageText->text = std::to_string(index + 1) + "/" + std::to_string(offers.size());
  ShowOffer(offer, true);
  rewardGroup_->ApplyPreset(RewardPreset::Stacked);
  videoBackground->SetActive(consumeButton_->IsConsumeWatchAds());
  // Sets the countdown right away instead of leaving the old text until the next tick.
  UpdatePerSecond();
}

void StorePromotingItem::UpdatePerSecond() {
  namespace TimeUtils = framework::TimeUtils;
  timerText->text = framework::TimeDisplayUtils::GetActivityEndDisplay(TimeUtils::GetTomorrowZeroOClockTimestamp() -
                                                                       TimeUtils::GetNowTimestamp());
}

void StoreGroupItem::Refresh(const StoreGroupInfo& group) {
  constexpr float kPackageHeight = 530;
  constexpr float kHeight = 400;
  const auto& offers = group.StoreConfigList;
  gameObject->name = "StoreGroupItem_" + std::to_string(group.GroupID);
  titleText->text = engine::ToUpperCase(group.GroupTtile);
  // The first row decides the height for the whole group, which relies on StoreConfigList never
  // being empty.
  const bool isPackage = offers.front()->storegrouptype() == static_cast<int>(records::StoreGroupType::Package);
  cardRow->ownSize.y = isPackage ? kPackageHeight : kHeight;

  // The pool grows but doesn't shrink. After a group of four, a group of two refreshes two cards
  // and hides the other two.
  while (storeItemList_.size() < offers.size())
    storeItemList_.push_back(framework::MakeEntity<StoreItem>(cardRow->GetObject()));
  for (size_t i = 0; i < storeItemList_.size(); ++i) {
    storeItemList_[i]->gameObject->SetActive(i < offers.size());
    if (i < offers.size()) storeItemList_[i]->Refresh(*offers[i]);
  }
}

}  // namespace gameplay
