#pragma once
#include <memory>

#include "vehicle_sim/controller/AvatarSettings.hpp"

namespace vehicle_sim {

/// References to the front or the rear axle's fields, so that wheel code is written once.
struct AxleSettings {
  float& Camber_AngleVariation;
  float& Camber_StartAngle;
  float& xAxisAngle;
  float& Suspension_Mass;
  float& Suspension_AngularInertia;
  float& Suspension_Width;
  float& Suspension_ChamberVolume;
  float& Suspension_Radius;
  float& Suspension_BorderRadius;
  float& wheelFriction;
  float& wheelRadiusScale;
  float& wheelWidthScale;
  Vec3& QVSSuspension_Center;
  float& QVSSuspension_WheelDampingRate;
  float& QVSSuspension_ForceAppPointDistance;
  float& QVSBuiltinSuspension_ForceAppPointDistance;
  float& QVSSuspension_Distance;
  float& QVSSuspension_Spring_y;
  float& QVSSuspension_Spring_Damper_y;
  float& QVSSuspension_Spring_z;
  float& QVSSuspension_Spring_Damper_z;
  float& QVSSuspension_Spring_TargetPosition;
  Vec3& BuiltinSuspension_Center;
  float& BuiltinSuspension_WheelDampingRate;
  float& BuiltinSuspension_Distance;
  float& BuiltinSuspension_Spring;
  float& BuiltinSuspension_Spring_Damper;
  float& BuiltinSuspension_Spring_TargetPosition;
  Q3DW_GenericWheelFrictionCurve& forwardFriction;
  Q3DW_GenericWheelFrictionCurve& sidewaysFriction;
};

/// All tuning of a car, stored in its template and owned by QVC_Main.
struct QVC_VehicleSettings : AvatarSettings {
  FIELDS_FROM(QVC_VehicleSettings, AvatarSettings)

  AxleSettings Axle(AxlePosition position);
};

}  // namespace vehicle_sim
