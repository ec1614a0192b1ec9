#include "vehicle_view/effects/ContactShadow.hpp"

#include "engine/render/DrawList.hpp"
#include "vehicle_view/effects/GroundPose.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

void ContactShadow::Start() {
  car_ = GetObject().Get<vehicle_sim::QVC_Main>();
}

void ContactShadow::Frame() {
  constexpr float kFadeRate = 12;  // 1/s
  if (!car_) return;
  const bool isSimulated = car_->IsOn() && !car_->vehicleRigidbody->kinematic;
  const bool isAirborne = isSimulated && car_->numWheelGrounded < 2;
  vehicle_sim::Ease(opacity_, isAirborne ? 0.0f : 1.0f, GetWorld().Delta() * kFadeRate);
}

void ContactShadow::Draw(DrawList& list) {
  constexpr float kOpacity = 0.92f;
  constexpr Vec2 kSoftEdge{0.42f, 0.5f};     // m beyond the body
  constexpr Vec2 kTyreHalfSize{0.3f, 0.5f};  // m
  const Object& car = GetObject();
  if (list.IsShadowPass() || opacity_ < 0.01f || !list.IsVisible(car.Position(), size.y)) return;

  const GroundPose ground(car, car_);
  const Vec3 middle = ground.middle + ground.forward * centre;
  std::array<QuadVertex, 4 * (GroundPose::kWheels + 1)> vertices;
  auto vertex = vertices.begin();
  const auto addBlob = [&](const Vec3& position, Vec2 halfSize) {
    for (const Vec2 uv : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{1, 1}}) {
      const Vec3 corner = position + ground.right * (uv.x * halfSize.x) + ground.forward * (uv.y * halfSize.y);
      *vertex++ = {.position = list.BiasTowardsEye(corner),
                   .uv = uv,
                   .color = ToPixel({0, 0, 0, kOpacity * opacity_}),
                   .round = 0};
    }
  };
  addBlob(middle, size / 2 + kSoftEdge);
  if (ground.hasPatches)
    for (const Vec3& patch : ground.patches) addBlob(patch, kTyreHalfSize);
  list.AddQuads(*this, std::span(vertices.begin(), vertex), nullptr, middle);
}

}  // namespace vehicle_view
