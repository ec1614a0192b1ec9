#include "gameplay/FeatureList.hpp"
#include "gameplay/notifications/FloatNotification.hpp"

namespace gameplay {

void RegisterNotifications(FeatureList& features) {
  features.Provide<FloatNotificationModule>();
}

}  // namespace gameplay
