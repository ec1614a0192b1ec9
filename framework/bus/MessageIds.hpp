#pragma once
#include <string_view>

// Message IDs, apart from those of panels (PanelMessageID). An ID's text is its name unless given explicitly.
namespace framework {

#define ID(Name) static constexpr std::string_view Name = #Name

struct CoreMessageID {
  ID(AllConfigLoadFinish);  ///< all tables are in memory
  ID(SceneExit);            ///< with the scene's row, before it is unloaded
  ID(SceneLoadFinish);      ///< with the new scene's row
  static constexpr std::string_view ApplicationPause = "AppPause";
  static constexpr std::string_view ApplicationResume = "AppResume";
  ID(InputDeviceChanged);
  ID(VideoAdsLoadSuccess);
  ID(SettingChanged);
  ID(SendHeartBeatToServer);

  // Names that nothing sends yet.
  ID(NewDay);
  ID(PlatformSurviceStateChange);
  ID(UploadingPreferences);
  ID(UploadPreferencesSuccess);
  ID(UploadPreferencesFailed);
  ID(DownloadingPreferences);
  ID(DownloadPreferencesSuccess);
  ID(DownloadPreferencesFailed);
  ID(ShowFullScreenEffect);
  ID(PlayParticleEffect);
  ID(CanvasBlackMaskFade);
  ID(RefreshDiamondDisplay);
  ID(RefreshCoinDisplay);
  ID(RefreshCashDisplay);
  ID(RefreshPowerDisplay);
  ID(RefreshScoreDisplay);
  ID(LeaderBoardDataUpdate);
  ID(SignInSuccess);
  ID(SignInFailed);
  ID(FirebaseInitFinish);
  ID(FirebaseFetchLoginConfigSuccess);
  ID(FirebaseLoginConfigFailed);
  ID(FetchLoginConfigSuccess);
  ID(FetchLoginConfigFailed);
  ID(LanguageChange);
};

struct GamePlayMessageID {
  ID(ResendCheckCodeSuccess);
  ID(RegisterSuccess);
  ID(RegisterFailed);
  ID(Logining);
  ID(LoginSuccess);
  ID(LoginFailed);
  ID(EnterGameSuccess);
  ID(EnterGameFailed);
  static constexpr std::string_view ShowRewardForOneData = "StartShowReward";
  ID(SetPreviousProperty);
  ID(SetCurrentProperty);
  ID(RefreshProperty);
  ID(RefreshPropertyWithAnimation);
  ID(ShowFloatNotification);
  ID(RefreshMail);
  ID(OpenChatDetail);
};

struct ModuleMessageID {
  ID(ShowLoadingImmediately);
  ID(ShowLoadingWithDelay);
  ID(ShowLoadingImmediatelyAndLock);
  ID(CloseLoadingImmediately);
  ID(CloseLoadingWithDelay);
  ID(UnlockAndCloseLoadingImmediately);
  ID(RefreshChatList);
  ID(RefreshRedDot);
  ID(RefreshFriendRequestList);
  ID(RefreshFriendList);
  ID(RefreshFriendGameState);
  ID(AutoGearStateChanged);
  ID(PlayerVehicleSetFinish);
  ID(PlayerQVCCameraSetFinish);

  // A name that nothing sends yet.
  ID(GarageCameraFocusDefault);
};

#undef ID

}  // namespace framework
