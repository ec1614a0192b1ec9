/*
 * Decides which addresses may open, and opens them with xdg-open in the background. If that fails,
 * the address appears as a tip, so the player can still use it.
 */
#include "platform/WebAddress.hpp"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <filesystem>
#include <regex>

#include "engine/crypto/Crypto.hpp"
#include "engine/host/Host.hpp"
#include "engine/storage/Files.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "platform/BackgroundPrograms.hpp"
#include "platform/Platform.hpp"

namespace platform {

// Refuses codes 0 to 32 anywhere in the address. The parameter is unsigned because UTF-8 bytes
// above 127 would be negative as signed chars and count as control codes.
bool IsWebAddress(const std::string& url) {
  const auto isSpaceOrControl = [](unsigned char letter) { return letter <= ' '; };
  return (url.starts_with("http://") || url.starts_with("https://")) && std::ranges::none_of(url, isSpaceOrControl);
}

// The whole string must match: "Pages/help.html#top" passes, while "Pages/../x.html" fails on its
// dots.
bool IsPackagedPage(const std::string& url) {
  static const std::regex page("Pages/[a-z]+\\.html(#[a-z]+)?");
  return std::regex_match(url, page);
}

static std::string FileUrl(const std::filesystem::path& path) {
  std::string url = "file://";
  for (const char letter : path.string()) {
    const bool isPlain = std::isalnum(static_cast<unsigned char>(letter)) || std::strchr("/-._~", letter);
    url += isPlain ? std::string(1, letter) : "%" + engine::ToHex({&letter, 1});
  }
  return url;
}

void OpenInSystemBrowser(const std::string& url) {
  if (!IsWebAddress(url) && !IsPackagedPage(url)) return engine::LogWarning("not a web address: " + url);
  // Comes before the headless test, so the trace shows the address even when no browser starts.
  if (onTrace) onTrace("open", url);
  if (framework::GameWorld().Get<engine::Host>().Options().headless) return;

  constexpr std::chrono::hours kTimeout{24};  // xdg-open may last as long as the browser
  constexpr float kTipDuration = 8;           // s; long enough to copy it down
  // Only the folder is encoded, as the # of a page must stay bare to mark the fragment.
  const std::string address = IsWebAddress(url) ? url : FileUrl(engine::PackagedFolder()) + "/" + url;
  const auto onEnd = [address](const std::optional<std::string>& output) {
    if (!output) framework::PopupMessageManager::Instance().ShowTip(address, framework::TipPosition::Top, kTipDuration);
  };
  BackgroundPrograms::Instance().Run({"xdg-open", address}, kTimeout, onEnd);
}

}  // namespace platform
