#pragma once
#include <map>

#include "engine/ui/controls/InputField.hpp"
#include "engine/ui/elements/Image.hpp"
#include "framework/screens/CellList.hpp"
#include "gameplay/economy/widgets/DrawerModule.hpp"
#include "gameplay/economy/widgets/InboxRow.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

class FriendModule;

/// One chat line as a speech bubble: the player's own on the right, the friend's on the left.
class ChatLineItem : public framework::EntityBase {
 public:
  void Show(const records::ChatInfo& line, int index);

 private:
  Bound<engine::Text> ownText{this, "Own/Line_Text"};
  Bound<engine::Text> friendText{this, "Friend/Line_Text"};
};

/// A drawer with the friends or their conversations, and beside it a pane with one friend's card or chat.
class FriendPanel : public framework::PanelBase {
 public:
  explicit FriendPanel(FriendModule& module);
  void Awake() override;
  void RegisterListener() override;
  void OnPanelReadyToOpen(const MessageParams& parameters) override { RefreshPanel(parameters); }
  void RefreshPanel(const MessageParams& parameters) override;
  /// Puts the cursor into the open chat's input field; not on a touch screen, whose keyboard would cover the chat.
  void StartTyping() { Run(FocusChatInput()); }

 private:
  engine::Task FocusChatInput();
  void RefreshTabs();
  void RefreshFriendRows();
  void FillFriendRow(InboxRow& row, const records::FriendInfo& info);
  void RefreshRequestBadge();
  void RefreshPanes();
  void RefreshGameStates();
  void RefreshChatLines();
  void OnChatChanged();
  void OnChatInputChanged(const std::string& text);
  void OnSendClick();
  void OnAddClick();

  FriendModule& module_;
  std::vector<records::FriendInfo> listedFriends_;
  framework::CellList<InboxRow> friendRows_;
  framework::CellList<ChatLineItem> chatLines_;

#define LEFT "LeftWindow/LeftLayout/"
#define CHAT "RightWindow/ChatRoot_Transform_CanvasGroup"
#define PERSON "RightWindow/PersonInfoRoot_Transform_CanvasGroup"
  Bound<engine::Button> backgroundButton{this, "BackgroundClose_Button"};
  Bound<engine::Button> closeButton{this, LEFT "Close_Button"};
  Bound<engine::Button> requestButton{this, LEFT "TopHorizontalLayout/FriendRequest_Button"};
  Bound<engine::Object> requestBadge{this, LEFT "TopHorizontalLayout/FriendRequest_Button/Pending_Image"};
  Bound<engine::Button> topInviteButton{this, LEFT "TopHorizontalLayout/TopInvite_Button"};
  Bound<engine::Object> noFriends{this, LEFT "NoFriendsYet_Transform"};
  Bound<engine::Object> noChats{this, LEFT "NoChatsYet_Transform"};
  Bound<engine::Button> middleInviteButton{this, LEFT "NoFriendsYet_Transform/MiddleInvite_Button"};
  Bound<engine::Button> rankTab{this, LEFT "TitleLayout/SocialGridLayoutGroup/Rank_Button_RectTrasnform_Image"};
  Bound<engine::Button> messageTab{this, LEFT "TitleLayout/SocialGridLayoutGroup/Message_Button_RectTransform_Image"};
  Bound<engine::Text> countText{this, LEFT "TitleLayout/TitleHorizontalLayout/TitleFriendCount_Text"};
  Bound<engine::LoopVerticalScrollRect> friendList{this, LEFT "FriendList"};
  Bound<engine::Text> ownNumberText{this, LEFT "AddFriend/OwnNumber_Text"};
  Bound<engine::InputField> numberInput{this, LEFT "AddFriend/Number_InputField"};
  Bound<engine::Button> addButton{this, LEFT "AddFriend/Add_Button"};

  Bound<engine::Object> chatPane{this, CHAT};
  Bound<engine::Button> closeChatButton{this, CHAT "/TopInfo/CloseChat_Button"};
  Bound<engine::Text> chatNameText{this, CHAT "/TopInfo/TitleVerticalLayout/ChatFriendNickName_Text"};
  Bound<engine::Text> chatStateText{this, CHAT "/TopInfo/TitleVerticalLayout/ChatFriendGameState_Text"};
  Bound<engine::LoopVerticalScrollRect> chatList{this, CHAT "/ChatList"};
  Bound<engine::InputField> chatInput{this, CHAT "/BottomInput/Chat_InputField"};
  Bound<engine::Button> clearChatButton{this, CHAT "/BottomInput/Chat_InputField/ClearChatContent_Button"};
  Bound<engine::Button> sendButton{this, CHAT "/BottomInput/SendMessage_Button"};
  Bound<engine::Image> sendIcon{this, CHAT "/BottomInput/SendMessage_Button/SendIcon_Image"};

  Bound<engine::Object> personPane{this, PERSON};
  Bound<engine::Button> closePersonButton{this, PERSON "/TopInfo/ClosePersonInfo_Button"};
  Bound<engine::Text> personNameText{this, PERSON "/TopInfo/TitleVerticalLayout/PersonInfoNickName_Text"};
  Bound<engine::Text> personStateText{this, PERSON "/TopInfo/TitleVerticalLayout/PersonInfoGameState_Text"};
  Bound<engine::Button> personChatButton{this, PERSON "/Chat_Button"};
  Bound<engine::Button> personDeleteButton{this, PERSON "/Delete_Button"};
#undef PERSON
#undef CHAT
#undef LEFT
};

enum class FriendTabType { Rank = 0, Message = 1 };

class FriendModule : public DrawerModule<FriendPanel, FriendModule> {
 public:
  enum class Pane { None, Person, Chat };

  void AddListener() override;
  void OpenPanel(const framework::MessageParams& parameters) override;
  void SelectTab(FriendTabType tab);
  void OpenPane(Pane pane, uint64_t userID = 0);
  void SendChat(uint64_t userID, const std::string& text);  ///< what can't be delivered returns to the input

  FriendTabType CurrentTab = FriendTabType::Rank;
  Pane CurrentPane = Pane::None;
  std::map<uint64_t, std::string> cachedChatInputDic;  ///< unsent text by friend; outlives the panel

 private:
  void OnOpenChatDetail(const framework::MessageParams& parameters);
};

}  // namespace gameplay
