/*
 * Generates the names of analytics events as compile-time strings. A macro derives the text from
 * the identifier, so the two can't drift apart, and renaming a constant also changes the text it
 * holds.
 */
#pragma once
#include <string_view>

namespace framework {

/// Analytics event names. An event's text is its name.
struct AnalyticsEventConst {
// EVENT(OpenAPP) expands to a string_view named OpenAPP that holds "OpenAPP". Case and underscores
// carry over unchanged, so a typing error in the identifier ends up in the text, too. The macro
// brings its own semicolon, which is why the entries below need no separators. Listing a name
// twice doesn't compile, as a struct can't declare the same member again. The views point to
// string literals and therefore stay valid for the whole run. The #undef after the list keeps this
// short macro name out of the files that include the header.
#define EVENT(Name) static constexpr std::string_view Name = #Name;
  // clang-format off
  EVENT(OpenAPP) EVENT(PrivacyPolicyAgree) EVENT(PrivacyPolicyDisagree) EVENT(DeleteAccountClick)
  EVENT(DeleteAccountRequest) EVENT(DeleteAccountSuccess) EVENT(DeleteAccountFailed) EVENT(VideoAdsClick)
  EVENT(VideoAdsClickSDKFailed) EVENT(VideoAdsShow) EVENT(VideoAdsSuccess) EVENT(VideoAdsFailed)
  EVENT(AdmobVideoAdsShow) EVENT(AdmobVideoAdsSuccess) EVENT(AdmobVideoAdsFailed)

  // Names that nothing sends yet.
  EVENT(OpenApp_After10Days) EVENT(OpenApp_After20Days) EVENT(OpenApp_After30Days) EVENT(LoginCountry)
  EVENT(LoginNetworkType) EVENT(LoginFailed) EVENT(LoginSucceed) EVENT(TotalVideoAdsSuccessPerUser)
  EVENT(AdmobVideoAdsClick) EVENT(IronSourceVideoAdsShow) EVENT(IronSourceVideoAdsSuccess)
  EVENT(IronSourceVideoAdsFailed) EVENT(ClickFacebookLogin) EVENT(ClickFacebookLoginSuccess) EVENT(RaceStart)
  EVENT(RaceWin) EVENT(RaceRevive) EVENT(RaceFailed) EVENT(LeaderboardClick) EVENT(LeaderboardNativeUIClick)
  EVENT(RateUsStar) EVENT(RevivePanelOpen) EVENT(ReviveAdClick) EVENT(ReviveAdNotClick) EVENT(ReviveAdSuccess)
  EVENT(LuckySpinAdClick) EVENT(LuckySpinAdSuccess) EVENT(LuckySpinAdFailed) EVENT(GetPowerPanel_Open)
  EVENT(GetPowerPanel_GetClick) EVENT(GetPowerPanel_CloseClick) EVENT(GetPowerPanel_Suc) EVENT(GetPowerPanel_Failed)
  EVENT(UnlockNewHero_PanelOpen) EVENT(HeroTrail_PanelOpen) EVENT(HeroTrail_ClickClose)
  EVENT(HeroTrail_ClickWatchAd) EVENT(HeroTrail_WatchAdSuccess) EVENT(HeroTrail_WatchAdFailed)
  EVENT(Settlement_ClickExchangeCoin) EVENT(Settlement_ClickMultiReward) EVENT(Settlement_WatchAdSuccess)
  EVENT(Settlement_WatchAdFailed) EVENT(Settlement_ClickContinue) EVENT(Settlement_ClickHome)
  EVENT(Leaderboard_ClickTopWarrior) EVENT(Leaderboard_ClickMonsterTerminator) EVENT(Achievement_OpenPanel)
  EVENT(CheckIn_ClickOpenPanel) EVENT(CheckIn_ClickWatchAd) EVENT(CheckIn_WatchAdSuccess)
  EVENT(CheckIn_LaunchOpenPanel) EVENT(PropertyConsume_NotEnoughCoin) EVENT(PropertyConsume_NotEnoughDiamond)
  EVENT(PropertyConsume_NotEnoughPower) EVENT(stage5) EVENT(stage10) EVENT(stage15)
  // clang-format on
#undef EVENT
};

}  // namespace framework
