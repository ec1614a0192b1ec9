#include "gameplay/account/session/LoginManager.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "gameplay/account/session/AccountProxy.hpp"
#include "gameplay/account/session/SystemProxy.hpp"
#include "gameplay/base/player/PlayerDataProxy.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "records/OrderedMap.hpp"
#include "server/testing/TestClient.hpp"

namespace gameplay {
namespace {

using framework::GamePlayMessageID;
using testing::ElementsAre;
using State = LoginManager::State;

class Session : public OnlineGame, public framework::MessageTarget {
 protected:
  ~Session() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  void WatchDialogs() { framework::Listen<&Session::OnDialog>(framework::PanelMessageID::PopupDialogPanel_Open, this); }
  void OnDialog(const framework::MessageParams& parameters) {
    dialogs.push_back(*parameters.GetData<std::shared_ptr<const framework::PopupDialogInfo>>(0));
  }
  /// A request that pays each time it is carried out.
  void AskForCash() {
    GMProxy::Instance().SendGM(records::ChangeProperty, {"Cash", "100"}, [this](bool ok) { outcomes.push_back(ok); });
  }
  void UntilState(State state) {
    UntilTrue([&] { return LoginManager::Instance().GetState() == state; });
    Settle();
  }
  int64_t Cash() const { return CurrentPlayer().basicdata().cash(); }

