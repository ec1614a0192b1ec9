/*
 * Hands the update dialog's module to the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/app_update/AppUpdateDialog.hpp"

namespace gameplay {

void RegisterAppUpdate(FeatureList& features) {
  features.Provide<AppUpdateDialogModule>();
}

}  // namespace gameplay
