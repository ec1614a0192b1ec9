/*
 * Runs registration as two steps within one panel, with LoginManager sending the requests. The
 * RegisterSuccess message, not the click, moves on to the check code. The first step is then only
 * hidden, because confirming and resending read its fields again. The clicks that request a code
 * start a cooldown in the module, and Update shows it in each frame.
 */
#include "gameplay/account/login/RegisterPanel.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/constants/GameConst.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/account/session/LoginManager.hpp"

namespace gameplay {

RegisterPanel::RegisterPanel(RegisterModule& module) : AccountForm(module), module_(module) {}

void RegisterPanel::Awake() {
  ConnectClearButton(*accountInputField, *clearAccountButton);
  ConnectClearButton(*passwordInputField, *clearPasswordButton);
  ConnectClearButton(*checkCodeInputField, *clearCheckCodeButton);
  ConnectPolicyLinks(*policyGroup);
  OnClick(registerButton, [this] { OnRegisterClick(); });
  OnClick(confirmButton, [this] { OnConfirmRegisterClick(); });
  OnClick(checkCodeBackButton, [this] { ShowCheckCodeStep(false); });
  OnClick(resendButton, [this] { OnResendCheckCodeClick(); });
  Connect(passwordInputField->onSubmit, [this](const std::string&) { OnRegisterClick(); });
  Connect(checkCodeInputField->onSubmit, [this](const std::string&) { OnConfirmRegisterClick(); });
}

void RegisterPanel::RegisterListener() {
  framework::Listen<&RegisterPanel::OnRegisterSuccess>(framework::GamePlayMessageID::RegisterSuccess, this);
}

void RegisterPanel::ShowCheckCodeStep(bool shown) {
  accountRoot->SetActive(!shown);
  checkCodeRoot->SetActive(shown);
}

void RegisterPanel::Update(float /*deltaTime*/) {
  const int64_t secondsLeft = module_.NextResendCheckCodeTime - framework::TimeUtils::GetNowTimestamp();
  // Ready only below zero, so the count includes 0: a click at 1000 sets the time to 1060, at 1060
  // the button still reads "Resend 0s", and at 1061 it reads "Resend" and can be pressed.
  const bool isReady = secondsLeft < 0;
  // Zero means that no cooldown has been started yet, so there is no code to send again.
  resendButton->GetObject().SetActive(module_.NextResendCheckCodeTime != 0);
  resendButton->SetInteractable(isReady);
  resendText->text = isReady ? "Resend" : "Resend " + std::to_string(secondsLeft) + "s";
  resendText->color = isReady ? engine::Color{1, 1, 1, 1} : framework::ColorConst::WhiteHalfTransparent;
}

void RegisterPanel::OnRegisterClick() {
  if (!RequireCredentials(*accountInputField, *passwordInputField)) return;
  // Starts with the request and not with the answer, so the countdown is already running when the
  // code step appears.
  module_.StartResendCooldown();
  LoginManager::Instance().SendAccountRegister(accountInputField->value, passwordInputField->value);
}

void RegisterPanel::OnConfirmRegisterClick() {
  if (!Require(*checkCodeInputField, "Please Input CheckCode")) return;
  LoginManager::Instance().SendConfirmRegister(accountInputField->value, passwordInputField->value,
                                               checkCodeInputField->value);
}

void RegisterPanel::OnResendCheckCodeClick() {
  module_.StartResendCooldown();
  LoginManager::Instance().ResendCheckCode(accountInputField->value);
}

void RegisterModule::StartResendCooldown() {
  constexpr int64_t kResendCooldown = 60;  // s
  NextResendCheckCodeTime = framework::TimeUtils::GetNowTimestamp() + kResendCooldown;
}

}  // namespace gameplay
