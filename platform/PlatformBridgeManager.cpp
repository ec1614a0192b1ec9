#include "platform/PlatformBridgeManager.hpp"

#include "engine/crypto/Crypto.hpp"
#include "engine/host/Host.hpp"
#include "engine/storage/Files.hpp"
#include "framework/AppReleaseMode.hpp"

namespace platform {

using framework::AppConst;
using framework::AppReleaseMode;

std::optional<std::string> PlatformBridgeManager::GetClientID() {
  constexpr size_t kRandomBytes = 16;
  constexpr bool kOwnerOnly = true;
  if (clientID_) return clientID_;

  const std::filesystem::path file = AppConst::DataFolder / "client_id";
  std::error_code error;
  if (std::filesystem::exists(file, error) || error) {
    const std::string stored = engine::ReadFile(file).value_or("");
    const bool isHex = stored.find_first_not_of("0123456789abcdef") == std::string::npos;
    if (isHex && stored.size() == 2 * kRandomBytes) clientID_ = stored;
  } else if (const std::string fresh = engine::ToHex(engine::RandomBytes(kRandomBytes));
             engine::WriteFile(file, fresh, kOwnerOnly)) {
    clientID_ = fresh;
  }
  if (!clientID_) engine::LogError("the client ID can't be read or stored: " + file.string());
  return clientID_;
}

std::string PlatformBridgeManager::GetAppVersion() const {
  return std::string(AppReleaseMode::version);
}

int PlatformBridgeManager::GetBuildCode() const {
  return static_cast<int>(AppReleaseMode::svnRevision);
}

std::string PlatformBridgeManager::GetPackageName() const {
  return std::string(AppConst::ApplicationIdentifier);
}

void PlatformBridgeManager::QuitApplication() {
  framework::GameWorld().Get<engine::Host>().Quit();
}

}  // namespace platform
