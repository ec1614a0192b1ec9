#include "vehicle_view/race/NightLights.hpp"

#include <algorithm>
#include <array>
#include <span>

#include "engine/physics/Physics.hpp"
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
constexpr size_t kRoadRows = 11;    // of the road under them
constexpr float kGlowLift = 0.03f;  // m; more would show on the tyres of the cars ahead

/// A line across the road, `along` metres ahead of a car.
struct RoadRow {
  float along;
  Vec3 middle;
  Vec3 right;
};

/// The road under all of a car's patches, over crests and dips.
std::array<RoadRow, kRoadRows> RoadAlong(const GroundPose& ground, const vehicle_sim::QVC_Main* car) {
  constexpr float kFirst = -4.5f;  // m
  constexpr float kStep = 3;       // m
  constexpr float kMaxRise = 3;    // m from the plane that the car stands on
  std::array<RoadRow, kRoadRows> rows;
  auto* physics = car ? car->GetWorld().FindService<Physics>() : nullptr;
  for (size_t i = 0; i < rows.size(); ++i) {
    const float along = kFirst + kStep * static_cast<float>(i);
    rows[i] = {along, ground.middle + ground.forward * along, ground.right};
    if (!physics) continue;
    const Ray down{rows[i].middle + Vec3::kUp * kMaxRise, -Vec3::kUp, 2 * kMaxRise};
    if (const RayHit road = physics->Cast(down, {.layers = 1u << car->kit->layers->layerRoad}))
      rows[i] = {along, road.point, ProjectOnPlane(ground.right, road.normal)};
  }
  return rows;
}

/// Adds the patch in strips from row to row.
void AddGlow(const RoadGlow& glow, const Pixel& color, std::span<const RoadRow> road,
             std::vector<QuadVertex>& vertices) {
  for (size_t i = 1; i < road.size(); ++i) {
    const RoadRow& last = road[i - 1];
    const RoadRow& next = road[i];
    const float start = std::max(last.along, glow.centre.y - glow.halfSize.y);
    const float end = std::min(next.along, glow.centre.y + glow.halfSize.y);
    if (start >= end) continue;
    for (const Vec2 corner : {Vec2{-1, start}, Vec2{1, start}, Vec2{-1, end}, Vec2{1, end}}) {
      const float aside = glow.centre.x + glow.halfSize.x * corner.x;
      const Vec3 onRoad = Lerp(last.middle + last.right * aside, next.middle + next.right * aside,
                               InverseLerp(last.along, next.along, corner.y));
      const Vec2 uv{corner.x, (corner.y - glow.centre.y) / glow.halfSize.y};
      vertices.push_back(
          {.position = onRoad + Vec3::kUp * kGlowLift, .uv = uv, .color = color, .lit = 0, .additive = 255});
    }
  }
}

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
    const auto road = RoadAlong(ground, controller);
    for (const RoadGlow& glow : kRoadGlows) {
      const Pixel color =
          ToPixel(glow.color.WithAlpha(glow.color.a * strength * Lerp(1.0f, glow.whenBraking, braking)));
      AddGlow(glow, color, road, vertices_);
    }
  }
  if (!vertices_.empty()) list.AddQuads(*this, vertices_, nullptr, vertices_.back().position);
}

}  // namespace vehicle_view
