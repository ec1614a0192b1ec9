#pragma once
#include "engine/ui/elements/Image.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// Base of the on-screen instruments, which show the car that the race camera follows. Their controls are optional.
class InstrumentPanel : public engine::Component {
 public:
  FIELDS(InstrumentPanel)

  void Frame() override;

 protected:
  using ImageRef = engine::Ref<engine::Image>;

  virtual void Show(vehicle_sim::QVC_Main& car) = 0;
  vehicle_sim::QVC_Main* FollowedCar();

 private:
  engine::Ref<engine::Object> camera_;
};

}  // namespace vehicle_view
