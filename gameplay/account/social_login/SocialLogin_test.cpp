// The whole social login against a test network: two shell scripts and a web server.
#include "framework/net/HttpManager.hpp"
#include "framework/testing/TestHttpServer.hpp"
#include "gameplay/account/social_login/FacebookLoginManager.hpp"
#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

using testing::HasSubstr;

// The token ends in the user's ID, from which the verify script tells whose it is. The expiry lies
// at the start of 2100, so the token counts as valid on the next launch.
constexpr const char* kValidLogin =
    R"({"user_id": "777", "access_token": "token-of-777", "expiration_timestamp": "4102444800"})";
constexpr const char* kPressSocialButton = "press SplashPanel/FacebookLogin_Button\n";
constexpr const char* kAwaitWorld = "include gameplay/testing/AwaitWorld.steps\n";

// Replaces the network with a sign-in script, a graph server and a verify script, all of which
// answer from data that a test can change.
class SocialLogin : public OnlineGame {
 protected:
  SocialLogin() {
    // The script prints login.json on each run, so a test changes the sign-in result by rewriting
    // the file.
    gameOptions.socialProgram = WriteScript("sign-in", "cat '" + (folder / "login.json").string() + "'");
    gameOptions.socialGraphUrl = graph.Url("/v15.0");
    Reset();
  }
  // The limit is static and one case lowers it, so it is put back for the tests that follow.
  ~SocialLogin() override { framework::HttpManager::limitSeconds = httpTimeout_; }

  void Reset() {
    engine::WriteFile(folder / "login.json", kValidLogin);
    graph.RespondWithBody("/v15.0/777", R"({"id": "777", "name": "Ada", "picture": {"data": {"url": "http://a/b"}}})");
    graph.RespondWithBody("/v15.0/me/friends", R"({"data": [{"id": "8", "name": "No Picture"}]})");
  }
  std::string WriteScript(const char* name, const std::string& command) {
    engine::WriteFile(folder / name, "#!/bin/sh\n" + command + "\n");
    std::filesystem::permissions(folder / name, std::filesystem::perms::owner_all);
    return folder / name;
  }
  // The verify script strips the prefix: "token-of-777" becomes "777", the user the token belongs
  // to.
  void LaunchWithNetwork() { Launch("socialCommand: " + WriteScript("verify", "sed 's/^token-of-//'")); }

  framework::TestHttpServer graph;

 private:
  const long httpTimeout_ = framework::HttpManager::limitSeconds;
};

TEST_F(SocialLogin, SignsInAndTheNextLaunchIsSilent) {
  LaunchWithNetwork();
  ASSERT_TRUE(Play(std::string(kPressSocialButton) + kAwaitWorld));
  EXPECT_EQ(CurrentPlayer().basicdata().nickname(), "Ada");
  EXPECT_THAT(graph.Requests(), testing::ElementsAre(HasSubstr("/777?access_token=token-of-777&fields=id,"),
                                                     HasSubstr("/me/friends?access_token=token-of-777&")));
  ASSERT_EQ(FacebookLoginManager::Instance().FriendList.size(), 1u);
  EXPECT_EQ(FacebookLoginManager::Instance().FriendList[0].HeadUrl, "");
  // The token must not appear in the stored values as plain text.
  EXPECT_THAT(engine::ReadFile(folder / "values").value(), testing::Not(HasSubstr("token-of")));

  // Ends the first game but keeps the folder, so the second launch has nothing but the stored
  // values to log in with.
  relay.reset();
  game.reset();
  sent.clear();
  ASSERT_TRUE(Play(kAwaitWorld));
  EXPECT_EQ(Sent(framework::GamePlayMessageID::Logining), 1);
  EXPECT_EQ(FacebookLoginManager::Instance().ExpireTimestamp, 4102444800);
  // Still the two requests of the first launch: the silent login asks for neither profile nor
  // friends.
  EXPECT_EQ(graph.Requests().size(), 2u);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(SocialLogin, EveryFailureUnlocksTheScreen) {
  const auto signInPrints = [&](const char* json) { engine::WriteFile(folder / "login.json", json); };
  // Each case breaks one step and names the title of the popup. Another user's token passes the
  // graph server, which answers for 777 regardless, and is refused only at the game login, hence
  // "Login Error".
  const struct {
    const char* name;
    std::function<void()> arrange;
    const char* warning;
  } cases[] = {
      {"cancelled", [&] { signInPrints(""); }, "Login Failed"},
      {"the program fails", [&] { std::filesystem::remove(folder / "login.json"); }, "Login Failed"},
      {"no JSON", [&] { signInPrints("<html>"); }, "Login Failed"},
      {"no profile", [&] { graph.Respond("/v15.0/777", "HTTP/1.1 500 Error\r\n\r\n"); }, "Login Failed"},
      {"no friend list", [&] { graph.RespondWithBody("/v15.0/me/friends", R"({"data": 3})"); }, "Login Failed"},
      {"another user's token", [&] { signInPrints(R"({"user_id": "777", "access_token": "token-of-8"})"); },
       "Login Error"},
      {"a silent graph service",
       [&] {
         // One second keeps the wait for a server that never answers short.
         framework::HttpManager::limitSeconds = 1;
         graph.Respond("/v15.0/777", graph.kSilence);
       },
       "Login Failed"}};
  // One launch serves all cases, so each also shows that the failure before it left the splash
  // screen usable.
  LaunchWithNetwork();
  for (const auto& [name, arrange, warning] : cases) {
    Reset();
    arrange();
    // The guest button must become pressable within a second of closing the popup, which it can't
    // while the loading lock is held.
    ASSERT_TRUE(Play(std::string(kPressSocialButton) + "text equals PopupWarningPanel/Title_Text " + warning + R"(
      press PopupWarningPanel/Comfirm_Button
      wait gone PopupWarningPanel
      wait pressable SplashPanel/GuestLogin_Button within 1)"))
        << name;
  }
  // A profile from an earlier case is still in memory; without it the guest check below would
  // prove nothing.
  ASSERT_NE(FacebookLoginManager::Instance().MeInfo, std::nullopt);
  LoginManager::Instance().LoginAsGuest();
  ASSERT_TRUE(Play(kAwaitWorld));
  EXPECT_EQ(CurrentPlayer().platformdata().facebookuserid(), "") << "a guest login carries no social profile";
}

}  // namespace
}  // namespace gameplay
