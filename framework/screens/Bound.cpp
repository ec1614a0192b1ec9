/*
 * Resolves the bindings that a view's members registered, in two passes over the same list. Bind
 * first lets FindMissing look up every path and throws one joined message if any fails, so that no
 * member is assigned on failure; only then does it store the results.
 */
#include "framework/screens/Bound.hpp"

#include <stdexcept>

namespace framework {

static engine::Object* ObjectAt(const engine::Object& root, std::string_view path) {
  return path == "." ? const_cast<engine::Object*>(&root) : root.Find(path);
}

std::vector<std::string> Binder::FindMissing(const engine::Object& root) const {
  std::vector<std::string> missing;
  for (const Binding& binding : bindings_) {
    engine::Object* object = ObjectAt(root, binding.path);
    // The null target makes this a dry run: the component is looked up but not stored.
    if (object && binding.find(*object, nullptr)) continue;
    missing.push_back(root.name + ": " + binding.path + (object ? " has no " : " isn't there; it needs a ") +
                      binding.typeName);
  }
  return missing;
}

void Binder::Bind(engine::Object& root) {
  std::string all;
  for (const std::string& line : FindMissing(root)) all += (all.empty() ? "" : "; ") + line;
  if (!all.empty()) throw std::runtime_error(all);
  for (const Binding& binding : bindings_) binding.find(*ObjectAt(root, binding.path), binding.bound);
}

}  // namespace framework
