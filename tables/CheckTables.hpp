#pragma once
#include "tables/Faults.hpp"
#include "tables/TableSet.hpp"

namespace tables {

/// Checks everything about the rows that the game and its server rely on, so that neither has to.
void CheckTables(const TableSet& tables, Faults& faults);

/// The part of it that looks at one cell at a time: numbers in their range, IDs that exist, times and colours.
void CheckColumns(const TableSet& tables, Faults& faults);

}  // namespace tables
