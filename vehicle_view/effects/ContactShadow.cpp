#include "vehicle_view/effects/ContactShadow.hpp"

#include "engine/render/DrawList.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

namespace {

constexpr float kLift = 0.015f;  // m, against z-fighting
constexpr size_t kWheels = 4;
using Patches = std::array<Vec3, kWheels>;

/// Where the tyres touch the ground; none unless the car has four wheel models.
std::optional<Patches> ContactPatches(const vehicle_sim::QVC_Main& car) {
  if (car.qvc_wheels.size() != kWheels) return std::nullopt;
  const Object& body = car.GetObject();
  Patches patches;
  for (size_t i = 0; i < kWheels; ++i) {
    const vehicle_sim::QVC_Wheel* wheel = car.qvc_wheels[i].Get();
    if (!wheel || !wheel->wheelModel) return std::nullopt;
    const float toCentre = (wheel->isRight ? -0.5f : 0.5f) * wheel->width;  // a model's origin is its outer face
    patches[i] = wheel->wheelModel->Position() + body.Right() * toCentre + body.Up() * (kLift - wheel->radius);
  }
  return patches;
}

}  // namespace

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

  Vec3 middle = car.Position() + car.Up() * kLift;
  Vec3 forward = car.Forward();
  Vec3 right = car.Right();
  const std::optional<Patches> patches = car_ ? ContactPatches(*car_) : std::nullopt;
  if (patches) {
    const auto& [frontLeft, frontRight, rearLeft, rearRight] = *patches;
    middle = (frontLeft + frontRight + rearLeft + rearRight) / kWheels;
    forward = (frontLeft + frontRight - rearLeft - rearRight).Normalized();
    right = (frontRight + rearRight - frontLeft - rearLeft).Normalized();
  }
  middle += forward * centre;

  std::array<QuadVertex, 4 * (kWheels + 1)> vertices;
  auto vertex = vertices.begin();
  const auto addBlob = [&](const Vec3& position, Vec2 halfSize) {
    for (const Vec2 uv : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{1, 1}}) {
      const Vec3 corner = position + right * (uv.x * halfSize.x) + forward * (uv.y * halfSize.y);
      *vertex++ = {.position = list.BiasTowardsEye(corner),
                   .uv = uv,
                   .color = ToPixel({0, 0, 0, kOpacity * opacity_}),
                   .round = 0};
    }
  };
  addBlob(middle, size / 2 + kSoftEdge);
  if (patches)
    for (const Vec3& patch : *patches) addBlob(patch, kTyreHalfSize);
  list.AddQuads(*this, std::span(vertices.begin(), vertex), nullptr, middle);
}

}  // namespace vehicle_view
