#pragma once
#include "engine/tween/Tween.hpp"
#include "framework/screens/EntityBase.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"
#include "gameplay/economy/widgets/CommonStampItem.hpp"

namespace gameplay {

/// One cell of the reel. It always shows the same index of SpinModel's reel, and travels through the slots.
class SpinItem : public framework::EntityBase {
 public:
  void Awake() override;
  void Init(int index);

  void SwitchToBlurImage();
  void SwitchToFinalRewardDisplay();
  /// Returns the move to the next slot, from where the previously returned move ends. The bottom slot wraps to the top.
  engine::Tween MoveDownOneSlot(float duration, engine::Ease ease);

  int Index = 0;
  int CurrentSlotAnimationIndex = 0;
  const records::SpinConfig* CurrentConfig = nullptr;

 private:
  void RefreshDisplay();

  framework::EntityRef<CommonRewardItemGroup> rewards_;
  framework::EntityRef<CommonStampItem> stamp_;

  Bound<engine::CanvasGroup> root{this, "Root_CanvasGroup"};
  Bound<engine::Object> backgroundRoot{this, "Root_CanvasGroup/BackgroundRoot_Transform"};
  Bound<engine::Object> blurRoot{this, "Root_CanvasGroup/Blur_Transform"};
  Bound<engine::Object> rewardRoot{this, "Root_CanvasGroup/RewardRoot_Transform"};
  Bound<engine::Object> stampRoot{this, "Root_CanvasGroup/StampRoot_Transform"};
};

}  // namespace gameplay
