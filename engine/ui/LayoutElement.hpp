#pragma once
#include "engine/ui/Element.hpp"
#include "engine/ui/Role.hpp"

namespace engine {

/// Tells the flow above how long its element wants to be, in place of its content. Below 0: not told.
class LayoutElement : public Component {
 public:
  static constexpr int kRole = Role::kLayoutElement;
  FIELDS(LayoutElement)
  FIELD(float, minWidth, -1);  ///< its content may make it longer
  FIELD(float, minHeight, -1);
  FIELD(float, preferredWidth, -1);
  FIELD(float, preferredHeight, -1);
  FIELD(float, flexibleWidth, -1);  ///< its share of the room that is left
  FIELD(float, flexibleHeight, -1);
};

}  // namespace engine
