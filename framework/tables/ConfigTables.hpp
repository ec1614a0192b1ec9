#pragma once
#include <memory>

#include "tables/TableSet.hpp"

namespace framework {

/// The designers' tables of this run; empty ones until they have been loaded.
const tables::TableSet& ConfigTables();
void SetConfigTables(std::shared_ptr<const tables::TableSet> loaded);

}  // namespace framework
