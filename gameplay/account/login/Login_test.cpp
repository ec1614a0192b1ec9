// Logins through the real screens: every way in which one can end, and servers other than the embedded one.
#include "app/Program.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "server/testing/ServerProcess.hpp"
#include "server/testing/TestClient.hpp"
#include "server/testing/TestServer.hpp"

namespace gameplay {
namespace {

// Plays step scripts against the real screens while the test handles the other side: it restarts
// the server, cuts the relay, moves the server's clock or logs in a second client. RemoteServer
// builds that setup, and LoginEnds adds one failure per parameter with the steps that answer it.
// TwoDevices instead runs two games in turn against a server in a process of its own.
// OpenLoginForm stops before the login button, so a test can still arrange a failure.
const std::string kReachSplash = "include gameplay/testing/ReachSplash.steps\n";
const std::string kAwaitWorld = "include gameplay/testing/AwaitWorld.steps\n";
const std::string kPressLogin = "press LoginPanel/Login_Button\n";

// Clear buttons are hidden while their field is empty, so pressing them is only tried. Where they
// show, they remove a prefilled or earlier entry before the new one is typed.
std::string TypeCredentials(const std::string& panel, const std::string& password) {
  return "try press " + panel + "/ClearAccount_Button\ntry press " + panel + "/ClearPassword_Button\npress " + panel +
         "/Account_InputField\ntype ada@example.org\npress " + panel + "/Password_InputField\ntype " + password + "\n";
}

/// A game whose server, behind a relay, knows the account ada@example.org.
class RemoteServer : public tests::GameRun {
 protected:
  RemoteServer() {
    server.settings.tables = engine::PackagedFolder() / "Data";
    server.tables = nullptr;
    // The settings have to be in place before the restart that puts them to use.
    server.Restart();
    server::TestClient ada(server.Port());
    ada.Register("ada@example.org", "secret");
    // The account needs the second step too; the test asks the server for the code that a player
    // would have to type in.
    ada.Confirm("ada@example.org", "secret", server.CheckCodeOf("ada@example.org"));
    // The game connects to the relay, not to the server, so that tests can disturb the link. This
    // must be set before Make.
    gameOptions.server = engine::Endpoint{"127.0.0.1", relay.Port()};
    Make();
    // The first of these predicates is polled in every frame; it lets the server's clock keep pace with the game's.
    const engine::Clock& clock = host->GetWorld().Get<engine::Clock>();
    host->awaited.insert(host->awaited.begin(), [this, &clock, last = clock.UtcMilliseconds()]() mutable {
      const int64_t now = clock.UtcMilliseconds();
      // The exchange yields the previous reading and stores the new one: readings of 5000 and then
      // 5016 ms advance the server by 0.016 s.
      server.clock.Advance(static_cast<double>(now - std::exchange(last, now)) / 1000);
      // The predicate is here for its side effect, so it reports nothing as fulfilled.
      return false;
    });
  }
  // Standing in the destructor, the check covers each test of this fixture after its body has run.
  ~RemoteServer() override { EXPECT_THAT(errors, testing::IsEmpty()); }
  void OpenLoginForm(const std::string& password = "secret") {
    ASSERT_TRUE(
        Play(kReachSplash + "press SplashPanel/AccountLogin_Button\n" + TypeCredentials("LoginPanel", password)));
  }
  /// Another device logs in with the account.
  void LogInElsewhere() {
    // Connects straight to the server, so trouble on the relay doesn't reach it. As a member, the
    // client outlives this function and keeps the account in use.
    elsewhere.emplace(server.Port(), "other device");
    elsewhere->Login(records::Account, "ada@example.org", "secret");
    ASSERT_EQ(elsewhere->EnterGame(), records::Success);
  }

