#pragma once
#include "engine/physics/ContactListener.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

/// Hitches its trailer to a car that enters one of its trigger colliders.
class QVC_Trailer : public Component, public ContactListener {
 public:
  FIELDS(QVC_Trailer)
  Ref<QVC_Main> tractor_qvc_vehicleController;

  void TriggerEnter(Collider& trigger, Collider& other) override;
  void TriggerStay(Collider& trigger, Collider& other) override { TriggerEnter(trigger, other); }
};

}  // namespace vehicle_sim
