#pragma once
#include "engine/math/Fields.hpp"
#include "engine/ui/elements/Element.hpp"
#include "engine/ui/elements/Role.hpp"

namespace engine {

/// Restricts hit testing of its element to a polygon.
class HitArea : public Component {
 public:
  static constexpr int kRole = Role::kHitArea;
  FIELDS(HitArea)
  FIELD(std::vector<Vec2>, polygon);  ///< units, relative to the pivot

  bool Contains(Vec2 screenPoint) const;
};

}  // namespace engine
