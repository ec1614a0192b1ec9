/*
 * Turns a trigger contact into a hitch: finds the car among the other collider's parents, gives it
 * this trailer, then lets it attach.
 */
#include "vehicle_sim/controller/QVC_Trailer.hpp"

namespace vehicle_sim {

void QVC_Trailer::TriggerEnter(Collider&, Collider& other) {
  QVC_Main* own = GetObject().Get<QVC_Main>();
  if (!own || own->jointAttached) return;
  QVC_Main* car = other.GetObject().Find<QVC_Main>(Search::Parents);
  // Set before the checks, so a collider without a car clears it.
  tractor_qvc_vehicleController = car;
  if (!car || car->qvcVS.isTrailer || car->jointAttached) return;
  car->trailer_qvc_VehicleController = own;
  car->AttachTrailer();
}

}  // namespace vehicle_sim
