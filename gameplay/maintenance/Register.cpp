/*
 * Registers the modules for early access and for server maintenance progress with the feature
 * list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/maintenance/EarlyAccess.hpp"
#include "gameplay/maintenance/ServerMaintenanceProgress.hpp"

namespace gameplay {

void RegisterMaintenance(FeatureList& features) {
  features.Provide<EarlyAccessModule, ServerMaintenanceProgressModule>();
}

}  // namespace gameplay
