/*
 * Shows a reward stage one page at a time. On waking, a panel moves items from the front of the
 * stage's queue into cells copied from a template. The collect button then either finishes the
 * stage or, if items remain, closes this panel and opens a new one on the same stage. The queue is
 * thus the only record of how far the pages have got.
 */
#include "gameplay/economy/rewards/CommonReward.hpp"

#include "engine/ui/elements/StartBox.hpp"
#include "framework/constants/AudioPathConst.hpp"
#include "framework/sound/AudioManager.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"

namespace gameplay {

CommonRewardPanel::CommonRewardPanel(CommonRewardModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::PopupLayer, .needImageMask = true}), module_(module) {}

void CommonRewardPanel::Awake() {
  const std::string& title = module_.CurrentShowingStage->Title;
  if (!title.empty()) titleText->text = title;
  OnClick(collectButton, [this] { PlayCollectAnimation(); });
  CreateAllRewardItems();
  framework::AudioManager::Instance().PlaySound(framework::AudioPathConst::GetBonus);
}

void CommonRewardPanel::CreateAllRewardItems() {
  // Indexed by the number of cells on the page, so that fewer cells stand further apart: two get
  // 130, five get 15. If the page maximum is raised without new entries here, the added counts get
  // a gap of 0.
  constexpr float kSpacingByItemCount[CommonRewardModule::MaxItemCountPerPage + 1] = {0, 0, 130, 90, 50, 15};
  std::deque<records::ItemInfo>& items = module_.CurrentShowingStage->RewardInfoQueue;
  int count = 0;
  for (; count < CommonRewardModule::MaxItemCountPerPage && !items.empty(); ++count) {
    CreateOneItem(items.front(), count);
    items.pop_front();
  }
  grid->gap = {kSpacingByItemCount[count], 0};
  cellTemplate->SetActive(false);
}

void CommonRewardPanel::CreateOneItem(const records::ItemInfo& item, int index) {
  engine::Object& cell = grid->GetObject().AddCopy(*cellTemplate, "CommonRewardItem_" + std::to_string(item.itemid()));
  engine::Image& icon = *cell.Find("Icon_Image")->Get<engine::Image>();
  ShowItemMedallion(icon, item.itemid());
  cell.Get<engine::StartBox>()->boxColor = icon.gradient.stops.front().color;
  cell.Find("Amount_Text")->Get<engine::Text>()->text = framework::NumberUtils::GetPropertyDisplayNumber(item.amount());

  // The cells pop in from left to right.
  constexpr float kFirstDelay = 0.12f;  // s
  constexpr float kStagger = 0.09f;     // s
  constexpr float kPopSeconds = 0.32f;
  constexpr float kStartZoom = 0.5f;
  engine::Element& element = *cell.Get<engine::Element>();
  element.opacity = 0;
  element.zoom = kStartZoom;
  // Cell 0 starts after 0.12 s, cell 4 after 0.12 + 4 * 0.09 = 0.48 s.
  Play(engine::Change<&engine::Element::zoom>(element, 1, kPopSeconds, engine::Ease::OutBack)
           .With(engine::Change<&engine::Element::opacity>(element, 1, kPopSeconds / 2))
           .Delay(kFirstDelay + kStagger * static_cast<float>(index)));
}

void CommonRewardPanel::PlayCollectAnimation() {
  // Hidden first, so that a second tap can't collect the same page again.
  collectButton->GetObject().SetActive(false);
  module_.RunFlyToTarget();
  // With seven items the first page leaves two in the queue, so the first tap reopens and the
  // second finishes.
  if (module_.CurrentShowingStage->RewardInfoQueue.empty())
    module_.OnStageFinish();
  else
    module_.CloseAndOpenPanel();
}

}  // namespace gameplay
