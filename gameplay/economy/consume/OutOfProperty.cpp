#include "gameplay/economy/consume/OutOfProperty.hpp"

#include "engine/ui/text/Utf8.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"

namespace gameplay {

namespace {

framework::EntityRef<CommonConsumeButton> ShowOffer(const records::OutOfPropertyConfig& offer,
                                                    engine::Object& rewardRoot, engine::Object& buttonRoot,
                                                    framework::Callback onPaid) {
  constexpr float kItemScale = 0.8f;
  constexpr float kSpacing = 30;
  CommonRewardItemManager::Instance()
      .CreateRewardItemGroup(&rewardRoot, offer.rewarddic(), true, kItemScale, kSpacing)
      ->ApplyPreset(RewardPreset::Offer);
  return framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
      &buttonRoot, records::ConsumeModuleType::OutOfProperty, offer.id(), std::move(onPaid));
}

}  // namespace

void OfferPanel::Awake() {
  OnClick(closeButton, [this] { Module.OnCloseClick(); });
  RefreshPanel({});
}

void OfferPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const records::ItemType type = OutOfPropertyManager::Instance().CurrentItemType;
  std::string name = engine::ToUpperCase(records::NameOf(type));
  if (name.empty()) name = std::to_string(static_cast<int>(type));
  titleText->text = "OUT OF " + name + "?";
}

framework::Callback OfferPanel::OnPaid() const {
  return [&module = Module] {
    module.OnCloseClick();
    CommonRewardManager::Instance().StartShowReward();
  };
}

void OutOfPropertyPanel::Start() {
  ShowOffer(*OutOfPropertyManager::Instance().CurrentConfig, *rewardRoot, *buttonRoot, OnPaid());
}

void OutOfPropertyPackItem::Init(const records::OutOfPropertyConfig& offer, Callback onPaid) {
  gameObject->name = "OutOfPropertyPackItem_" + std::to_string(offer.id());
  const auto payButton = ShowOffer(offer, *rewardRoot, *buttonRoot, std::move(onPaid));
  OnClick(rootButton, [payButton] { payButton->OnConsumeClick(); });
}

void OutOfPropertyPackPanel::Start() {
  for (const records::OutOfPropertyConfig* offer : OutOfPropertyManager::Instance().CurrentConfigList)
    framework::MakeEntity<OutOfPropertyPackItem>(*itemRoot)->Init(*offer, OnPaid());
}

}  // namespace gameplay
