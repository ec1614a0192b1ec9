/*
 * Tests the game-master tool from the outside: a played game enters as a guest, step scripts press
 * the tool's controls by their labels, and the tests check what follows in the player's record,
 * the popups, the messages sent and the files on disk. The fixture's Press opens the tool when
 * needed, so a test needn't care whether the previous button closed it. Most tests end by
 * expecting the list of errors to be empty.
 */
#include <gmock/gmock.h>

#include <mutex>
#include <set>

#include "engine/render/Display.hpp"
#include "framework/AppReleaseMode.hpp"
#include "gameplay/base/player/PropertyManager.hpp"
#include "gameplay/developer/debug_overlay/PerformanceMeters.hpp"
#include "gameplay/developer/game_master/GameMasterManager.hpp"
#include "gameplay/garage/scene/GetNewCarSceneSystem.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/social/friends/FriendModel.hpp"
#include "gameplay/social/notice/NoticeModel.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "server/testing/TestClient.hpp"

namespace gameplay {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

class GameMaster : public OnlineGame {
 protected:
  // The flag is static and would otherwise stay on for the tests that follow, among them the one
  // that needs it off.
  ~GameMaster() override { framework::AppReleaseMode::isDebugMode = false; }
  // The flag is set before the login, so the login itself already runs in debug mode. The test of
  // the debug log depends on this.
  void EnterInDebugMode() {
    framework::AppReleaseMode::isDebugMode = true;
    EnterAsGuest();
    Run("include gameplay/testing/DismissPopups.steps");
  }
  // A failed ASSERT returns from this function only, so the calling test goes on.
  void Run(const std::string& steps) { ASSERT_TRUE(Play(steps)) << steps; }
  /// Opens the tool if need be, presses a control, and waits for the server and the scene.
  void Press(std::string label) {
    // Must replace the same characters as GameMasterPanel::AddEntry: "打开/关闭运行时FPS" is found as
    // "打开_关闭运行时FPS".
    std::ranges::replace_if(
        label, [](char c) { return c == ' ' || c == '/'; }, '_');
    GameMasterManager::Instance().OpenGameMasterPanel();
    Run("scroll to GameMasterPanel/" + label + "\npress GameMasterPanel/" + label);
    Settle();
  }
  // Pressing the field gives it the focus. The text is meant for the next button, so no closing
  // button may be pressed in between.
  void Type(const std::string& field, const std::string& text) {
    Press(field);
    Run("type " + text);
  }
  // Waits until the popup is gone, so that the next call can't mistake it for a new one.
  void ConfirmWarning(const std::string& text) {
    Run("text equals PopupWarningPanel/Content_Text " + text +
        "\npress PopupWarningPanel/Comfirm_Button\nwait gone PopupWarningPanel");
  }
  /// The labels of the buttons in the group with this title.
  std::vector<std::string> ButtonsOf(const std::string& title) {
    GameMasterManager::Instance().OpenGameMasterPanel();
    std::vector<std::string> labels;
    bool isInGroup = false;
    for (const GameMasterInfo& entry : GameMasterManager::Instance().GameMasterInfoList) {
      // Each title switches the flag on or off, so the group ends at the next title.
      if (entry.uiType == GMUIType::Title) isInGroup = entry.text == title;
      if (entry.uiType == GMUIType::Button && isInGroup) labels.push_back(entry.text);
    }
    // Without labels the callers' loops would pass without having tested anything.
    EXPECT_THAT(labels, testing::Not(IsEmpty())) << title;
    return labels;
  }
};

TEST_F(GameMaster, StaysShutWithoutDebugMode) {
  EnterAsGuest();
  // After the key come five drags that end where they begin, at x 0.3, 0.4, 0.5, 0.6 and 0.7: five
  // resting fingers, as many as open the tool in debug mode.
  Run("tap G\ndrag 0.3 0.5 0.3 0.5 0.4 0.5 0.4 0.5 0.5 0.5 0.5 0.5 0.6 0.5 0.6 0.5 0.7 0.5 0.7 0.5 0.2");
  EXPECT_EQ(Sent("GameMasterPanel_Open") + Sent("GMInfoPanel_Open"), 0);
  EXPECT_FALSE(host->GetWorld().Find("DebugOverlays"));
}

TEST_F(GameMaster, TheDebugLogNeverShowsTheGuestsPassword) {
  // The sink shares ownership of the text and the mutex, because it may still be called after the
  // test body has ended.
  const auto log = std::make_shared<std::string>();
  const auto mutex = std::make_shared<std::mutex>();  // the server logs from its own thread
  engine::SetLogSink([log, mutex](engine::LogLevel, std::string_view line) {
    const std::lock_guard lock(*mutex);
    *log += line;
  });
  EnterInDebugMode();
  // Makes sure that the file read next has been written.
  framework::PreferencesManager::Instance().SaveData();
  const std::string password = engine::ReadFile(folder / "client_id").value();
  const std::lock_guard lock(*mutex);
  // Shows that the login did reach the log. Otherwise the absence of the password would prove
  // nothing.
  EXPECT_NE(log->find("ELogin_Client2Server"), std::string::npos);
  EXPECT_EQ(log->find(password), std::string::npos);
}

TEST_F(GameMaster, PrintsRecordsIntoOneViewer) {
  EnterInDebugMode();
  for (const std::string& label : ButtonsOf("打印玩家数据")) {
    Press(label);  // the viewer stays open behind the tool
    // Cuts the prefix off by its length in bytes, which leaves the name from the entry table:
    // "打印CheckInData" must give the title "CheckInData".
    Run("text equals SerializeInfoPanel/Title_Text " + label.substr(std::string_view("打印").size()));
  }
  Press("打印safeArea");
  Run("text contains SerializeInfoPanel/Content_Text safeArea.width: 160");
  Press("序列化打印玩家信息");
  Run("press SerializeInfoPanel/Copy_Button\npress SerializeInfoPanel/Close_Button\nwait gone SerializeInfoPanel");
  EXPECT_THAT(host->GetWorld().Get<engine::Display>().Clipboard(), HasSubstr("PlayerVehicleData"));
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameMaster, ChangesEveryBalance) {
  EnterInDebugMode();
  for (int number = records::Cash; number <= records::VehicleTuningToken; ++number) {
    const auto type = static_cast<records::PropertyType>(number);
    const std::string name = records::PropertyType_Name(type);
    // The balance is read only after the popup has reported success, when the server's answer is
    // in.
    const auto pressAndExpect = [&](const std::string& label, int64_t balance) {
      Press(label);
      ConfirmWarning("Success");
      EXPECT_EQ(PropertyManager::Instance().GetLatestPropertyAmount(type), balance) << label;
    };
    // The order matters. From 0, adding 7 gives exactly 7, and the last button must then give
    // 10,000,000,000 and not 10,000,000,007, which shows that it sets the balance and doesn't add
    // to it.
    pressAndExpect("重置" + name, 0);
    Type("输入" + name, "7");
    pressAndExpect("确认" + name, 7);
    pressAndExpect(name + " 10000000000", 10'000'000'000);
  }
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameMaster, ChangesAndResetsTheRecord) {
  EnterInDebugMode();
  // An empty text is sent all the same, and the failure comes back as a popup.
  Press("设置连签天数");  // nothing typed
  ConfirmWarning("GM命令执行失败");
  Type("输入签到天数", "3");
  Press("设置连签天数");
  Type("输入签到组ID", "2");
  Press("设置连签签到组ID");
  Type("输入最新签到日期", "20200229");
  Press("设置最新签到日期");
  EXPECT_EQ(CurrentPlayer().checkindata().continuouscheckindays(), 3);
  EXPECT_EQ(CurrentPlayer().checkindata().continuouscheckingroupid(), 2);
  // Midnight UTC on 29 February 2020: 18,321 days of 86,400 seconds. A leap day also checks the
  // parsing of the date.
  EXPECT_EQ(CurrentPlayer().checkindata().latestcheckintimestamp(), 1'582'934'400);

  Type("输入成就类型枚举值", "1");
  Type("输入成就条件", "5");
  Press("填充成就条件");
  ConfirmWarning("Success");
  Press("重置全部成就");
  ConfirmWarning("Success");
  Press("领取资产不足广告奖励");
  EXPECT_GT(CurrentPlayer().adsdata().ByteSizeLong(), 0u);
  Press("完成全部赛事");
  const auto finishedEvents = [] { return CurrentPlayer().raceeventdata().raceinfomap().bestlapinfomap_size(); };
  // The new record may arrive after Press has returned, so the test waits for it.
  UntilTrue([&] { return finishedEvents() > 0; });

  // Takes the labels from the tool, so a row added to the reset group is pressed here too.
  for (const std::string& label : ButtonsOf("重置PlayerData")) Press(label);
  UntilTrue([&] { return finishedEvents() == 0; });
  EXPECT_EQ(CurrentPlayer().checkindata().continuouscheckindays(), 0);
  // The three popups confirmed above: the failed check-in command and the two achievement
  // commands. The other commands must stay silent.
  EXPECT_EQ(Sent("PopupWarningPanel_Open"), 3);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameMaster, AsksForFriendshipAndClearsChats) {
  EnterInDebugMode();
  // A second player on the same local server, there to receive the friend request.
  server::TestClient other(host->GetWorld().Get<framework::LocalServer>().Port(), "other");
  ASSERT_TRUE(other.Play());
  Press("添加为好友");  // nothing typed: the tool stays open
  Run("wait panel GameMasterPanel");
  Type("输入用户ID", std::to_string(other.player.id()));
  Press("添加为好友");
  ASSERT_TRUE(other.WaitFor(protocol::EFriendRequest_Server2Client));
  EXPECT_THAT(other.frame.body, HasSubstr("GM Add Request"));

  FriendModel& friends = FriendModel::Instance();
  // Reads the file anew on every call, so it shows what is on disk at that moment.
  const auto savedChats = [&] { return engine::ReadFile(folder / "Message" / friends.GetChatInfoFileName()).value(); };
  records::ChatInfo line;
  line.set_chatcontent("See you at the start");
  friends.AppendChatInfo(other.player.id(), line);
  // The line must be on disk first, or its absence after the clearing would mean nothing.
  ASSERT_THAT(savedChats(), HasSubstr(line.chatcontent()));
  Press("打印本地聊天记录");
  Run("text equals SerializeInfoPanel/Title_Text LocalChatInfo\n"
      "text contains SerializeInfoPanel/Content_Text See you at the start");
  Press("清除本地聊天记录");
  // The chat must vanish from memory and from the file.
  EXPECT_THAT(friends.ChatWith(other.player.id()).infolist(), IsEmpty());
  EXPECT_THAT(savedChats(), testing::Not(HasSubstr(line.chatcontent())));
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameMaster, MakesReadNoticesNewAgain) {
  EnterInDebugMode();
  const records::NoticeConfig& notice = *NoticeModel::Instance().ShowingNoticeConfigList.at(0);
  NoticeModel::Instance().SelectNotice(notice);
  Settle();
  // Makes sure the notice counts as read before the button undoes that.
  ASSERT_TRUE(NoticeModel::IsNoticeRead(notice));
  Press("删除公告数据");
  UntilTrue([&] { return !NoticeModel::IsNoticeRead(notice); });
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameMaster, ShowsSamplePopups) {
  EnterInDebugMode();
  Press("打开Tips");
  Run("text equals PopupTipPanel/Tip_Text Test Tip");
  Press("打开Warninig");
  ConfirmWarning("Some Content Here");
  Press("打开Dialog");
  Run("press PopupDialogPanel/Cancel_Button");
  Press("通知");
  Run("text equals FloatNotificationPanel/Content_Text Player Olbry Would Like To Add You As Friend");
  Press("连续通知");
  // The count runs from the start of the test, so the six include the single notification from the
  // button before.
  EXPECT_EQ(Sent(framework::GamePlayMessageID::ShowFloatNotification), 6);
  for (const std::string& label : ButtonsOf("通用奖励")) {
    Press(label);
    Run("text contains GMInfo_Text Reason:");
  }
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameMaster, SwitchesOverlaysAndClearsOnlyClientData) {
  EnterInDebugMode();
  Press("打开/关闭运行时日志");
  Press("打开/关闭运行时内存");
  Press("打开/关闭运行时FPS");
  Run("wait hidden DebugOverlays/Handle_Button\n"
      "text contains DebugOverlays/Memory/Reading_Text Memory Allocated:\n"
      "text contains DebugOverlays/FrameRate/Reading_Text 0.0 FPS\n"
      "press CopyUserID_Button\nwait hidden GMInfo_Text");
  const engine::Object& frameRate = *host->GetWorld().Find("DebugOverlays/FrameRate/Plate_Image/Reading_Text");
  const float x = frameRate.Position().x;
  // The drag takes fractions of the screen, so the position in pixels is divided by its size. The
  // target 0.5 is then half the width, give or take 12 pixels.
  const engine::Vec2 from{x / static_cast<float>(options.width),
                          frameRate.Position().y / static_cast<float>(options.height)};
  Run("drag " + std::to_string(from.x) + " " + std::to_string(from.y) + " 0.5 0.5 0.5");
  EXPECT_NEAR(frameRate.Position().x, options.width / 2, 12);
  host->GetWorld().Create("Meter").Add<RuntimeHUDCPU>();
  Run("text equals Meter/Reading_Text 0.0% CPU");
  const auto& store = host->GetWorld().Get<engine::KeyValueStore>();
  // The switch is remembered in the store. Its presence here gives meaning to its absence after
  // the clearing.
  EXPECT_EQ(store.Get("EnableRuntimeFPSKey"), "1");

  // One file in a folder that must be deleted, and one that the clearing doesn't know and must
  // leave alone.
  engine::WriteFile(folder / "img" / "head", "");
  engine::WriteFile(folder / "letter.txt", "");
  Press("清理全部数据");
  EXPECT_FALSE(store.Get("EnableRuntimeFPSKey"));
  EXPECT_FALSE(std::filesystem::exists(folder / "img"));
  for (const char* kept : {"server", "client_id", "key", "letter.txt"})
    EXPECT_TRUE(std::filesystem::exists(folder / kept)) << kept;
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(GameMaster, FinishesOnlyARunningRace) {
  EnterInDebugMode();
  // Outside a race each of these buttons must do no more than close the tool, even the one that
  // finishes the race.
  for (const char* group : {"车辆", "结束赛事"})
    for (const std::string& label : ButtonsOf(group)) {
      Press(label);
      Run("wait gone GameMasterPanel");
    }
  EXPECT_EQ(RaceSceneModel::Instance().CurrentState, RaceSceneState::NotInScene);
  Run("press WorldPanel/QuickRace_Button\ntext contains GMInfo_Text RaceEventID: within 60");
  // The same button as in the loop above, but now a race is running and must end.
  Press("以第一名结束");
  EXPECT_EQ(RaceSceneModel::Instance().CurrentState, RaceSceneState::RaceEnd);
}

TEST_F(GameMaster, LoadsScenesAndRevealsEveryCar) {
  EnterInDebugMode();
  // Collects distinct configurations. Two buttons that revealed the same car would leave the set
  // smaller than the number of labels.
  std::set<const records::VehicleConfig*> revealed;
  const std::vector<std::string> cars = ButtonsOf("获得新车");
  for (const std::string& label : cars) {
    Press(label);
    // Waits for the main menu, so that each reveal is over before the next one starts.
    Run("press GetNewCarPanel/Continue_Button within 30\nwait panel MainMenuPanel");
    revealed.insert(GetNewCarModel::Instance().NewCarConfig);
  }
  EXPECT_EQ(revealed.size(), cars.size());
  for (const std::string scene : {"GarageScene", "GetNewCarScene", "GamePlayScene"}) {
    Press("加载" + scene);
    Run("text contains GMInfo_Text Scene: " + scene);
  }
  EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
}  // namespace gameplay
