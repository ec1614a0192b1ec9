#pragma once
#include <memory>

#include "vehicle_sim/controller/AvatarSettings.hpp"

namespace vehicle_sim {

/// The fields that a wheel reads, which exist once for the front and once for the rear.
struct AxleSettings {
  float &Camber_AngleVariation, &Camber_StartAngle, &xAxisAngle;
  float &Suspension_Mass, &Suspension_AngularInertia, &Suspension_Width, &Suspension_ChamberVolume, &Suspension_Radius,
      &Suspension_BorderRadius, &wheelFriction, &wheelRadiusScale, &wheelWidthScale;
  Vec3& QVSSuspension_Center;
  float &QVSSuspension_WheelDampingRate, &QVSSuspension_ForceAppPointDistance,
      &QVSBuiltinSuspension_ForceAppPointDistance, &QVSSuspension_Distance, &QVSSuspension_Spring_y,
      &QVSSuspension_Spring_Damper_y, &QVSSuspension_Spring_z, &QVSSuspension_Spring_Damper_z,
      &QVSSuspension_Spring_TargetPosition;
  Vec3& BuiltinSuspension_Center;
  float &BuiltinSuspension_WheelDampingRate, &BuiltinSuspension_Distance, &BuiltinSuspension_Spring,
      &BuiltinSuspension_Spring_Damper, &BuiltinSuspension_Spring_TargetPosition;
  Q3DW_GenericWheelFrictionCurve &forwardFriction, &sidewaysFriction;
};

/// All that makes one car different from another: 713 values, stored with its template and owned by its controller.
struct QVC_VehicleSettings : AvatarSettings {
  FIELDS_FROM(QVC_VehicleSettings, AvatarSettings)

  AxleSettings Axle(bool isFront);
};

}  // namespace vehicle_sim
