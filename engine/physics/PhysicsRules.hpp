#pragma once
#include <memory>
#include <string_view>

#include "engine/assets/Resources.hpp"

namespace engine {

/// What a collider is made of. Of two that touch, the friction is the root of both multiplied, so that ice is slippery
/// whatever touches it; the bounce is the mean.
struct PhysicsMaterial {
  FIELDS(PhysicsMaterial)
  FIELD(std::string, name);
  FIELD(float, friction, 0.6f);  ///< force along the surface for each newton on it
  FIELD(float, bounce, 0);       ///< share of the speed that comes back, 0 to 1
};

struct PhysicsLayer {
  FIELDS(PhysicsLayer)
  FIELD(std::string, name);
  FIELD(int, number, 0);                    ///< 0 to 31, as objects carry it
  FIELD(std::vector<std::string>, passes);  ///< layers whose colliders it goes through; works both ways
};

/// One data file for the whole program: the layers, which of them meet, and the materials.
class PhysicsRules : public AssetBase {
 public:
  FIELDS(PhysicsRules)
  FIELD(std::vector<PhysicsLayer>, layers);
  FIELD(std::vector<PhysicsMaterial>, materials);

  static Asset<PhysicsRules> Read(const std::string& bytes, Report& report, Resources& resources);

  /// For each layer a bit for each layer that it meets. Layers without a name meet all.
  std::array<uint32_t, 32> Meetings() const;
  int Number(std::string_view layer) const;  ///< -1 when there is no such layer
  /// The first material when there is no such name, as for a collider that names none.
  const PhysicsMaterial& Material(std::string_view name) const;
};

}  // namespace engine
