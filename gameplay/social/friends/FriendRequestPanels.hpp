#pragma once
#include "engine/ui/controls/InputField.hpp"
#include "engine/ui/elements/Image.hpp"
#include "framework/screens/CellList.hpp"
#include "gameplay/economy/widgets/DrawerModule.hpp"
#include "gameplay/economy/widgets/InboxRow.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// The list of players who ask to be friends.
class FriendRequestPanel : public framework::PanelBase {
 public:
  explicit FriendRequestPanel(framework::UIModuleBase& module)
      : PanelBase(module,
                  {.panelLayer = framework::PanelLayer::UpponViewLayer, .needBlackMask = true, .needBlurMask = true}) {}
  void Awake() override;
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  void OnClearClick();

  std::vector<records::FriendRequestInfo> requests_;
  framework::CellList<InboxRow> rows_;
  Bound<engine::Button> backgroundButton{this, "BackgroundClose_Button"};
  Bound<engine::Button> closeButton{this, "LeftWindow/LeftLayout/Close_Button"};
  Bound<engine::Button> clearButton{this, "LeftWindow/LeftLayout/TitleLayout/Clear_Button"};
  Bound<engine::Object> noRequests{this, "LeftWindow/LeftLayout/NoRequests_Transform"};
  Bound<engine::LoopVerticalScrollRect> list{this, "LeftWindow/LeftLayout/RequestItemScrollView_Transform"};
};

class FriendRequestModule : public DrawerModule<FriendRequestPanel> {};

class FriendRequestDialogModule;

/// One request in one of three roles: send it, answer it, or confirm the deletion of a friend.
class FriendRequestDialogPanel : public framework::PanelBase {
 public:
  explicit FriendRequestDialogPanel(FriendRequestDialogModule& module);
  void Awake() override;

 private:
  enum class Role { None, Send, Answer, Delete };
  Role GetRole() const;
  void ShowRole();
  void OnGreetingChanged();
  void OnAnswer(bool isPositive);

  const records::FriendRequestInfo request_;
#define CARD "Window/Content/Image_Background/"
#define PERSON CARD "VerticalLayout/HoritontalLayout/"
#define GREETING CARD "VerticalLayout/PasswordGroup"
  Bound<engine::Text> titleText{this, CARD "Title_Text"};
  Bound<engine::Button> closeButton{this, CARD "Title_Text/Close_Button"};
  Bound<engine::Text> fromOrToText{this, PERSON "FromOrTo_Text"};
  Bound<engine::Text> nameText{this, PERSON "Desc/NickName_Text"};
  Bound<engine::Image> headImage{this, PERSON "Head_Transform/Head/Head_Image"};
  Bound<engine::Object> greetingGroup{this, GREETING};
  Bound<engine::InputField> greetingInput{this, GREETING "/ValidateInfo_InputField"};
  Bound<engine::Text> placeholderText{this, GREETING "/ValidateInfo_InputField/Placeholder_Text"};
  Bound<engine::Button> clearButton{this, GREETING "/ClearValidateInfo_Button"};
#undef GREETING
#undef PERSON
#undef CARD
  Bound<engine::Button> negativeButton{this, "Window/Content/Bottom/Negative_Button"};
  Bound<engine::Text> negativeText{this, "Window/Content/Bottom/Negative_Button/Negative_Text"};
  Bound<engine::Button> positiveButton{this, "Window/Content/Bottom/Positive_Button"};
  Bound<engine::Text> positiveText{this, "Window/Content/Bottom/Positive_Button/Positive_Text"};
};

/// Opens with a `std::shared_ptr<const records::FriendRequestInfo>`.
class FriendRequestDialogModule : public framework::PanelModule<FriendRequestDialogPanel, FriendRequestDialogModule> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;

  records::FriendRequestInfo CurrentRequestInfo;
};

/// Opens the dialog for a request from the player to another user.
void OpenOwnFriendRequest(records::FriendRequestType type, uint64_t toUserID);

}  // namespace gameplay
