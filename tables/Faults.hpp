#pragma once
#include <google/protobuf/message.h>

#include <string>
#include <string_view>
#include <vector>

/// A row and the number of its column for Faults::Add. A misspelt name doesn't compile.
#define COLUMN(row, Name) row, (row).k##Name##FieldNumber

namespace tables {

/// Validation errors, one line each: "VehicleConfig, row 1004, column UnlockLevel: ..."
struct Faults {
  std::vector<std::string> lines;

  void Add(std::string_view table, std::string_view text);
  void Add(const google::protobuf::Message& row, int column, std::string_view text);
};

}  // namespace tables
