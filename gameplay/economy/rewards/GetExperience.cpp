/*
 * Plays a stage's experience gain as one timed sequence. The panel turns the stage's items into
 * entries, works out the totals before and after, and then lets the ring appear, the entries slide
 * in and vanish, and the number count up. The sequence only starts the entry, count and level-up
 * tweens, which run on their own; its waits are what keep them in step. The continue button
 * appears at the end and finishes the stage.
 */
#include "gameplay/economy/rewards/GetExperience.hpp"

#include <cctype>

#include "framework/constants/AudioPathConst.hpp"
#include "framework/sound/AudioManager.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/base/items/LevelModel.hpp"
#include "gameplay/economy/rewards/Confetti.hpp"

namespace gameplay {

using engine::Ease;

namespace {

constexpr float kMoveItemOutGap = 0.1f;  // s between two entries
constexpr float kSlideSeconds = 0.3f;
constexpr float kQuickSeconds = 0.2f;

/// "EFinishRace" becomes "Finish race"; "EGM" becomes "GM".
std::string ReasonInWords(records::AddPropertyReason reason) {
  std::string words;
  // The generated function returns an empty string for a number outside the enum; the loop then
  // doesn't run and the title stays empty.
  const std::string name = records::AddPropertyReason_Name(reason);
  for (size_t i = 1; i < name.size(); ++i) {
    // Only a capital after a small letter starts a word. The first letter kept follows the dropped
    // capital, so it stays as it is, and a run of capitals isn't split.
    const bool startsWord = std::isupper(name[i]) && std::islower(name[i - 1]);
    if (startsWord) words += ' ';
    words += startsWord ? static_cast<char>(std::tolower(name[i])) : name[i];
  }
  return words;
}

engine::Tween FadeTo(engine::CanvasGroup& group, float alpha, float seconds) {
  return engine::Change<&engine::CanvasGroup::alpha>(group, alpha, seconds);
}

engine::Tween FadeTo(engine::Text& text, float alpha, float seconds) {
  // The target colour is computed when the tween is built, not when it starts to play.
  return engine::Change<&engine::Text::color>(text, text.color.WithAlpha(alpha), seconds);
}

engine::Tween ScaleTo(engine::Component& component, float scale, float seconds, Ease ease) {
  return engine::Scale(component.GetObject(), engine::Vec3::kOne * scale, seconds, ease);
}

}  // namespace

// ---- an entry ----

void GetExperienceItem::Init(int index, const records::ItemInfo& itemInfo) {
  gameObject->name = "GetExperienceItem_" + std::to_string(index);
  // Entry 3 waits 0.3 s. The same delay serves both animations, so the entries leave in the order
  // in which they came.
  delay_ = kMoveItemOutGap * static_cast<float>(index);
  root->alpha = 0;
  titleText->text = ReasonInWords(itemInfo.getreason());
  amountText->text = "x" + framework::NumberUtils::GetPropertyDisplayNumber(itemInfo.amount());
}

void GetExperienceItem::PlayMoveOutAnimation() {
  constexpr engine::Vec3 kSlideStart{80, 0, 0};
  root->GetObject().SetLocalPosition(kSlideStart);
  Play(engine::Move(root->GetObject(), {}, kSlideSeconds, Ease::OutCubic)
           .With(FadeTo(*root, 1, kSlideSeconds))
           .Delay(delay_));
}

void GetExperienceItem::PlayExplosionInAnimation() {
  Play(ScaleTo(*root, 0, kQuickSeconds, Ease::OutExponential).With(FadeTo(*root, 0, kQuickSeconds)).Delay(delay_));
}

// ---- the panel ----

GetExperiencePanel::GetExperiencePanel(GetExperienceModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::PopupLayer}), module_(module) {}

void GetExperiencePanel::Awake() {
  // The fly callback goes first: finishing leads on to the next stage, whose push would then no
  // longer count as remaining, and the shown amounts would run ahead.
  OnClick(continueButton, [this] {
    module_.RunFlyToTarget();
    module_.OnStageFinish();
  });
  continueButton->GetObject().SetActive(false);
  levelUpHint->GetObject().SetActive(false);
  levelUpBurst->SetActive(false);

  // The player's record already includes this stage and all later ones.
  const int64_t gained = CreateGetExperienceItem();
  // With 1000 on record, 200 in later stages and 50 in this one, the ring counts from 750 to 800.
  const int64_t next = LevelModel::Instance().GetPlayerCurrentExperience() -
                       CommonRewardManager::Instance().GetRemainingPropertyAmount(records::Experience);
  StartAnimation(next - gained, next);
}

int64_t GetExperiencePanel::CreateGetExperienceItem() {
  int64_t sum = 0;
  // Empties the stage's queue and loops over the old contents, which live until the loop ends.
  for (const records::ItemInfo& entry : std::exchange(module_.CurrentShowingStage->RewardInfoQueue, {})) {
    const auto item = framework::MakeEntity<GetExperienceItem>(*itemContent);
    // The index is the size before the entry is added, so the first entry has no delay.
    item->Init(static_cast<int>(items_.size()), entry);
    items_.push_back(item);
    sum += entry.amount();
  }
  return sum;
}

void GetExperiencePanel::SetLevelText(int64_t experience) {
  const LevelModel& levels = LevelModel::Instance();
  levelText->text = std::to_string(levels.GetLevelByExperience(experience));
  levelExpText->text = levels.GetLevelExpDisplay(experience);
  ringFill->fillAmount = levels.GetLevelFill(experience);
}

