#pragma once
#include <optional>

#include "vehicle_sim/ai/QVAICore_VehicleSettings.hpp"

/// Authoring tools that set up an AI driver's ray sensors. The game doesn't use them yet.
namespace vehicle_sim::SensorRig {

const char* GetRayName(RayIndex index);  ///< for display
void SetAll_on(QVAICore_VehicleSettings& settings, bool on);
/// Switches a pair on, unlinks it from its car and clears its readings. Its tuning stays.
void ResetRaycastVariables(QVAICore_VehicleRay& pair);
/// Replaces all pairs by untuned ones that are linked to `car`.
void InitRaycastVariables(QVAICore_VehicleSettings& settings, const Object& car, const QVAICore_LayerManager& layers);

/// A car that stands unrotated at the world origin.
struct CarBody {
  const Object& object;
  int layer;    ///< of its solid colliders
  Vec3 centre;  ///< of its bounds
  Vec3 extent;  ///< half their size
};
/// Moves the sensors, the children of `pivots`, onto the body's outline. Their positions must be fractions of the
/// extent before: (1, 0, 1) is the front right corner.
void SetupRayCastPivot(Object& pivots, const CarBody& body, const QVAICore_VehicleSettings& settings);
/// Casts a stack of parallel rays, `height` m tall, from `origin` along `offset`, and returns the nearest hit.
std::optional<Vec3> RayMethodContains(const CarBody& body, Vec3 origin, const Vec3& offset, float height);

}  // namespace vehicle_sim::SensorRig
