/*
 * Shows the friends with a person pane and a chat pane, and handles adding friends and chatting.
 * FriendModule holds the current tab, the open pane and an unsent draft per friend; FriendPanel
 * draws from these and from FriendModel. Clicks on tabs and rows go to the module, which changes
 * its state and then has the panel redrawn. Messages from the model lead to the same drawing
 * methods, mostly for just the part concerned.
 */
#include "gameplay/social/friends/FriendPanel.hpp"

#include "engine/core/Text.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/base/device_input/PhysicsDeviceInputManager.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/economy/widgets/Theme.hpp"
#include "gameplay/social/friends/FriendModel.hpp"
#include "gameplay/social/friends/FriendProxy.hpp"
#include "gameplay/social/friends/FriendRequestPanels.hpp"
#include "gameplay/social/share/ShareManager.hpp"

namespace gameplay {

namespace {

using Pane = FriendModule::Pane;

// Without a config row the invitation goes out with an empty link.
void Invite() {
  ShareManager& share = ShareManager::Instance();
  const records::ShareConfig* row = share.GetShareConfigByScene(records::InviteLink);
  share.ShareLink(row ? row->sharelink() : "", "Invite", "Come and Play Tessavin with me!", "",
                  [](ShareResult result) { framework::LogUtils::Info("invite result", result); });
}

// Returns 0 if nobody is selected, and also if the selected user is no longer a friend, as the
// lookup goes through the player's record.
uint64_t SelectedUserID() {
  const records::FriendInfo* selected = FriendModel::Instance().CurrentSelectFriendInfo();
  return selected ? selected->userid() : 0;
}

}  // namespace

// Own lines and the friend's lines have separate texts under separate parents. One parent is
// switched on and the other off; the hidden text isn't updated.
void ChatLineItem::Show(const records::ChatInfo& line, int index) {
  const bool isOwn = line.fromuserid() == CurrentPlayer().id();
  gameObject->name = "ChatLineItem_" + std::to_string(index);
  ownText->GetObject().Parent()->SetActive(isOwn);
  friendText->GetObject().Parent()->SetActive(!isOwn);
  engine::Text& bubble = isOwn ? *ownText : *friendText;
  bubble.text = line.chatcontent();
}

// ---- the panel ----

FriendPanel::FriendPanel(FriendModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needBlurMask = true}), module_(module) {}

void FriendPanel::Awake() {
  OnClick(backgroundButton, [this] { Module.OnCloseClick(); });
  OnClick(closeButton, [this] { Module.OnCloseClick(); });
  OnClick(requestButton, [] { framework::Send(framework::PanelMessageID::FriendRequestPanel_Open); });
  OnClick(topInviteButton, Invite);
  OnClick(middleInviteButton, Invite);
  OnClick(rankTab, [this] { module_.SelectTab(FriendTabType::Rank); });
  OnClick(messageTab, [this] { module_.SelectTab(FriendTabType::Message); });
  OnClick(addButton, [this] { OnAddClick(); });
  // Submitting the field and clicking the button share one handler, here and for the chat input
  // below.
  Connect(numberInput->onSubmit, [this](const std::string&) { OnAddClick(); });

  OnClick(closeChatButton, [this] { module_.OpenPane(Pane::None); });
  OnClick(closePersonButton, [this] { module_.OpenPane(Pane::None); });
  OnClick(personChatButton, [this] { module_.OpenPane(Pane::Chat, SelectedUserID()); });
  OnClick(personDeleteButton, [] { OpenOwnFriendRequest(records::DeleteRequest, SelectedUserID()); });
  // Set raises onValueChanged, so the friend's stored draft is emptied along with the field.
  OnClick(clearChatButton, [this] { chatInput->Set(""); });
  OnClick(sendButton, [this] { OnSendClick(); });
  Connect(chatInput->onSubmit, [this](const std::string&) { OnSendClick(); });
  Connect(chatInput->onValueChanged, [this](const std::string& text) { OnChatInputChanged(text); });
}

// A new friend list redraws the whole panel. The other messages redraw the request badge, the game
// states, or the rows and the chat.
void FriendPanel::RegisterListener() {
  using framework::ModuleMessageID;
  framework::Listen<&FriendPanel::RefreshPanel>(ModuleMessageID::RefreshFriendList, this);
  framework::Listen<&FriendPanel::RefreshRequestBadge>(ModuleMessageID::RefreshFriendRequestList, this);
  framework::Listen<&FriendPanel::RefreshGameStates>(ModuleMessageID::RefreshFriendGameState, this);
  framework::Listen<&FriendPanel::OnChatChanged>(ModuleMessageID::RefreshChatList, this);
}

void FriendPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const size_t count = FriendModel::Instance().FriendInfoList.size();
  countText->text = count > 0 ? std::to_string(count) : "";
  noFriends->SetActive(count == 0);
  topInviteButton->GetObject().SetActive(count > 0);
  ownNumberText->text = "Your number: " + std::to_string(CurrentPlayer().id());
  RefreshTabs();
  RefreshRequestBadge();
  RefreshFriendRows();
  RefreshPanes();
}

