/*
 * Provides the early access banner and the maintenance countdown that closes it when it opens.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/account/maintenance/EarlyAccess.hpp"
#include "gameplay/account/maintenance/ServerMaintenanceProgress.hpp"

namespace gameplay {

void RegisterAccountMaintenance(FeatureList& features) {
  features.Provide<EarlyAccessModule, ServerMaintenanceProgressModule>();
}

}  // namespace gameplay
