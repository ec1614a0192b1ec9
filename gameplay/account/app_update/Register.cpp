/*
 * Hands the module of the update dialog to the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/account/app_update/AppUpdateDialog.hpp"

namespace gameplay {

void RegisterAccountAppUpdate(FeatureList& features) {
  features.Provide<AppUpdateDialogModule>();
}

}  // namespace gameplay
