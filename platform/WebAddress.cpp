#include "platform/WebAddress.hpp"

#include <algorithm>

#include "engine/host/Host.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "platform/BackgroundPrograms.hpp"
#include "platform/Platform.hpp"

namespace platform {

bool IsWebAddress(const std::string& url) {
  const auto isSpaceOrControl = [](unsigned char letter) { return letter <= ' '; };
  return (url.starts_with("http://") || url.starts_with("https://")) && std::ranges::none_of(url, isSpaceOrControl);
}

void OpenInSystemBrowser(const std::string& url) {
  if (!IsWebAddress(url)) return engine::LogWarning("not a web address: " + url);
  if (onTrace) onTrace("open", url);
  if (framework::GameWorld().Get<engine::Host>().Options().headless) return;

  constexpr std::chrono::hours kTimeout{24};  // xdg-open may last as long as the browser
  constexpr float kTipDuration = 8;           // s; long enough to copy it down
  BackgroundPrograms::Instance().Run({"xdg-open", url}, kTimeout, [url](const std::optional<std::string>& output) {
    if (!output) framework::PopupMessageManager::Instance().ShowTip(url, framework::TipPosition::Top, kTipDuration);
  });
}

}  // namespace platform
