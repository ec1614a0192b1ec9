#pragma once
#include "engine/math/Fields.hpp"
#include "engine/ui/Element.hpp"
#include "engine/ui/Role.hpp"

namespace engine {

/// Lets its element be hit only inside a polygon.
class HitArea : public Component {
 public:
  static constexpr int kRole = Role::kHitArea;
  FIELDS(HitArea)
  FIELD(std::vector<Vec2>, polygon);  ///< seen from the element's pivot, in units

  bool Contains(Vec2 screenPoint) const;
};

}  // namespace engine
