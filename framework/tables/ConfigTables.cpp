#include "framework/tables/ConfigTables.hpp"

#include <list>
#include <utility>

#include "framework/Singleton.hpp"

namespace framework {

static tables::TableSet presentTables;
static std::list<tables::TableSet> earlierTables;

const tables::TableSet& ConfigTables() {
  return presentTables;
}

void SetConfigTables(tables::TableSet loaded) {
  if (earlierTables.empty())
    AtSingletonsEnd([] {
      presentTables = {};
      earlierTables.clear();
    });
  earlierTables.push_back(std::exchange(presentTables, std::move(loaded)));
}

}  // namespace framework
