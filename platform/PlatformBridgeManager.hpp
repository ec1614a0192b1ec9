#pragma once
#include <optional>
#include <string>

#include "framework/Singleton.hpp"

namespace platform {

/// The game's facade for the device: facts about device and app.
class PlatformBridgeManager : public framework::ManagerSingleton<PlatformBridgeManager> {
 public:
  /// Names this installation, and is the guest account's password: never log it. None when its file can't be read or
  /// written; the file then stays as it is, since a new ID would lose the account.
  std::optional<std::string> GetClientID();

  std::string GetAppVersion() const;
  int GetBuildCode() const;
  std::string GetPackageName() const;
  std::string GetPlatformName() const { return "Android"; }
  std::string GetDeviceModel() const { return "Linux desktop"; }

  void QuitApplication();

 private:
  std::optional<std::string> clientID_;
};

}  // namespace platform
