#include "framework/tables/ConfigTables.hpp"

#include <list>

#include "framework/Singleton.hpp"

namespace framework {

static std::list<tables::TableSet> sets(1);  // all that were loaded, the present one last

const tables::TableSet& ConfigTables() {
  return sets.back();
}

void SetConfigTables(tables::TableSet loaded) {
  if (sets.size() == 1) AtSingletonsEnd([] { sets = std::list<tables::TableSet>(1); });
  sets.push_back(std::move(loaded));
}

}  // namespace framework
