#include "gameplay/social/friends/FriendRequestPanels.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/social/friends/FriendModel.hpp"
#include "gameplay/social/friends/FriendProxy.hpp"
#include "platform/ImageDownloadManager.hpp"

namespace gameplay {

static void OpenRequestDialog(const records::FriendRequestInfo& request) {
  framework::Send(framework::PanelMessageID::FriendRequestDialogPanel_Open,
                  std::make_shared<const records::FriendRequestInfo>(request));
}

void OpenOwnFriendRequest(records::FriendRequestType type, uint64_t toUserID) {
  records::FriendRequestInfo request;
  request.set_fromuserid(CurrentPlayer().id());
  request.set_touserid(toUserID);
  request.set_requesttype(type);
  OpenRequestDialog(request);
}

// ---- the list ----

void FriendRequestPanel::Awake() {
  OnClick(backgroundButton, [this] { Module.OnCloseClick(); });
  OnClick(closeButton, [this] { Module.OnCloseClick(); });
  OnClick(clearButton, [this] { OnClearClick(); });
  framework::Listen<&FriendRequestPanel::RefreshPanel>(framework::ModuleMessageID::RefreshFriendRequestList, this);
  RefreshPanel({});
}

void FriendRequestPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  requests_ = FriendModel::Instance().AllFriendRequestInfo;
  clearButton->GetObject().SetActive(!requests_.empty());
  std::erase_if(requests_, [](const auto& request) { return request.requesttype() != records::AddRequest; });
  noRequests->SetActive(requests_.empty());
  rows_.Show(*list, requests_.size(), [this](InboxRow& row, int index) {
    const records::FriendRequestInfo& request = requests_[static_cast<size_t>(index)];
    row.Show({.objectName = "FriendRequestItem_" + std::to_string(request.fromuserid()),
              .title = request.fromfriendinfo().nickname(),
              .detail = request.validatecontent()},
             [request] { OpenRequestDialog(request); });
  });
}

void FriendRequestPanel::OnClearClick() {
  // Only those that the player has seen; one that arrives during the question stays.
  const auto declineAll = [requests = requests_](bool confirmed) {
    if (!confirmed) return;
    for (const records::FriendRequestInfo& request : requests)
      FriendProxy::Instance().SendFriendConfirm(request.fromuserid(), false);
  };
  framework::PopupMessageManager::Instance().ShowDialog("Clear Request", "Are you sure to clear all request?",
                                                        declineAll);
}

// ---- the dialog ----

FriendRequestDialogPanel::FriendRequestDialogPanel(FriendRequestDialogModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer,
                         .animationType = framework::PanelAnimationType::ZoomOut,
                         .needBlurMask = true}),
      request_(module.CurrentRequestInfo) {}

FriendRequestDialogPanel::Role FriendRequestDialogPanel::GetRole() const {
  const bool isSender = request_.fromuserid() == CurrentPlayer().id();
  if (request_.requesttype() == records::AddRequest) return isSender ? Role::Send : Role::Answer;
  return request_.requesttype() == records::DeleteRequest && isSender ? Role::Delete : Role::None;
}

void FriendRequestDialogPanel::Awake() {
  OnClick(closeButton, [this] { Module.OnCloseClick(); });
  OnClick(negativeButton, [this] { OnAnswer(false); });
  OnClick(positiveButton, [this] { OnAnswer(true); });
  OnClick(clearButton, [this] { greetingInput->Set(""); });
  Connect(greetingInput->onValueChanged, [this](const std::string&) { OnGreetingChanged(); });

  const bool isSender = request_.fromuserid() == CurrentPlayer().id();
  const std::string& headUrl =
      isSender ? CurrentPlayer().basicdata().headurl() : request_.fromfriendinfo().headiconurl();
  if (!headUrl.empty()) platform::ImageDownloadManager::Instance().SetImageFromUrl(headUrl, *headImage);
  ShowRole();
}

void FriendRequestDialogPanel::ShowRole() {
  const auto setLabels = [this](const char* title, const char* negative, const char* positive) {
    titleText->text = title;
    negativeText->text = negative;
    positiveText->text = positive;
    fromOrToText->text = "To";
    nameText->text = std::to_string(request_.touserid());
  };
  switch (GetRole()) {
    case Role::Send:
      setLabels("ADD FRIEND", "CANCEL", "SEND REQUEST");
      greetingInput->Set("Let's be friend and race together!");
      break;
    case Role::Answer:
      setLabels("FRIEND REQUEST", "DECLINE", "AGREE");
      fromOrToText->text = "From";
      nameText->text = request_.fromfriendinfo().nickname();
      placeholderText->text = request_.validatecontent();
      greetingInput->Set(request_.validatecontent());
      greetingInput->SetInteractable(false);
      break;
    case Role::Delete:
      setLabels("DELETE FRIEND", "CANCEL", "CONFIRM");
      greetingGroup->SetActive(false);
      break;
    case Role::None: break;
  }
  OnGreetingChanged();
}

void FriendRequestDialogPanel::OnGreetingChanged() {
  clearButton->GetObject().SetActive(GetRole() == Role::Send && !greetingInput->value.empty());
}

void FriendRequestDialogPanel::OnAnswer(bool isPositive) {
  const std::string greeting = greetingInput->value;
  Module.OnCloseClick();
  FriendProxy& proxy = FriendProxy::Instance();
  if (GetRole() == Role::Answer) proxy.SendFriendConfirm(request_.fromuserid(), isPositive);
  if (GetRole() == Role::Send && isPositive) proxy.SendFriendAdd(request_.touserid(), greeting);
  if (GetRole() == Role::Delete && isPositive) proxy.SendFriendDelete(request_.touserid());
}

void FriendRequestDialogModule::OpenPanel(const framework::MessageParams& parameters) {
  const auto request = parameters.GetData<std::shared_ptr<const records::FriendRequestInfo>>(0);
  if (!request) return framework::LogUtils::Warning("no friend request in the message");
  CurrentRequestInfo = *request;
  ClosePanel({});  // a panel is built for one request
  PanelModule::OpenPanel(parameters);
}

}  // namespace gameplay
