/*
 * Connects the platform part to the game at start-up. SetUp registers starters that initialise the
 * managers and send the app-open event. It also gives the launch code a way to ask for the
 * version, and the host one to ask for running programs.
 */
#include "platform/Platform.hpp"

#include "engine/host/Host.hpp"
#include "framework/Starters.hpp"
#include "framework/constants/AnalyticsEventConst.hpp"
#include "framework/launch/GameLaunchManager.hpp"
#include "platform/AnalyticsManager.hpp"
#include "platform/AndroidBridgeManager.hpp"
#include "platform/BackgroundPrograms.hpp"
#include "platform/ImageDownloadManager.hpp"
#include "platform/PlatformBridgeManager.hpp"

namespace platform {

// Manager is fixed at compile time, so the lambda captures nothing, and Instance() isn't touched
// here until the starter runs.
template <class Manager>
static void ProvideManager(std::string_view name) {
  framework::Starters::Provide(name, [] { Manager::Instance().Init(); });
}

void SetUp(engine::Host& host) {
  ProvideManager<AndroidBridgeManager>("AndroidBridgeManager");
  ProvideManager<FirebaseManager>("FirebaseManager");
  ProvideManager<AnalyticsManager>("AnalyticsManager");
  ProvideManager<UmengManager>("UmengManager");
  ProvideManager<ImageDownloadManager>("ImageDownloadManager");
  constexpr auto kOpenApp = framework::AnalyticsEventConst::OpenAPP;
  // Registered after FirebaseManager, which ignores events before its Init.
  framework::Starters::Provide(kOpenApp, [kOpenApp] { AnalyticsManager::Instance().SendEvent(kOpenApp); });
  framework::GameLaunchManager::appVersion = [] { return PlatformBridgeManager::Instance().GetAppVersion(); };
  // True from Run until the program's result has been collected.
  host.awaited.push_back([] { return BackgroundPrograms::Instance().IsAnyRunning(); });
}

}  // namespace platform
