// Convex colliders around a raycast wheel: they keep it out of walls and kerbs, but provide no suspension or grip.
#include "vehicle_sim/wheel/Q3DW_WheelCollider.hpp"

namespace vehicle_sim {

/// A closed band around the wheel.
std::vector<Vec3> Q3DW_WheelCollider::GenerateRimMesh() const {
  constexpr int kSegments = 20;
  const float half = tuning.colliderWidthFactor * width_ / 2;
  // The tyre's radius is taken at the band's own edge, so a narrower band follows the tread's
  // profile there.
  const float radius = Radius(half) * tuning.colliderRadiusFactor;
  std::vector<Vec3> points;
  for (int i = 0; i < kSegments; ++i) {
    const float angle = static_cast<float>(i) * 2 * kPi / kSegments;
    for (float side : {-half, half}) points.push_back({side, radius * std::sin(angle), radius * std::cos(angle)});
  }
  return points;
}

/// A cap over the upper half, pulled in behind.
std::vector<Vec3> Q3DW_WheelCollider::GenerateTopTireMesh() const {
  constexpr int kSegments = 16;
  const float tilt = tuning.topColliderAngleOffset + tuning.angleOffset;
  const float half = width_ / 2;
  const float edge = Radius(half);
  // Angle 0 points forward here and a quarter turn points up. With front contacts on, the cap
  // starts 36 degrees up instead of about 14.
  const float start = tuning.activeCollision[kFront] ? kPi / 5 : 0.25f;  // radians above the front
  constexpr float kPulledIn = 0.2f;                                      // fraction of the radius
  std::vector<Vec3> points;
  const auto add = [&](float angle, float radius) {
    for (float side : {-half, half})
      points.push_back({side, radius * std::sin(tilt + angle), radius * std::cos(tilt + angle)});
  };
  add(0, edge / 2);
  for (int i = 0; i < kSegments; ++i) {
    const float angle = start + static_cast<float>(i) * kPi / kSegments;
    // With a start of 36 degrees, steps 0 to 9 lie on the tyre's edge, and steps 10 to 15, beyond
    // 144 degrees, shrink to a fifth of it.
    add(angle, angle <= kPi - start ? edge : edge * kPulledIn);
  }
  return points;
}

void Q3DW_WheelCollider::ReplaceHull(Ref<MeshCollider>& slot, const char* name, std::vector<Vec3> points) {
  if (slot) GetWorld().Destroy(slot->GetObject(), true);
  // Cleared before the early return, so an empty point list simply removes the hull.
  slot = {};
  if (points.empty()) return;
  Object& object = GetObject().AddChild(name);
  object.layer = tuning.layerVehicle;
  auto& collider = object.Add<MeshCollider>();
  collider.convex = true;
  collider.material = "Rim";
  collider.points = std::move(points);
  slot = collider;
}

void Q3DW_WheelCollider::UpdateRimCollider() {
  ReplaceHull(rim_, "Rim Mesh Collider", tuning.useRimCollider && width_ > 0 ? GenerateRimMesh() : std::vector<Vec3>());
}

void Q3DW_WheelCollider::UpdateTopTireCollider() {
  ReplaceHull(topTire_, "Top collider",
              tuning.useTopWheelCollider && width_ > 0 ? GenerateTopTireMesh() : std::vector<Vec3>());
  // The switch acts on the hull's object, which has just been replaced, so it has to be applied
  // again.
  SwitchTopTireCollider();
}

void Q3DW_WheelCollider::SwitchTopTireCollider() {
  // In builtin mode RaySize is 1, so the cap stays on there whatever the top sector's setting.
  if (topTire_) topTire_->GetObject().SetActive(!tuning.activeCollision[kTop] || RaySize() < 2);
}

void Q3DW_WheelCollider::UpdateOthersCollidersPosition() {
  for (MeshCollider* slot : {rim_.Get(), topTire_.Get()}) {
    if (!slot) continue;
    // The hulls are children of the mount, so the hub position in mount space fits directly. They
    // steer with the wheel but don't spin.
    slot->GetObject().SetLocalPosition(pivot_);
    slot->GetObject().SetLocalRotation(Quat::AxisAngle(Vec3::kUp, steeringAngle));
  }
}

}  // namespace vehicle_sim
