#include "framework/tables/ConfigTables.hpp"

namespace framework {

namespace {

const tables::TableSet& NoTables() {
  static const tables::TableSet kNone;
  return kNone;
}
std::shared_ptr<const tables::TableSet> current;

}  // namespace

const tables::TableSet& ConfigTables() {
  return current ? *current : NoTables();
}
void SetConfigTables(std::shared_ptr<const tables::TableSet> loaded) {
  current = std::move(loaded);
}

}  // namespace framework
