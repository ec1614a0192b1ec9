/*
 * Holds the wiring and the input checks that account forms have in common. Derived panels pass
 * their own bound controls to the Connect helpers in Awake, and call the Require helpers before
 * they send a request.
 */
#include "gameplay/account/login/AccountForm.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "tables/ConfigKeys.hpp"

namespace gameplay {

void AccountForm::BindComponent() {
  OnClick(backButton, [] { framework::UICanvasManager::Instance().BackToLastPanel(); });
}

void AccountForm::ConnectClearButton(engine::InputField& field, engine::Button& clearButton) {
  const auto refresh = [&clearButton](const std::string& text) { clearButton.GetObject().SetActive(!text.empty()); };
  Connect(field.onValueChanged, refresh);
  OnClick(clearButton, [&field] { field.Set(""); });
  // No change has been reported yet, so the button's first state is set by hand.
  refresh(field.value);
}

void AccountForm::ConnectPolicyLinks(const engine::Object& policyGroup) {
  using Key = tables::AppCommonConfigKey;
  const std::pair<const char*, std::string_view> links[] = {{"Privacy_Button", Key::PrivacyPolicyUrl},
                                                            {"TermOfUse_Button", Key::TermOfUseUrl}};
  platform::PlatformBridgeManager& platform = platform::PlatformBridgeManager::Instance();
  for (const auto& [name, key] : links) {
    engine::Object& button = *policyGroup.Find(name);
    button.SetActive(platform.HasConfiguredLink(key));
    // The key is copied into the handler, since the loop variable is gone by the time of a click.
    OnClick(*button.Get<engine::Button>(), [key = key, &platform] { platform.OpenConfiguredLink(key); });
  }
}

bool AccountForm::Require(const engine::InputField& field, const char* tip) {
  if (field.value.empty()) framework::PopupMessageManager::Instance().ShowTip(tip);
  return !field.value.empty();
}

bool AccountForm::RequireCredentials(const engine::InputField& account, const engine::InputField& password) {
  // The check stops at the first empty field, so the player sees one tip at a time, the account's
  // first.
  return Require(account, "Please Input Account") && Require(password, "Please Input Password");
}

}  // namespace gameplay
