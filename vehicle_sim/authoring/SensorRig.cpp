/*
 * Puts the ray sensors of an AI driver onto the outline of its car. SetupRayCastPivot starts each
 * sensor a little outside the body, FindOutline probes inwards at many heights through
 * RayMethodContains, and ApplyLayout then shifts the point found by the sensor's name. The
 * sensors' positions are both input and result: they are read as fractions of the extent and
 * overwritten, so they must be set back to fractions before another run.
 */
#include "vehicle_sim/authoring/SensorRig.hpp"

#include "engine/physics/Physics.hpp"

namespace vehicle_sim::SensorRig {

namespace {

/// The name of a pair, and how its sensors are adjusted after they have been put on the outline.
struct PairLayout {
  const char* displayName;
  float outwards = 0;  ///< m
  float forwards = 0;  ///< m
  float widthScale = 1;
};
// Rows stand in the order of RayIndex and of its names, as GetRayName looks them up by value and
// ApplyLayout by the name's position. A row too few still compiles and leaves a null name.
constexpr PairLayout kLayouts[kRayPairCount] = {
    {"1 - Front center obstacle", 0.25f},
    {"2 - Front center vehicle", 0.2f, -0.05f},
    {"3 - Front oblique", 0, -0.01f},
    {"4 - Front parallel short", 0.1f, 0.1f},
    {"5 - Front parallel long", 0.6f, 0.3f},
    {"6 - Side front fwd", 0, 0.9f, 0.5f},
    {"7 - Side front", 0, -0.2f},
    {"8 - Side center", 0, -0.2f},
    {"9 - Side rear", 0, -0.05f},
    {"10 - Off Road", 0.75f, 1},
};

// A sensor is matched by its pair's name plus L or R; one that matches none stays where it is.
Vec3 ApplyLayout(const std::string& sensor, Vec3 position) {
  for (size_t i = 0; i < kRayPairCount; ++i) {
    const std::string pair = NamesOf(RayIndex{})[i];
    if (sensor != pair + "L" && sensor != pair + "R") continue;
    const float side = sensor.back() == 'L' ? -1 : 1;
    // The width is scaled before the outward shift, whose sign depends on the side. In the first
    // row, x = -0.8 on the left becomes -0.8 - 0.25 = -1.05.
    position.x = position.x * kLayouts[i].widthScale + side * kLayouts[i].outwards;
    position.z += kLayouts[i].forwards;
  }
  return position;
}

/// The outermost point of the body between `origin` and its vertical axis, moved a little inside.
Vec3 FindOutline(const CarBody& body, const Vec3& origin, float rayHeight) {
  constexpr int kStacks = 40;
  constexpr float kHeightRange = 4;    // m
  constexpr float kInset = 1.0f / 15;  // m
  const Vec3 inwards{body.centre.x - origin.x, 0, body.centre.z - origin.z};
  Vec3 outermost;
  // The heights run from 2 m below rayHeight to 1.9 m above it. Each is the signed height of a
  // whole stack of rays, so a negative one makes the stack go down from the origin.
  for (int i = 0; i < kStacks; ++i) {
    const float height = rayHeight + kHeightRange * (static_cast<float>(i) / kStacks - 0.5f);
    const std::optional<Vec3> hit = RayMethodContains(body, origin, inwards, height);
    if (!hit) continue;
    const Vec3 point = *hit + inwards.Normalized() * kInset;
    // Lengths count from the world origin, which is why the car has to stand there. Without a hit
    // the result stays zero.
    if (point.SquaredLength() > outermost.SquaredLength()) outermost = point;
  }
  return outermost;
}

}  // namespace

const char* GetRayName(RayIndex index) {
  const auto i = static_cast<size_t>(index);
  // A negative index turns into a huge size_t, so this one comparison catches it too.
  return i < kRayPairCount ? kLayouts[i].displayName : "no name";
}

void SetAll_on(QVAICore_VehicleSettings& settings, bool on) {
  for (QVAICore_VehicleRay& pair : settings.vehicleRay) pair.on = on;
}

void ResetRaycastVariables(QVAICore_VehicleRay& pair) {
  pair.on = true;
  pair.finalLengthOnVehicle = pair.finalLengthOnObstacle = 0;
  for (Ref<Object>& pivot : pair.pivots) pivot = {};
  for (RayParameters& side : pair.sides) side = {};
}

void InitRaycastVariables(QVAICore_VehicleSettings& settings, const Object& car, const QVAICore_LayerManager& layers) {
  settings.vehicleRay.assign(kRayPairCount, {});
  for (size_t i = 0; i < kRayPairCount; ++i) settings.vehicleRay[i].Link(static_cast<RayIndex>(i), car, layers);
}

void SetupRayCastPivot(Object& pivots, const CarBody& body, const QVAICore_VehicleSettings& settings) {
  constexpr float kStartOutside = 1.1f;  // times the extent
  // A yShift of 0.5 gives no lift, and 1 gives 2 * extent.y, the full height of the body.
  const float lift = 4 * body.extent.y * (settings.yShift - 0.5f);
  for (const auto& sensor : pivots.Children()) {
    Vec3 origin = body.centre + body.extent * sensor->LocalPosition() * kStartOutside;
    // Replaces the height that came from the sensor's fraction, so only its x and z matter.
    origin.y = body.centre.y - body.extent.y + settings.originYTranslation;
    const Vec3 outline = FindOutline(body, origin, settings.rayHeight);
    // The outline's height is dropped; the sensor's own up axis and the lift decide it.
    sensor->SetPosition(ApplyLayout(sensor->name, Vec3{outline.x, 0, outline.z} + sensor->Up() * lift));
  }
}

std::optional<Vec3> RayMethodContains(const CarBody& body, Vec3 origin, const Vec3& offset, float height) {
  constexpr int kRays = 20;
  auto& physics = body.object.GetWorld()->Get<engine::Physics>();
  const RayFilter filter{.layers = 1u << body.layer, .triggers = false};
  std::optional<RayHit> nearest;
  for (int i = 0; i < kRays; ++i) {
    // The ray is only as long as the offset, so nothing beyond its end can be hit.
    const RayHit hit = physics.Cast({origin, offset.Normalized(), offset.Length()}, filter);
    if (hit && (!nearest || hit.distance < nearest->distance)) nearest = hit;
    // With a height of 2 m the rays are 0.1 m apart, and the last one is 1.9 m above the first.
    origin.y += height / kRays;
  }
  if (!nearest) return std::nullopt;
  return nearest->point;
}

}  // namespace vehicle_sim::SensorRig
