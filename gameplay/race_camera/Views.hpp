#pragma once
#include "vehicle_sim/common/Presentation.hpp"

/// The views of the race camera other than the chase view. Fields of view are in degrees, clipping planes in m.
namespace gameplay {

/// The cockpit camera mount; on an object of the car.
class QVS_FirstPersonCamera : public engine::Component, public vehicle_sim::VehicleCameraMount {
 public:
  FIELDS(QVS_FirstPersonCamera)
  FIELD(bool, active, true);
  FIELD(bool, insideCamera, false);         ///< the engine is heard as in the cabin
  FIELD(bool, addConfigurableJoint, true);  ///< it swings on a soft joint
  FIELD(float, configurableJointMass, 0.25f);
  FIELD(float, fov, 60);
  FIELD(bool, showHelmet, true);
  FIELD(float, cameraClippingPlanesNear, 0.2f);
  FIELD(float, cameraClippingPlanesFar, 10000);

  float JointMass() const override { return addConfigurableJoint ? configurableJointMass : 0; }
};

/// A camera mount on the car's body (bonnet, bumper); on an object of the car.
class QVS_ExternalFixedCamera : public engine::Component, public vehicle_sim::VehicleCameraMount {
 public:
  FIELDS(QVS_ExternalFixedCamera)
  FIELD(bool, active, true);
  FIELD(bool, insideCamera, false);
  FIELD(bool, addConfigurableJoint, true);
  FIELD(float, configurableJointMass, 0.25f);
  FIELD(float, fov, 60);
  FIELD(float, cameraClippingPlanesNear, 0.1f);
  FIELD(float, cameraClippingPlanesFar, 10000);

  float JointMass() const override { return addConfigurableJoint ? configurableJointMass : 0; }
};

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
