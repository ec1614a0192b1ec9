/*
 * Draws one cell of the spin reel and moves it from slot to slot. Index fixes which reward the
 * cell shows, while CurrentSlotAnimationIndex says where it stands, so turning the reel does not
 * change its contents. The panel switches the cell between a blurred picture and its real reward,
 * and strings its moves together into a longer sequence.
 */
#include "gameplay/daily/spin/SpinItem.hpp"

#include "framework/utils/RandomUtils.hpp"
#include "framework/utils/TransformUtils.hpp"
#include "gameplay/daily/spin/SpinModel.hpp"

namespace gameplay {
namespace {

// Hides all variants first, so that exactly one is left showing. The parent needs at least one
// child, because the picked index is used unchecked.
void ShowRandomChild(engine::Object& parent) {
  framework::TransformUtils::DisactiveAllChild(parent);
  const auto& variants = parent.Children();
  variants[framework::RandomUtils::RandomInt(0, static_cast<int>(variants.size()))]->SetActive(true);
}

float SlotY(int slot) {
  return static_cast<float>(SpinModel::GetDesiredPositionYByIndex(slot));
}

}  // namespace

void SpinItem::Awake() {
  constexpr int kStampCopies = 35;
  constexpr float kStampHeight = 400;
  constexpr float kStampScale = 0.8f;
  constexpr float kRewardSpacing = 48;
  // Both helpers must exist before Init, which fills them straight away through RefreshDisplay.
  stamp_ = framework::MakeEntity<CommonStampItem>(*stampRoot);
  stamp_->Init(*stampRoot, kStampCopies, kStampHeight, kStampScale);
  rewards_ = framework::MakeEntity<CommonRewardItemGroup>(*rewardRoot);
  rewards_->Init(*rewardRoot, true, 1, kRewardSpacing);
}

void SpinItem::Init(int index) {
  Index = index;
  CurrentSlotAnimationIndex = index;
  rectTransform()->SetAnchoredPosition({0, SlotY(index)});
  SwitchToFinalRewardDisplay();
}

void SpinItem::SwitchToBlurImage() {
  ShowRandomChild(*backgroundRoot);
  ShowRandomChild(*blurRoot);
  blurRoot->SetActive(true);
  rewardRoot->SetActive(false);
  stampRoot->SetActive(false);
}

void SpinItem::SwitchToFinalRewardDisplay() {
  ShowRandomChild(*backgroundRoot);
  blurRoot->SetActive(false);
  rewardRoot->SetActive(true);
  stampRoot->SetActive(true);
  // Read again at each switch, so the cell picks up a list that has changed since the last one.
  // The list needs an entry for each cell's Index.
  CurrentConfig = SpinModel::Instance().CurrentGroupConfigList[Index];
  RefreshDisplay();
}

void SpinItem::RefreshDisplay() {
  constexpr int kFontSize = 76;
  constexpr engine::Vec3 kTextOffset{96, 0, 0};
  gameObject->name = "SpinItem_" + std::to_string(CurrentConfig->id());
  rewards_->ChangeItemInfo(CurrentConfig->rewarddic());
  rewards_->SetAmountPrefix("x");
  rewards_->SetFont(SpinModel::Instance().AmountFont);
  rewards_->SetFontSize(kFontSize);
  rewards_->SetUsePlainIcon(true);
  rewards_->SetDisableShadow(true);
  rewards_->ResetIconRootTextRootPositionY();
  rewards_->CustomizeTextOffset(kTextOffset, engine::TextAlign::MiddleLeft, true);
  stamp_->RefreshStampIcon(CurrentConfig->rewarddic());
}

engine::Tween SpinItem::MoveDownOneSlot(float duration, engine::Ease ease) {
  const int previousSlot = CurrentSlotAnimationIndex;
  // The slot advances when the tween is built, not when it plays. That lets the panel queue dozens
  // of moves beforehand, each starting where the previous one ends.
  CurrentSlotAnimationIndex = (previousSlot + 1) % SpinModel::SpawnedItemCount;
  const bool wraps = CurrentSlotAnimationIndex == 0;
  const float to = SlotY(CurrentSlotAnimationIndex);
  // From slot 2 the cell slides to slot 3. From slot 6 it wraps, as (6 + 1) % 7 is 0: it then
  // starts at its target and stays transparent until the step is complete, instead of sweeping
  // back across the reel.
  const float from = wraps ? to : SlotY(previousSlot);
  return engine::Tween(*this, duration, ease, [this, from, to, wraps](float fraction) {
    rectTransform()->SetAnchoredPosition({0, engine::Between(from, to, fraction)});
    root->alpha = wraps && fraction < 1 ? 0 : 1;
  });
}

}  // namespace gameplay
