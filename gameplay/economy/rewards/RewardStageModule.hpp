#pragma once
#include <deque>

#include "framework/bus/MessageIds.hpp"
#include "framework/busy/BlockUIInput.hpp"
#include "framework/screens/PanelModule.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"

namespace gameplay {

/// What the three reward screens share: each takes the stages of its own kind from the bus, shows them one at a time,
/// and runs every stage's finish callback exactly once, however its panel is closed.
template <class Panel, class Self, ShowRewardPanelType kKind>
class RewardStageModule : public framework::PanelModule<Panel, Self> {
  using Base = framework::PanelModule<Panel, Self>;

 public:
  using Stage = std::shared_ptr<CommonRewardStage>;

  void AddListener() override {
    framework::Listen<&RewardStageModule::OnShowRewardForOneData>(framework::GamePlayMessageID::ShowRewardForOneData,
                                                                  this);
  }
  bool CanOpenInPopupQueue() override { return false; }
  void OpenPanel(const framework::MessageParams& parameters) override {
    if (CurrentShowingStage && !isInGap_) Base::OpenPanel(parameters);
  }
  void ClosePanel(const framework::MessageParams& /*parameters*/) override { OnStageFinish(); }

  void OnStageFinish() {
    if (!CurrentShowingStage || isInGap_) return;
    CloseAndThen([this] { EndStage(std::exchange(CurrentShowingStage->AllFinishCallback, {})); });
  }
  void RunFlyToTarget() const {
    if (CurrentShowingStage->FlyToTargetCallback) CurrentShowingStage->FlyToTargetCallback();
  }

  Stage CurrentShowingStage;  ///< null while idle

 protected:
  /// Closes the panel and blocks input until it has slid out.
  void CloseAndThen(framework::Callback next) {
    isInGap_ = true;
    Base::ClosePanel({});
    framework::BlockUIInputManager::Instance().DisableUIInputWithDuration(framework::TimeConst::PanelSlideOutDuraion,
                                                                          [this, next = std::move(next)] {
                                                                            isInGap_ = false;
                                                                            next();
                                                                          });
  }
  /// `handOver` may post another stage for this screen.
  void EndStage(const framework::Callback& handOver) {
    CurrentShowingStage = nullptr;
    Base::ClosePanel({});
    if (handOver) handOver();
    DequeueStageAndShow();
  }

 private:
  void OnShowRewardForOneData(const framework::MessageParams& parameters) {
    const Stage stage = parameters.GetData<Stage>(0);
    if (!stage) return framework::LogUtils::Warning("no reward stage in the message");
    if (stage->RewardPanelType != kKind) return;
    rewardStageQueue_.push_back(stage);
    DequeueStageAndShow();
  }
  void DequeueStageAndShow() {
    if (CurrentShowingStage || rewardStageQueue_.empty()) return;
    CurrentShowingStage = rewardStageQueue_.front();
    rewardStageQueue_.pop_front();
    if (CurrentShowingStage->RewardInfoQueue.empty())
      EndStage(std::exchange(CurrentShowingStage->AllFinishCallback, {}));
    else
      OpenPanel({});
  }

  std::deque<Stage> rewardStageQueue_;
  bool isInGap_ = false;
};

}  // namespace gameplay
