#pragma once
#include <string_view>

#include "framework/Singleton.hpp"
#include "framework/utils/LogUtils.hpp"

namespace platform {

/// The facade for analytics events (framework::AnalyticsEventConst). They are only logged; none leaves the device.
class AnalyticsManager : public framework::ManagerSingleton<AnalyticsManager> {
 public:
  void SendEvent(std::string_view eventKey) {
    framework::LogUtils::Plain("[platform::AnalyticsManager] SendEvent() eventKey:", eventKey);
  }
};

}  // namespace platform
