#pragma once
#include "tables/Faults.hpp"
#include "tables/TableSet.hpp"

namespace tables {

/// Validates everything that client and server assume about the tables, within and across them.
void CheckTables(const TableSet& tables, Faults& faults);

/// The per-cell part of CheckTables: ranges, foreign keys, enumerators, times and colours.
void CheckColumns(const TableSet& tables, Faults& faults);

}  // namespace tables
