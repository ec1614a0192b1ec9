#pragma once
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// What both kinds of on-board camera share. The mount's object gives the position.
class CameraMount : public engine::Component, public vehicle_sim::VehicleCameraMount {
 public:
  FIELDS(CameraMount)
  FIELD(bool, active, true);
  FIELD(bool, insideCamera, false);         ///< the car is heard as from the cabin
  FIELD(bool, addConfigurableJoint, true);  ///< it sways on a spring joint
  FIELD(float, configurableJointMass, 0.25f);
  FIELD(float, fov, 60);                         ///< degrees
  FIELD(float, cameraClippingPlanesFar, 10000);  ///< m
  FIELD(bool, activeShakeCamera, true);
  FIELD(float, shakeCameraLinearMagnitude, 0.18f);
  FIELD(float, shakeCameraAngleMagnitude, 0.1f);
  FIELD(float, shakeCameraFrequency, 0.75f);  ///< phase step per frame of 1/60 s

  float shakeCameraFreqStatus = 0;  ///< phase of the shake

  float JointMass() const override { return addConfigurableJoint ? configurableJointMass : 0; }
};

/// The cockpit camera.
class QVS_FirstPersonCamera : public CameraMount {
 public:
  FIELDS_FROM(QVS_FirstPersonCamera, CameraMount)
  FIELD(float, cameraClippingPlanesNear, 0.2f);  ///< m
  FIELD(float, rotationSmooth, 20);              ///< 1/s, of the look rotation
  FIELD(float, delayRotationAmplifier, 2);       ///< degrees of yaw per square root of the lateral speed
  FIELD(float, delayRotationSmooth, 5);          ///< 1/s
  FIELD(bool, showHelmet, true);
  FIELD(bool, steerAngleRotationActive, true);  ///< the view turns with the steering
  FIELD(float, steerAngleRotationVal, 0.05f);
  FIELD(float, steerAngleRotationSmooth, 0.98f);
  FIELD(bool, invertDirection, false);       ///< looks back while reversing
  FIELD(bool, moveCameraWithHelmet, false);  ///< follows the driver's head

  engine::Quat steerAngleRotation;
};

/// A camera on the body: bonnet, nose.
class QVS_ExternalFixedCamera : public CameraMount {
 public:
  FIELDS_FROM(QVS_ExternalFixedCamera, CameraMount)
  FIELD(float, cameraClippingPlanesNear, 0.1f);  ///< m
  FIELD(bool, checkObstacles, true);

  engine::Vec3 obstacleTranslation;  ///< world space
};

}  // namespace vehicle_view
