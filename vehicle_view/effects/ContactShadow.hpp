#pragma once
#include "engine/render/Drawable.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// Blob shadows under the car on its object and under each tyre, standing in for ambient occlusion. They need no shadow
/// map, lie in the plane of the tyres' contact patches, and fade while the car is airborne. A bare model gets the
/// body's blob alone, at its origin.
class ContactShadow : public engine::Drawable {
 public:
  FIELDS_FROM(ContactShadow, engine::Drawable)
  FIELD(engine::Vec2, size, 1.9f, 4.5f);  ///< m; width and length of the body
  FIELD(float, centre);                   ///< m from between the axles forwards

  void Start() override;
  void Frame() override;
  void Draw(engine::DrawList& list) override;

 private:
  const vehicle_sim::QVC_Main* car_ = nullptr;
  float opacity_ = 1;
};

}  // namespace vehicle_view
