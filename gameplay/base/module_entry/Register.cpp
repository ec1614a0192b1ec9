/*
 * Adds the model that tells which menu entries are open to the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/base/module_entry/ModuleEntryModel.hpp"

namespace gameplay {

void RegisterBaseModuleEntry(FeatureList& features) {
  features.Provide<ModuleEntryModel>();
}

}  // namespace gameplay
