#include "gameplay/account/privacy/PrivacyPolicy.hpp"

#include "framework/preferences/PreferencesManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "gameplay/account/session/GamePlayLaunchSystem.hpp"
#include "platform/AnalyticsManager.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "tables/ConfigKeys.hpp"

namespace gameplay {

using framework::AnalyticsEventConst;
using platform::AnalyticsManager;
using platform::PlatformBridgeManager;

void PrivacyPolicyPanel::Awake() {
  using Key = tables::AppCommonConfigKey;
  const PlatformBridgeManager& platform = PlatformBridgeManager::Instance();
  privacyButton->GetObject().SetActive(platform.HasConfiguredLink(Key::PrivacyPolicyUrl));
  termOfServiceButton->GetObject().SetActive(platform.HasConfiguredLink(Key::TermOfUseUrl));
  OnClick(privacyButton, PrivacyPolicyModule::OnPrivacyPolicyClick);
  OnClick(termOfServiceButton, PrivacyPolicyModule::OnTermOfUseClick);
  OnClick(agreeButton, [this] { OnAcceptClick(); });
  OnClick(disagreeButton, [] {
    AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::PrivacyPolicyDisagree);
    PlatformBridgeManager::Instance().QuitApplication();
  });
  Update(0);
}

/// The first launch also shows a note on the testing phase. The consent waits for it rather than peek out behind it.
void PrivacyPolicyPanel::Update(float /*deltaTime*/) {
  content->SetActive(!framework::UIModuleManager::Instance().IsUIModuleOpened<framework::PopupWarningModule>());
}

void PrivacyPolicyPanel::OnAcceptClick() {
  AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::PrivacyPolicyAgree);
  framework::PreferencesManager::Instance().SetHasAgreePrivacyPolicy(true);
  GamePlayLaunchSystem::Instance().ShowSplash();
  Module.OnCloseClick();
}

void PrivacyPolicyModule::OnPrivacyPolicyClick() {
  PlatformBridgeManager::Instance().OpenConfiguredLink(tables::AppCommonConfigKey::PrivacyPolicyUrl);
}

void PrivacyPolicyModule::OnTermOfUseClick() {
  PlatformBridgeManager::Instance().OpenConfiguredLink(tables::AppCommonConfigKey::TermOfUseUrl);
}

void PrivacyPolicyModule::OnEulaClick() {
  PlatformBridgeManager::Instance().OpenConfiguredLink(tables::AppCommonConfigKey::EulaUrl);
}

}  // namespace gameplay
