#include "framework/screens/Bound.hpp"

#include <stdexcept>

namespace framework {

static engine::Object* At(const engine::Object& root, std::string_view path) {
  return path == "." ? const_cast<engine::Object*>(&root) : root.Find(path);
}

std::vector<std::string> Binder::FindMissing(const engine::Object& root) const {
  std::vector<std::string> missing;
  for (const Wanted& wanted : wanted_) {
    engine::Object* object = At(root, wanted.path);
    if (object && wanted.find(*object, nullptr)) continue;
    missing.push_back(root.name + ": " + wanted.path + (object ? " has no " : " isn't there; it needs a ") +
                      wanted.kind);
  }
  return missing;
}

void Binder::Bind(engine::Object& root) {
  std::string all;
  for (const std::string& line : FindMissing(root)) all += (all.empty() ? "" : "; ") + line;
  if (!all.empty()) throw std::runtime_error(all);
  for (const Wanted& wanted : wanted_) wanted.find(*At(root, wanted.path), wanted.bound);
}

}  // namespace framework
