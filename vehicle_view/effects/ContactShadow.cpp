#include "vehicle_view/effects/ContactShadow.hpp"

#include "engine/render/DrawList.hpp"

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
  constexpr size_t kWheels = 4;    // front left, front right, rear left, rear right
  constexpr float kLift = 0.015f;  // m, against z-fighting
  constexpr float kBodyOpacity = 0.92f;
  constexpr Vec2 kSoftEdge{0.42f, 0.5f};     // m beyond the body
  constexpr Vec2 kTyreHalfSize{0.3f, 0.5f};  // m
  if (!car_ || list.IsShadowPass() || car_->qvc_wheels.size() != kWheels || opacity_ < 0.01f) return;
  const Object& car = GetObject();
  if (!list.IsVisible(car.Position(), size.y)) return;

  std::array<Vec3, kWheels> patches;
  for (size_t i = 0; i < kWheels; ++i) {
    const vehicle_sim::QVC_Wheel* wheel = car_->qvc_wheels[i].Get();
    if (!wheel || !wheel->wheelModel) return;
    const float toCentre = (wheel->isRight ? -0.5f : 0.5f) * wheel->width;  // a model's origin is its outer face
    patches[i] = wheel->wheelModel->Position() + car.Right() * toCentre + car.Up() * (kLift - wheel->radius);
  }
  const Vec3 forward = (patches[0] + patches[1] - patches[2] - patches[3]).Normalized();
  const Vec3 right = (patches[1] + patches[3] - patches[0] - patches[2]).Normalized();
  const Vec3 middle = (patches[0] + patches[1] + patches[2] + patches[3]) / kWheels + forward * centre;

  std::array<QuadVertex, 4 * (kWheels + 1)> vertices;
  auto vertex = vertices.begin();
  const auto addBlob = [&](const Vec3& position, Vec2 halfSize, float opacity) {
    for (const Vec2 uv : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{1, 1}}) {
      const Vec3 corner = position + right * (uv.x * halfSize.x) + forward * (uv.y * halfSize.y);
      *vertex++ = {.position = list.BiasTowardsEye(corner),
                   .uv = uv,
                   .color = ToPixel({0, 0, 0, opacity * opacity_}),
                   .round = 0};
    }
  };
  addBlob(middle, size / 2 + kSoftEdge, kBodyOpacity);
  for (const Vec3& patch : patches) addBlob(patch, kTyreHalfSize, kBodyOpacity);
  list.AddQuads(*this, vertices, nullptr, middle);
}

}  // namespace vehicle_view
