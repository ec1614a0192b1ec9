/*
 * Keeps a table of start functions by name, filled by Provide and read by Start, which notes a
 * name without an entry instead of failing.
 */
#include "framework/launch/Starters.hpp"

#include <map>

namespace framework {

namespace {

// Both hold views, not copies, so the text behind a name must outlive them, as a literal does.
std::map<std::string_view, std::function<void()>> provided;
std::vector<std::string_view> missing;

}  // namespace

void Starters::Provide(std::string_view name, std::function<void()> start) {
  provided[name] = std::move(start);
}

void Starters::Start(std::string_view name) {
  const auto found = provided.find(name);
  if (found == provided.end())
    missing.push_back(name);
  else
    Start(name, found->second);
}

std::vector<std::string_view> Starters::Missing() {
  return missing;
}

void Starters::Forget() {
  provided.clear();
  missing.clear();
  onStart = {};
}

}  // namespace framework
