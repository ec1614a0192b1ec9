#pragma once
#include "engine/objects/Component.hpp"

namespace vehicle_sim {

/// What other drivers can see of a driver's mind: that it brakes, and to which side it must make room.
class QVAICore_ExposedElements : public engine::Component {
 public:
  FIELDS(QVAICore_ExposedElements)
  float brakeInput = 0;
  float totalRaycastSteeringInputL = 0, totalRaycastSteeringInputR = 0;
};

}  // namespace vehicle_sim
