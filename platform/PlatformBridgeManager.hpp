#pragma once
#include <optional>
#include <string>

#include "platform/AndroidBridgeManager.hpp"
#include "records/PBData.pb.h"

namespace engine {
class Picture;
}

namespace platform {

/// The game's facade for the device: facts about device and app, links, system dialogs, permissions and the gallery.
class PlatformBridgeManager : public framework::ManagerSingleton<PlatformBridgeManager> {
 public:
  /// Names this installation, and is the guest account's password: never log it. None when its file can't be read or
  /// written; the file then stays as it is, since a new ID would lose the account.
  std::optional<std::string> GetClientID();

  std::string GetAppVersion() const { return Ask<std::string>("GetAppVersion"); }
  int GetBuildCode() const { return Ask<int>("GetBuildCode"); }
  std::string GetPackageName() const { return Ask<std::string>("GetPackageName"); }
  records::PlatformType GetPlatformType() const { return records::Android; }
  std::string GetPlatformName() const { return records::PlatformType_Name(GetPlatformType()); }
  std::string GetOSVersion() const { return Ask<std::string>("GetOSVersion"); }
  std::string GetCountryName() const;  ///< lower case
  std::string GetDeviceManufacturer() const { return Ask<std::string>("GetDeviceManufacturer"); }
  std::string GetDeviceModel() const { return Ask<std::string>("GetDeviceModel"); }
  std::string GetDeviceUserName() const { return Ask<std::string>("GetDeviceUserName"); }
  bool IsAppInstalled(const std::string& packageName) const { return Ask<bool>("IsAppInstalled", {packageName}); }
  bool HasVibrator() const { return Ask<bool>("HasVibrator"); }
  bool GetNotificationStatus() const { return Ask<bool>("getNotificationStatus"); }

  // Only http and https addresses open, and the pages that come with the game.
  void OpenWebView(const std::string& strURL, const std::string& extraInfo = "");
  bool HasConfiguredLink(std::string_view appCommonConfigKey) const;  ///< without an address, its button isn't shown
  void OpenConfiguredLink(std::string_view appCommonConfigKey);       ///< in the web view
  void GoToStorePage();
  void GotoAppDetailSettings() { Ask<std::monostate>("GotoAppDetailSettings"); }

  void HideKeyboard() { Ask<std::monostate>("HideKeyboard"); }
  void ShowSystemToast(const std::string& content) { Ask<std::monostate>("ShowSystemToast", {content}); }

  void QuitApplication();

  // The game doesn't use these yet.
  std::string GetSystemLanguageName() const;  ///< lower case
  std::string GetIPV6Address() const;         ///< the first one of any interface, or empty
  void OpenBrowser(const std::string& url);
  void ShowSystemDialog(const std::string& title, const std::string& content, const std::string& negativeButtonText,
                        const std::string& positiveButtonText, std::function<void(bool)> finishCallback);
  // Answered through the listeners of AndroidBridgeManager.
  void CheckPermission(PlatformPermissionType permissionType);
  void RequestPermission(PlatformPermissionType permissionType);
  PermissionState SaveBytesToGallery(std::string_view bytes, const std::string& albumName, const std::string& fileName);
  PermissionState SaveTexture2DToGallery(const engine::Picture& texture, const std::string& albumName,
                                         const std::string& fileName);

 private:
  template <class Result>
  static Result Ask(std::string_view method, const NativeArguments& arguments = {}) {
    return std::get<Result>(AndroidBridgeManager::Instance().Call(method, arguments));
  }

  std::optional<std::string> clientID_;
};

}  // namespace platform
