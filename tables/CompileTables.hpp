#pragma once
#include <map>
#include <string>

#include "tables/Faults.hpp"
#include "tables/Files.hpp"

// Compiles the designers' CSV files to protobuf. The header line names columns of records/Tables.proto; every other
// line is a row. In a cell:
// - empty means 0, false or an empty string, as does an omitted column
// - an enumerator is given by name or number: Sport
// - a map is a list of key:value pairs: 101:500 105:1
// - a list is numbers separated by spaces: 3 5 8
namespace tables {

struct CompiledTables {
  std::map<std::string, std::string> files;  ///< by name, as LoadTables reads them
  TableSet tables;                           ///< the same tables, loaded
};

/// Compiles and validates all tables ("VehicleConfig.csv", ...). The result is complete only if no fault was added.
CompiledTables CompileTables(const FileReader& sources, Faults& faults);

}  // namespace tables
