#pragma once
#include "engine/ui/elements/Element.hpp"
#include "engine/ui/elements/PaintContext.hpp"
#include "engine/ui/elements/Role.hpp"

namespace engine {

/// Base of all components that draw in an element. Several on one object are drawn in the order of their types.
class Graphic : public Component {
 public:
  static constexpr int kRole = Role::kGraphic;
  FIELDS(Graphic)
  FIELD(bool, hitTest, true);  ///< blocks pointer input, even when invisible
  FIELD(float, reach);         ///< hit area padding in units, for small touch targets

  /// The preferred size in units for a maximum width; `scale` is pixels per unit.
  virtual Vec2 Measure(float /*width*/, float /*scale*/) { return {}; }
  virtual void Draw(const PaintContext& context) = 0;
  /// The clip shape, if the element clips its children.
  virtual RoundBox Outline(const PaintContext& context) const { return {context.rect}; }

  Element& GetElement() const { return *GetObject().Get<Element>(); }
};

/// Modifies the vertex colours of all graphics on its object.
class VertexColorModifier : public Component {
 public:
  static constexpr int kRole = Role::kVertexColorModifier;
  virtual void Recolor(std::span<UiPainter::ColoredVertex> vertices) = 0;
};

}  // namespace engine
