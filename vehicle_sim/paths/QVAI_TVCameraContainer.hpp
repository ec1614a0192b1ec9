#pragma once
#include "engine/objects/Object.hpp"

namespace vehicle_sim {

/// Settings and zoom state of one group of trackside (TV) cameras.
struct QVAI_TVCamera {
  FIELDS(QVAI_TVCamera)
  FIELD(int, tvCameraContainerIndex, 0);  ///< the active camera
  FIELD(bool, active, true);              ///< can be selected manually
  FIELD(bool, autoActive, true);          ///< can be selected by the automatic director
  FIELD(bool, useTVCameraRaycast, true);  ///< checks the line of sight to the car
  FIELD(bool, lookAtPlayer, true);        ///< otherwise at the leading car
  FIELD(bool, useChangeFOVDistance, true);
  FIELD(bool, useChangeFOVSpeed, true);
  FIELD(float, fovZoom, 1);
  FIELD(float, currentFOVDistance, 0.5f);  ///< 0.001 to 1, small when the car is far
  FIELD(float, zoomFOVDistanceSpeedIn, 0.2f);
  FIELD(float, zoomFOVDistanceSpeedOut, 0.2f);
  FIELD(float, zoomFOVDistanceSmooth, 0.95f);
  FIELD(float, currentFOVSpeed, 0);
  FIELD(float, currentFOV, 0);  ///< degrees
  FIELD(float, finalFOVParam, 0);
  FIELD(float, distanceIncrement, 5);
  FIELD(float, heightOffset_Player, 0);  ///< m above the camera mount
  FIELD(float, heightOffset_First, 2);
  FIELD(float, minimumFieldOfViewPlayer, 9);  ///< degrees
  FIELD(float, maximumFieldOfViewPlayer, 100);
  FIELD(float, minimumFieldOfViewFirst, 8);
  FIELD(float, maximumFieldOfViewFirst, 90);
  FIELD(float, switchParam_Player, 0.95f);  ///< the next camera takes over when it is closer by this factor
  FIELD(float, switchParam_First, 1.1f);
};

/// A group of trackside camera mounts.
class QVAI_TVCameraContainer : public engine::Component {
 public:
  FIELDS(QVAI_TVCameraContainer)
  FIELD(std::vector<engine::Ref<engine::Object>>, tvCameras);  ///< in driving order
  FIELD(QVAI_TVCamera, qvcTVCamera);
  FIELD(int, instanceIndex, 0);  ///< the path that it films
};

}  // namespace vehicle_sim
