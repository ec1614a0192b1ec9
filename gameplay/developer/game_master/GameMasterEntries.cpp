/*
 * Builds the flat list of entries that the game-master panel turns into controls. Each group
 * function appends its title, fields and buttons through an EntryList, which marks them for the
 * left or the right grid. Nothing acts while the list is built: the closures stored in the entries
 * run later, when a button is clicked. What a developer types reaches them through a slot that the
 * panel fills on creating the field and that the button reads on its click. To be shown, a group
 * must stand in one of the two arrays near the end.
 */
#include "gameplay/developer/game_master/GameMasterEntries.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/account/session/SystemProxy.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/developer/debug_overlay/RuntimeConsoleManager.hpp"
#include "gameplay/developer/game_master/GameMasterActions.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "gameplay/social/friends/FriendModel.hpp"

namespace gameplay::game_master {
namespace {

namespace LogUtils = framework::LogUtils;
using framework::Callback;
using framework::PopupMessageManager;
using records::PlayerData;

/// Appends entries to one of the two lists.
class EntryList {
 public:
  using TypedText = std::function<std::string()>;

  // Keeps a reference to the vector, so the list may not outlive it. The closures stored in the
  // entries capture no EntryList and can live on after both are gone.
  EntryList(std::vector<GameMasterInfo>& entries, bool isRightSide) : entries_(entries), isRightSide_(isRightSide) {}

  void Gap() { Append(GMUIType::Gap, ""); }
  void Title(const std::string& title) { Append(GMUIType::Title, title); }
  /// Returns a reader of the field's current text.
  TypedText Input(const std::string& placeholder) {
    // The entry is made before its field exists, so both closures share this slot: the panel's
    // callback fills it and the reader looks into it at click time. The shared pointer keeps it
    // alive as long as either closure has a copy.
    const auto field = std::make_shared<engine::Ref<engine::InputField>>();
    // The reference from Append is used at once, because the next append may reallocate the vector
    // and leave it dangling.
    Append(GMUIType::InputField, placeholder).inputCallback = [field](engine::InputField& made) { *field = made; };
    // While no field has been put into the slot, the text reads as empty.
    return [field] { return *field ? (*field)->value : ""; };
  }
  /// Leaves the tool open.
  void Button(const std::string& label, Callback action) {
    Append(GMUIType::Button, label).clickCallback = std::move(action);
  }
  /// Closes the tool if the action returns true.
  void CheckedButton(const std::string& label, std::function<bool()> action) {
    // On false the tool stays open, so the typed text is still there to be corrected.
    Button(label, [action = std::move(action)] {
      if (action()) GameMasterManager::Instance().CloseGM();
    });
  }
  void ClosingButton(const std::string& label, Callback action = {}) {
    // Without an action this makes a button that just closes the tool, as the placeholders do.
    CheckedButton(label, [action = std::move(action)] {
      if (action) action();
      return true;
    });
  }

 private:
  // The two empty braces are the input and click callbacks, which the caller sets on the returned
  // entry. Gaps and titles leave them empty.
  GameMasterInfo& Append(GMUIType type, const std::string& text) {
    return entries_.emplace_back(GameMasterInfo{isRightSide_, type, text, {}, {}});
  }

