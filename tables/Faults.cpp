#include "tables/Faults.hpp"

#include <google/protobuf/descriptor.h>

namespace tables {

void Faults::Add(std::string_view table, std::string_view text) {
  lines.emplace_back(table).append(": ").append(text);
}

void Faults::Add(const google::protobuf::Message& row, int column, std::string_view text) {
  const auto* id = row.GetDescriptor()->FindFieldByNumber(1);
  lines.emplace_back(row.GetDescriptor()->name())
      .append(", row ")
      .append(std::to_string(row.GetReflection()->GetInt32(row, id)))
      .append(", column ")
      .append(row.GetDescriptor()->FindFieldByNumber(column)->name())
      .append(": ")
      .append(text);
}

}  // namespace tables
