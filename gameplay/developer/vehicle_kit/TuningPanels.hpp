#pragma once
#include "engine/ui/controls/Slider.hpp"
#include "gameplay/developer/vehicle_kit/TuningTable.hpp"

namespace gameplay {

/// The five tuning panels below its object. It creates their controls from the TuningTable; they edit the followed car.
class TuningPanels : public engine::Component {
 public:
  FIELDS(TuningPanels)

  void Start() override;
  void Fill();  ///< shows the car's settings in the open panel, without writing anything back
  void SelectEngineNextSound(bool next);

 private:
  void Write(size_t index, float value);
  void ShowFrictionGraphs(vehicle_sim::QVC_Main& car) const;

  std::vector<engine::Ref<engine::Object>> rows_;  ///< parallel to the table
};

}  // namespace gameplay
