/*
 * Runs the login screen: clicks go to the login managers, and login messages from the bus decide
 * which buttons are visible. Awake wires the buttons and, in debug mode, makes one button for each
 * server in the list; RefreshPanel then writes the version text and marks the chosen server. The
 * three login click handlers are free functions without panel state, and the guest warning counter
 * lives in the preferences.
 */
#include "gameplay/account/splash/Splash.hpp"

#include "engine/ui/elements/Image.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/effects/ButtonEffects.hpp"
#include "framework/launch/GameLaunchManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/account/social_login/FacebookLoginManager.hpp"

namespace gameplay {
namespace {

using framework::PopupMessageManager;
using framework::PreferencesManager;

// Two steps: the social network's own login comes first, and its success callback starts the
// game's login with that user. A failure of the first step ends in the warning.
void OnFacebookLoginClick() {
  const auto onFailed = [] {
    PopupMessageManager::Instance().ShowWarning("Login Failed",
                                                "Error in Logging with Facebook, Please Try Again Later.");
  };
  FacebookLoginManager::Instance().RequestLogin([] { LoginManager::Instance().LoginCurrentFacebookUser(); }, onFailed);
}

void OnAccountLoginClick() {
  using ID = framework::PanelMessageID;
  framework::UICanvasManager::Instance().ShowOrderedPanel(ID::LoginPanel_Open, ID::LoginPanel_Hide,
                                                          ID::LoginPanel_Close);
}

void OnGuestWarningAnswer(bool confirmed) {
  if (!confirmed) return PopupMessageManager::Instance().ShowTip("Login Canceled");
  PreferencesManager& preferences = PreferencesManager::Instance();
  // Counted before the login starts, so the next guest click finds a count above 0 and skips the
  // question. After a refusal the count stays as it was, and the question comes again.
  preferences.SetGuestLoginWarningCount(preferences.GuestLoginWarningCount() + 1);
  LoginManager::Instance().LoginAsGuest();
}

void OnGuestLoginClick() {
  if (PreferencesManager::Instance().GuestLoginWarningCount() > 0) return LoginManager::Instance().LoginAsGuest();
  PopupMessageManager::Instance().ShowDialog(
      "Warning", "Login As Guest Will Not Save Your Game Data Once You Uninstall, Are You Sure To Keep Login As Guest?",
      OnGuestWarningAnswer);
}

// An empty host gives an empty text whatever the port is; "host" with 7000 gives "host:7000".
std::string AddressText(const std::string& host, int port) {
  return host.empty() ? "" : host + ":" + std::to_string(port);
}

}  // namespace

void SplashPanel::Awake() {
  OnClick(facebookLoginButton, OnFacebookLoginClick);
  OnClick(accountLoginButton, OnAccountLoginClick);
  OnClick(guestLoginButton, OnGuestLoginClick);
  // A saved login starts by itself. It will show them if it fails.
  SetQuickLoginsShown(!LoginManager::HasSavedLogin());
  accountLoginButton->GetObject().SetActive(!LoginManager::HasSavedLogin());
  selectServerButton->Parent()->SetActive(framework::AppReleaseMode::isDebugMode);
  if (framework::AppReleaseMode::isDebugMode) CreateServerButtons();
}

void SplashPanel::RegisterListener() {
  using ID = framework::GamePlayMessageID;
  // The start of a login hides the guest and Facebook buttons but leaves the account button as it
  // is. Either failure message brings back the account button too.
  framework::Listen<&SplashPanel::HideQuickLogins>(ID::Logining, this);
  framework::Listen<&SplashPanel::ShowAllLogins>(ID::LoginFailed, this);
  framework::Listen<&SplashPanel::ShowAllLogins>(ID::EnterGameFailed, this);
}

void SplashPanel::CreateServerButtons() {
  for (const ServerIPInfo& server : LoginManager::Instance().ServerIPList) {
    // The size before the append is the server's position in ServerIPList: 0 for the first, 1 for
    // the second. SelectServer and the highlight in RefreshPanel both depend on the two lists
    // having the same order.
    const int index = static_cast<int>(selectServerButtonList_.size());
    engine::Object& button = framework::GameWorld().Copy(*selectServerButton, selectServerButton->Parent());
    button.name = "SelectServer_Button_" + std::to_string(index);
    button.SetActive(true);
    const std::string address = server.IP.empty() ? "(built in)" : AddressText(server.IP, server.Port);
    button.Find<engine::Text>(engine::Search::Children)->text = server.DisplayName + " " + address;
    OnClick(*button.Get<engine::Button>(), [this, index] {
      LoginManager::Instance().SelectServer(index);
      RefreshPanel({});
    });
    selectServerButtonList_.emplace_back(button);
  }
}

void SplashPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  versionText->text = framework::GetVersionDisplay();
  if (!framework::AppReleaseMode::isDebugMode) return;
  const LoginManager& session = LoginManager::Instance();
  // Repeated refreshes don't pile up text here, because the version was assigned afresh above.
  versionText->text += " " + records::LoginType_Name(session.CurrentLoginType) + " " +
                       AddressText(session.CurrentServerIP, session.CurrentServerPort);

  const engine::Color selectedColor = *engine::Color::FromHex("EC2E2B");
  // The template isn't in selectServerButtonList_, so the loop below doesn't repaint it and its
  // colour remains the normal one.
  const engine::Color normalColor = selectServerButton->Get<engine::Image>()->color;
  // A negative index would become a huge size_t here and match no button, leaving them all in the
  // normal colour.
  const auto selected = static_cast<size_t>(PreferencesManager::Instance().ServerListIndex());
  for (size_t i = 0; i < selectServerButtonList_.size(); ++i)
    selectServerButtonList_[i]->Get<engine::Image>()->color = i == selected ? selectedColor : normalColor;
}

void SplashPanel::ShowAllLogins() {
  SetQuickLoginsShown(true);
  accountLoginButton->GetObject().SetActive(true);
}

void SplashPanel::SetQuickLoginsShown(bool shown) {
  guestLoginButton->GetObject().SetActive(shown);
  // Without a Facebook configuration this button stays hidden even when ShowAllLogins asks for it.
  facebookLoginButton->GetObject().SetActive(shown && FacebookLoginManager::Instance().IsConfigured());
}

void SplashModule::OpenPanel(const framework::MessageParams& parameters) {
  FacebookLoginManager::Instance().CheckFacebookAutoLogin();
  PanelModule::OpenPanel(parameters);
}

}  // namespace gameplay
