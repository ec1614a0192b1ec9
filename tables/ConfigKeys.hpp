#pragma once
#include <string_view>

// The keys of the key-value tables, for `GetConfigByKey`. Each key's text is its name.
namespace tables {

#define KEY(Name) static constexpr std::string_view Name = #Name

struct AppCommonConfigKey {
  KEY(GooglePlayLink);
  KEY(FollowUsOnFacebookLink);
  KEY(DiscordLink);
  KEY(ContactForHelpLink);
  KEY(BugReportLink);
  KEY(PrivacyPolicyUrl);
  KEY(TermOfUseUrl);
  KEY(EulaUrl);
  KEY(MinAndroidLoginVersion);  ///< "1.4": older apps must update
  KEY(SettingsPanelVersionInfo);
  KEY(SettingsPanelFollowUs);
  KEY(NeedShowEarlyAccessTips);

  // The game doesn't use these yet.
  KEY(ConfigVersion);
  KEY(AppCode);
  KEY(ProductNameAndroid);
  KEY(ProductNameIOS);
  KEY(ApplicationIdentifierAndroid);
  KEY(ApplicationIdentifieriOS);
  KEY(AppStoreLink);
  KEY(AppStoreAppleID);
  KEY(AdmobAndroidAppID);
  KEY(AdmobIOSAppID);
  KEY(EngineAdsAndroidID);
  KEY(EngineAdsIOSID);
  KEY(FaceBookAppID);
  KEY(UmengAppKeyAndroid);
  KEY(UmengAppKeyiOS);
  KEY(CompanyName);
  KEY(KeyaliasName);  ///< this and KeyaliasPSW are signing secrets and must never ship
  KEY(KeyaliasPSW);
  KEY(FrameRate);
  KEY(MaxUIBlurSize);
  KEY(UserAgreementUrl);
  KEY(MiniOSLoginVersion);
  KEY(MaxFriendNum);
  KEY(ServerMaintenanceStartTime);
  KEY(MinimumServerVersion);
};

struct CheckInCommonConfigKey {
  KEY(MaxContinuousCheckInDays);
  KEY(MaxTotalCheckInDays);
};

/// The game doesn't use these yet.
struct LanguageCommonConfigKey {
  KEY(Error);
  KEY(Cancel);
  KEY(Confirm);
};

#undef KEY

}  // namespace tables
