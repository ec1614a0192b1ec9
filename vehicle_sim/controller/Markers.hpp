#pragma once
#include "vehicle_sim/controller/QVC_VehicleSettings.hpp"

/// Data-only components for scenes and templates.
namespace vehicle_sim {

class QVC_MagneticZone : public Component {
 public:
  FIELDS(QVC_MagneticZone)
  FIELD(float, magneticForceGain, 0.75f);
  FIELD(bool, ChangeSuspParm);
};

/// Vehicle settings to copy into a car.
class QVC_Preset : public Component {
 public:
  FIELDS(QVC_Preset)
  FIELD(QVC_VehicleSettings, qvcVS);
};

class QVC_Vehicle : public Component {
 public:
  FIELDS(QVC_Vehicle)
};

}  // namespace vehicle_sim
