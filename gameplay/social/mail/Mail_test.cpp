// An operator's mail, from the server's console to the player's wallet.
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "server/Server.hpp"

namespace gameplay {
namespace {

// Runs a server inside the test and logs a guest in to it, so a mail takes the whole way from
// console command to panel.
class Mail : public OnlineGame {
 protected:
  void SetUp() override {
    // Has to come first, since the server is given the launched game's tables and clock.
    Launch();
    server::Settings settings;
    settings.anyFreePort = true;
    settings.data = folder / "operated_server";
    settings.logCommands = false;
    settings.durable = false;
    std::string error;
    // The deleter does nothing, because the tables belong to the game and must not be freed along
    // with the server.
    const server::Server::Tables sharedTables(&framework::ConfigTables(), [](const auto*) {});
    gameServer = server::Server::Start(settings, sharedTables, host->GetWorld().Get<engine::Clock>(), {}, error);
    ASSERT_TRUE(gameServer) << error;
    // The port is known only once the server has started, and the login needs it, so every entry
    // is changed in between.
    for (ServerIPInfo& entry : LoginManager::Instance().ServerIPList) entry.Port = gameServer->Port();
    LoginManager::Instance().LoginAsGuest();
    ASSERT_TRUE(Play("include gameplay/testing/AwaitWorld.steps\ninclude gameplay/testing/DismissPopups.steps"));
  }
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  void SendMail(const std::string& yaml) {
    engine::WriteFile(folder / "mail.yaml", yaml);
    gameServer->RunConsoleCommand("mail \"" + (folder / "mail.yaml").string() + "\" all");
  }

  // Destroyed before the members of the base class, as a derived class's members are.
  std::unique_ptr<server::Server> gameServer;
};

TEST_F(Mail, IsReadClaimedOnceAndDeleted) {
  const int64_t cash = CurrentPlayer().basicdata().cash();
  SendMail("{title: Sorry, content: <size=900>We were down, rewards: {101: 500}}");
  // Deleting with the reward unclaimed asks first, and cancelling must keep the mail. The clear
  // button is hidden because the only mail is not clearable. After the claim the second deletion
  // goes through without a dialog, and the detail panel closes by itself.
  ASSERT_TRUE(Play(R"(
      press FloatNotificationPanel/Positive_Button
      press MailItem_1/Row_Button
      text equals MailDetailPanel/Content_Text "<size=900>We were down"
      press MailDetailPanel/Delete_Button
      press PopupDialogPanel/Cancel_Button
      wait hidden MailPanel/Clear_Button
      press MailDetailPanel/Claim_Button
      collect rewards
      wait hidden MailDetailPanel/Claim_Button
      press MailDetailPanel/Delete_Button
      wait gone MailDetailPanel
      wait object NoMail_Transform)"));
  EXPECT_EQ(CurrentPlayer().basicdata().cash(), cash + 500);
}

TEST_F(Mail, ClearKeepsWhatIsUnreadOrUnclaimed) {
  SendMail("{title: Unread, content: a}");
  SendMail("{title: Unclaimed, content: b, rewards: {102: 1}}");
  SendMail("{title: Done, content: c}");
  // The mails get the IDs 1, 2 and 3 in the order sent. Opening 2 and 3 marks them as read, so
  // clearing removes 3 alone: 1 is still unread and 2 still has its reward. The detail panel was
  // showing 3, so it closes too.
  ASSERT_TRUE(Play(R"(
      wait panel FloatNotificationPanel
      wait gone FloatNotificationPanel within 30
      press Mail_Button
      press MailItem_2/Row_Button
      press MailItem_3/Row_Button
      press MailPanel/Clear_Button
      text equals MailPanel/Count_Text 2
      wait object MailItem_1
      wait object MailItem_2
      wait gone MailDetailPanel)"));
}

}  // namespace
}  // namespace gameplay
