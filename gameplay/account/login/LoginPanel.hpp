/*
 * Declares the login form, which adds its own fields and buttons to what AccountForm shares. The
 * controls are bound by their paths in the panel's object tree, so renaming an object there means
 * changing the path here.
 */
#pragma once
#include "gameplay/account/login/AccountForm.hpp"

namespace gameplay {

/// Logs in with an account and a password. It only collects them: the server judges, and LoginManager reports.
class LoginPanel : public AccountForm {
 public:
  using AccountForm::AccountForm;
  void Awake() override;
  void Start() override;

 private:
  // Serves both the login button and a submit in the password field.
  void OnLoginClick();

  Bound<engine::InputField> accountInputField{this, "RightWindow/Content/AccountGroup/Account_InputField"};
  Bound<engine::InputField> passwordInputField{this, "RightWindow/Content/PasswordGroup/Password_InputField"};
  Bound<engine::Button> clearAccountButton{this, "RightWindow/Content/AccountGroup/ClearAccount_Button"};
  Bound<engine::Button> clearPasswordButton{this, "RightWindow/Content/PasswordGroup/ClearPassword_Button"};
  Bound<engine::Button> loginButton{this, "RightWindow/Content/Bottom/Login_Button"};
  Bound<engine::Button> registerButton{this, "RightWindow/Content/Bottom/Register_Button"};
  Bound<engine::Object> policyGroup{this, "RightWindow/Content/PolicyGroup"};
};

class LoginModule : public framework::PanelModule<LoginPanel> {};

}  // namespace gameplay
