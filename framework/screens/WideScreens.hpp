#pragma once
#include "engine/objects/World.hpp"

// How lists and fillers reach the edges of screens wider than 16:9.
namespace framework {

/// On a scroll view: its content begins and ends clear of the screen's round corners, and may be scrolled under them.
class IgnoreFullScreenEdgeWideScrollView : public engine::Component {
 public:
  FIELDS(IgnoreFullScreenEdgeWideScrollView)
  void Wake() override;
};

/// Its object is only there on such screens.
class FullScreenEdgeGap : public engine::Component {
 public:
  FIELDS(FullScreenEdgeGap)
  void Wake() override;
};

/// On a grid: more room at its sides.
class FullScreenEdgeGapForGrid : public engine::Component {
 public:
  FIELDS(FullScreenEdgeGapForGrid)
  FIELD(int, leftAddOnGap, 60);
  FIELD(int, rightAddOnGap, 60);
  void Wake() override;
};

}  // namespace framework
