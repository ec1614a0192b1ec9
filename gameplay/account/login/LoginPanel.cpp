/*
 * Runs the login form. Awake wires the controls, with a submit in the password field acting like
 * the login button; Start fills in a remembered account; OnLoginClick passes the input on only if
 * neither field is empty. Registration opens as another panel on the ordered stack.
 */
#include "gameplay/account/login/LoginPanel.hpp"

#include "framework/preferences/PreferencesManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "gameplay/account/session/LoginManager.hpp"

namespace gameplay {

static void OnRegisterNowClick() {
  using ID = framework::PanelMessageID;
  framework::UICanvasManager::Instance().ShowOrderedPanel(ID::RegisterPanel_Open, ID::RegisterPanel_Hide,
                                                          ID::RegisterPanel_Close);
}

void LoginPanel::Awake() {
  ConnectClearButton(*accountInputField, *clearAccountButton);
  ConnectClearButton(*passwordInputField, *clearPasswordButton);
  ConnectPolicyLinks(*policyGroup);
  OnClick(loginButton, [this] { OnLoginClick(); });
  OnClick(registerButton, OnRegisterNowClick);
  Connect(passwordInputField->onSubmit, [this](const std::string&) { OnLoginClick(); });
}

void LoginPanel::Start() {
  const framework::PreferencesManager& saved = framework::PreferencesManager::Instance();
  // Only a saved login by account fills the field; if that login has no saved name, the field is
  // set to empty.
  if (saved.LoginType() == records::Account) accountInputField->Set(saved.LoginAccount().value_or(""));
}

void LoginPanel::OnLoginClick() {
  if (RequireCredentials(*accountInputField, *passwordInputField))
    LoginManager::Instance().SendLogin(accountInputField->value, passwordInputField->value, records::Account, true);
}

}  // namespace gameplay
