#pragma once
#include "engine/ui/Element.hpp"
#include "engine/ui/PaintContext.hpp"
#include "engine/ui/Role.hpp"

namespace engine {

/// Something that an element shows. Several on one object lie over each other in the order of their types.
class Graphic : public Component {
 public:
  static constexpr int kRole = Role::kGraphic;
  FIELDS(Graphic)
  FIELD(bool, hitTest, true);  ///< catches presses, also while it can't be seen
  FIELD(float, reach);         ///< units beyond its edges that count too, for small things under a thumb

  /// How long it would like to be in units, when it may be as wide as `width`; `scale` is pixels a unit.
  virtual Vec2 Preferred(float /*width*/, float /*scale*/) { return {}; }
  virtual void Draw(const PaintContext& context) = 0;
  /// What cuts the children, where the element clips them.
  virtual RoundBox Outline(const PaintContext& context) const { return {context.place}; }

  Element& GetElement() const { return *GetObject().Get<Element>(); }
};

/// Changes the colours of all graphics on its object, corner by corner of their triangles.
class VertexColorModifier : public Component {
 public:
  static constexpr int kRole = Role::kRecolor;
  virtual void Recolor(std::span<UiPainter::ColoredVertex> corners) = 0;
};

}  // namespace engine
