#pragma once
#include "engine/ui/Element.hpp"

namespace engine {

/// Marks an element whose children follow each other, and gives code its distances under their usual names. What it
/// says lies in the element.
class LayoutGroup : public Component {
 public:
  FIELDS(LayoutGroup)
  Margins& Padding() const { return GetElement().pad; }
  Vec2& Spacing() const { return GetElement().gap; }
  Element& GetElement() const { return *GetObject().Get<Element>(); }

 protected:
  void Begin(Flow flow) {
    if (Element* element = GetObject().Get<Element>(); element && element->flow == Flow::None) element->flow = flow;
  }
};

class HorizontalLayoutGroup : public LayoutGroup {
 public:
  FIELDS_FROM(HorizontalLayoutGroup, LayoutGroup)
  void Loaded() override { Begin(Flow::Row); }
  void Wake() override { Begin(Flow::Row); }
};

class VerticalLayoutGroup : public LayoutGroup {
 public:
  FIELDS_FROM(VerticalLayoutGroup, LayoutGroup)
  void Loaded() override { Begin(Flow::Column); }
  void Wake() override { Begin(Flow::Column); }
};

class GridLayoutGroup : public LayoutGroup {
 public:
  FIELDS_FROM(GridLayoutGroup, LayoutGroup)
  Vec2& CellSize() const { return GetElement().cellSize; }
  void Loaded() override { Begin(Flow::Grid); }
  void Wake() override { Begin(Flow::Grid); }
};

}  // namespace engine
