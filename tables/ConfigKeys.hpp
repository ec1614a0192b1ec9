#pragma once
#include <string_view>

// What the tables of single values can be asked for with `GetConfigByKey`. A key is its own name.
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
  KEY(KeyaliasName);  ///< no value of these two may ever ship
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
