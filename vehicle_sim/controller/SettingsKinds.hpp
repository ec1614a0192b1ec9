#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

enum class SpeedType { MPH, KPH };
constexpr auto NamesOf(SpeedType) {
  return std::to_array<const char*>({"MPH", "KPH"});
}

enum class VehicleDriveType { FrontWheelDrive, RearWheelDrive, FourWheelDrive, AllWheelDrive };
constexpr auto NamesOf(VehicleDriveType) {
  return std::to_array<const char*>({"FrontWheelDrive", "RearWheelDrive", "FourWheelDrive", "AllWheelDrive"});
}

enum class AxlePosition { Front, Rear };

/// `z` is the wheel's longitudinal position in car space.
constexpr bool IsDriven(VehicleDriveType type, size_t wheel, float z) {
  switch (type) {
    case VehicleDriveType::FrontWheelDrive: return z > 0;
    case VehicleDriveType::RearWheelDrive: return z < 0;
    case VehicleDriveType::FourWheelDrive: return wheel < 4;
    default: return true;
  }
}

/// The source of the car's reported speed.
enum class VehicleSpeedType { rigidBody, wheels_all, driving_wheels, non_driving_wheels };
constexpr auto NamesOf(VehicleSpeedType) {
  return std::to_array<const char*>({"rigidBody", "wheels_all", "driving_wheels", "non_driving_wheels"});
}

/// The engine's BuiltinWheel or the multi-ray suspension. Both use the same tyre model.
enum class SuspensionType { QVSFrictionsBuiltinSuspension, QVSFrictionsQVSSuspensions };
constexpr auto NamesOf(SuspensionType) {
  return std::to_array<const char*>({"QVSFrictionsBuiltinSuspension", "QVSFrictionsQVSSuspensions"});
}

enum class QVC_ChassisInertiaType { Off, ChassisInertiaJoint };
constexpr auto NamesOf(QVC_ChassisInertiaType) {
  return std::to_array<const char*>({"Off", "ChassisInertiaJoint"});
}

enum class SteeringWheelAxis { Axis_X, Axis_Y, Axis_Z };
constexpr auto NamesOf(SteeringWheelAxis) {
  return std::to_array<const char*>({"Axis_X", "Axis_Y", "Axis_Z"});
}

enum class EngineSoundType { QVC, LayeredEngineSound };
constexpr auto NamesOf(EngineSoundType) {
  return std::to_array<const char*>({"QVC", "LayeredEngineSound"});
}

struct QVC_Gear {
  FIELDS(QVC_Gear)
  FIELD(float, ratio);
  FIELD(float, targetSpeed);  ///< km/h; shift point
  FIELD(float, maxSpeed);     ///< km/h where its band ends
};

/// A speed-dependent force, such as a wing's downforce.
struct QVC_AerodynamicForce {
  FIELDS(QVC_AerodynamicForce)
  FIELD(bool, active, true);
  FIELD(Ref<Object>, transform);  ///< acts along this object's forward axis
  FIELD(Vec3, localEulerAngles);  ///< this and the next two are for authoring tools
  FIELD(Vec3, localApplicationPoint);
  FIELD(Vec3, direction, 0, -1, 0);
  FIELD(float, amount, 10);    ///< N per m/s
  FIELD(Vec3, worldForce);     ///< runtime
  FIELD(float, currentValue);  ///< runtime, N
};

}  // namespace vehicle_sim
