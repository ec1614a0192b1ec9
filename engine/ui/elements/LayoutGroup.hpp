#pragma once
#include "engine/ui/elements/Element.hpp"

namespace engine {

/// Turns on row, column or grid flow for its element. It has no state of its own: the accessors forward to Element.
class LayoutGroup : public Component {
 public:
  FIELDS(LayoutGroup)
  Margins& Padding() const { return GetElement().pad; }
  Vec2& Spacing() const { return GetElement().gap; }
  Element& GetElement() const { return *GetObject().Get<Element>(); }

 protected:
  void SetDefaultFlow(Flow flow) {
    if (Element* element = GetObject().Get<Element>(); element && element->flow == Flow::None) element->flow = flow;
  }
};

class HorizontalLayoutGroup : public LayoutGroup {
 public:
  FIELDS_FROM(HorizontalLayoutGroup, LayoutGroup)
  void Loaded() override { SetDefaultFlow(Flow::Row); }
  void Wake() override { SetDefaultFlow(Flow::Row); }
};

class VerticalLayoutGroup : public LayoutGroup {
 public:
  FIELDS_FROM(VerticalLayoutGroup, LayoutGroup)
  void Loaded() override { SetDefaultFlow(Flow::Column); }
  void Wake() override { SetDefaultFlow(Flow::Column); }
};

class GridLayoutGroup : public LayoutGroup {
 public:
  FIELDS_FROM(GridLayoutGroup, LayoutGroup)
  Vec2& CellSize() const { return GetElement().cellSize; }
  void Loaded() override { SetDefaultFlow(Flow::Grid); }
  void Wake() override { SetDefaultFlow(Flow::Grid); }
};

}  // namespace engine
