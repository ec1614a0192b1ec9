#pragma once
#include "engine/math/Fields.hpp"

namespace gameplay {

/// The settings of one chase view, followed by its runtime state.
struct QVS_ThirdPersonCamera {
  FIELDS(QVS_ThirdPersonCamera)
  FIELD(bool, active, true);
  FIELD(float, distance, 5.7f);           ///< m behind the car's body
  FIELD(float, addDistanceSmooth, 0.5f);  ///< damper of the zoom
  FIELD(float, minTargetDistance, 0);     ///< m that the mouse wheel adds at least
  FIELD(float, maxTargetDistance, 10);    ///< ... and at most
  FIELD(float, distanceIncrement, 1);
  FIELD(float, height, 1.4f);    ///< m above the car's middle
  FIELD(float, tiltMaximum, 1);  ///< degrees that the view leans when the car slides
  FIELD(float, tiltMultiplier, 0.1f);
  FIELD(float, rotationDamper, 0.92f);  ///< for cars without settings of their own
  FIELD(float, yawAngle, 0);            ///< degrees about the line of sight
  FIELD(float, pitchAngle, 11);         ///< degrees downwards
  FIELD(float, cameraClippingPlanesNear, 0.1f);
  FIELD(float, cameraClippingPlanesFar, 10000);
  FIELD(float, minimumFOV, 50);  ///< degrees, at rest
  FIELD(float, maximumFOV, 70);  ///< from 150 km/h on
  FIELD(bool, checkObstacles, true);

  float targetAddDistance = 0;  ///< m, of the zoom, as the next two
  float addDistance = 0;
  float addHieght = 0;
  float finalDistance = 1;  ///< m, without the zoom
  float tiltAngle = 0;
  engine::Vec3 obstacleTranslation;  ///< moves the camera in front of obstacles
};

}  // namespace gameplay