void GetExperiencePanel::StartCount(int64_t from, int64_t to, float seconds) {
  // No sound if nothing changes, but the count still runs and sets the texts.
  if (from != to) framework::AudioManager::Instance().PlaySound(framework::AudioPathConst::AddExp);
  Play(engine::Count(from, to, seconds, [this](int64_t value) { SetLevelText(value); }).InGameTime());
}

void GetExperiencePanel::StartAnimation(int64_t last, int64_t next) {
  constexpr float kRingSeconds = 0.4f;
  constexpr float kReadingPause = 0.5f;
  constexpr float kLevelUpSeconds = 1.6f;
  constexpr float kFinalPause = 0.8f;

  const LevelModel& levels = LevelModel::Instance();
  const bool isLevelUp = levels.IsLevelUp(last, next);
  // If a level starts at 1000, a gain from 950 to 1030 counts to 1000, plays the burst and then
  // counts on to 1030. Crossing several levels still gives one burst, as the stop is the start of
  // the level reached last.
  const int64_t firstTarget = isLevelUp ? levels.GetLevelStartExperience(levels.GetLevelByExperience(next)) : next;
  const float stagger = kMoveItemOutGap * static_cast<float>(items_.size());
  // Three entries give 0.3 + 0.3 = 0.6 s, so a longer list also counts for longer.
  const float countSeconds = stagger + kSlideSeconds;

  // Also sets the ring's fill, so the reset to 0 below has to come after it.
  SetLevelText(last);
  ring->alpha = 0;
  ring->GetObject().SetLocalScale({});
  levelExpText->color.a = 0;
  ringFill->fillAmount = 0;

  engine::Tween sequence;
  sequence.Wait(framework::TimeConst::PanelSlideOutDuraion);
  sequence.Then(FadeTo(*ring, 1, kRingSeconds)).With(ScaleTo(*ring, 1, kRingSeconds, Ease::OutBack));
  sequence.Then(FadeTo(*levelExpText, 1, kQuickSeconds));
  sequence.With(engine::Change<&engine::Image::fillAmount>(*ringFill, levels.GetLevelFill(last), kQuickSeconds));
  sequence.Wait(kQuickSeconds).Then([this] {
    for (const auto& item : items_) item->PlayMoveOutAnimation();
  });
  // Leaves time for the last entry to arrive and be read: 0.3 + 0.3 + 0.5 = 1.1 s for three
  // entries. The values are captured by copy because this runs after the function has returned.
  sequence.Wait(stagger + kSlideSeconds + kReadingPause).Then([=, this] {
    for (const auto& item : items_) item->PlayExplosionInAnimation();
    StartCount(last, firstTarget, countSeconds);
  });
  // Covers the last entry's exit. The count takes 0.1 s longer, so the next step overlaps its end.
  sequence.Wait(stagger + kQuickSeconds);
  if (isLevelUp) {
    sequence.Then([this] { PlayLevelUpEffect(); });
    // The wait equals the ring's return in PlayLevelUpEffect, 1.4 + 0.2 s, so the second count
    // starts with the ring back at full size. Change these times together.
    sequence.Wait(kLevelUpSeconds).Then([=, this] { StartCount(firstTarget, next, countSeconds); });
  }
  // The button is this panel's only way to finish the stage, so the sequence must reach this step.
  sequence.Wait(kFinalPause).Then([this] { continueButton->GetObject().SetActive(true); });
  Play(sequence.InGameTime());
}

void GetExperiencePanel::PlayLevelUpEffect() {
  constexpr float kHintInDelay = 0.1f;
  constexpr float kHintOutDelay = 1.3f;
  constexpr float kRingBackDelay = 1.4f;
  constexpr float kBurstRadius = 620;
  // Every part is a tween of its own, so the delays are times from the start of the effect and not
  // gaps between parts.
  const auto play = [this](engine::Tween tween, float delay) { Play(tween.Delay(delay).InGameTime()); };

  framework::AudioManager::Instance().PlaySound(framework::AudioPathConst::LevelUp);
  // The text is cleared only when the ring has shrunk to nothing, so the cut can't be seen. It
  // fades back in as the ring returns.
  play(ScaleTo(*ring, 0, kQuickSeconds, Ease::InBack).Then([this] { levelExpText->color.a = 0; }), 0);

  levelUpHint->GetObject().SetActive(true);
  // Scale and alpha start at 0 so that the hint stays unseen during its 0.1 s delay.
  levelUpHint->GetObject().SetLocalScale({});
  levelUpHint->alpha = 0;
  levelUpBurst->SetActive(true);
  play(FadeTo(*levelUpHint, 1, kQuickSeconds), kHintInDelay);
  play(ScaleTo(*levelUpHint, 1, kQuickSeconds, Ease::OutBack), kHintInDelay);
  play(ConfettiBurst(*levelUpBurst, kBurstRadius), kHintInDelay);
  play(ScaleTo(*levelUpHint, 0, kQuickSeconds, Ease::InBack), kHintOutDelay);

  play(ScaleTo(*ring, 1, kQuickSeconds, Ease::InBack), kRingBackDelay);
  play(FadeTo(*levelExpText, 1, kQuickSeconds), kRingBackDelay);
}

}  // namespace gameplay
