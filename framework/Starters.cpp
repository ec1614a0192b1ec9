/*
 * Stores start-up hooks by name and runs them on request; a later hook of the same name replaces
 * the earlier one.
 */
#include "framework/Starters.hpp"

#include <map>

namespace framework {

// The keys are views, so a name's text must outlive its entry.
static std::map<std::string_view, std::function<void()>> providedStarters;

void Starters::Provide(std::string_view name, std::function<void()> start) {
  providedStarters[name] = std::move(start);
}

bool Starters::Start(std::string_view name) {
  const auto found = providedStarters.find(name);
  if (found == providedStarters.end()) {
    if (onMissing) onMissing(name);
    return false;
  }
  Start(name, found->second);
  return true;
}

void Starters::Forget() {
  providedStarters.clear();
  onStart = {};
  onMissing = {};
}

}  // namespace framework
