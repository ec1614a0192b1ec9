// Friends and chat between the game and a second player on the same server.
#include "engine/host/UiQuery.hpp"
#include "engine/render/Display.hpp"
#include "framework/AppReleaseMode.hpp"
#include "gameplay/social/friends/FriendModel.hpp"
#include "gameplay/social/friends/FriendProxy.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "server/testing/TestClient.hpp"

namespace gameplay {
namespace {

using server::TestClient;
using testing::ElementsAre;

constexpr uint64_t kOwnID = 1;

class Friends : public OnlineGame {
 protected:
  void SetUp() override {
    EnterAsGuest();
    ASSERT_TRUE(Play("wait gone LoadingPanel\ninclude gameplay/testing/DismissPopups.steps\npress Friend_Button"));
    other.emplace(Port(), "other");
    ASSERT_TRUE(other->Play());
  }
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  int Port() { return host->GetWorld().Get<framework::LocalServer>().Port(); }
  const engine::Object& Find(const std::string& path) {
    std::string problem;
    return *engine::UiQuery::Find(host->GetWorld(), path, problem);
  }
  static void Ask(TestClient& player, records::FriendRequestType type, const std::string& greeting = "") {
    protocol::FriendRequest_Client2Server request;
    request.mutable_requestinfo()->set_requesttype(type);
    request.mutable_requestinfo()->set_touserid(kOwnID);
    request.mutable_requestinfo()->set_isagree(true);
    request.mutable_requestinfo()->set_validatecontent(greeting);
    ASSERT_EQ(player.Ask<protocol::FriendRequest_Server2Client>(request).commandresult(), records::Success);
  }
  void OtherSays(const std::string& text) {
    protocol::FriendChat_Client2Server request;
    request.mutable_chatinfo()->set_touserid(kOwnID);
    request.mutable_chatinfo()->set_chatcontent(text);
    ASSERT_EQ(other->Ask<protocol::FriendChat_Server2Client>(request).commandresult(), records::Success);
  }
  /// The other player asks, and the game agrees and opens their chat.
  void BefriendAndOpenChat() {
    Ask(*other, records::AddRequest);
    ASSERT_TRUE(Play(R"(
        press FloatNotificationPanel/Positive_Button
        press FriendRequestItem_2/Row_Button
        press FriendRequestDialogPanel/Positive_Button
        wait object NoRequests_Transform
        press FriendRequestPanel/Close_Button
        press FriendItem_2/Row_Button
        press FriendPanel/Chat_Button
        wait pressable SendMessage_Button)"));
  }
  static std::vector<std::string> History() {
    std::vector<std::string> lines;
    for (const auto& line : FriendModel::Instance().ChatWith(2).infolist()) lines.push_back(line.chatcontent());
    return lines;
  }
  /// Ends the game and launches it again; `whileOffline` runs before its saved login.
  void Restart(const std::function<void()>& whileOffline) {
    relay.reset();
    game.reset();
    host.reset();
    sent.clear();
    Start();
    other->Connect(Port());
    ASSERT_TRUE(other->Play());
    whileOffline();
    ASSERT_TRUE(Play("include gameplay/testing/AwaitWorld.steps\ninclude gameplay/testing/DismissPopups.steps"));
  }

  std::optional<TestClient> other;
};

TEST_F(Friends, AddByNumberChatSeeStatesAndPart) {
  ASSERT_TRUE(Play(R"(
      wait object NoFriendsYet_Transform
      text equals OwnNumber_Text "Your number: 1"
      press Number_InputField
      type 9x9
      press Add_Button
      text equals FriendRequestDialogPanel/NickName_Text 99
      press FriendRequestDialogPanel/Positive_Button
      text equals Tip_Text "There is no such player."
      press Number_InputField
      type 2
      press Add_Button
      press FriendRequestDialogPanel/Positive_Button
      text equals Tip_Text "Request Sent")"));
  Ask(*other, records::ConfirmAddRequest);
  ASSERT_TRUE(Play(R"(
      press FriendItem_2/Row_Button
      text contains PersonInfoGameState_Text Online
      tap Return
      press Chat_InputField
      type Hello
      press SendMessage_Button
      text equals ChatLineItem_0/Own/Line_Text Hello)"));
  ASSERT_TRUE(other->WaitFor(protocol::EFriendChat_Server2Client));
  EXPECT_THAT(other->frame.body, testing::HasSubstr("Hello"));
  OtherSays("Hi");
  protocol::SyncGameState_Client2Server racing;
  racing.set_gamestate(records::OnlineRacing);
  other->Ask<protocol::SyncGameState_Server2Client>(racing);
  ASSERT_TRUE(Play("text equals ChatLineItem_1/Friend/Line_Text Hi\ntext contains ChatFriendGameState_Text Racing"));

  other->Close();
  ASSERT_TRUE(Play(R"(
      text contains ChatFriendGameState_Text Offline
      press FriendItem_2/Row_Button
      press FriendPanel/Delete_Button
      press FriendRequestDialogPanel/Positive_Button
      wait object NoFriendsYet_Transform
      wait hidden PersonInfoRoot_Transform_CanvasGroup)"));
}

TEST_F(Friends, TheOpenWindowEndsTheNoticesOfItsChatsAndNoOthers) {
  BefriendAndOpenChat();
  TestClient stranger(Port(), "stranger");
  ASSERT_TRUE(stranger.Play());
  ASSERT_TRUE(Play("press FriendPanel/Close_Button\nwait gone FriendPanel\nshow dialog Wait"));
  for (const char* line : {"One", "Two", "Three"}) OtherSays(line);
  Ask(stranger, records::AddRequest);
  OtherSays("Four");
  EXPECT_TRUE(Play(R"(
      press PopupDialogPanel/Cancel_Button
      text equals FloatNotificationPanel/Content_Text One
      press FloatNotificationPanel/Positive_Button
      wait object ChatLineItem_3
      text equals FloatNotificationPanel/Title_Text "New Friend Request" within 1
      wait gone FloatNotificationPanel
      press FriendPanel/Close_Button
      wait gone FriendPanel
      wait 1
      wait gone FloatNotificationPanel within 0)"));

  OtherSays("Five");
  EXPECT_TRUE(Play(R"(
      text equals FloatNotificationPanel/Content_Text Five
      press Friend_Button
      wait gone FloatNotificationPanel within 1)"));
}

TEST_F(Friends, TheChatClosesWhenTheFriendLeaves) {
  BefriendAndOpenChat();
  Ask(*other, records::DeleteRequest);
  ASSERT_TRUE(
      Play("wait hidden ChatRoot_Transform_CanvasGroup\npress FriendPanel/Close_Button\nwait gone FriendPanel"));
  framework::Send(framework::GamePlayMessageID::OpenChatDetail, uint64_t{2});
  EXPECT_TRUE(Play("wait object NoFriendsYet_Transform\nwait hidden ChatRoot_Transform_CanvasGroup"));
}

TEST_F(Friends, AnOpenedChatTakesWhatIsTyped) {
  BefriendAndOpenChat();
  EXPECT_TRUE(Play(R"(
      type One
      press FriendItem_2/Row_Button
      tap Return
      type " two"
      text equals Chat_InputField/Content_Text "One two")"));
  EXPECT_THAT(History(), testing::IsEmpty()) << "the Return key opened the chat, and sent nothing";

  EXPECT_TRUE(Play("press FriendItem_2/Row_Button\ntouch FriendPanel/Chat_Button 0.1\nwait 0.5"));
  EXPECT_FALSE(host->GetWorld().Get<engine::Input>().textField) << "a soft keyboard would cover the chat";

  EXPECT_TRUE(Play("press Number_InputField\ntype 7"));
  framework::Send(framework::GamePlayMessageID::OpenChatDetail, uint64_t{2});
  EXPECT_TRUE(Play("wait 0.5\ntype 8\ntext equals Number_InputField/Content_Text 78"));
}

TEST_F(Friends, ALineThatCannotBeSentReturnsToTheInput) {
  BefriendAndOpenChat();
  relay->CutBefore(protocol::EFriendChat_Client2Server);
  ASSERT_TRUE(Play(R"(
      press Chat_InputField
      type Hello
      tap Return
      text equals Chat_InputField/Content_Text Hello
      include gameplay/testing/DismissPopups.steps
      press SendMessage_Button
      text equals ChatLineItem_0/Own/Line_Text Hello
      text equals Chat_InputField/Content_Text "")"));
  EXPECT_THAT(History(), ElementsAre("Hello"));
}

TEST_F(Friends, ARefusedLineReturnsWithTheReason) {
  constexpr int kMoreThanTheServerTakesAtOnce = 40;
  BefriendAndOpenChat();
  ASSERT_TRUE(Play("press Chat_InputField\ntype Hello"));
  for (int i = 0; i < kMoreThanTheServerTakesAtOnce; ++i) FriendProxy::Instance().SendFriendChat(2, "x");
  EXPECT_TRUE(Play(R"(
      tap Return
      text equals Tip_Text "You are writing too fast."
      text equals Chat_InputField/Content_Text Hello)"));
}

TEST_F(Friends, TheHistoryOutlivesARestartAndNoLineComesTwice) {
  BefriendAndOpenChat();
  OtherSays("One");  // the game sends nothing after it, so the server delivers it again
  ASSERT_TRUE(Play("text equals ChatLineItem_0/Friend/Line_Text One"));
  Restart([this] { OtherSays("Two"); });
  EXPECT_THAT(History(), ElementsAre("One", "Two"));
  OtherSays("Three");
  EXPECT_TRUE(Play("press FloatNotificationPanel/Positive_Button\ntext equals ChatLineItem_2/Friend/Line_Text Three"));
}

TEST_F(Friends, ADamagedHistoryIsSetAside) {
  const auto file = framework::AppConst::DataFolder / "Message" / FriendModel::Instance().GetChatInfoFileName();
  const std::string damage = "\xFF\xFF\xFF";
  Restart([&] { engine::WriteFile(file, damage); });
  EXPECT_EQ(engine::ReadFile(file.string() + ".damaged"), damage);
  EXPECT_THAT(History(), testing::IsEmpty());
}

TEST_F(Friends, HostileLinesShowAsTheyAreAndStayInsideThePane) {
  BefriendAndOpenChat();
  const std::string lines[] = {"<size=900><color=#ff0000>big</color></size>", "שלום עולם", std::string(500, 'W')};
  for (size_t i = 0; i < std::size(lines); ++i) {
    OtherSays(lines[i]);
    const std::string path = "ChatLineItem_" + std::to_string(i) + "/Friend/Line_Text";
    ASSERT_TRUE(Play("wait object " + path + "\nwait 0.1"));
    const engine::Text& text = *Find(path).Get<engine::Text>();
    EXPECT_EQ(text.text, lines[i]);
    EXPECT_FALSE(text.marks);
    EXPECT_LT(text.GetObject().Get<engine::Element>()->Size().x, Find("ChatList").Get<engine::Element>()->Size().x);
  }
  ASSERT_TRUE(
      Play("press Chat_InputField\ntype " + std::string(510, 'x') + "\ntap Return\nwait object ChatLineItem_3"));
  EXPECT_EQ(History().back(), std::string(500, 'x'));
  EXPECT_TRUE(Play("type Sorry!\ntap Return\ntext equals ChatLineItem_4/Own/Line_Text Sorry!"));
}

TEST_F(Friends, ClearDeclinesMoreRequestsThanFit) {
  constexpr int kCount = 12;
  for (int i = 1; i <= kCount; ++i) {
    TestClient stranger(Port(), "stranger" + std::to_string(i), i);
    ASSERT_TRUE(stranger.Play());
    Ask(stranger, records::AddRequest, "<size=900>" + std::string(50, 'W'));
  }
  UntilTrue([] { return FriendModel::Instance().AllFriendRequestInfo.size() == kCount; });
  ASSERT_TRUE(Play(R"(
      wait object FriendRequest_Button/Pending_Image
      press FriendRequest_Button
      wait object FriendRequestItem_3
      scroll 0.2 0.5 down 30
      wait object FriendRequestItem_14
      press FriendRequestPanel/Clear_Button
      press PopupDialogPanel/Comfirm_Button
      wait object NoRequests_Transform
      wait hidden FriendRequest_Button/Pending_Image)"));
  EXPECT_THAT(FriendModel::Instance().FriendInfoList, testing::IsEmpty());
}

TEST_F(Friends, TheInviteButtonOffersToCopyTheLink) {
  const engine::Display& display = host->GetWorld().Get<engine::Display>();
  ASSERT_TRUE(Play("press MiddleInvite_Button\npress PopupDialogPanel/Cancel_Button\nwait gone PopupDialogPanel"));
  EXPECT_EQ(display.Clipboard(), "");
  ASSERT_TRUE(Play("press MiddleInvite_Button\npress PopupDialogPanel/Comfirm_Button\nwait object Tip_Text"));
  EXPECT_THAT(display.Clipboard(), "Come and Play Tessavin with me!");
}

}  // namespace
}  // namespace gameplay
