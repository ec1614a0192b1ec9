/*
 * Turns YAML text into checked physics settings and answers lookups by name. Read returns null
 * unless each layer number is in range and each ignored name exists, and CollisionMasks relies on
 * this, since it indexes and shifts by these numbers unchecked. The lookups scan linearly and
 * return the first match.
 */
#include "engine/physics/PhysicsRules.hpp"

#include <algorithm>

namespace engine {

Asset<PhysicsRules> PhysicsRules::Read(const std::string& bytes, Report& report, Resources& resources) {
  auto rules = std::make_shared<PhysicsRules>();
  Loader loader{.report = report, .resources = &resources};
  FieldsOf<PhysicsRules>().Read(rules.get(), ParseYaml(bytes, report), loader);
  for (const PhysicsLayer& layer : rules->layers) {
    if (layer.number < 0 || layer.number > 31) report.Add(0, "the number of layer '" + layer.name + "' isn't 0 to 31");
    for (const std::string& ignored : layer.ignores)
      if (rules->Number(ignored) < 0) report.Add(0, "'" + layer.name + "' ignores the unknown layer '" + ignored + "'");
  }
  return report.Ok() ? rules : nullptr;
}

std::array<uint32_t, 32> PhysicsRules::CollisionMasks() const {
  std::array<uint32_t, 32> collisionMasks;
  collisionMasks.fill(~0u);
  for (const PhysicsLayer& layer : layers)
    for (const std::string& ignored : layer.ignores) {
      // If layer 3 ignores layer 4, mask 3 loses bit 4 and mask 4 loses bit 3, so it's enough that
      // one of the two lists the other.
      const int other = Number(ignored);
      collisionMasks[static_cast<size_t>(layer.number)] &= ~(1u << other);
      collisionMasks[static_cast<size_t>(other)] &= ~(1u << layer.number);
    }
  return collisionMasks;
}

int PhysicsRules::Number(std::string_view layer) const {
  const auto found =
      std::find_if(layers.begin(), layers.end(), [&](const auto& candidate) { return candidate.name == layer; });
  return found == layers.end() ? -1 : found->number;
}

const PhysicsMaterial& PhysicsRules::Material(std::string_view name) const {
  // Static, because the caller gets a reference that must outlive this call. It's used only when
  // no materials are declared.
  static const PhysicsMaterial kDefault;
  const auto found =
      std::find_if(materials.begin(), materials.end(), [&](const auto& candidate) { return candidate.name == name; });
  if (found != materials.end()) return *found;
  return materials.empty() ? kDefault : materials.front();
}

}  // namespace engine
