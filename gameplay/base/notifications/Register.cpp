/*
 * Adds the module for the notification banners to the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/base/notifications/FloatNotification.hpp"

namespace gameplay {

void RegisterBaseNotifications(FeatureList& features) {
  features.Provide<FloatNotificationModule>();
}

}  // namespace gameplay
