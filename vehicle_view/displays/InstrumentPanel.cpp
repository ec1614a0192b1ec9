#include "vehicle_view/displays/InstrumentPanel.hpp"

namespace vehicle_view {

void InstrumentPanel::Frame() {
  if (vehicle_sim::QVC_Main* car = FollowedCar()) Show(*car);
}

vehicle_sim::QVC_Main* InstrumentPanel::FollowedCar() {
  using vehicle_sim::VehicleCamera;
  if (!camera_)
    if (auto* found = dynamic_cast<Component*>(GetWorld().Find<VehicleCamera>())) camera_ = found->GetObject();
  const VehicleCamera* camera = camera_ ? camera_->Get<VehicleCamera>() : nullptr;
  return camera ? camera->FollowedCar() : nullptr;
}

}  // namespace vehicle_view