  std::vector<GameMasterInfo>& entries_;
  bool isRightSide_;
};

/// The parts of the player's record that can be printed or reset.
struct SubRecord {
  // Both the end of the button's label and the title of the printed record.
  const char* name;
  int fieldNumber;                                     ///< 0: not printed
  std::optional<records::GMCommandType> resetCommand;  ///< empty: not in the reset group
};
// One table feeds the print group and the reset group. AdsData can only be reset here and
// NoticeData only printed, so of the ten rows each group shows nine. The table has static storage,
// so the buttons may keep references to its rows.
constexpr SubRecord kSubRecords[] = {
    {"AdsData", 0, records::ResetAdsData},
    {"CheckInData", PlayerData::kCheckInDataFieldNumber, records::ResetCheckInData},
    {"CloudSaveData", PlayerData::kCloudSaveDataFieldNumber, records::ResetCloudSaveData},
    {"AchievementData", PlayerData::kAchievementDataFieldNumber, records::ResetAchievementData},
    {"FriendData", PlayerData::kFriendsDataFieldNumber, records::ResetFriendData},
    {"ShareData", PlayerData::kShareDataFieldNumber, records::ResetShareData},
    {"PlayerVehicleData", PlayerData::kPlayerVehicleDataFieldNumber, records::ResetPlayerVehicleData},
    {"InviteData", PlayerData::kInviteDataFieldNumber, records::ResetInviteData},
    {"RaceEventData", PlayerData::kRaceEventDataFieldNumber, records::ResetRaceEventData},
    {"NoticeData", PlayerData::kNoticeDataFieldNumber, {}},
};

void AddPrintGroup(EntryList& list) {
  list.Title("打印玩家数据");  // print player data
  for (const SubRecord& part : kSubRecords) {
    // Protobuf field numbers start at 1, which leaves 0 free as the mark for "not printed".
    if (part.fieldNumber == 0) continue;
    list.ClosingButton(std::string("打印") + part.name, [&part] {
      // The record is looked up on the click, so it shows the player's state at that moment and
      // not at the opening of the tool. GetMessage works only for a singular message field, which
      // a new row's number must therefore name. For a field that isn't set it returns the default
      // instance.
      const auto* field = PlayerData::descriptor()->FindFieldByNumber(part.fieldNumber);
      ShowRecord(part.name, PlayerData::GetReflection()->GetMessage(CurrentPlayer(), field));
    });
  }
}

void AddSwitchGroup(EntryList& list) {
  list.Title("Debug开关");  // debug switches: console, memory, frame rate; clear all data
  list.ClosingButton("打开/关闭运行时日志", [] { RuntimeConsoleManager::Instance().SwitchRuntimeConsole(); });
  list.ClosingButton("打开/关闭运行时内存", [] { RuntimeConsoleManager::Instance().SwitchRuntimeMemory(); });
  list.ClosingButton("打开/关闭运行时FPS", [] { RuntimeConsoleManager::Instance().SwitchRuntimeFPS(); });
  list.ClosingButton("清理全部数据", ClearClientData);
}

void AddPopupGroup(EntryList& list) {
  constexpr const char* kContent = "Some Content Here";
  list.Title("测试弹窗");  // test popups
  list.ClosingButton("打开Tips", [] { PopupMessageManager::Instance().ShowTip("Test Tip"); });
  list.ClosingButton("打开Warninig", [=] { PopupMessageManager::Instance().ShowWarning("Test Warning", kContent); });
  list.ClosingButton("打开Dialog", [=] { PopupMessageManager::Instance().ShowDialog("Test Dialog", kContent); });
  list.ClosingButton("序列化打印玩家信息", [] { ShowRecord("PlayerData", CurrentPlayer()); });
  list.ClosingButton("打印safeArea", ShowSafeArea);
  // Five buttons leave half a row in the two-column grid, and the gap fills it.
  list.Gap();
}

/// Add the typed amount, reset to 0, set to a fortune.
void AddCurrencyGroup(EntryList& list, records::PropertyType type) {
  // Ten billion is more than 32 bits can hold (4,294,967,295 at most), so this button also shows
  // whether a balance is 64 bits wide all the way.
  constexpr const char* kFortune = "10000000000";
  const std::string name = records::PropertyType_Name(type);
  list.Title(name);
  const EntryList::TypedText amount = list.Input("输入" + name);
  // A plain button, so that several currencies can be changed without reopening the tool. The text
  // is read on the click and passed on unparsed, even when it is empty.
  list.Button("确认" + name, [=] {
    LogUtils::Lime("修改" + name, amount());
    ChangeBalance(records::ChangeProperty, type, amount(), "GM Change Property");
  });
  // Sets the balance to 0 whatever it was, where the button above adds to it.
  list.Button("重置" + name, [=] {
    LogUtils::Lime("重置" + name, 0);
    ChangeBalance(records::SetProperty, type, "0", "GM Reset Property");
  });
  list.Button(name + " " + kFortune, [=] {
    LogUtils::Lime("设置" + name, kFortune);
    ChangeBalance(records::SetProperty, type, kFortune, "GM changge Property");
  });
}

void AddCurrencyGroups(EntryList& list) {
  // Counts in int because an enum can't be incremented. The numbers may have holes, which IsValid
  // skips, and a currency added above Cash gets its group without a change here.
  for (int type = records::Cash; type <= records::PropertyType_MAX; ++type)
    if (records::PropertyType_IsValid(type)) AddCurrencyGroup(list, static_cast<records::PropertyType>(type));
}

void AddResetGroup(EntryList& list) {
  list.Title("重置PlayerData");  // reset player data
  // The test also guards the dereference in the click handler, since a row without a command never
  // gets a button.
  for (const SubRecord& part : kSubRecords)
    if (part.resetCommand)
      list.ClosingButton(std::string("重置") + part.name, [&part] { GMProxy::Instance().SendGM(*part.resetCommand); });
}

void AddVehicleGroup(EntryList& list) {
  list.Title("车辆");  // vehicles; placeholders that only close the tool
  for (const char* label : {"生成玩家车辆", "生成AI车辆", "跳转到嘉年华"}) list.ClosingButton(label);
  list.Gap();
}

void AddFinishRaceGroup(EntryList& list) {
  list.Title("结束赛事");  // finish the race first; the other places only close the tool
  list.ClosingButton("以第一名结束", [] { RaceSceneSystem::Instance().SelfFinishRace(); });
  for (const char* label : {"以第二名结束", "以第三名结束", "以第四名结束"}) list.ClosingButton(label);
}

void AddNotificationGroup(EntryList& list) {
  list.Title("游戏内通知");  // in-game notifications
  list.ClosingButton("通知", ShowSampleNotification);
  list.ClosingButton("连续通知", ShowSampleNotificationSeries);
}

void AddRewardGroup(EntryList& list) {
  list.Title("通用奖励");  // reward displays; nothing is granted
  list.ClosingButton("测试通用奖励加经验", ShowSampleExperienceReward);
  list.ClosingButton("测试通用奖励2", ShowSampleCurrencyReward);
}

void AddCheckInGroup(EntryList& list) {
  list.Title("签到");  // check-in: days in a row, group, latest date
  const EntryList::TypedText days = list.Input("输入签到天数");
  // The reader is copied into the button, which thus keeps the field's slot alive. Days and group
  // leave the tool open; the date closes it, but only if it is valid.
  list.Button("设置连签天数", [days] { SetCheckInDays(days()); });
  const EntryList::TypedText group = list.Input("输入签到组ID");
  list.Button("设置连签签到组ID", [group] { SetCheckInGroup(group()); });
  const EntryList::TypedText date = list.Input("输入最新签到日期");
  list.CheckedButton("设置最新签到日期", [date] { return SetCheckInDate(date()); });
}

void AddAchievementGroup(EntryList& list) {
  list.Title("成就");  // achievements
  const EntryList::TypedText type = list.Input("输入成就类型枚举值");
  const EntryList::TypedText amount = list.Input("输入成就条件");
  list.CheckedButton("填充成就条件", [type, amount] { return FeedAchievement(type(), amount()); });
  list.Button("重置全部成就", ResetAchievements);
}

void AddFriendGroup(EntryList& list) {
  list.Title("好友");  // friends: add one, clear the chats, print them
  const EntryList::TypedText userID = list.Input("输入用户ID");
  list.CheckedButton("添加为好友", [userID] { return AddFriend(userID()); });
  list.ClosingButton("清除本地聊天记录", [] { FriendModel::Instance().ClearLocalChatInfo(); });
  list.ClosingButton("打印本地聊天记录",
                     [] { ShowRecord("LocalChatInfo", FriendModel::Instance().LocalChatInfoMap()); });
}

void AddSceneGroup(EntryList& list) {
  // The reference to the list is used only during this function. The button copies the scene and
  // the pointer to the log text, which must be a literal because it is read after this function
  // has returned.
  const auto addButton = [&list](records::SceneID scene, const char* loadedLog) {
    list.Button("加载" + std::string(records::NameOf(scene)), [=] {
      framework::AppSceneManager::Instance().EnterScene(scene, [loadedLog] { LogUtils::Lime(loadedLog); });
    });
  };
  list.Title("场景加载");  // load a scene
  addButton(records::SceneID::GamePlayScene, "加载GamePlay场景完成");
  addButton(records::SceneID::GarageScene, "加载Garage场景完成");
  addButton(records::SceneID::GetNewCarScene, "加载GetNewCarScene场景完成");
  list.Gap();
}

void AddNewCarGroup(EntryList& list) {
  const auto& cars = framework::VehicleConfigModel::Instance().List();
  LogUtils::Info("准备添加GM获得车辆，Count：", cars.size());
  list.Title("获得新车");  // the reveal of a new car; the car isn't granted
  // Copies the ID, so the button holds no reference into the list of configurations.
  for (const records::VehicleConfig& car : cars)
    list.ClosingButton("获得 " + car.brandname() + " " + car.carname(), [id = car.id()] { RevealCar(id); });
  // With 7 cars the last row is half empty and gets a gap; with 8 it is full.
  if (cars.size() % 2 == 1) list.Gap();
}

// Makes a click handler of two stages: the click sends the command without parameters, and the
// reply logs the result. The log text is kept as a bare pointer until then, so pass a literal.
Callback LoggedCommand(records::GMCommandType command, const char* resultLog) {
  return
      [=] { GMProxy::Instance().SendGM(command, {}, [=](bool isSuccess) { LogUtils::Info(resultLog, isSuccess); }); };
}

void AddAdsGroup(EntryList& list) {
  list.Title("测试广告");  // report a watched ad without showing one
  list.CheckedButton("领取资产不足广告奖励", ClaimOutOfPropertyAd);
}

void AddNoticeGroup(EntryList& list) {
  list.Title("测试公告");  // delete the notice data
  // The notice data's reset is here and not in the reset group, whose table row has no command for
  // it.
  list.Button("删除公告数据", LoggedCommand(records::ResetNoticeData, "删除公告GM, isSuccess: "));
}

void AddFinishAllEventsGroup(EntryList& list) {
  list.Title("完成赛事");  // complete all race events
  list.ClosingButton("完成全部赛事", LoggedCommand(records::FinishAllRaceEvent, "完成全部赛事GM, isSuccess: "));
}

// The order within each array is the order in the grid.
constexpr std::array kLeftGroups{AddPrintGroup,     AddSwitchGroup, AddPopupGroup,
                                 AddCurrencyGroups, AddResetGroup,  AddVehicleGroup};
constexpr std::array kRightGroups{AddFinishRaceGroup,  AddNotificationGroup, AddRewardGroup,         AddCheckInGroup,
                                  AddAchievementGroup, AddFriendGroup,       AddSceneGroup,          AddNewCarGroup,
                                  AddAdsGroup,         AddNoticeGroup,       AddFinishAllEventsGroup};

}  // namespace
}  // namespace gameplay::game_master

namespace gameplay {

// Both lists append to the same vector, the left side first. The panel sorts the entries by their
// side flag, so only the order within a side shows.
std::vector<GameMasterInfo> BuildGameMasterEntries() {
  std::vector<GameMasterInfo> entries;
  game_master::EntryList left(entries, false);
  for (const auto addGroup : game_master::kLeftGroups) addGroup(left);
  game_master::EntryList right(entries, true);
  for (const auto addGroup : game_master::kRightGroups) addGroup(right);
  return entries;
}

}  // namespace gameplay
