#pragma once
#include <memory>
#include <string_view>

#include "engine/assets/Resources.hpp"

namespace engine {

/// Surface properties of a collider. A contact uses the geometric mean of both frictions, so that ice is slippery
/// against anything, and the arithmetic mean of both bounces.
struct PhysicsMaterial {
  FIELDS(PhysicsMaterial)
  FIELD(std::string, name);
  FIELD(float, friction, 0.6f);  ///< Coulomb friction coefficient
  FIELD(float, bounce, 0);       ///< coefficient of restitution, 0 to 1
};

struct PhysicsLayer {
  FIELDS(PhysicsLayer)
  FIELD(std::string, name);
  FIELD(int, number, 0);                     ///< 0 to 31, as in Object::layer
  FIELD(std::vector<std::string>, ignores);  ///< layers that it doesn't collide with; symmetric
};

/// The game-wide physics settings: collision layers, the layer collision matrix, and materials.
class PhysicsRules : public AssetBase {
 public:
  FIELDS(PhysicsRules)
  FIELD(std::vector<PhysicsLayer>, layers);
  FIELD(std::vector<PhysicsMaterial>, materials);

  static Asset<PhysicsRules> Read(const std::string& bytes, Report& report, Resources& resources);

  /// For each layer, a bit mask of the layers that it collides with. Undeclared layers collide with everything.
  std::array<uint32_t, 32> CollisionMasks() const;
  int Number(std::string_view layer) const;  ///< -1 when there is no such layer
  /// Falls back to the first material if the name is empty or unknown.
  const PhysicsMaterial& Material(std::string_view name) const;
};

}  // namespace engine
