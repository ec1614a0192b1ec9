#include "gameplay/privacy/PrivacyPolicy.hpp"

#include "framework/preferences/PreferencesManager.hpp"
#include "gameplay/scenes/GamePlayLaunchSystem.hpp"
#include "platform/AnalyticsManager.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "tables/ConfigKeys.hpp"

namespace gameplay {

using framework::AnalyticsEventConst;
using platform::AnalyticsManager;
using platform::PlatformBridgeManager;

void PrivacyPolicyPanel::Awake() {
  using Key = tables::AppCommonConfigKey;
  OnClick(privacyButton, [] { PlatformBridgeManager::Instance().OpenConfiguredLink(Key::PrivacyPolicyUrl); });
  OnClick(termOfServiceButton, [] { PlatformBridgeManager::Instance().OpenConfiguredLink(Key::TermOfUseUrl); });
  OnClick(agreeButton, [this] { OnAcceptClick(); });
  OnClick(disagreeButton, [] {
    AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::PrivacyPolicyDisagree);
    PlatformBridgeManager::Instance().QuitApplication();
  });
}

void PrivacyPolicyPanel::OnAcceptClick() {
  AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::PrivacyPolicyAgree);
  framework::PreferencesManager::Instance().SetHasAgreePrivacyPolicy(true);
  GamePlayLaunchSystem::Instance().ShowSplash();
  Module.OnCloseClick();
}

}  // namespace gameplay
