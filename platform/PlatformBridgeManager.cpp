/*
 * Answers the game's questions about the device and carries out its requests. Device facts, the
 * web view and system dialogs go through Ask, which calls AndroidBridgeManager by method name and
 * unpacks the result, while OpenBrowser and GoToStorePage call OpenInSystemBrowser directly.
 * Permission and gallery results go to callbacks on AndroidBridgeManager's listeners, which must
 * be set beforehand, since the answer comes before the call returns. The client ID is the only
 * state kept here.
 */
#include "platform/PlatformBridgeManager.hpp"

#include <algorithm>

#include "engine/core/Text.hpp"
#include "engine/crypto/Crypto.hpp"
#include "engine/host/Host.hpp"
#include "engine/net/NetworkInterfaces.hpp"
#include "engine/render/Picture.hpp"
#include "engine/storage/Files.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "platform/WebAddress.hpp"
#include "tables/ConfigKeys.hpp"

namespace platform {
namespace {

// A missing row and an empty value look the same to callers: no link.
std::string ConfiguredLink(std::string_view key) {
  const auto* row = framework::AppCommonConfigModel::Instance().GetConfigByKey(key);
  return row ? row->value() : "";
}

const char* NameOfPermission(PlatformPermissionType type) {
  return type == PlatformPermissionType::GalleryRead ? "GalleryRead" : "GalleryWrite";
}

/// One path component that can't lead out of its folder.
bool IsPlainFileName(const std::string& name) {
  // The length 2 is needed because "/\0" read as a C string would end before the NUL. "Album"
  // passes; "a/b" and ".." don't.
  return !name.empty() && name != "." && name != ".." && name.find_first_of(std::string("/\0", 2)) == name.npos;
}

}  // namespace

// Returns the remembered ID, or else reads the file, or creates it if there is none. A failure
// isn't remembered, so the next call tries again.
std::optional<std::string> PlatformBridgeManager::GetClientID() {
  constexpr size_t kRandomBytes = 16;
  constexpr bool kOwnerOnly = true;
  if (clientID_) return clientID_;

  const std::filesystem::path file = framework::AppConst::DataFolder / "client_id";
  std::error_code error;
  // An error while looking counts as an existing file, so that doubt leads to reading and not to a
  // new ID written over the old one.
  if (std::filesystem::exists(file, error) || error) {
    const std::string stored = engine::ReadFile(file).value_or("");
    // An empty or unreadable file passes this test, having no wrong letter, but fails the length
    // test: 16 bytes make 32 hex digits.
    const bool isHex = stored.find_first_not_of("0123456789abcdef") == std::string::npos;
    if (isHex && stored.size() == 2 * kRandomBytes) clientID_ = stored;
  } else if (const std::string fresh = engine::ToHex(engine::RandomBytes(kRandomBytes));
             engine::WriteFile(file, fresh, kOwnerOnly)) {
    // Reached only once the file is written, since an ID that isn't stored would be different at
    // the next start.
    clientID_ = fresh;
  }
  if (!clientID_) engine::LogError("the client ID can't be read or stored: " + file.string());
  return clientID_;
}

std::string PlatformBridgeManager::GetSystemLanguageName() const {
  return engine::ToLower(Ask<std::string>("GetSystemLanguageName"));
}

// Turns "AT" from the locale into "at"; without a country the result is empty.
std::string PlatformBridgeManager::GetCountryName() const {
  return engine::ToLower(Ask<std::string>("GetCountryName"));
}

// Takes the first IPv6 address in the order of the list, without a choice by interface. The
// addresses ahead of it are logged, those after it aren't.
std::string PlatformBridgeManager::GetIPV6Address() const {
  for (const engine::InterfaceAddress& address : engine::InterfaceAddresses()) {
    framework::LogUtils::Info("GetIPV6Address() ipv6Address: ", address.text);
    if (!address.isIpv6) continue;
    framework::LogUtils::Warning("[platform.PlatformBridgeManager] GetIPV6Address()  InterNetwork ipv6Address: ",
                                 address.text);
    return address.text;
  }
  framework::LogUtils::Info("GetIPV6Address() ipv6Address: ");
  return "";
}

void PlatformBridgeManager::OpenWebView(const std::string& strURL, const std::string& extraInfo) {
  if (!IsWebAddress(strURL) && !IsPackagedPage(strURL)) return engine::LogWarning("not a web address: " + strURL);
  Ask<std::monostate>("OpenWebView", {strURL, extraInfo});
}

bool PlatformBridgeManager::HasConfiguredLink(std::string_view appCommonConfigKey) const {
  return !ConfiguredLink(appCommonConfigKey).empty();
}

// An unset link arrives as an empty string, which OpenWebView refuses with a warning.
// HasConfiguredLink tells beforehand.
void PlatformBridgeManager::OpenConfiguredLink(std::string_view appCommonConfigKey) {
  OpenWebView(ConfiguredLink(appCommonConfigKey));
}

// Bypasses the native method of the same name; OpenInSystemBrowser checks the address itself.
void PlatformBridgeManager::OpenBrowser(const std::string& url) {
  framework::LogUtils::Info("url: ", url);
  OpenInSystemBrowser(url);
}

void PlatformBridgeManager::GoToStorePage() {
  OpenInSystemBrowser(ConfiguredLink(tables::AppCommonConfigKey::GooglePlayLink));
}

void PlatformBridgeManager::ShowSystemDialog(const std::string& title, const std::string& content,
                                             const std::string& negativeButtonText,
                                             const std::string& positiveButtonText,
                                             std::function<void(bool)> finishCallback) {
  // Set before the dialog opens, so that the answer finds its callback.
  AndroidBridgeManager::Instance().dialogListener.finishCallback = std::move(finishCallback);
  Ask<std::monostate>("ShowSystemDialog", {title, content, negativeButtonText, positiveButtonText});
}

void PlatformBridgeManager::CheckPermission(PlatformPermissionType permissionType) {
  framework::LogUtils::Info("CheckPermission() permissionType: ", NameOfPermission(permissionType));
  AndroidBridgeManager::Instance().CheckPermission(permissionType);
}

void PlatformBridgeManager::RequestPermission(PlatformPermissionType permissionType) {
  framework::LogUtils::Info("RequestPermission() permissionType: ", NameOfPermission(permissionType));
  AndroidBridgeManager::Instance().RequestPermission(permissionType);
}

// The return value speaks of permission alone and is Granted even when nothing was saved. Success
// and path go to saveImageToGalleryCallback, with an empty path on failure.
PermissionState PlatformBridgeManager::SaveBytesToGallery(std::string_view bytes, const std::string& albumName,
                                                          const std::string& fileName) {
  const std::filesystem::path file = framework::AppConst::DataFolder / "Gallery" / albumName / fileName;
  // The order matters: both names are tested before WriteFile runs, so an albumName of ".." leaves
  // the disk untouched.
  const bool isSaved = IsPlainFileName(albumName) && IsPlainFileName(fileName) && engine::WriteFile(file, bytes);
  AndroidBridgeManager::Instance().nativeGalleryListener.OnSaveCallback(isSaved, isSaved ? file.string() : "");
  return PermissionState::Granted;
}

// The bytes are PNG whatever ending fileName has.
PermissionState PlatformBridgeManager::SaveTexture2DToGallery(const engine::Picture& texture,
                                                              const std::string& albumName,
                                                              const std::string& fileName) {
  return SaveBytesToGallery(texture.ToPng(), albumName, fileName);
}

void PlatformBridgeManager::QuitApplication() {
  framework::GameWorld().Get<engine::Host>().Quit();
}

}  // namespace platform
