#pragma once
#include <string_view>

// The keys of the key-value tables, for `GetConfigByKey`. Each key's text is its name.
namespace tables {

#define KEY(Name) static constexpr std::string_view Name = #Name

struct AppCommonConfigKey {
  KEY(ConfigVersion);
  KEY(AppCode);
  KEY(ProductNameAndroid);
  KEY(ProductNameIOS);
  KEY(ApplicationIdentifierAndroid);
  KEY(ApplicationIdentifieriOS);
  KEY(GooglePlayLink);
  KEY(AppStoreLink);
  KEY(AppStoreAppleID);
  KEY(AdmobAndroidAppID);
  KEY(AdmobIOSAppID);
  KEY(EngineAdsAndroidID);
  KEY(EngineAdsIOSID);
  KEY(FaceBookAppID);
  KEY(FollowUsOnFacebookLink);
  KEY(DiscordLink);
  KEY(ContactForHelpLink);
  KEY(BugReportLink);
  KEY(UmengAppKeyAndroid);
  KEY(UmengAppKeyiOS);
  KEY(CompanyName);
  KEY(KeyaliasName);  ///< this and KeyaliasPSW are signing secrets and must never ship
  KEY(KeyaliasPSW);
  KEY(FrameRate);
  KEY(MaxUIBlurSize);
  KEY(PrivacyPolicyUrl);
  KEY(TermOfUseUrl);
  KEY(EulaUrl);
  KEY(UserAgreementUrl);
  KEY(MinAndroidLoginVersion);  ///< "1.4": older apps must update
  KEY(MiniOSLoginVersion);
  KEY(MaxFriendNum);
  KEY(SettingsPanelVersionInfo);
  KEY(SettingsPanelFollowUs);
  KEY(ServerMaintenanceStartTime);
  KEY(MinimumServerVersion);
  KEY(NeedShowEarlyAccessTips);
};

struct CheckInCommonConfigKey {
  KEY(MaxContinuousCheckInDays);
  KEY(MaxTotalCheckInDays);
};

struct LanguageCommonConfigKey {
  KEY(Error);
  KEY(Cancel);
  KEY(Confirm);
};

#undef KEY

}  // namespace tables
