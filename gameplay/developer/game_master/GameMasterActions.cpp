#include "gameplay/developer/game_master/GameMasterActions.hpp"

#include <filesystem>
#include <optional>
#include <sstream>

#include "engine/core/DateFormat.hpp"
#include "engine/core/Text.hpp"
#include "engine/storage/KeyValueStore.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/constants/ScreenConst.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/tables/ConfigDataConst.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/account/session/SystemProxy.hpp"
#include "gameplay/base/loading/LoadingManager.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PropertyManager.hpp"
#include "gameplay/daily/achievements/AchievementProxy.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/video_ads/AdsProxy.hpp"
#include "gameplay/garage/scene/GetNewCarSceneSystem.hpp"
#include "gameplay/social/friends/FriendModel.hpp"
#include "gameplay/social/friends/FriendProxy.hpp"
#include "platform/ImageDownloadManager.hpp"
#include "records/Json.hpp"

namespace gameplay::game_master {

namespace LogUtils = framework::LogUtils;
using framework::PanelMessageID;
using framework::PopupMessageManager;

namespace {

/// Unix seconds of 00:00 UTC on a date written as yyyyMMdd.
std::optional<int64_t> ParseDate(std::string_view text) {
  const std::optional<engine::DateTime> date = engine::ParseDateTime(text, "yyyyMMdd");
  return date ? std::optional(engine::ToSeconds(*date)) : std::nullopt;
}

void ShowResult(const std::string& title, bool isSuccess) {
  PopupMessageManager::Instance().ShowWarning(title, isSuccess ? "Success" : "Failed");
}

void ShowNotification(framework::FloatNotificationType type, const std::string& textSuffix,
                      const std::string& logSuffix) {
  PopupMessageManager::Instance().ShowFloatNotification(
      type, "New Friend Request", "Player Olbry Would Like To Add You As Friend" + textSuffix,
      [logSuffix] { LogUtils::Lime("Click Positive" + logSuffix); }, "CHECK",
      [logSuffix] { LogUtils::Yellow("Click Negative" + logSuffix); });
}

/// Adds `count` rewards of one, two, three... times `step`.
void AddRisingRewards(CommonRewardManager::Push& push, records::PropertyType type, int count, int64_t step) {
  for (int i = 1; i <= count; ++i) {
    records::ItemInfo& reward = *push.add_rewardinfos();
    reward.set_itemid(type);
    reward.set_amount(i * step);
  }
}

void ShowReward(const CommonRewardManager::Push& push, const char* finishLog) {
  CommonRewardManager::Instance().AppendRewardDataToQueue(push);
  CommonRewardManager::Instance().StartShowReward([finishLog] { LogUtils::Info(finishLog); });
}

/// The order of the parameters of SetCheckInData.
enum CheckInParameter { kDays, kGroupID, kTimestamp };

/// Sends the local check-in record with one value replaced. On success, `apply` stores that value locally.
void SendCheckIn(CheckInParameter changed, const std::string& value, std::function<void(records::CheckInData&)> apply) {
  const records::CheckInData& checkIn = CurrentPlayer().checkindata();
  std::vector<std::string> parameters{
      std::to_string(checkIn.continuouscheckindays()), std::to_string(checkIn.continuouscheckingroupid()),
      std::to_string(checkIn.latestcheckintimestamp()), std::to_string(checkIn.continuouscheckingrade())};
  parameters[changed] = value;
  GMProxy::Instance().SendGM(records::SetCheckInData, parameters, [apply = std::move(apply)](bool isSuccess) {
    records::PlayerData* player = PlayerDataModel::Instance().Data();
    if (isSuccess && player) apply(*player->mutable_checkindata());
  });
}

void ReturnFromRevealedCar() {
  LogUtils::Info("获得新车场景结束");
  framework::AppSceneManager::Instance().EnterScene(records::SceneID::GamePlayScene, [] {
    LoadingManager::Instance().CloseLoading(0);
    framework::Send(PanelMessageID::MainMenuPanel_Open);
  });
}

}  // namespace

void ShowSerializedInfo(const std::string& title, const std::string& content) {
  framework::Send(PanelMessageID::SerializeInfoPanel_Open, title, content);
}

void ShowRecord(const std::string& title, const google::protobuf::Message& record) {
  constexpr int kIndent = 4;
  ShowSerializedInfo(title, records::ToJson(record, kIndent));
}

void ShowSafeArea() {
  const engine::Rect area = engine::Screen::Of(framework::GameWorld()).safeArea;
  std::ostringstream text;
  const auto addLine = [&text](const char* name, float value) { text << "safeArea." << name << ": " << value << '\n'; };
  addLine("x", area.x);
  addLine("y", area.y);
  text << '\n';
  addLine("xMin", area.x);
  addLine("xMax", area.x + area.width);
  addLine("yMin", area.y);
  addLine("yMax", area.y + area.height);
  text << '\n';
  addLine("width", area.width);
  addLine("height", area.height);
  text << "\nScreenConst.FullScreenEdgeOffset: " << framework::ScreenConst::FullScreenEdgeOffset;
  ShowSerializedInfo("safeArea", text.str());
}

void ClearClientData() {
  FriendModel::Instance().DeleteAllChatFiles();
  framework::GameWorld().Get<engine::KeyValueStore>().Clear();
  engine::LogInfo("[ToolBarWindow] cleared the key/value store");
  platform::ImageDownloadManager::Instance().DeleteDiskCache();
  std::error_code ignored;
  std::filesystem::remove_all(framework::ConfigDataConst::ConfigFilePersistantFolder(), ignored);
  engine::LogInfo("[ToolBarWindow] deleted the caches and chats in " + framework::AppConst::DataFolder.string());
}

void ChangeBalance(records::GMCommandType command, records::PropertyType type, const std::string& amount,
                   const std::string& resultTitle) {
  GMProxy::Instance().SendGM(command, {records::PropertyType_Name(type), amount}, [type, resultTitle](bool isSuccess) {
    ShowResult(resultTitle, isSuccess);
    PropertyManager::Instance().RefreshPropertyWithAnimation(type);
  });
}

void ShowSampleNotification() {
  ShowNotification(framework::FloatNotificationType::AddFriendRequest, "", "");
}

void ShowSampleNotificationSeries() {
  constexpr int kCount = 5;
  std::string numbers;
  for (int i = 0; i < kCount; ++i) {
    const std::string number = " " + std::to_string(i);
    numbers += number;
    ShowNotification(framework::FloatNotificationType::NewChatMesssage, numbers, number);
  }
}

void ShowSampleExperienceReward() {
  CommonRewardManager::Push push;
  auto& latest = *push.add_latestpropertyvalue();
  latest.set_key(records::Experience);
  latest.set_value(56'000);
  AddRisingRewards(push, records::Experience, 7, 10);
  LogUtils::Lime("测试通用奖励数量，data.RewardInfos.Count:", push.rewardinfos_size());
  ShowReward(push, "通用奖励展示结束，执行外部回调完成");
}

void ShowSampleCurrencyReward() {
  CommonRewardManager::Push push;
  AddRisingRewards(push, records::Cash, 7, 10'000);
  AddRisingRewards(push, records::Coin, 2, 10);
  LogUtils::Lime("data.RewardInfos.Count:", push.rewardinfos_size());
  ShowReward(push, "All Stage Finish callback to excutor");
}

void SetCheckInDays(const std::string& days) {
  LogUtils::Lime("设置签到天数", days);
  SendCheckIn(kDays, days, [value = engine::ParseNumber<int>(days)](records::CheckInData& checkIn) {
    if (value) checkIn.set_continuouscheckindays(*value);
    LogUtils::Info("已修改签到天数为：", checkIn.continuouscheckindays());
  });
}

void SetCheckInGroup(const std::string& groupID) {
  LogUtils::Lime("设置签到组ID", groupID);
  SendCheckIn(kGroupID, groupID, [value = engine::ParseNumber<int>(groupID)](records::CheckInData& checkIn) {
    if (value) checkIn.set_continuouscheckingroupid(*value);
    LogUtils::Info("已修改签到组ID为：", checkIn.continuouscheckingroupid());
  });
}

bool SetCheckInDate(const std::string& date) {
  LogUtils::Lime("设置最新签到日期", date);
  const std::optional<int64_t> timestamp = ParseDate(date);
  if (!timestamp) return false;
  SendCheckIn(kTimestamp, std::to_string(*timestamp), [date, timestamp](records::CheckInData& checkIn) {
    checkIn.set_latestcheckintimestamp(*timestamp);
    LogUtils::Info("设置最新签到日期：", date);
  });
  return true;
}

bool FeedAchievement(const std::string& type, const std::string& amount) {
  const std::optional<int> parsedType = engine::ParseNumber<int>(type);
  if (!parsedType) return false;
  LogUtils::Lime("成就类型:", type, ", 填充条件:", amount);
  const std::optional<int64_t> parsedAmount = engine::ParseNumber<int64_t>(amount);
  if (!parsedAmount) return false;
  AchievementProxy::Instance().SendFeedRequest(*parsedType, *parsedAmount,
                                               [](bool isSuccess) { ShowResult("GM Feed Achievement", isSuccess); });
  return true;
}

void ResetAchievements() {
  GMProxy::Instance().SendGM(records::ResetAchievementData, {}, [](bool isSuccess) {
    ShowResult("GM Reset Achievement", isSuccess);
    records::PlayerData* player = PlayerDataModel::Instance().Data();
    if (!isSuccess || !player) return;
    LogUtils::Info("Set local AchievementData new");
    player->mutable_achievementdata()->Clear();
  });
}

bool AddFriend(const std::string& userID) {
  LogUtils::Lime("添加为好友", userID);
  const std::optional<uint64_t> parsedID = engine::ParseNumber<uint64_t>(userID);
  if (parsedID) FriendProxy::Instance().SendFriendAdd(*parsedID, "GM Add Request");
  return parsedID.has_value();
}

void RevealCar(int vehicleID) {
  framework::PanelManager::Instance().CloseAllOpenedPanel();
  GetNewCarModel::Instance().SetNewCarConfig(vehicleID);
  GetNewCarSceneSystem::Instance().EnterGetNewCarScene(ReturnFromRevealedCar, [] {
    LogUtils::Info("获得新车场景加载完成");
    framework::Send(PanelMessageID::GetNewCarPanel_Open);
  });
}

bool ClaimOutOfPropertyAd() {
  const records::OutOfPropertyConfig* offer = framework::OutOfPropertyConfigModel::Instance().FirstConfig();
  if (!offer) return false;
  const int id = offer->id();
  AdsProxy::Instance().AddAdsWatchCount(
      records::ConsumeModuleType::OutOfProperty, id,
      [id] { LogUtils::Lime("领取资产不足广告奖励成功, associatedConfigID: ", id); },
      [id](auto&&...) { LogUtils::Yellow("领取资产不足广告奖励失败，associatedConfigID: ", id); });
  return true;
}

}  // namespace gameplay::game_master