void FriendPanel::RefreshTabs() {
  engine::Button& current = module_.CurrentTab == FriendTabType::Rank ? *rankTab : *messageTab;
  // Both tabs are coloured at each refresh, as the one just left has to lose its highlight.
  for (engine::Button* tab : {rankTab.Get(), messageTab.Get()}) {
    tab->GetObject().Get<engine::Image>()->color = ThemeValue<engine::Color>(tab == &current ? "go" : "cell");
    tab->GetObject().Get<engine::Element>()->ink = ThemeValue<engine::Color>(tab == &current ? "white" : "text2");
  }
  PhysicsDeviceInputManager::SetCurrentTab(current);
}

void FriendPanel::RefreshRequestBadge() {
  requestBadge->SetActive(!FriendModel::Instance().AllFriendRequestInfo.empty());
}

// The rows draw from listedFriends_, a filtered copy, because the message tab leaves out friends
// without a chat line. With 5 friends and 2 chats it lists 2, while the other tab lists 5.
void FriendPanel::RefreshFriendRows() {
  const FriendModel& model = FriendModel::Instance();
  const size_t previousCount = listedFriends_.size();
  listedFriends_ = model.FriendInfoList;
  if (module_.CurrentTab == FriendTabType::Message)
    std::erase_if(listedFriends_, [&](const auto& info) { return model.ChatWith(info.userid()).infolist().empty(); });
  // Only for a player who has friends but no chats; without friends noFriends is shown instead.
  noChats->SetActive(listedFriends_.empty() && !model.FriendInfoList.empty());

  // With an equal count the rows are refilled in place, even if they now stand for other friends.
  // The fill function reads listedFriends_ through this and so sees the new copy.
  if (listedFriends_.size() == previousCount) return friendRows_.Refresh();  // keeps scroll position and focus
  friendRows_.Show(*friendList, listedFriends_.size(), [this](InboxRow& row, int index) {
    FillFriendRow(row, listedFriends_[static_cast<size_t>(index)]);
  });
}

// The tab decides what a row shows and what a click opens: the latest chat line and the chat, or
// the game state and the person. The click handler holds the user ID and not the index, since the
// index may belong to another friend after a refill.
void FriendPanel::FillFriendRow(InboxRow& row, const records::FriendInfo& info) {
  const FriendModel& model = FriendModel::Instance();
  const uint64_t userID = info.userid();
  const bool showsChats = module_.CurrentTab == FriendTabType::Message;
  const auto& lines = model.ChatWith(userID).infolist();
  row.Show({.objectName = "FriendItem_" + std::to_string(userID),
            .title = info.nickname(),
            .detail = showsChats && !lines.empty() ? lines.rbegin()->chatcontent() : "",
            .isSelected = module_.CurrentPane != Pane::None && SelectedUserID() == userID},
           [this, userID, showsChats] { module_.OpenPane(showsChats ? Pane::Chat : Pane::Person, userID); });
  // Has to come after row.Show, which is given an empty detail on this tab.
  if (!showsChats) model.SetGameStateDisplay(row.DetailText(), model.GetFriendGameState(userID));
}

// Without a selected friend both panes are hidden and their contents are left as they were.
void FriendPanel::RefreshPanes() {
  const records::FriendInfo* selected = FriendModel::Instance().CurrentSelectFriendInfo();
  if (!selected) module_.CurrentPane = Pane::None;  // not a friend, or no longer
  personPane->SetActive(module_.CurrentPane == Pane::Person);
  chatPane->SetActive(module_.CurrentPane == Pane::Chat);
  if (!selected) return;

  chatNameText->text = selected->nickname();
  personNameText->text = selected->nickname();
  const std::string draft = module_.cachedChatInputDic[selected->userid()];
  // Each friend has a draft, so changing the chat swaps the text in the field. While the player
  // types, the draft already equals the field's value, and a redraw doesn't touch the field.
  if (draft != chatInput->value) chatInput->SetWithoutNotify(draft);
  // Called by hand because SetWithoutNotify doesn't raise the event that would update the clear
  // button and the send icon.
  OnChatInputChanged(draft);
  RefreshGameStates();
  RefreshChatLines();
}

// Refilling the rows is enough here: they ask the model for the current state and don't take it
// from the copied list.
void FriendPanel::RefreshGameStates() {
  const FriendModel& model = FriendModel::Instance();
  friendRows_.Refresh();
  if (const records::FriendInfo* selected = model.CurrentSelectFriendInfo()) {
    model.SetGameStateDisplay(*chatStateText, selected->gamestate());
    model.SetGameStateDisplay(*personStateText, selected->gamestate());
  }
}

void FriendPanel::RefreshChatLines() {
  if (module_.CurrentPane != Pane::Chat) return;
  const int count = FriendModel::Instance().CurrentChatInfo().infolist_size();
  const auto fill = [](ChatLineItem& item, int index) {
    const records::ChatInfoList& chat = FriendModel::Instance().CurrentChatInfo();
    // The chat is looked up again at each fill and may have become shorter since the count was
    // taken. An index past its end leaves the item unchanged.
    if (index < chat.infolist_size()) item.Show(chat.infolist(index), index);
  };
  // The last argument is the index of the newest line, as the history starts with the oldest: 11
  // for 12 lines, -1 for an empty chat.
  chatLines_.Show(*chatList, static_cast<size_t>(count), fill, count - 1);
}

