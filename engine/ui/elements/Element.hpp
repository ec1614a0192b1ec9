#pragma once
#include "engine/math/Fields.hpp"
#include "engine/math/Rect.hpp"
#include "engine/objects/Object.hpp"
#include "engine/ui/paint/Length.hpp"

namespace engine {

class Canvas;

/// How an element's size is determined along one axis.
enum class Fit : uint8_t {
  Auto,     ///< by its anchors; in a row or column by its content, unless it has an explicit size
  Content,  ///< by its content
  Anchors   ///< by its anchors, even in a row or column
};
constexpr auto NamesOf(Fit) {
  return std::to_array<const char*>({"Auto", "Content", "Anchors"});
}

/// Automatic layout of an element's children, similar to CSS flexbox and grid. None: each child uses its anchors.
enum class Flow : uint8_t { None, Row, Column, Grid };
constexpr auto NamesOf(Flow) {
  return std::to_array<const char*>({"None", "Row", "Column", "Grid"});
}
/// Alignment on the main axis (justify-content).
enum class Along : uint8_t { Start, Center, End, Spread };
constexpr auto NamesOf(Along) {
  return std::to_array<const char*>({"Start", "Center", "End", "Spread"});
}
/// Alignment on the cross axis (align-items).
enum class Across : uint8_t { Center, Start, End, Stretch };
constexpr auto NamesOf(Across) {
  return std::to_array<const char*>({"Center", "Start", "End", "Stretch"});
}

/// The rectangle of a UI object, defined by anchors, a pivot and a size. Child objects get one automatically. Lengths
/// are canvas units and y points up. The object's position is the pivot (world space is screen pixels), so moving the
/// object moves the element, and scale and rotation apply around the pivot.
///
/// Templates give offsets from the parent's edges, which are converted to anchors and sizes on loading:
///
///   /Scrim_Image: {}                                # nothing given: fills its parent
///   /Start_Button: {right: side, bottom: 48, size: [440, 96]}
///   /Title_Text: {left: 0, top: 26}                 # an edge without a size: sized by its content
///   /Content: {width: content}                      # only a size: centred; x and y offset it
///   /Stats: {left: 36, right: 36, top: 134, column: 22}   # a column of children with a gap of 22
///
/// In a row, column or grid, a child that gives an edge offset is positioned absolutely, outside the flow.
class Element : public Component {
 public:
  static constexpr bool kInheritedByChildren = true;
  FIELDS(Element)

  Vec2 anchorMin;  ///< fractions of the parent's rectangle
  Vec2 anchorMax{1, 1};
  Vec2 pivot{0.5f, 0.5f};  ///< fraction of its own size
  Vec2 ownSize;            ///< added to the span of the anchors; the whole size if they coincide
  Fit fitWidth = Fit::Auto;
  Fit fitHeight = Fit::Auto;
  bool outsideFlow = false;  ///< ignored by the parent's flow
  bool safe = false;         ///< inset symmetrically to the screen's safe area
  float grow = 0;            ///< weight for distributing leftover space in a row or column

  Flow flow = Flow::None;  ///< of its children
  Vec2 gap;                ///< between the children
  Margins pad;             ///< padding around its text or flow children
  Along along = Along::Start;
  Across across = Across::Center;
  Vec2 cellSize;    ///< of a grid
  int columns = 0;  ///< of a grid; 0: derived from `rows`, or as many as fit
  int rows = 0;

  bool snap = true;      ///< pixel snapping; turn it off for smooth motion
  Color ink = kNoColor;  ///< default colour of text and icons in the subtree
  bool inFront = false;  ///< drawn on top of its canvas and never clipped, like a dropdown list
  bool clip = false;     ///< clips children to its rectangle and its image's rounded corners
  float opacity = 1;     ///< group opacity, multiplied with that of its CanvasGroup
  float brightness = 1;  ///< of the subtree
  float zoom = 1;        ///< visual scale of the subtree; doesn't affect layout or hit testing

  static constexpr Color kNoColor{0, 0, 0, -1};

