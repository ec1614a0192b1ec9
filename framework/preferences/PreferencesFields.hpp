#pragma once

// X-macro list of the local preferences. Columns: type, JSON member, name of the accessor and of the change message,
// and whether a change triggers a save.
// clang-format off
#define PREFERENCES_FIELDS(X) \
  X(int64_t, appLaunchCount,               AppLaunchCount,               true)  \
  X(Text,    lastAppLaunchDate,            LastAppLaunchDate,            true)  \
  X(Texts,   continusLoginDates,           ContinusLoginDates,           true)  \
  X(int32_t, totalWatchAdSuccessCount,     TotalWatchAdSuccessCount,     true)  \
  X(int64_t, modificationCount,            ModificationCount,            false) \
  X(int64_t, lastSavePreferencesTimeStamp, LastSavePreferencesTimeStamp, false) \
  X(bool,    hasShowBetaTestingTips,       HasShowBetaTestingTips,       true)  \
  X(bool,    HasAgreePrivacyPolicy,        HasAgreePrivacyPolicy,        true)  \
  X(Text,    loginAccount,                 LoginAccount,                 true)  \
  X(Text,    loginPassword,                LoginPassword,                true)  /* a hash, never plaintext  */ \
  X(int32_t, loginType,                    LoginType,                    true)  \
  X(Text,    loginNickName,                LoginNickName,                true)  \
  X(int32_t, serverListIndex,              ServerListIndex,              true)  \
  X(int64_t, facebookUserID,               FacebookUserID,               true)  \
  X(Text,    facebookAccessToken,          FacebookAccessToken,          true)  \
  X(int32_t, guestLoginWarningCount,       GuestLoginWarningCount,       true)  \
  X(Text,    offlineRaceEventInfo,         OfflineRaceEventInfo,         true)  \
  X(int32_t, currentChapterID,             CurrentChapterID,             true)
// clang-format on
