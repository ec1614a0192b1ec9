/*
 * Holds the current tables and keeps each replaced set until the singletons end.
 */
#include "framework/tables/ConfigTables.hpp"

#include <list>
#include <utility>

#include "framework/Singleton.hpp"

namespace framework {

static tables::TableSet currentTables;
static std::list<tables::TableSet> retiredTables;

const tables::TableSet& ConfigTables() {
  return currentTables;
}

void SetConfigTables(tables::TableSet loaded) {
  // The list is empty only before the first load, so the cleanup is registered once.
  if (retiredTables.empty())
    AtSingletonsEnd([] {
      currentTables = {};
      retiredTables.clear();
    });
  retiredTables.push_back(std::exchange(currentTables, std::move(loaded)));
}

}  // namespace framework