  /// The pivot's position relative to the anchor point.
  Vec2 AnchoredPosition() const;
  void SetAnchoredPosition(Vec2 position);
  Vec2 Size() const;          ///< always up to date: runs layout if needed
  void SetSize(Vec2 size);    ///< keeps the anchors
  Rect LocalRect() const;     ///< relative to the pivot
  Rect LaidOutRect() const {  ///< LocalRect as of the last layout pass; cheap
    return {-pivot.x * layoutSize_.x, -pivot.y * layoutSize_.y, layoutSize_.x, layoutSize_.y};
  }
  Vec2 OffsetMin() const;  ///< lower left corner relative to anchorMin
  Vec2 OffsetMax() const;  ///< upper right corner relative to anchorMax
  void SetOffsets(Vec2 min, Vec2 max);

  bool IsInFlow() const;  ///< whether its parent's flow places it
  Element* Parent() const;
  Canvas* FindCanvas() const;  ///< null until it is attached to one

  void Loaded() override;

  template <class List>
  static void DeclareAll(List& list) {
    list.Add("anchorMin", &Element::anchorMin);
    list.Add("anchorMax", &Element::anchorMax);
    list.Add("pivot", &Element::pivot);
    list.Add("ownSize", &Element::ownSize);
    list.Add("anchoredPosition", &Element::anchoredPosition_);
    list.Add("placed", &Element::layoutPosition_);
    list.Add("fitWidth", &Element::fitWidth);
    list.Add("fitHeight", &Element::fitHeight);
    list.Add("outsideFlow", &Element::outsideFlow);
    list.Add("safe", &Element::safe);
    list.Add("grow", &Element::grow);
    list.Add("flow", &Element::flow);
    list.Add("gap", &Element::gap);
    list.Add("pad", &Element::pad);
    list.Add("along", &Element::along);
    list.Add("across", &Element::across);
    list.Add("cellSize", &Element::cellSize);
    list.Add("columns", &Element::columns);
    list.Add("rows", &Element::rows);
    list.Add("snap", &Element::snap);
    list.Add("inFront", &Element::inFront);
    list.Add("clip", &Element::clip);
    list.Add("ink", &Element::ink);
    list.Add("opacity", &Element::opacity);
    list.Add("brightness", &Element::brightness);
    list.Add("zoom", &Element::zoom);
    list.Add("left", &Element::left_);
    list.Add("right", &Element::right_);
    list.Add("top", &Element::top_);
    list.Add("bottom", &Element::bottom_);
    list.Add("width", &Element::width_);
    list.Add("height", &Element::height_);
    list.Add("size", &Element::size_);
    list.Add("x", &Element::x_);
    list.Add("y", &Element::y_);
    list.Add("row", &Element::row_);
    list.Add("column", &Element::column_);
  }

 private:
  friend class Layout;
  friend class CanvasPainter;

  /// What a template has specified for one axis so far.
  struct AxisSpec {
    Length near;  ///< left or bottom
    Length far;
    Length length;
    Length offset;
    bool Merge(Length& newNear, Length& newFar, Length& newLength, Length& newOffset);
  };
  void Apply(const AxisSpec& spec, float Vec2::*axis, Fit& fit);
  Vec2 AnchorPoint() const;  ///< in the parent's space
  Vec2 AnchorPoint(Vec2 parentSize, Vec2 parentPivot) const;
  void SyncFromTransform(Vec2 anchorPoint);  ///< adopts a position that code set on the object

  Vec2 anchoredPosition_;
  Vec2 layoutPosition_;  ///< the position that layout last set, to detect moves by code
  Vec2 layoutSize_;      ///< from the last layout pass

  Length left_;
  Length right_;
  Length top_;
  Length bottom_;
  Length width_;
  Length height_;
  Length x_;
  Length y_;
  Length row_;
  Length column_;
  Lengths size_;
  // Used only while a template is loaded.
  AxisSpec horizontal_;
  AxisSpec vertical_;
};

}  // namespace engine
