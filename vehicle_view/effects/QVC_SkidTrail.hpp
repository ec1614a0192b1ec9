#pragma once
#include "engine/render/Trail.hpp"
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// A skid mark: fades the Trail on its object in and out.
class QVC_SkidTrail : public engine::Component, public vehicle_sim::VehicleTrail {
 public:
  FIELDS(QVC_SkidTrail)

  void SetAlpha(float value) override;
  void Dissolve(float trailDestroySpeed) override;
  void Wake() override;
  void Frame() override;

 private:
  float alpha_ = 0;         ///< of new segments
  float opacity_ = 1;       ///< of the whole strip, while it fades
  float destroySpeed_ = 0;  ///< fade rate, 1/s; 0 while the tyre still slips
};

}  // namespace vehicle_view
