#pragma once
#include <map>

#include "framework/registry/Feature.hpp"
#include "records/Enumerations.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Which entries of the menus are open in this build.
class ModuleEntryModel : public framework::ModelSingleton<ModuleEntryModel> {
 public:
  void OnConfigLoaded() override;
  bool IsModuleEntryOpen(records::ModuleEntryType type) const;  ///< never without a row

 private:
  std::map<records::ModuleEntryType, const records::ModuleEntryConfig*> moduleEntryTypeConfigDic_;
};

}  // namespace gameplay
