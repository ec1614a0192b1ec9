#pragma once
#include "vehicle_view/cameras/CameraMounts.hpp"

/// The views of the race camera other than the chase view. Fields of view are in degrees, clipping planes in m.
namespace gameplay {

using vehicle_view::QVS_ExternalFixedCamera;
using vehicle_view::QVS_FirstPersonCamera;

/// The orbit camera.
struct QVS_ExternalFloatingCamera {
  FIELDS(QVS_ExternalFloatingCamera)
  FIELD(bool, active, true);
  FIELD(float, distance, 25);        ///< m
  FIELD(float, targetDistance, 25);  ///< m, where the zoom goes
  FIELD(float, minimumFOV, 50);
  FIELD(float, cameraClippingPlanesNear, 0.1f);
  FIELD(float, cameraClippingPlanesFar, 10000);
};

}  // namespace gameplay
