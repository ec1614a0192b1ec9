#pragma once
#include "engine/objects/Component.hpp"

namespace vehicle_sim {

/// The part of a driver's state that other drivers' sensors can read: its braking and its avoidance steering.
class QVAICore_ExposedElements : public engine::Component {
 public:
  FIELDS(QVAICore_ExposedElements)
  float brakeInput = 0;
  float totalRaycastSteeringInputL = 0;
  float totalRaycastSteeringInputR = 0;
};

}  // namespace vehicle_sim
