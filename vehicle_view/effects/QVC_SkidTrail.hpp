#pragma once
#include "engine/render/Trail.hpp"
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// The strip that a slipping tyre leaves, beside the Trail that draws it. It grows and ends softly.
class QVC_SkidTrail : public engine::Component, public vehicle_sim::VehicleTrail {
 public:
  FIELDS(QVC_SkidTrail)

  void SetAlpha(float value) override;
  void Dissolve(float trailDestroySpeed) override;
  void Wake() override;
  void Frame() override;

 private:
  float alpha_ = 0;         ///< of what the tyre leaves now
  float left_ = 1;          ///< of the whole strip, while it fades
  float destroySpeed_ = 0;  ///< share of its strength that it loses in a second; 0 while the tyre still slips
};

}  // namespace vehicle_view
