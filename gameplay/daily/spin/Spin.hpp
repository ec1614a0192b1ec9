#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/daily/spin/SpinItem.hpp"

namespace gameplay {

class SpinModule;

/// A slot-machine reel of seven cells. It turns a whole number of times, so the middle cell, which shows the server's
/// result, ends where it began.
class SpinPanel : public framework::PanelBase {
 public:
  explicit SpinPanel(SpinModule& module);
  void Awake() override;
  void RefreshPanel(const MessageParams& parameters) override;
  void StartSpinAnimation();

 private:
  void CreateSpinItems();
  void RollOneCycle(engine::Tween& sequence, float stepDuration, engine::Ease ease);
  void MoveAllItemsDownOneSlot(engine::Tween& sequence, float duration, engine::Ease ease);
  void SwitchToBlurImage();
  void SwitchToFinalRewardDisplay();
  void OnReelStopped();
  void ShowPrize();

  SpinModule& module_;
  std::vector<framework::EntityRef<SpinItem>> spinItemList_;

  Bound<engine::Object> reel{this, "RightWindow/SlotAnimationRoot_Transform"};
  Bound<engine::Object> highlight{this, "RightWindow/Selected/OutLineBoldShine_Image"};
  Bound<engine::Button> spinButton{this, "BottomWindow/Spin_Button"};
  Bound<engine::Button> betButton{this, "BottomWindow/SpinBet_Button"};
  Bound<engine::Text> betText{this, "BottomWindow/SpinBet_Button/SpinBet_Text"};
  Bound<engine::Text> remainText{this, "TopWIndow/Remain_Text"};
  Bound<engine::Text> amountSample{this, "AmountSample_Text"};
};

class SpinModule : public framework::PanelModule<SpinPanel, SpinModule> {
 public:
  bool CanOpenInPopupQueue() override;
  void OpenPanel(const framework::MessageParams& parameters) override;
  void OnSpinClick();
  void OnSpinBetClick();

 private:
  void OnSpinSuccess();
  void OnSpinFailed(const std::string& error, int64_t bet);

  bool isAwaitingAnswer_ = false;  ///< a double tap must not pay for two spins and show one
};

}  // namespace gameplay
