/*
 * Declares the registration form and its module. The panel holds the controls of both steps and
 * shows one step at a time, while the module keeps the time at which a code may be requested
 * again. The panel reads that time through its reference to the module.
 */
#pragma once
#include "engine/ui/elements/Text.hpp"
#include "gameplay/account/login/AccountForm.hpp"

namespace gameplay {

// The panel refers to its module and the module's base names the panel, so one of them must be
// announced first.
class RegisterModule;

/// Creates an account in two steps: account and password, then the check code that the server has sent.
class RegisterPanel : public AccountForm {
 public:
  explicit RegisterPanel(RegisterModule& module);
  void Awake() override;
  void RegisterListener() override;
  // An opening starts at the account step, even if the panel was left at the check code.
  void OnPanelReadyToOpen(const MessageParams& /*parameters*/) override { ShowCheckCodeStep(false); }
  void Update(float deltaTime) override;

 private:
  void ShowCheckCodeStep(bool shown);
  void OnRegisterSuccess() { ShowCheckCodeStep(true); }
  void OnRegisterClick();
  void OnConfirmRegisterClick();
  void OnResendCheckCodeClick();

  // The same module that the base class gets, kept under its own type to reach the cooldown.
  RegisterModule& module_;
// Prefixes for the paths below: adjacent string literals are joined at compile time. Both are
// undefined after the last use, so they don't leak into files that include this one.
#define ACCOUNT_STEP "RightWindow/Content/AccountRoot_Transform"
#define CODE_STEP "RightWindow/Content/CheckCodeRoot_Transform"
  Bound<engine::Object> accountRoot{this, ACCOUNT_STEP};
  Bound<engine::InputField> accountInputField{this, ACCOUNT_STEP "/AccountGroup/Account_InputField"};
  Bound<engine::InputField> passwordInputField{this, ACCOUNT_STEP "/PasswordGroup/Password_InputField"};
  Bound<engine::Button> clearAccountButton{this, ACCOUNT_STEP "/AccountGroup/ClearAccount_Button"};
  Bound<engine::Button> clearPasswordButton{this, ACCOUNT_STEP "/PasswordGroup/ClearPassword_Button"};
  Bound<engine::Button> registerButton{this, ACCOUNT_STEP "/Bottom/Register_Button"};
  Bound<engine::Object> policyGroup{this, ACCOUNT_STEP "/PolicyGroup"};
  Bound<engine::Object> checkCodeRoot{this, CODE_STEP};
  Bound<engine::InputField> checkCodeInputField{this, CODE_STEP "/CheckCode/CheckCode_InputField"};
  Bound<engine::Button> clearCheckCodeButton{this, CODE_STEP "/CheckCode/ClearCheckCode_Button"};
  Bound<engine::Button> resendButton{this, CODE_STEP "/CheckCode/ResendCheckCode_Button"};
  Bound<engine::Text> resendText{this, CODE_STEP "/CheckCode/ResendCheckCode_Button/Resend_Text"};
  Bound<engine::Button> checkCodeBackButton{this, CODE_STEP "/Bottom/CheckCodeBack_Button"};
  Bound<engine::Button> confirmButton{this, CODE_STEP "/Bottom/ConfirmCheckCode_Button"};
#undef ACCOUNT_STEP
#undef CODE_STEP
};

// Names itself as the second argument, as the panel's constructor takes a RegisterModule and not
// the general base.
class RegisterModule : public framework::PanelModule<RegisterPanel, RegisterModule> {
 public:
  void StartResendCooldown();

  int64_t NextResendCheckCodeTime = 0;  ///< server time; it outlives the panel, so reopening doesn't skip the wait
};

}  // namespace gameplay
