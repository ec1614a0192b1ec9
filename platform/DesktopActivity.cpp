// The desktop's stand-in for the app's native side.
#include <sys/utsname.h>

#include <cstdlib>

#include "framework/AppReleaseMode.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "platform/AndroidBridgeManager.hpp"
#include "platform/WebAddress.hpp"

namespace platform {
namespace {

using framework::AppConst;
using framework::AppReleaseMode;

struct Locale {
  std::string language;
  std::string country;
};

/// From a POSIX locale name such as "de_AT.UTF-8". The "C" locale has neither.
Locale SystemLocale() {
  // The first variable that is set and not empty decides, in the order in which POSIX ranks them.
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(variable);
    if (!value || !*value) continue;
    std::string name = value;
    // Cuts off encoding and modifier: "de_AT.UTF-8" becomes "de_AT", and "ca_ES@valencia" becomes
    // "ca_ES".
    name = name.substr(0, name.find_first_of(".@"));
    // Breaks rather than continues, since LC_ALL=C overrides LANG=de_DE and must not fall through
    // to it.
    if (name == "C" || name == "POSIX") break;
    // "de_AT" splits at index 2 into "de" and "AT". A name without an underscore, such as "eo", is
    // all language and has no country.
    const size_t separator = name.find('_');
    return {name.substr(0, separator), separator == name.npos ? "" : name.substr(separator + 1)};
  }
  return {};
}

NativeResult KernelVersion(const NativeArguments&) {
  // Zeroed first, so a failing uname leaves an empty release string.
  utsname system{};
  uname(&system);
  return std::string(system.release);
}

// Serves both OpenWebView and OpenBrowser. The extraInfo of the former goes unused.
NativeResult OpenAddress(const NativeArguments& arguments) {
  OpenInSystemBrowser(arguments[0]);
  return {};
}

// The texts come as title, content, negative button, positive button. The dialog gets the positive
// one first, hence index 3 ahead of 2.
NativeResult ShowNativeDialog(const NativeArguments& texts) {
  const auto onAnswer = [](bool positive) { AndroidBridgeManager::Instance().dialogListener.Finish(positive); };
  framework::PopupMessageManager::Instance().ShowDialog(texts[0], texts[1], onAnswer, texts[3], texts[2]);
  return {};
}

NativeResult ShowNativeToast(const NativeArguments& texts) {
  framework::PopupMessageManager::Instance().ShowTip(texts[0]);
  return {};
}

}  // namespace

// Built once, on the first call, and then unchanged, so iterators into it stay valid. The type a
// row returns must be the one its caller asks for, or std::get throws std::bad_variant_access.
const std::vector<NativeMethod>& NativeMethods() {
// Makes a captureless lambda, which converts to the function pointer in NativeMethod. The value is
// evaluated on each call, so the locale is read anew. {} yields std::monostate, and a string
// literal picks std::string, since the variant refuses to turn a pointer into a bool.
#define RETURNS(value) [](const NativeArguments&) -> NativeResult { return value; }
  static const std::vector<NativeMethod> kMethods = {
      {"OpenWebView", {"strURL: ", ", extraInfo: "}, "", OpenAddress},
      {"OpenBrowser", {"url: "}, "", OpenAddress},
      {"HideKeyboard", {}, "", RETURNS({})},
      {"GetOSVersion", {}, "osVersion:", KernelVersion},
      {"GetOSTypeName", {}, "osTypeName:", RETURNS("Linux")},
      {"GetAppVersion", {}, "appVersion:", RETURNS(std::string(AppReleaseMode::version))},
      {"GetSystemLanguageName", {}, "systemLanguageName: ", RETURNS(SystemLocale().language)},
      {"GetCountryName", {}, "countryName:", RETURNS(SystemLocale().country)},
      {"GetDeviceManufacturer", {}, "deviceManufacturer:", RETURNS("")},
      {"GetDeviceModel", {}, "deviceModel:", RETURNS("Linux desktop")},
      {"GetDeviceUserName", {}, "deviceUserName:", RETURNS("")},  // the system's user name is private
      {"GotoAppDetailSettings", {}, "", RETURNS({})},
      {"GetPackageName", {}, "", RETURNS(std::string(AppConst::ApplicationIdentifier))},
      {"IsAppInstalled", {"packageName: "}, ", isInstalled: ", RETURNS(false)},
      {"getNotificationStatus", {}, "notificationStatus: ", RETURNS(false), "GetNotificationStatus"},
      {"HasVibrator", {}, "hasVibrator: ", RETURNS(false)},
      {"ShowSystemDialog", {"", " ", " ", " "}, "", ShowNativeDialog},
      {"ShowSystemToast", {"content: "}, "", ShowNativeToast},
      {"GetBuildCode", {}, "buildCode: ", RETURNS(static_cast<int>(AppReleaseMode::svnRevision)), "GetAppBuildCode"},
  };
#undef RETURNS
  return kMethods;
}

PermissionState QueryPermission(std::string_view /*androidName*/) {
  return PermissionState::Granted;
}

}  // namespace platform
