#pragma once
#include "engine/objects/World.hpp"

// Safe-area handling for screens wider than 16:9.
namespace framework {

/// On a scroll view: pads the content to the safe area, while it can still scroll under the notch and corners.
class IgnoreFullScreenEdgeWideScrollView : public engine::Component {
 public:
  FIELDS(IgnoreFullScreenEdgeWideScrollView)
  void Wake() override;
};

/// Its object is active only on such screens.
class FullScreenEdgeGap : public engine::Component {
 public:
  FIELDS(FullScreenEdgeGap)
  void Wake() override;
};

/// On a grid: extra padding at its sides.
class FullScreenEdgeGapForGrid : public engine::Component {
 public:
  FIELDS(FullScreenEdgeGapForGrid)
  FIELD(int, leftAddOnGap, 60);
  FIELD(int, rightAddOnGap, 60);
  void Wake() override;
};

}  // namespace framework