  std::vector<bool> outcomes;
  std::vector<framework::PopupDialogInfo> dialogs;
};

class LoginCutAt : public Session, public testing::WithParamInterface<int> {};

TEST_P(LoginCutAt, IsMendedByOneReconnect) {
  Launch();
  relay->splits = true;
  relay->CutBefore(GetParam());
  LoginManager::Instance().LoginAsGuest();
  LoginManager::Instance().LoginAsGuest();  // a second press
  UntilState(State::InGame);
  EXPECT_EQ(relay->Connections(), 2);
  EXPECT_EQ(Sent(GamePlayMessageID::EnterGameSuccess), 1);
  EXPECT_EQ(Sent(framework::PanelMessageID::MainMenuPanel_Open), 1);
}
INSTANTIATE_TEST_SUITE_P(, LoginCutAt,
                         testing::Values(protocol::ELogin_Client2Server, protocol::ELogin_Server2Client,
                                         protocol::EEnterGame_Client2Server, protocol::EEnterGame_Server2Client));

TEST_F(Session, ALoginWithoutAKnownCarIsRefusedAndTheNextOneIsOpen) {
  Launch();
  relay->isSilent = true;  // and plays the server's part
  LoginManager::Instance().LoginAsGuest();
  UntilTrue([&] { return relay->Count(protocol::ELogin_Client2Server) == 1; });
  relay->Push(protocol::ELogin_Server2Client, {});
  UntilTrue([&] { return relay->Count(protocol::EEnterGame_Client2Server) == 1; });
  protocol::EnterGame_Server2Client answer;
  records::PlayerVehicleData& vehicles = *answer.mutable_playerdata()->mutable_playervehicledata();
  records::EntryOf(*vehicles.mutable_ownedvehicleinfomap()->mutable_infomap(), 7);
  relay->Push(protocol::EEnterGame_Server2Client, answer.SerializeAsString());
  EXPECT_TRUE(Play("text contains PopupWarningPanel/Content_Text \"no car\"\npress PopupWarningPanel/Comfirm_Button"));
  EXPECT_EQ(LoginManager::Instance().GetState(), State::LoggedOut);

  relay->isSilent = false;
  LoginManager::Instance().LoginAsGuest();
  UntilState(State::InGame);
}

TEST_F(Session, LostRequestsFailOnceAndAreNeverPaidTwice) {
  EnterAsGuest();
  const int64_t before = Cash();
  const struct {
    int cutAt;
    int64_t paid;
  } cases[] = {{protocol::EGM_Client2Server, 0},
               {protocol::ESyncProperty_Server2Client, 100},
               {protocol::EGM_Server2Client, 200}};
  int connections = 1;
  for (const auto& [cutAt, paid] : cases) {
    outcomes.clear();
    relay->CutBefore(cutAt);
    AskForCash();
    UntilTrue([&] { return !outcomes.empty(); });
    UntilState(State::InGame);
    EXPECT_THAT(outcomes, ElementsAre(false));
    EXPECT_EQ(Cash(), before + paid);
    EXPECT_EQ(relay->Connections(), ++connections);
  }
  EXPECT_EQ(Sent(framework::PanelMessageID::MainMenuPanel_Open), 1);  // a re-login keeps the scene
}

TEST_F(Session, EachRequestKeepsItsOwnCallback) {
  EnterAsGuest();
  relay->splits = true;
  AskForCash();
  GMProxy::Instance().SendGM(records::ChangeProperty, {"Nonsense"}, [this](bool ok) { outcomes.push_back(ok); });
  AskForCash();
  Settle();
  EXPECT_THAT(outcomes, ElementsAre(true, false, true));
}

TEST_F(Session, ANewPlayerHasVerticalSync) {
  EnterAsGuest();
  EXPECT_TRUE(SettingModel::Instance().Config.EnableVSync);
}

TEST_F(Session, ASettingSavedOnALostLinkArrivesAfterTheRelogin) {
  EnterAsGuest();
  relay->CutBefore(protocol::ECloudSave_Client2Server);
  SettingModel& settings = SettingModel::Instance();
  settings.Config.SpeedUnit = framework::SpeedUnitType::MPH;
  settings.SaveSetting();
  for (const int logins : {2, 3}) {  // the record of the first still has the old setting
    UntilTrue([&] { return Sent(GamePlayMessageID::EnterGameSuccess) == logins; });
    Settle();
    EXPECT_EQ(settings.Config.SpeedUnit, framework::SpeedUnitType::MPH) << logins;
    relay->Cut();
  }
}

TEST_F(Session, ASettingSavedWhileOfflineArrivesAfterTheNextLogin) {
  EnterAsGuest();
  WatchDialogs();
  relay->isDown = true;
  relay->Cut();
  UntilState(State::LoggedOut);
  SettingModel& settings = SettingModel::Instance();
  settings.Config.AudioVolume = 0.25f;
  settings.SaveSetting();
  dialogs.at(0).CallBack(false);
  Settle();

  relay->isDown = false;
  AskForCash();
  for (const int logins : {2, 3}) {  // the record of the first still has the old setting
    UntilTrue([&] { return Sent(GamePlayMessageID::EnterGameSuccess) == logins; });
    Settle();
    if (logins == 2) relay->Cut();
  }
  settings.LoadSetting();
  EXPECT_EQ(settings.Config.AudioVolume, 0.25f);
  const auto& stored = CurrentPlayer().cloudsavedata().infomap().mapstring();
  EXPECT_THAT(records::ValueOf(stored, "SettingConfigJson"), testing::HasSubstr("\"AudioVolume\":0.25"));
}

TEST_F(Session, ASecondGameOfTheSameDeviceEndsTheFirst) {
  EnterAsGuest();
  WatchDialogs();
  const std::string device = platform::PlatformBridgeManager::Instance().GetClientID().value();
  server::TestClient second(host->GetWorld().Get<framework::LocalServer>().Port(), device);
  ASSERT_TRUE(second.Play());
  EXPECT_EQ(second.player.id(), CurrentPlayer().id());
  UntilTrue([] { return !LoginManager::Instance().IsLogedIn(); });
  Settle();
  EXPECT_EQ(LoginManager::Instance().GetState(), State::KickedOut);
  EXPECT_EQ(relay->Connections(), 1);
  ASSERT_EQ(dialogs.size(), 1u);
  EXPECT_EQ(dialogs[0].Title, "Account Error");
}

TEST_F(Session, AServerThatPushesWithoutEndDoesNotStopTheGame) {
  EnterAsGuest();
  constexpr int kPushes = 300;
  int handled = 0;
  GameSocket::Instance().RemoveListener(*protocol::SyncProperty_Server2Client::descriptor());
  GameSocket::Instance().AddListener(*protocol::SyncProperty_Server2Client::descriptor(), [&](const auto&) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ++handled;
  });
  for (int i = 0; i < kPushes; ++i) relay->Push(protocol::ESyncProperty_Server2Client, {});
  AskForCash();  // answered behind the pushes
  int mostInOneFrame = 0;
  UntilTrue([&, before = 0]() mutable {
    mostInOneFrame = std::max(mostInOneFrame, handled - std::exchange(before, handled));
    return handled > kPushes && !outcomes.empty();
  });
  EXPECT_LT(mostInOneFrame, 100);
  EXPECT_THAT(outcomes, ElementsAre(true));
  EXPECT_EQ(relay->Connections(), 1);
}

TEST_F(Session, ADisposedProxyGetsNoMorePushes) {
  EnterAsGuest();
  const int64_t before = Cash();
  PropertyProxy::Instance().Dispose();
  AskForCash();
  Settle();
  EXPECT_EQ(Cash(), before);
  PropertyProxy::Instance().ReInit();
  AskForCash();
  Settle();
  EXPECT_EQ(Cash(), before + 200);
}

TEST_F(Session, ASilentServerEndsInOneDialogAndTheNextRequestTriesAgain) {
  EnterAsGuest();
  WatchDialogs();
  GameSocket& socket = GameSocket::Instance();
  const float timeOut = std::exchange(socket.SocketResponseTimeOut, 0.2f);
  relay->isSilent = true;
  AskForCash();
  UntilState(State::LoggedOut);
  AskForCash();
  Settle();
  EXPECT_THAT(outcomes, ElementsAre(false, false));
  ASSERT_EQ(dialogs.size(), 1u);
  EXPECT_EQ(dialogs[0].Title, "CONNECT ERROR");
  dialogs[0].CallBack(false);
  EXPECT_EQ(Sent(GamePlayMessageID::LoginFailed), 1);

  relay->isSilent = false;
  socket.SocketResponseTimeOut = timeOut;
  AskForCash();
  UntilState(State::InGame);
}

TEST_F(Session, ADriverIsNotDisturbedByAFailedReconnect) {
  EnterAsGuest();
  WatchDialogs();
  RaceSceneModel::Instance().ChangeState(RaceSceneState::Racing);
  sent.clear();
  relay->isDown = true;
  relay->Cut();
  UntilState(State::LoggedOut);
  EXPECT_THAT(dialogs, testing::IsEmpty());
  EXPECT_EQ(Sent(framework::PanelMessageID::PopupTipPanel_Open), 0);
  EXPECT_EQ(Sent(framework::ModuleMessageID::ShowLoadingImmediately), 0);
}

TEST_F(Session, AKickOutIsNotFollowedByAReconnect) {
  EnterAsGuest();
  WatchDialogs();
  AccountProxy::Instance().SendDeleteAccountRequest();
  dialogs.at(0).CallBack(true);
  UntilState(State::KickedOut);
  AskForCash();
  Settle();
  EXPECT_THAT(outcomes, ElementsAre(false));
  EXPECT_EQ(relay->Connections(), 1);
  EXPECT_FALSE(framework::PreferencesManager::Instance().LoginAccount());
}

TEST_F(Session, AnAccountIsDeletedEvenIfTheLinkBreaks) {
  EnterAsGuest();
  relay->CutBefore(protocol::EDeleteAccount_Server2Client);
  EXPECT_TRUE(Play(R"(
      press MainMenuPanel/Settings_Button_RectTransform_Image
      press SettingsPanel/About_Button
      press SettingsPanel/DeleteAccount_Button
      press PopupDialogPanel/Comfirm_Button
      press PopupDialogPanel/Comfirm_Button
      text equals PopupWarningPanel/Title_Text Account Deletion Successful)"));
}

TEST_F(Session, TheHeartbeatGoesOnInAPause) {
  EnterAsGuest();
  host->GetWorld().timeScale = 0;
  Seconds(61);
  EXPECT_EQ(Sent(framework::CoreMessageID::SendHeartBeatToServer), 2);
  UntilTrue([&] { return relay->Count(protocol::EHeart_Client2Server) == 2; });
}

}  // namespace
}  // namespace gameplay
