#include "vehicle_view/race/NightLights.hpp"

#include <algorithm>

#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"
#include "vehicle_view/effects/GroundPose.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

namespace {

/// An elliptical patch of light, in metres of the car's space.
struct RoadGlow {
  Vec2 centre;
  Vec2 halfSize;
  Color color;
  float whenBraking = 1;  ///< factor on its opacity
};

constexpr RoadGlow kRoadGlows[] = {
    {{0, 13}, {5.5f, 11}, {1, 0.96f, 0.86f, 0.22f}},
    {{-0.8f, 6.5f}, {1.5f, 4.5f}, {1, 0.96f, 0.86f, 0.17f}},
    {{0.8f, 6.5f}, {1.5f, 4.5f}, {1, 0.96f, 0.86f, 0.17f}},
    {{0, -2.8f}, {1.7f, 1.3f}, {1, 0.03f, 0.02f, 0.24f}, 2.2f},
};
constexpr float kGlowRadius = 25;   // m; bounds all of them
constexpr float kGlowLift = 0.07f;  // m
/// The decals rise away from the car, or they would dip under the road where it goes uphill.
constexpr float kGlowSlope = 0.015f;

}  // namespace

void NightLights::Add(Object& car) {
  cars_.emplace_back(car);
  auto* controller = car.Get<vehicle_sim::QVC_Main>();
  if (!controller) return;
  controller->lights.vehicleLights[vehicle_sim::lowBeam].lightSpotOn = false;
  while (controller->lights.lightsStatus != vehicle_sim::LightsStatus::lowBeamON) controller->ButtonLightsPressed();
}

void NightLights::Frame() {
  if (!race_) race_ = GetWorld().Find<vehicle_sim::QVAI_SceneManager>();
  if (!race_) return;
  std::erase_if(cars_, [](const Ref<Object>& car) { return !car; });
  for (const Ref<Object>& car : race_->spawnedVehicles)
    if (car && std::find(cars_.begin(), cars_.end(), car) == cars_.end()) Add(*car);
}

void NightLights::Draw(DrawList& list) {
  if (list.IsShadowPass()) return;
  vertices_.clear();
  for (const Ref<Object>& car : cars_) {
    if (!car || !list.IsVisible(car->Position(), kGlowRadius)) continue;
    const auto* controller = car->Get<vehicle_sim::QVC_Main>();
    if (controller && !controller->lights.vehicleLights[vehicle_sim::lowBeam].mainLightOn) continue;
    const float braking = controller ? controller->lights.vehicleLights[vehicle_sim::brake].smoothedMainIntensity : 0;
    const GroundPose ground(*car, controller);  // a braking car's own plane runs into the road
    for (const RoadGlow& glow : kRoadGlows) {
      const Pixel color =
          ToPixel(glow.color.WithAlpha(glow.color.a * strength * Lerp(1.0f, glow.whenBraking, braking)));
      for (const Vec2 uv : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{1, 1}}) {
        const Vec2 corner = glow.centre + glow.halfSize * uv;
        const Vec3 position = ground.middle + ground.right * corner.x + ground.forward * corner.y +
                              Vec3::kUp * (kGlowLift + kGlowSlope * std::abs(corner.y));
        vertices_.push_back({.position = position, .uv = uv, .color = color, .lit = 0, .additive = 255});
      }
    }
  }
  if (!vertices_.empty()) list.AddQuads(*this, vertices_, nullptr, vertices_.back().position);
}

}  // namespace vehicle_view
