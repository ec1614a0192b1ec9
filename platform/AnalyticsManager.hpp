#pragma once
#include <string_view>

#include "framework/Singleton.hpp"
#include "framework/constants/AnalyticsEventConst.hpp"

namespace platform {

/// The facade for analytics events, named by framework::AnalyticsEventConst. Fire and forget.
class AnalyticsManager : public framework::ManagerSingleton<AnalyticsManager> {
 public:
  void SendEvent(std::string_view eventKey);

  // The game doesn't use these yet.
  void SendEventWithParam(std::string_view eventKey, std::string_view param);
  void SendStartLevel(int level);
  void SendFinishLevel(int level);
  void SendLevelFailed(int level);
};

/// The stand-in for the analytics service's SDK: events go to the debug log and the trace, and never leave the device.
class FirebaseManager : public framework::ManagerSingleton<FirebaseManager> {
 public:
  void Init() override { IsFirebaseInited = true; }
  void SendEvent(std::string_view eventKey) const { SendEventWithParam(eventKey, ""); }
  void SendEventWithParam(std::string_view eventKey, std::string_view param) const;

  bool IsFirebaseInited = false;  ///< earlier events are dropped
};

/// A second back end that delivers no events, and only logs level progress.
class UmengManager : public framework::ManagerSingleton<UmengManager> {
 public:
  void Init() override;
  void SendStartLevel(int level) const { LogLevel("SendStartLevel", level); }
  void SendFinishLevel(int level) const { LogLevel("SendFinishLevel", level); }
  void SendLevelFailed(int level) const { LogLevel("SendLevelFailed", level); }

 private:
  static void LogLevel(std::string_view operation, int level);
};

}  // namespace platform
