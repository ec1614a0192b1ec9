#include "gameplay/FeatureList.hpp"
#include "gameplay/module_entry/ModuleEntryModel.hpp"

namespace gameplay {

void RegisterModuleEntry(FeatureList& features) {
  features.Provide<ModuleEntryModel>();
}

}  // namespace gameplay