  server::TestServer server;
  // The port is asked for through a function, so it needn't stay the same after the server
  // restarts.
  Relay relay{[this] { return server.Port(); }};
  std::optional<server::TestClient> elsewhere;
};

// Each value has its case in LoginEnds::Arrange and its own run of the test.
enum class End { Refused, LostBeforeSending, LostBeforeTheAnswer, OtherDevice, Maintenance, ServerDown, NoAnswer };

class LoginEnds : public RemoteServer, public testing::WithParamInterface<End> {
 protected:
  /// Makes the login fail, and returns the steps that check and answer what the player sees.
  std::string Arrange(End end) {
    const std::string connectError =
        "text equals PopupDialogPanel/Title_Text CONNECT ERROR within 30\npress PopupDialogPanel/Cancel_Button\n";
    const std::string loginError =
        "text equals PopupWarningPanel/Title_Text Login Error\npress PopupWarningPanel/Comfirm_Button\n";
    switch (end) {
      // Nothing to set up: the test has already typed a wrong password.
      case End::Refused: return loginError;
      case End::LostBeforeSending:
      case End::LostBeforeTheAnswer:
        // One loss is mended silently, so cut the link twice.
        for (int i = 0; i < 2; ++i)
          relay.CutBefore(end == End::LostBeforeSending ? protocol::ELogin_Client2Server
                                                        : protocol::ELogin_Server2Client);
        return connectError;
      case End::OtherDevice:
        // The account is in the game elsewhere before login is pressed, so the player is asked
        // first, and Cancel gives the login up.
        LogInElsewhere();
        return "text contains PopupDialogPanel/Content_Text at other device\npress PopupDialogPanel/Cancel_Button\n"
               "text equals PopupTipPanel/Tip_Text Login Canceled\n";
      case End::Maintenance:
        server.server->RunConsoleCommand("maintenance 0");
        // Maintenance in 0 minutes starts now; 5 s more on the server's clock put its start in the
        // past before the login arrives.
        server.clock.Advance(5);
        return loginError;
      case End::ServerDown:
        // Nothing is expected to listen on port 1, so the connection itself fails, unlike the
        // cases in which the relay drops or holds back messages.
        LoginManager::Instance().ServerIPList[0].Port = 1;
        return "text equals PopupTipPanel/Tip_Text Connection Error\n";
      case End::NoAnswer:
        relay.isSilent = true;
        // The answer won't come, so a short time-out keeps the test quick.
        GameSocket::Instance().SocketResponseTimeOut = 0.3f;
        return connectError;
    }
    // Not reached for the listed values, but a switch over an enum doesn't prove that to the
    // compiler.
    return "";
  }
  // Undoes the arrangements without asking which one was made. LoginManager and GameSocket are
  // reached through Instance, so the port and the time-out changed there would otherwise spoil the
  // second login.
  void Repair() {
    elsewhere.reset();
    server.server->RunConsoleCommand("maintenance over");
    relay.isSilent = false;
    LoginManager::Instance().ServerIPList[0].Port = relay.Port();
    GameSocket::Instance().SocketResponseTimeOut = 10;
  }
};

// After each failure the popups must be gone, the account must still stand in its field, Back must
// lead to the splash screen, and a second login must reach the world. The dialog's confirm button
// is only tried there, as the dialog needn't appear in every case.
TEST_P(LoginEnds, LeaveTheScreensUsable) {
  OpenLoginForm(GetParam() == End::Refused ? "wrong" : "secret");
  // Arrange runs while the script is being put together, so the failure is in place before login
  // is pressed.
  ASSERT_TRUE(Play(kPressLogin + Arrange(GetParam())));
  Repair();
  ASSERT_TRUE(Play(R"(
    wait gone PopupDialogPanel
    wait gone PopupWarningPanel
    text equals LoginPanel/Account_InputField ada@example.org
    press LoginPanel/Back_Button within 1
    wait pressable SplashPanel/GuestLogin_Button within 1
    press SplashPanel/AccountLogin_Button
  )" + TypeCredentials("LoginPanel", "secret") +
                   kPressLogin + "try press PopupDialogPanel/Comfirm_Button\n" + kAwaitWorld));
}
// A new End runs only once it is listed here, besides getting its case in Arrange.
INSTANTIATE_TEST_SUITE_P(, LoginEnds,
                         testing::Values(End::Refused, End::LostBeforeSending, End::LostBeforeTheAnswer,
                                         End::OtherDevice, End::Maintenance, End::ServerDown, End::NoAnswer));

TEST_F(RemoteServer, APlayerWhoIsKickedOutCanLogInAgain) {
  OpenLoginForm();
  ASSERT_TRUE(Play(kPressLogin + kAwaitWorld));
  LogInElsewhere();
  // The kick comes over the network, so the state is awaited and not checked at once.
  UntilTrue([] { return LoginManager::Instance().GetState() == LoginManager::State::KickedOut; });
  ASSERT_TRUE(Play(R"(
    text equals PopupDialogPanel/Title_Text Account Error
    press PopupDialogPanel/Comfirm_Button
    text equals PopupDialogPanel/Confirm_Text Keep Login
    press PopupDialogPanel/Comfirm_Button
    wait message EnterGameSuccess
    wait gone PopupDialogPanel
  )"));
  // Taking the account back turns the tables: now the other device is the one kicked out.
  EXPECT_TRUE(elsewhere->WaitFor(protocol::EKickOut_Server2Client));
}

// The versions differ in the number of digits on purpose: 100 is more than 47, but compared as
// text "1.0.100" would come before "1.0.47". The dialog must also stay after its button was
// pressed.
TEST_F(RemoteServer, AVersionThatIsTooOldLeadsToTheStore) {
  server.settings.minAndroidVersion = "1.0.100";
  server.Restart();
  OpenLoginForm();
  ASSERT_TRUE(Play(kPressLogin + R"(
    text equals AppUpdateDialogPanel/CurrentVersion_Text CURRENT VERSION: 1.0.47
    text equals AppUpdateDialogPanel/LatestVersion_Text NEW VERSION: 1.0.100
    press AppUpdateDialogPanel/Update_Button
    wait 1
    wait panel AppUpdateDialogPanel within 0
  )"));
  // The step is expected to fail, because the dialog keeps the player from pressing login again.
  EXPECT_FALSE(Play("wait pressable LoginPanel/Login_Button within 1"));
}

// With 7 minutes' notice the countdown stays hidden for the first 2, hence the limit of 120 s
// until 00:05:00 shows. The remaining 300 s get a limit of 301.
TEST_F(RemoteServer, PlannedMaintenanceCountsDownAlsoInAPause) {
  server.server->RunConsoleCommand("maintenance 7");
  OpenLoginForm();
  // The banner is opened first, so that the announcement has something to close.
  ASSERT_TRUE(Play("send EarlyAccessPanel_Open\ntext contains EarlyAccess_Text EARLY ACCESS Version\n" + kPressLogin +
                   kAwaitWorld));
  // Stops the game's scaled time; the countdown must go on in real time.
  host->GetWorld().timeScale = 0;
  ASSERT_TRUE(Play(R"(
    wait panel ServerMaintenanceProgressPanel
    wait gone EarlyAccessPanel
    wait hidden TimerBig_Text within 0
    text equals TimerBig_Text Server Maintenance In 00:05:00 within 120
    wait hidden TimerSmall_Text within 0
    press ServerMaintenanceProgressPanel/Confirm_Button
    text equals TimerSmall_Text Server Maintenance In 00:00:00 within 301
    wait hidden TimerBig_Text within 0
    wait gone ServerMaintenanceProgressPanel within 2
  )"));
  UntilTrue([] { return LoginManager::Instance().GetState() == LoginManager::State::KickedOut; });
  ASSERT_TRUE(Play("text equals PopupWarningPanel/Title_Text Server Maintenance"));
}

// 5 minutes are exactly the 300 s at which the countdown becomes visible, so its dialog can be
// confirmed without a wait. A second announcement after the cancellation must bring the dialog
// back.
TEST_F(RemoteServer, CancelledMaintenanceHidesTheCountdown) {
  server.server->RunConsoleCommand("maintenance 5");
  OpenLoginForm();
  ASSERT_TRUE(Play(kPressLogin + kAwaitWorld + "\npress ServerMaintenanceProgressPanel/Confirm_Button"));
  server.server->RunConsoleCommand("maintenance over");
  ASSERT_TRUE(Play("wait hidden TimerSmall_Text"));
  server.server->RunConsoleCommand("maintenance 5");
  ASSERT_TRUE(Play("press ServerMaintenanceProgressPanel/Confirm_Button"));
}

// Not a RemoteServer, since here the server is a separate process and each device is a game with
// its own data folder.
class TwoDevices : public tests::GameRun {};

TEST_F(TwoDevices, ShareAnAccountOnOneServerProcess) {
  // Takes the place of a mail program: it picks the six digits out of the message on its standard
  // input and writes them to mail.code beside itself.
  engine::WriteFile(folder / "mail", "#!/bin/sh\ngrep -o '[0-9]\\{6\\}' > \"$0.code\"\n");
  std::filesystem::permissions(folder / "mail", std::filesystem::perms::owner_all);
  const server::ServerProcess server(folder / "server", {"--mailCommand", folder / "mail"});
  const std::string address = "127.0.0.1:" + std::to_string(server.Port());
  const app::ProgramOptions parsed = app::ReadOptions({"--server", address});
  // The data for a remote server gets a folder named after its address, with an underscore in
  // place of the colon.
  EXPECT_THAT(parsed.host.data.string(), testing::EndsWith("/servers/127.0.0.1_" + std::to_string(server.Port())));
  gameOptions = parsed.game;

  options.data = folder / "first";
  ASSERT_TRUE(Play(kReachSplash + "press SplashPanel/AccountLogin_Button\npress LoginPanel/Register_Button\n" +
                   TypeCredentials("RegisterPanel", "secret") +
                   "press RegisterPanel/Register_Button\npress RegisterPanel/CheckCode_InputField"));
  // The output of grep ends with a newline, which also ends the type step, so none is added before
  // the press.
  ASSERT_TRUE(Play("type " + engine::ReadFile(folder / "mail.code").value() +
                   "press RegisterPanel/ConfirmCheckCode_Button\n" + kAwaitWorld));
  const uint64_t user = CurrentPlayer().id();
  // The first game must be gone before the second starts with its own folder; the player's id was
  // read while it still ran.
  game.reset();

  options.data = folder / "second";
  ASSERT_TRUE(Play(kReachSplash + "press SplashPanel/AccountLogin_Button\n" + TypeCredentials("LoginPanel", "secret") +
                   kPressLogin + "try press PopupDialogPanel/Comfirm_Button\n" + kAwaitWorld));
  EXPECT_EQ(CurrentPlayer().id(), user);
  EXPECT_FALSE(std::filesystem::exists(folder / "second/server")) << "the embedded server isn't started";
  EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
}  // namespace gameplay
