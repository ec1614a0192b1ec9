#pragma once
#include "engine/objects/Object.hpp"
#include "records/Tables.pb.h"
#include "vehicle_sim/controller/RaceValues.hpp"

namespace vehicle_sim {
class QVC_Main;
}

namespace gameplay {

/// One car in a scene, with the stance that its template gave it. Customisations are offsets from that stance, so
/// applying them repeatedly doesn't accumulate.
struct VehicleQVCDefaultInfo {
  VehicleQVCDefaultInfo(const records::VehicleConfig& config, vehicle_sim::QVC_Main& controller);

  void ApplyPaintingConfig(const records::PaintingConfig* painting) const;
  // These show the player's choice, or the one being previewed.
  void ApplyPlayerPainting() const;
  void ApplyPlayerLicensePlate() const;
  void ApplyPlayerStance() const;
  vehicle_sim::AxleChoice PlayerStance(vehicle_sim::AxlePosition axle) const;

  const records::VehicleConfig* vehicleConfig;
  engine::Ref<vehicle_sim::QVC_Main> qvcMain;
  vehicle_sim::AxleChoice defaultFront;
  vehicle_sim::AxleChoice defaultRear;
};

}  // namespace gameplay
