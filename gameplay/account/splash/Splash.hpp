/*
 * Declares the login panel and the module that opens it. Awake prepares the buttons, Start fills
 * in the texts, and bus messages later show or hide the login choices.
 */
#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The login choice: guest, account or social network. With --debug it also offers the list of servers.
class SplashPanel : public framework::PanelBase {
 public:
  explicit SplashPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Awake() override;
  void Start() override { RefreshPanel({}); }
  void RegisterListener() override;
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  void CreateServerButtons();
  void HideQuickLogins() { SetQuickLoginsShown(false); }
  void ShowAllLogins();
  void SetQuickLoginsShown(bool shown);

  // Stays empty outside debug mode. A button's position equals its server's index in ServerIPList,
  // so the order must not change.
  std::vector<engine::Ref<engine::Object>> selectServerButtonList_;
  Bound<engine::Button> facebookLoginButton{this, "Window/Bottom/FacebookLogin_Button"};
  Bound<engine::Button> accountLoginButton{this, "Window/Bottom/AccountLogin_Button"};
  Bound<engine::Button> guestLoginButton{this, "Window/Bottom/GuestLogin_Button"};
  Bound<engine::Text> versionText{this, "TopWindow/VersionInfo_VerticalLayoutGroup/Version_Text"};
  // The template that CreateServerButtons copies for each server; its image also supplies the
  // colour of unselected buttons.
  Bound<engine::Object> selectServerButton{this, "TopWindow/ServerInfo_VerticalLayoutGroup/SelectServer_Button"};
};

class SplashModule : public framework::PanelModule<SplashPanel> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;
};

}  // namespace gameplay
