/*
 * Indexes the module entry table by type and answers from that index whether an entry is open.
 * Debug mode opens each entry that has a row; otherwise the row's own flag decides.
 */
#include "gameplay/base/module_entry/ModuleEntryModel.hpp"

#include "framework/AppReleaseMode.hpp"
#include "framework/tables/ConfigTables.hpp"

namespace gameplay {

void ModuleEntryModel::OnConfigLoaded() {
  moduleEntryTypeConfigDic_.clear();
  // The map points into the table's rows, so it is rebuilt on each load. If a type occurs twice,
  // emplace keeps the first row.
  for (const records::ModuleEntryConfig& row : framework::ModuleEntryConfigModel::Instance().List())
    moduleEntryTypeConfigDic_.emplace(static_cast<records::ModuleEntryType>(row.moduleentrytype()), &row);
}

bool ModuleEntryModel::IsModuleEntryOpen(records::ModuleEntryType type) const {
  const auto found = moduleEntryTypeConfigDic_.find(type);
  return found != moduleEntryTypeConfigDic_.end() &&
         (framework::AppReleaseMode::isDebugMode || found->second->ismoduleopeninreleasemode());
}

}  // namespace gameplay
