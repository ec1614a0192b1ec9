#pragma once
#include <map>
#include <span>
#include <vector>

#include "engine/ui/elements/Sprite.hpp"
#include "gameplay/base/items/ItemModel.hpp"
#include "gameplay/economy/rewards/CommonRewardStage.hpp"
#include "protocol/PBProtocol.pb.h"

namespace gameplay {

/// Queues the server's reward pushes and, on request, shows them as a run of stages, one per push. The goods are the
/// player's as soon as a push arrives; only the currency bar lags behind until each stage is collected.
class CommonRewardManager : public framework::ManagerSingleton<CommonRewardManager> {
 public:
  using Push = protocol::ShowReward_Server2Client;
  using PropertyAmounts = std::map<records::PropertyType, int64_t>;
  using AskRewardCallback = std::function<void(records::AddPropertyReason)>;

  void Init() override;

  /// Shows everything that is queued, then runs the callback; at once if nothing is. During a run it only adds the
  /// callback. A scene change ends the run and drops its callbacks.
  void StartShowReward(framework::Callback finishCallback = {});

  void OnReceiveShowReward(const Push& push);
  void AppendRewardDataToQueue(const Push& push) { rewardDataList_.push_back(push); }

  // What the stages after the one on screen hold; while idle, all that is queued.
  PropertyAmounts CalculateRemainProperty() const;
  int64_t GetRemainingPropertyAmount(records::PropertyType type) const { return CalculateRemainProperty()[type]; }
  RewardDic GetRemainingRewardDic(records::AddPropertyReason reason) const;

  engine::Asset<engine::Sprite> GetItemIconSprite(int itemID, bool isPlain) const;  ///< null for an unknown item

  void AskReward(records::AddPropertyReason /*reason*/, AskRewardCallback callback) {
    askRewardCallback_ = std::move(callback);
  }
  void OnAskRewardResponse(const protocol::AskReward_Server2Client& answer);

  bool IsShowingReward = false;
  records::AddPropertyReason CurrentShowingReason{};

  // The game doesn't use this yet.
  std::vector<records::ItemInfo> GetRewardInfoList(const RewardDic& rewards) const;

 private:
  void ReadRecordedAmounts();
  void ShowNextReward();
  void AppendNormalRewardToUIAndShow(const Push& push);
  void RefreshProperty();
  void FinishAllStage();
  void Flush();
  void OnSceneExit();
  std::span<const Push> RemainingPushes() const { return std::span(rewardDataList_).subspan(shownCount_); }

  std::vector<Push> rewardDataList_;
  size_t shownCount_ = 0;  ///< including the stage on screen
  std::vector<framework::Callback> allFinishCallback_;
  AskRewardCallback askRewardCallback_;
  PropertyAmounts latestPropertyDic_;
  int runID_ = 0;  ///< lets the callbacks of an aborted run's stage do nothing
  bool isFinishing_ = false;
};

}  // namespace gameplay
