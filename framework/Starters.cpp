#include "framework/Starters.hpp"

#include <map>

namespace framework {

static std::map<std::string_view, std::function<void()>> providedStarters;

void Starters::Provide(std::string_view name, std::function<void()> start) {
  providedStarters[name] = std::move(start);
}

bool Starters::Start(std::string_view name) {
  const auto found = providedStarters.find(name);
  const bool isBuilt = found != providedStarters.end();
  if (onStart) onStart(name, isBuilt);
  if (isBuilt) found->second();
  return isBuilt;
}

void Starters::Forget() {
  providedStarters.clear();
  onStart = {};
}

}  // namespace framework
