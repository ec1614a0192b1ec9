/*
 * Passes game events to FirebaseManager and level progress to UmengManager. An event ends in the
 * debug log and the onTrace hook, a level call in a log line alone. Level calls are skipped when
 * isEditor is set, while events still go through.
 */
#include "platform/AnalyticsManager.hpp"

#include "framework/utils/LogUtils.hpp"
#include "platform/Platform.hpp"

namespace platform {

void AnalyticsManager::SendEvent(std::string_view eventKey) {
  framework::LogUtils::Plain("[platform.AnalyticsManager] SendEvent() eventKey:", eventKey);
  FirebaseManager::Instance().SendEvent(eventKey);
}

void AnalyticsManager::SendEventWithParam(std::string_view eventKey, std::string_view param) {
  framework::LogUtils::Plain("[platform.AnalyticsManager] SendEventWithParam() eventKey:", eventKey);
  FirebaseManager::Instance().SendEventWithParam(eventKey, param);
}

void AnalyticsManager::SendStartLevel(int level) {
  if (!framework::AppReleaseMode::isEditor) UmengManager::Instance().SendStartLevel(level);
}

void AnalyticsManager::SendFinishLevel(int level) {
  if (!framework::AppReleaseMode::isEditor) UmengManager::Instance().SendFinishLevel(level);
}

void AnalyticsManager::SendLevelFailed(int level) {
  if (!framework::AppReleaseMode::isEditor) UmengManager::Instance().SendLevelFailed(level);
}

// Plain events arrive here too, with an empty param. Nothing is queued, so an event sent before
// Init stays lost.
void FirebaseManager::SendEventWithParam(std::string_view eventKey, std::string_view param) const {
  if (!IsFirebaseInited) return;
  framework::LogUtils::Info("event: ", eventKey, param);
  // The hook may be unset, and calling an empty std::function would throw.
  if (onTrace) onTrace("event", eventKey);
}

void UmengManager::Init() {
  engine::LogInfo("[platform.UmengManager] initialised");
}

void UmengManager::LogLevel(std::string_view operation, int level) {
  engine::LogInfo("[platform.UmengManager] " + std::string(operation) + "() level:" + std::to_string(level));
}

}  // namespace platform
