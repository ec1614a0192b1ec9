#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

/// One control of a tuning panel, and the setting that it edits.
struct TuningRow {
  using Car = vehicle_sim::QVC_Main;
  struct Range {
    float min = 0;
    float max = 1;
    float precision = 0;  ///< the slider's step; 0 makes the row a switch
  };
  struct Setting {
    std::function<float(Car&)> get;
    std::function<void(Car&, float)> set;
  };

  std::string group;  ///< the path of its parent below the canvas's "Panels"
  std::string name;
  std::string label;
  Range range;
  Setting setting;
  std::function<void(Car&)> update = {};  ///< recomputes what depends on the setting

  bool IsSwitch() const { return range.precision == 0; }
};

/// The controls of all five tuning panels, in display order.
const std::vector<TuningRow>& TuningTable();

}  // namespace gameplay
