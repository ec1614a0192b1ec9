#pragma once
#include <google/protobuf/message.h>

#include <string>
#include <string_view>
#include <vector>

namespace tables {

/// Validation errors, one line each: "VehicleConfig, row 1004, column UnlockLevel: ..."
struct Faults {
  std::vector<std::string> lines;

  void Add(std::string_view table, std::string_view text);
  void Add(const google::protobuf::Message& row, std::string_view column, std::string_view text);
};

}  // namespace tables
