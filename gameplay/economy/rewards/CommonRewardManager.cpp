/*
 * Turns queued reward pushes into a chain of stages and keeps the shown currency in step with it.
 * Starting a run sends the first stage over the bus; the stage's finish callback asks for the next
 * one, until no push remains and the run's own callbacks are called. The queue isn't shortened
 * during a run: a count marks how many pushes have been shown, and what lies behind it is still to
 * come. A flush empties everything and starts a new run number.
 */
#include "gameplay/economy/rewards/CommonRewardManager.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/base/player/PropertyManager.hpp"

namespace gameplay {

namespace {

constexpr const char* kItemIconPath = "Sprites/ItemIcon/";
constexpr const char* kItemIconPlainPath = "Sprites/ItemIconPlain/";
constexpr int kRandomBoxShowingGroup = 1;

}  // namespace

void CommonRewardManager::Init() {
  framework::Listen<&CommonRewardManager::OnSceneExit>(framework::CoreMessageID::SceneExit, this);
  framework::Listen<&CommonRewardManager::ReadRecordedAmounts>(PlayerMessageID::PlayerDataReplaced, this);
  Flush();
}

void CommonRewardManager::ReadRecordedAmounts() {
  for (const records::PropertyType type : PropertyManager::kAllTypes)
    latestPropertyDic_[type] = PropertyManager::Instance().GetLatestPropertyAmount(type);
}

void CommonRewardManager::OnReceiveShowReward(const Push& push) {
  // The values are totals, not gains, so they replace the stored ones. Keys that aren't a property
  // type are skipped before the cast.
  for (const auto& entry : push.latestpropertyvalue())
    if (records::PropertyType_IsValid(entry.key()))
      latestPropertyDic_[static_cast<records::PropertyType>(entry.key())] = entry.value();
  if (!push.rewardinfos().empty()) AppendRewardDataToQueue(push);
}

void CommonRewardManager::StartShowReward(framework::Callback finishCallback) {
  if (finishCallback) allFinishCallback_.push_back(std::move(finishCallback));
  // Sets the flag and reads its old value in one step. The callback is stored before this, so a
  // call during a run doesn't lose it.
  if (std::exchange(IsShowingReward, true)) return;
  ReadRecordedAmounts();  // the player may have spent something since the queued pushes arrived
  ShowNextReward();
}

void CommonRewardManager::ShowNextReward() {
  if (RemainingPushes().empty()) return FinishAllStage();
  // The count goes up before the stage is sent, so the push on screen no longer belongs to the
  // remaining ones.
  AppendNormalRewardToUIAndShow(rewardDataList_[shownCount_++]);
}

void CommonRewardManager::AppendNormalRewardToUIAndShow(const Push& push) {
  const auto stage = std::make_shared<CommonRewardStage>();
  for (const records::ItemInfo& item : push.rewardinfos()) {
    // An item without a config is logged and left out; the rest of the push is still shown.
    if (!framework::ItemConfigModel::Instance().GetConfigByID(item.itemid())) {
      framework::LogUtils::Error("unknown reward item", item.itemid());
      continue;
    }
    stage->RewardInfoQueue.push_back(item);
    // The last match decides the screen. For a single item the group test comes second, so an
    // experience item in the random box group opens the box screen.
    if (ItemModel::Instance().IsOfType(item.itemid(), records::ItemType::Experience))
      stage->RewardPanelType = ShowRewardPanelType::GetExperiencePanel;
    if (item.showinggroup() == kRandomBoxShowingGroup) stage->RewardPanelType = ShowRewardPanelType::GetRandomBoxPanel;
  }
  stage->Reason = CurrentShowingReason = push.reason();
  // The callbacks hold the run number by value and not the stage, so the stage doesn't keep itself
  // alive through them.
  stage->AllFinishCallback = [this, run = runID_] {
    if (run == runID_) ShowNextReward();
  };
  stage->FlyToTargetCallback = [this, run = runID_] {
    if (run == runID_) RefreshProperty();
  };
  // The push is a reference into the queue, which an append or a flush during this call can
  // invalidate. Nothing reads it afterwards.
  framework::Send(framework::GamePlayMessageID::ShowRewardForOneData, stage);
}

void CommonRewardManager::RefreshProperty() {
  PropertyManager& properties = PropertyManager::Instance();
  PropertyAmounts remaining = CalculateRemainProperty();
  // With 500 recorded and 120 in later pushes, 380 is shown now and 500 once those are collected.
  // A type that no later push holds reads as 0.
  for (const records::PropertyType type : PropertyManager::kAllTypes)
    properties.SetCurrentProperty(type, latestPropertyDic_[type] - remaining[type]);
  properties.RefreshAllProperty(true);
}

void CommonRewardManager::FinishAllStage() {
  // Keeps OnSceneExit from clearing the callback list while the loop below walks it.
  isFinishing_ = true;
  // Each callback is moved out of its slot before it runs, because one that calls StartShowReward
  // can make the vector reallocate.
  try {
    // A callback may add further ones.
    for (size_t i = 0; i < allFinishCallback_.size(); ++i) std::exchange(allFinishCallback_[i], {})();
  } catch (...) {
    // Without this a throwing callback would leave IsShowingReward set, and no later run could
    // start.
    Flush();
    throw;
  }
  Flush();
}

void CommonRewardManager::Flush() {
  rewardDataList_.clear();
  allFinishCallback_.clear();
  shownCount_ = 0;
  IsShowingReward = false;
  isFinishing_ = false;
  ++runID_;
}

void CommonRewardManager::OnSceneExit() {
  if (!IsShowingReward || isFinishing_) return;  // a finish callback may change the scene itself
  Flush();
  PropertyManager::Instance().ShowRecordedAmounts();
}

CommonRewardManager::PropertyAmounts CommonRewardManager::CalculateRemainProperty() const {
  PropertyAmounts amounts;
  // An item counts as currency if its ID is a valid property type number; others don't enter the
  // sum.
  for (const Push& push : RemainingPushes())
    for (const records::ItemInfo& item : push.rewardinfos())
      if (records::PropertyType_IsValid(item.itemid()))
        amounts[static_cast<records::PropertyType>(item.itemid())] += item.amount();
  return amounts;
}

RewardDic CommonRewardManager::GetRemainingRewardDic(records::AddPropertyReason reason) const {
  RewardDic rewards;
  for (const Push& push : RemainingPushes())
    if (push.reason() == reason)
      for (const records::ItemInfo& item : push.rewardinfos()) AddReward(rewards, item.itemid(), item.amount());
  return rewards;
}

std::vector<records::ItemInfo> CommonRewardManager::GetRewardInfoList(const RewardDic& rewards) const {
  if (rewards.empty()) framework::LogUtils::Error("no rewards");
  std::vector<records::ItemInfo> items;
  for (const records::ItemAmount& entry : rewards) {
    records::ItemInfo& item = items.emplace_back();
    item.set_itemid(entry.key());
    item.set_amount(entry.value());
  }
  return items;
}

engine::Asset<engine::Sprite> CommonRewardManager::GetItemIconSprite(int itemID, bool isPlain) const {
  const records::ItemConfig* item = framework::ItemConfigModel::Instance().GetConfigByID(itemID);
  if (!item) return nullptr;
  return framework::ResourcesManager::Instance().LoadSprite((isPlain ? kItemIconPlainPath : kItemIconPath) +
                                                            item->iconname());
}

void CommonRewardManager::OnAskRewardResponse(const protocol::AskReward_Server2Client& answer) {
  // Works on a copy, so the callback may itself call AskReward and replace the member. The member
  // stays set after the call.
  if (const AskRewardCallback callback = askRewardCallback_) callback(answer.reason());
}

}  // namespace gameplay
