#pragma once
#include <map>
#include <string>

#include "tables/Faults.hpp"
#include "tables/Files.hpp"

// Designers write the tables as text, one file a table: its first line names the columns of records/Tables.proto that
// it fills, each further line is a row. In a cell,
//   - nothing stands for 0, no or an empty text, and so does a column that is left out,
//   - a value of an enumeration goes by its name or its number: Sport
//   - a map lists keys and values: 101:500 105:1
//   - a list lists numbers: 3 5 8
namespace tables {

struct CompiledTables {
  std::map<std::string, std::string> files;  ///< by name, as LoadTables reads them
  TableSet tables;                           ///< what they hold
};

/// Compiles and checks the tables, each from "VehicleConfig.csv" or so. Only without faults is the result complete.
CompiledTables CompileTables(const FileReader& sources, Faults& faults);

}  // namespace tables
