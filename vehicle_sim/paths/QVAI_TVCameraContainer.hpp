#pragma once
#include "engine/objects/Object.hpp"

namespace vehicle_sim {

/// How the posts of a group show the race, and where they are with it.
struct QVAI_TVCamera {
  FIELDS(QVAI_TVCamera)
  FIELD(int, tvCameraContainerIndex, 0);  ///< the post in use
  FIELD(bool, active, true);              ///< may be chosen by hand
  FIELD(bool, autoActive, true);          ///< may be chosen by itself
  FIELD(bool, useTVCameraRaycast, true);  ///< looks whether something hides the car
  FIELD(bool, lookAtPlayer, true);        ///< else at the car in front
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
  FIELD(float, heightOffset_Player, 0);  ///< m above the post
  FIELD(float, heightOffset_First, 2);
  FIELD(float, minimumFieldOfViewPlayer, 9);  ///< degrees
  FIELD(float, maximumFieldOfViewPlayer, 100);
  FIELD(float, minimumFieldOfViewFirst, 8);
  FIELD(float, maximumFieldOfViewFirst, 90);
  FIELD(float, switchParam_Player, 0.95f);  ///< the next post takes over when it is nearer by this factor
  FIELD(float, switchParam_First, 1.1f);
};

/// A group of posts beside a track, from which the race is filmed.
class QVAI_TVCameraContainer : public engine::Component {
 public:
  FIELDS(QVAI_TVCameraContainer)
  FIELD(std::vector<engine::Ref<engine::Object>>, tvCameras);  ///< in driving order
  FIELD(QVAI_TVCamera, qvcTVCamera);
  FIELD(int, instanceIndex, 0);  ///< the path that it stands at
};

}  // namespace vehicle_sim
