#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// Level of detail: destroys its object on opponents, whose dark windows hide the cabin.
class PlayerOnly : public engine::Component {
 public:
  FIELDS(PlayerOnly)

  void Start() override {
    const auto* car = GetObject().Find<vehicle_sim::QVC_Main>(engine::Search::Parents);
    if (car && !car->isPlayer) GetWorld().Destroy(GetObject());
  }
};

}  // namespace vehicle_view
