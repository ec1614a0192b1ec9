#pragma once
#include "engine/ui/elements/Element.hpp"
#include "engine/ui/elements/Role.hpp"

namespace engine {

/// Overrides the measured size of an element in its parent's flow. Negative values are unset.
class LayoutElement : public Component {
 public:
  static constexpr int kRole = Role::kLayoutElement;
  FIELDS(LayoutElement)
  FIELD(float, minWidth, -1);  ///< larger content still wins
  FIELD(float, minHeight, -1);
  FIELD(float, preferredWidth, -1);
  FIELD(float, preferredHeight, -1);
  FIELD(float, flexibleWidth, -1);  ///< weight for distributing leftover space
  FIELD(float, flexibleHeight, -1);
};

}  // namespace engine
