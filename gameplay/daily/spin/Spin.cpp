/*
 * Runs the spin screen: paying the bet, asking the server and turning the reel. The module takes
 * the bet from the local balance, sends the request and, on success, tells the panel to spin. The
 * panel builds the whole animation in advance as one sequence, then highlights the result, shows
 * the reward and accepts input again. The model's current group and selected bet are shared by
 * both, and OpenPanel checks that they exist before the panel uses them.
 */
#include "gameplay/daily/spin/Spin.hpp"

#include "framework/constants/AudioPathConst.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "framework/utils/RandomUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/daily/spin/SpinModel.hpp"
#include "gameplay/daily/spin/SpinProxy.hpp"
#include "gameplay/economy/consume/OutOfPropertyManager.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"

namespace gameplay {
namespace {

using engine::Ease;

struct ReelStep {
  float duration;
  Ease ease;
};

constexpr float kFastStepDuration = 0.05f;
constexpr int kMinBlurredCycles = 7;
constexpr int kMaxBlurredCycles = 11;
// These six steps and one of kLastSteps make up the final turn of seven, each slower than the one
// before.
constexpr float kSlowingStepDurations[] = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.7f};
constexpr ReelStep kLastSteps[] = {{1.3f, Ease::OutSine}, {1.3f, Ease::Linear}, {2, Ease::OutBounce}};  // one of them
constexpr float kHighlightDuration = 1;
static_assert(std::size(kSlowingStepDurations) + 1 == SpinModel::SpawnedItemCount, "slowing down takes one whole turn");

int64_t SpinBalance() {
  return CurrentPlayer().basicdata().spin();
}

/// Changes only the local record, until the server's next balance push.
void AddToSpinBalance(int64_t amount) {
  // Without player data the change is dropped.
  if (records::PlayerData* player = PlayerDataModel::Instance().Data())
    player->mutable_basicdata()->set_spin(SpinBalance() + amount);
}

}  // namespace

// ---- the panel ----

SpinPanel::SpinPanel(SpinModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true}),
      module_(module) {}

void SpinPanel::Awake() {
  CommonBackButton::Create(*gameObject, "SPIN", [this] { Module.OnCloseClick(); });
  OnClick(spinButton, [this] { module_.OnSpinClick(); });
  OnClick(betButton, [this] { module_.OnSpinBetClick(); });
  // A replaced record may bring a new balance, so the text is refreshed then too.
  framework::Listen<&SpinPanel::RefreshPanel>(PlayerMessageID::PlayerDataReplaced, this);
  // Must come before the cells are made, as their Init already applies this font to the amounts.
  SpinModel::Instance().SetAmountFont(amountSample->style.fonts);
  CreateSpinItems();
  RefreshPanel({});
}

void SpinPanel::CreateSpinItems() {
  for (int i = 0; i < SpinModel::SpawnedItemCount; ++i) {
    spinItemList_.push_back(framework::MakeEntity<SpinItem>(*reel));
    spinItemList_.back()->Init(i);
  }
}

void SpinPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  remainText->text = std::to_string(SpinBalance()) + (SpinBalance() > 1 ? " SPINS REMAINING" : " SPIN REMAINING");
  betText->text = "X" + std::to_string(SpinModel::Instance().CurrentSelectedSpinBetConfig->bet());
}

void SpinPanel::StartSpinAnimation() {
  using framework::RandomUtils::RandomInt;
  // Blocks taps until ShowPrize has finished, so a second spin cannot start while the reel is
  // turning.
  canvasGroup->interactable = false;
  engine::Tween sequence;
  RollOneCycle(sequence, kFastStepDuration, Ease::Linear);
  sequence.Then([this] { SwitchToBlurImage(); });
  // The upper bound of RandomInt is exclusive, hence the + 1. With the first clear turn and the
  // slowing one, that makes 9 to 13 turns, or 63 to 91 steps: a multiple of seven, so each cell
  // stops in the slot it started from.
  const int blurredCycles = RandomInt(kMinBlurredCycles, kMaxBlurredCycles + 1);
  for (int i = 0; i < blurredCycles; ++i) RollOneCycle(sequence, kFastStepDuration, Ease::Linear);
  // The results go in while the cells are still blurred, just before the reel slows down enough to
  // be read.
  sequence.Then([this] { SwitchToFinalRewardDisplay(); });
  for (const float duration : kSlowingStepDurations) MoveAllItemsDownOneSlot(sequence, duration, Ease::Linear);
  const ReelStep last = kLastSteps[RandomInt(0, std::size(kLastSteps))];
  MoveAllItemsDownOneSlot(sequence, last.duration, last.ease);
  Play(sequence.Then([this] { OnReelStopped(); }));
}

