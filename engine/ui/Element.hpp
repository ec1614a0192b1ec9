#pragma once
#include "engine/math/Fields.hpp"
#include "engine/math/Rect.hpp"
#include "engine/objects/Object.hpp"
#include "engine/ui/Length.hpp"

namespace engine {

class Canvas;

/// How long an element is in one direction.
enum class Fit : uint8_t {
  Auto,     ///< by its anchors; in a row or column as long as its content, unless it has a size of its own
  Content,  ///< as long as its content
  Anchors   ///< by its anchors, also in a row or column
};
constexpr auto NamesOf(Fit) {
  return std::to_array<const char*>({"Auto", "Content", "Anchors"});
}

/// How an element places its children: each by itself, or one after another.
enum class Flow : uint8_t { None, Row, Column, Grid };
constexpr auto NamesOf(Flow) {
  return std::to_array<const char*>({"None", "Row", "Column", "Grid"});
}
/// Where children stand in the direction in which they follow each other.
enum class Along : uint8_t { Start, Center, End, Spread };
constexpr auto NamesOf(Along) {
  return std::to_array<const char*>({"Start", "Center", "End", "Spread"});
}
/// Where they stand in the other direction.
enum class Across : uint8_t { Center, Start, End, Stretch };
constexpr auto NamesOf(Across) {
  return std::to_array<const char*>({"Center", "Start", "End", "Stretch"});
}

/// The rectangle of an object of the interface, which all its children get too. y points up; lengths are units of the
/// canvas. The object's position is that of the pivot, in the world in pixels of the screen: moving the object moves
/// the element, and its scale and rotation act about the pivot.
///
/// Templates place it by distances from its parent's edges; they become anchors and sizes when the file is read:
///
///   /Scrim_Image: {}                                # nothing given: fills its parent
///   /Start_Button: {right: side, bottom: 48, size: [440, 96]}
///   /Title_Text: {left: 0, top: 26}                 # an edge without a length: as long as its content
///   /Content: {width: content}                      # only a length: in the middle; x and y shift it from there
///   /Stats: {left: 36, right: 36, top: 134, column: 22}   # its children follow each other, 22 apart
///
/// In a row, column or grid, a child that names an edge stands outside the flow.
class Element : public Component {
 public:
  static constexpr bool kInheritedByChildren = true;
  FIELDS(Element)

  Vec2 anchorMin, anchorMax{1, 1};  ///< corners in shares of the parent's rectangle
  Vec2 pivot{0.5f, 0.5f};           ///< in shares of its own
  Vec2 ownSize;                     ///< added to the distance of the anchors; the whole size when they coincide
  Fit fitWidth = Fit::Auto, fitHeight = Fit::Auto;
  bool outsideFlow = false;  ///< its parent's flow leaves it alone
  bool safe = false;         ///< keeps clear of notches on both sides
  float grow = 0;            ///< its share of the room that is left in a row or column

  Flow flow = Flow::None;  ///< of its children
  Vec2 gap;                ///< between them
  Margins pad;             ///< room between its edges and its text, or the children that follow each other
  Along along = Along::Start;
  Across across = Across::Center;
  Vec2 cellSize;              ///< of a grid
  int columns = 0, rows = 0;  ///< of a grid; both 0: as many columns as fit

  bool snap = true;      ///< its edges are drawn on whole pixels; off for what glides
  Color ink = kNoColor;  ///< of letters and icons in it and its children, where they have no colour of their own
  bool inFront = false;  ///< of all else on its canvas, and never cut by a parent: lists that open
  bool clip = false;     ///< cuts its children to its rectangle, and to the round corners of its picture
  float opacity = 1;     ///< of the subtree as one, besides that of its canvas group
  float brightness = 1, zoom = 1;  ///< of the picture of the whole subtree; neither layout nor presses follow

  static constexpr Color kNoColor{0, 0, 0, -1};

  /// Where its pivot stands, seen from the point that the anchors give it.
  Vec2 AnchoredPosition() const;
  void SetAnchoredPosition(Vec2 position);
  Vec2 Size() const;          ///< as it is now, also right after a change
  void SetSize(Vec2 size);    ///< without a change of the anchors
  Rect LocalRect() const;     ///< seen from the pivot, as its children's positions are
  Rect LaidOutRect() const {  ///< the same as layout last left it, without the cost
    return {-pivot.x * laidOut_.x, -pivot.y * laidOut_.y, laidOut_.x, laidOut_.y};
  }
  Vec2 OffsetMin() const;  ///< of its lower left corner from the lower anchor
  Vec2 OffsetMax() const;  ///< of its upper right corner from the upper anchor
  void SetOffsets(Vec2 min, Vec2 max);
  bool Contains(Vec2 screenPoint) const;

  bool IsInFlow() const;  ///< whether its parent's flow places it
  Element* Parent() const;
  Canvas* FindCanvas() const;  ///< none before it hangs in one

  void Loaded() override;

  template <class List>
  static void DeclareAll(List& list) {
    list.Add("anchorMin", &Element::anchorMin);
    list.Add("anchorMax", &Element::anchorMax);
    list.Add("pivot", &Element::pivot);
    list.Add("ownSize", &Element::ownSize);
    list.Add("anchoredPosition", &Element::anchoredPosition_);
    list.Add("placed", &Element::placed_);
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

  /// What a template has said about one direction so far.
  struct Place {
    Length near, far, length, shift;  ///< near: left or bottom
    bool Take(Length& newNear, Length& newFar, Length& newLength, Length& newShift);
  };
  void Apply(const Place& place, float Vec2::*axis, Fit& fit);
  Vec2 Reference() const;  ///< the point of the anchors, in the parent's units
  Vec2 Reference(Vec2 parentSize, Vec2 parentPivot) const;
  void FollowObject(Vec2 reference);  ///< takes over a position that was given to the object

  Vec2 anchoredPosition_;
  Vec2 placed_;   ///< the object's position when layout last set it: another one came from elsewhere
  Vec2 laidOut_;  ///< its size, as layout last found it

  Length left_, right_, top_, bottom_, width_, height_, x_, y_, row_, column_;
  Lengths size_;
  Place horizontal_, vertical_;  ///< while a template is built
};

}  // namespace engine