// The rows are redrawn at each message, because a friend's latest line may have changed or a first
// chat begun. The open chat is redrawn only if its length differs from what the list shows: with
// 12 lines in both, it stays as it is.
void FriendPanel::OnChatChanged() {
  RefreshFriendRows();
  // A line from another friend must not move what the player is reading.
  if (FriendModel::Instance().CurrentChatInfo().infolist_size() != chatList->totalCount) RefreshChatLines();
}

engine::Task FriendPanel::FocusChatInput() {
  engine::EventDispatcher& dispatcher = *framework::UICanvasManager::Instance().EventSystem();
  // At the earliest in the next frame: the Return key that opened the chat mustn't send what was left unsent in it.
  co_await engine::Until(
      [this, &dispatcher] { return chatInput->IsInteractable() && dispatcher.IsReachable(chatInput->GetObject()); });
  const bool isTyping = framework::GameWorld().Get<engine::Input>().textField.has_value();
  const bool usesTouch = SettingModel::Instance().CurrentInputStatus == InputStatus::TouchScreen;
  // A text field already in use keeps the focus. With touch input the field isn't selected by
  // itself either.
  if (!isTyping && !usesTouch) dispatcher.Select(&chatInput->GetObject());
}

void FriendPanel::OnChatInputChanged(const std::string& text) {
  constexpr float kIdleAlpha = 0.05f;
  // Without a selected friend no draft is stored, so 0 never becomes a key here.
  if (const uint64_t userID = SelectedUserID()) module_.cachedChatInputDic[userID] = text;
  clearChatButton->GetObject().SetActive(!text.empty());
  sendIcon->color = {1, 1, 1, text.empty() ? kIdleAlpha : 1};
}

// The text is copied first, because clearing the field also clears the stored draft. Sending comes
// last: if it fails, SendChat puts the text back only into an empty draft.
void FriendPanel::OnSendClick() {
  const std::string text = chatInput->value;
  chatInput->Set("");
  if (const uint64_t userID = SelectedUserID(); userID && !text.empty()) module_.SendChat(userID, text);
}

void FriendPanel::OnAddClick() {
  // Input that isn't a number becomes 0 and is treated like a typed 0: the field shows a fault and
  // keeps its text.
  const uint64_t userID = engine::ParseNumber<uint64_t>(numberInput->value).value_or(0);
  if (userID == 0) return numberInput->ShowFault(true);
  numberInput->Set("");
  OpenOwnFriendRequest(records::AddRequest, userID);
}

// ---- the module ----

void FriendModule::AddListener() {
  framework::Listen<&FriendModule::OnOpenChatDetail>(framework::GamePlayMessageID::OpenChatDetail, this);
}

// The panel opens without a pane, on a freshly copied friend list.
void FriendModule::OpenPanel(const framework::MessageParams& parameters) {
  CurrentPane = Pane::None;
  FriendModel::Instance().RefreshFriendList();
  DrawerModule::OpenPanel(parameters);
}

// The pane is opened after the panel, because OpenPanel resets it to None.
void FriendModule::OnOpenChatDetail(const framework::MessageParams& parameters) {
  CurrentTab = FriendTabType::Message;
  framework::Send(framework::PanelMessageID::FriendPanel_Open);  // by message, so that a scene change closes it
  OpenPane(Pane::Chat, parameters.GetData<uint64_t>(0));
}

void FriendModule::SelectTab(FriendTabType tab) {
  // exchange returns the previous tab, so choosing the current tab again does nothing and leaves
  // an open pane alone. A real change closes the pane, and OpenPane redraws the panel for the new
  // tab.
  if (std::exchange(CurrentTab, tab) != tab) OpenPane(Pane::None);
}

void FriendModule::OpenPane(Pane pane, uint64_t userID) {
  CurrentPane = pane;
  FriendModel::Instance().SelectChatUser(userID);
  RefreshPanel({});
  // Tests the member and not the argument, as the refresh resets it to None if the user isn't a
  // friend. Then there is no chat to type in.
  if (CurrentPane == Pane::Chat && HasPanel()) panel->StartTyping();
}

void FriendModule::SendChat(uint64_t userID, const std::string& text) {
  // The user ID and the text are captured because the player may have turned to another friend
  // before the error arrives. The text returns to the draft of the friend it was meant for, and
  // the refresh shows it if that friend is still selected.
  FriendProxy::Instance().SendFriendChat(userID, text, [this, userID, text](const std::string& error) {
    framework::PopupMessageManager::Instance().ShowTip(error);
    std::string& draft = cachedChatInputDic[userID];
    if (draft.empty()) draft = text;  // otherwise the player is already writing the next line
    RefreshPanel({});
  });
}

}  // namespace gameplay
