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

/// For the wheel of this number, which lies so many m ahead of the car's origin.
constexpr bool IsDriven(VehicleDriveType type, size_t wheel, float ahead) {
  switch (type) {
    case VehicleDriveType::FrontWheelDrive: return ahead > 0;
    case VehicleDriveType::RearWheelDrive: return ahead < 0;
    case VehicleDriveType::FourWheelDrive: return wheel < 4;
    default: return true;
  }
}

/// Whose speed counts as the car's.
enum class VehicleSpeedType { rigidBody, wheels_all, driving_wheels, non_driving_wheels };
constexpr auto NamesOf(VehicleSpeedType) {
  return std::to_array<const char*>({"rigidBody", "wheels_all", "driving_wheels", "non_driving_wheels"});
}

/// What carries the car: the engine's wheel, or the wheel on rays. Both grip by the same tyres.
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
  FIELD(float, targetSpeed);  ///< km/h at which the box shifts up
  FIELD(float, maxSpeed);     ///< km/h where its band ends
};

/// A place on the car that the air presses on.
struct QVC_AerodynamicForce {
  FIELDS(QVC_AerodynamicForce)
  FIELD(bool, active, true);
  FIELD(Ref<Object>, transform);  ///< pushes where this looks
  FIELD(Vec3, localEulerAngles);  ///< this and the next two tell tools where to put it
  FIELD(Vec3, localApplicationPoint);
  FIELD(Vec3, direction, 0, -1, 0);
  FIELD(float, amount, 10);    ///< N for each m/s
  FIELD(Vec3, worldForce);     ///< live
  FIELD(float, currentValue);  ///< live, N
};

}  // namespace vehicle_sim