void SpinPanel::RollOneCycle(engine::Tween& sequence, float stepDuration, Ease ease) {
  for (int i = 0; i < SpinModel::SpawnedItemCount; ++i) MoveAllItemsDownOneSlot(sequence, stepDuration, ease);
}

void SpinPanel::MoveAllItemsDownOneSlot(engine::Tween& sequence, float duration, Ease ease) {
  // Opens each step with one sound; the moves of all cells then run together.
  sequence.Then([] { framework::AudioManager::Instance().PlaySound(framework::AudioPathConst::Audio_SpinStart); });
  for (const auto& cell : spinItemList_) sequence.With(cell->MoveDownOneSlot(duration, ease));
}

void SpinPanel::SwitchToBlurImage() {
  for (const auto& cell : spinItemList_) cell->SwitchToBlurImage();
}

void SpinPanel::SwitchToFinalRewardDisplay() {
  for (const auto& cell : spinItemList_) cell->SwitchToFinalRewardDisplay();
}

void SpinPanel::OnReelStopped() {
  highlight->SetActive(true);
  framework::AudioManager::Instance().PlaySound(framework::AudioPathConst::Audio_SpinEnd);
  DelayCall(kHighlightDuration, [this] { ShowPrize(); });
}

void SpinPanel::ShowPrize() {
  highlight->SetActive(false);
  // The rewards may outlast the panel, so the callback is tied to the panel's life.
  CommonRewardManager::Instance().StartShowReward(WhileAlive([this] {
    RefreshPanel({});
    canvasGroup->interactable = true;
  }));
}

// ---- the module ----

bool SpinModule::CanOpenInPopupQueue() {
  return SpinBalance() > 0;
}

void SpinModule::OpenPanel(const framework::MessageParams& parameters) {
  SpinModel& model = SpinModel::Instance();
  if (!HasPanel()) model.RefreshGroup();  // an open panel keeps showing its reel
  // The cells read the list and RefreshPanel reads the bet without checking, so the panel must not
  // open without them.
  if (model.CurrentGroupConfigList.empty() || !model.CurrentSelectedSpinBetConfig) return OnCloseClick();
  PanelModule::OpenPanel(parameters);
}

void SpinModule::OnSpinBetClick() {
  SpinModel::Instance().ChooseNextSpinBetConfig();
}

void SpinModule::OnSpinClick() {
  if (isAwaitingAnswer_) return;
  const SpinModel& model = SpinModel::Instance();
  // Copied, since the selected bet can still be changed while the answer is awaited and a refund
  // must match what was paid.
  const int64_t bet = model.CurrentSelectedSpinBetConfig->bet();
  if (SpinBalance() < bet)
    return OutOfPropertyManager::Instance().ShowOutOfProperty(records::Spin, bet, [this] { RefreshPanel({}); });
  // Paid before the answer, so the text reacts at once: with 5 spins and a bet of 3 it shows 2.
  AddToSpinBalance(-bet);
  RefreshPanel({});
  isAwaitingAnswer_ = true;
  SpinProxy::Instance().SendSpinRequest(
      model.CurrentGroup, model.CurrentSelectedSpinBetConfig->id(), [this] { OnSpinSuccess(); },
      [this, bet](const std::string& error) { OnSpinFailed(error, bet); });
}

void SpinModule::OnSpinSuccess() {
  isAwaitingAnswer_ = false;
  // The panel may have been closed during the wait; then there is no reel to turn.
  if (HasPanel()) panel->StartSpinAnimation();
}

void SpinModule::OnSpinFailed(const std::string& error, int64_t bet) {
  isAwaitingAnswer_ = false;
  // Only a lost link gives the bet back here, turning the 2 of the example into 5 again. After a
  // refusal the balance is already the server's, and adding the bet would count it twice.
  if (error == GameSocket::kLinkLostText) {
    AddToSpinBalance(bet);  // until the next login; before a refusal the server has pushed the true balance
    return CommonRewardManager::Instance().StartShowReward([this] { RefreshPanel({}); });
  }
  RefreshPanel({});
  framework::PopupMessageManager::Instance().ShowWarning("ERROR",
                                                         "Something just went wrong, \nplease try again later");
}

}  // namespace gameplay
