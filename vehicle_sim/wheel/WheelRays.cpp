// Contact detection: casts a fan of rays around the tyre and sorts the hits into sectors.
#include "vehicle_sim/wheel/Q3DW_WheelCollider.hpp"

namespace vehicle_sim {

// Each sector spans 90 degrees, unless the tuning narrows front and rear or extends top and bottom over disabled
// neighbours.
bool Q3DW_WheelCollider::IsInSector(ContactKind kind, float alpha) const {
  constexpr float kQuarter = kPi / 2;
  constexpr float kEighth = kPi / 4;
  const bool narrow = tuning.reduceHorizontalAngle;
  // Measured from the vertical: the rear sector runs from 45 to 135 degrees, or from 78.75 to
  // 101.25 when narrowed.
  const float half = narrow ? kPi * 7 / 16 : kEighth;
  if (kind == kFront) return alpha > kPi + half && alpha < 2 * kPi - half;
  if (kind == kRear) return alpha > half && alpha < kPi - half;

  // Undoes the offset that UpdateQVSParamSize subtracts, so the angle is back in the range from 0
  // to a full turn, and the top and bottom sectors tilt with the fan.
  const float angle = alpha + tuning.angleOffset;
  const bool front = tuning.activeCollision[kFront];
  const bool rear = tuning.activeCollision[kRear];
  const bool extend = tuning.extendVerticalAngleWhenHorizontalOff;
  // Narrowed and without an offset, the bottom reaches to about 84 degrees while the rear starts
  // at 78.75, so one ray can belong to two sectors.
  const float narrowGap = kind == kBottom ? kPi / 32 : kPi / 16;
  const float gap = narrow ? narrowGap : kEighth;
  const float rearGap = extend && !rear ? 0 : gap;    // beside the rear quarter
  const float frontGap = extend && !front ? 0 : gap;  // beside the front quarter
  // The bottom sector straddles angle 0, hence the "or".
  if (kind == kBottom) return angle < kQuarter - rearGap || angle > 3 * kQuarter + frontGap;
  return angle > kQuarter + rearGap && angle < 3 * kQuarter - frontGap;
}

void Q3DW_WheelCollider::UpdateQVSParamSize() {
  const auto count = static_cast<size_t>(RaySize());
  // Rebuilding wipes the contacts and shifts kept in the rays, so it happens only on request or
  // when the count changes.
  if (!updateRay_ && rays_.size() == count) return;
  updateRay_ = false;
  rays_.assign(count, {});
  active_.clear();
  if (!UsesRaycasts()) {
    // The builtin wheel's single contact is kept in one ray that is never cast, so the tyre code
    // can treat both modes alike.
    rays_[0].isActive = true;
    rays_[0].is[kBottom] = true;
    active_.push_back(0);
    return;
  }
  const int around = tuning.longitudinalResolution;
  const int across = tuning.LateralResolution;
  // A tyre 0.2 m wide gets two rays at ±0.075 m, or three at -0.09, 0 and 0.09 m.
  const float span = width_ * (across == 2 ? 0.75f : 0.9f);  // between the outermost rays
  for (int i = 0; i < around; ++i)
    for (int j = 0; j < across; ++j) {
      const auto index = static_cast<uint16_t>(i * across + j);
      Q3DW_ColliderParameters& ray = rays_[index];
      ray.lateral = across == 1 ? 0 : span * (static_cast<float>(j) / static_cast<float>(across - 1) - 0.5f);
      ray.radius = Radius(ray.lateral);
      ray.alpha = static_cast<float>(i) * (2 * kPi / static_cast<float>(around)) - tuning.angleOffset;
      ray.towardsHub = {0, std::cos(ray.alpha), std::sin(ray.alpha)};
      for (ContactKind kind : {kFront, kRear, kBottom, kTop}) {
        ray.is[kind] = IsInSector(kind, ray.alpha);
        // Sector membership is recorded even for disabled sectors; a ray is cast if at least one
        // of its sectors is enabled.
        ray.isActive |= ray.is[kind] && tuning.activeCollision[kind];
      }
      if (ray.isActive) active_.push_back(index);
    }
  // Both arrays run parallel to active_, not to rays_, so entry i belongs to ray active_[i].
  casts_.resize(active_.size());
  hits_.resize(active_.size());
}

void Q3DW_WheelCollider::SetContact(Q3DW_ColliderParameters& ray, ContactKind kind, const RayHit& hit,
                                    float penetration) {
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  contact.isGrounded = isGrounded_[kind] = true;
  contact.penetration = penetration;
  contact.collider = hit.collider;
  contact.point = hit.point;
  contact.normal = hit.normal;
  // On level ground the two directions equal the mount's forward and right; on a slope they follow
  // the surface.
  contact.forwardDir = Cross(mount_.right, hit.normal);
  contact.sidewaysDir = Cross(hit.normal, mount_.forward);
  ++numGrounded_;
}

/// Vertical penetration is measured from full droop, longitudinal penetration from the current hub. `fromHub` is the
/// hit relative to the hub.
void Q3DW_WheelCollider::ClassifyHit(Q3DW_ColliderParameters& ray, const RayHit& hit, const Vec3& fromHub) {
  const auto accepts = [&](ContactKind kind) { return ray.is[kind] && tuning.activeCollision[kind]; };
  if (accepts(kBottom) || accepts(kTop)) {
    // Adding the displacement makes the result independent of where the hub is now. With 0.2 m of
    // suspension distance, a hub at -0.05 and a 0.3 m tyre just touching below, the depth is -0.3
    // - 0.05 + 0.2 + 0.3 = 0.15, and subtracting 0.2 gives -0.05 again.
    const float depth = mount_.ToLocal(fromHub + displacement_).y + suspensionDistance_ + ray.towardsHub.y * ray.radius;
    if (accepts(kBottom) && depth > 0) SetContact(ray, kBottom, hit, depth);
    if (accepts(kTop) && depth < 0) SetContact(ray, kTop, hit, depth);
  }
  if (accepts(kFront) || accepts(kRear)) {
    // The sign is the way the hub gets pushed: an obstacle 0.28 m behind a 0.3 m tyre gives +0.02,
    // the same one in front -0.02.
    const float depth = mount_.ToLocal(fromHub).z + ray.towardsHub.z * ray.radius;
    // A surface met at a slant counts for less: with its normal 60 degrees off the ray, the depth
    // is halved.
    const float alignment = std::abs(Dot(hit.normal, fromHub.Normalized()));
    if (accepts(kFront) && depth < 0) SetContact(ray, kFront, hit, alignment * depth);
    if (accepts(kRear) && depth > 0) SetContact(ray, kRear, hit, alignment * depth);
  }
}

void Q3DW_WheelCollider::UpdateSuspensionQVS() {
  UpdateQVSParamSize();
  // Starting beyond the hub on the far side lets a ray meet surfaces that are already close to the
  // hub. Its length grows by the same amount, so the reach from the hub stays the same.
  const float rayOffset = tuning.translateRayFomWheelCenter ? centerRadius_ * tuning.centerRadiusMult : 0;
  const Vec3 hub = mount_.position + displacement_ + mount_.ToWorld(center);
  constexpr float kReach = 3;  // tyre radii
  for (size_t i = 0; i < active_.size(); ++i) {
    const Q3DW_ColliderParameters& ray = rays_[active_[i]];
    const Vec3 towardsHub = mount_.ToWorld(ray.towardsHub);
    casts_[i] = {hub + mount_.right * ray.lateral + towardsHub * rayOffset, -towardsHub,
                 rayOffset + kReach * ray.radius};
  }
  const RayFilter filter{.layers = tuning.layerMask, .triggers = false, .ignore = body_.Get()};
  GetWorld().Get<engine::Physics>().CastBundle(casts_, filter, hits_.data());
  UpdateSuspensionNext(rayOffset);
}

/// Turns ray hits into contacts and the hub position. The rays started `rayOffset` m behind the hub.
void Q3DW_WheelCollider::UpdateSuspensionNext(float rayOffset) {
  numGrounded_ = 0;
  isGrounded_ = {};
  PerKind<float> deepest{};
  float vertical = 0;
  float forward = 0;
  for (size_t i = 0; i < active_.size(); ++i) {
    Q3DW_ColliderParameters& ray = rays_[active_[i]];
    for (int kind = 0; kind < kContactKinds; ++kind) {
      if (!ray.is[kind]) continue;
      Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
      // Cleared before the hit test, so a ray that misses doesn't keep last step's contact.
      contact.isGrounded = false;
      contact.penetration = 0;
      contact.collider = {};
      contact.normal = {};
    }
    // A miss leaves the ray's shifts alone, so the next hit compares with the last one.
    if (!hits_[i]) continue;
    ClassifyHit(ray, hits_[i], casts_[i].direction * (hits_[i].distance - rayOffset));

    const auto depth = [&](ContactKind kind) { return ray.Penetration(kind); };
    ray.shiftVerticalPrev = std::exchange(ray.shiftVertical, depth(kTop) + depth(kBottom));
    ray.shiftForwardPrev = std::exchange(ray.shiftForward, depth(kRear) + depth(kFront));
    vertical += ray.shiftVertical;
    forward += ray.shiftForward;
    for (ContactKind kind : {kBottom, kRear}) deepest[kind] = std::max(deepest[kind], depth(kind));
    // Top and front penetrations are negative, so their deepest is the minimum.
    for (ContactKind kind : {kTop, kFront}) deepest[kind] = std::min(deepest[kind], depth(kind));
  }
  // A ray that touches in two sectors counts twice; the floor of 1 gives zero shifts when nothing
  // touches.
  const float count = static_cast<float>(std::max(numGrounded_, 1));
  verticalShift_ = vertical / count;
  forwardShift_ = forward / count;

  const float maxDroop = -suspensionDistance_ / 2;
  const float height = deepest[kBottom] + deepest[kTop] - suspensionDistance_;
  // Replaces the flag from SetContact, since the long rays also find ground that the drooping tyre
  // can't reach. With a suspension distance of 0.4 m, a depth of 0.15 gives -0.25, below the -0.2
  // limit, so the wheel is in the air; 0.25 gives -0.15 and is grounded.
  isGrounded_[kBottom] = height >= maxDroop;
  // The next rays start from the mean of the contacts, while the visible hub follows the deepest.
  // The centre is added only to the hub here, because UpdateSuspensionQVS adds it to the ray
  // origin itself.
  displacement_ = mount_.ToWorld({0, std::max(maxDroop, verticalShift_ - suspensionDistance_), forwardShift_});
  pivot_ = Vec3{0, std::max(maxDroop, height), deepest[kRear] + deepest[kFront]} + center;
}

void Q3DW_WheelCollider::UpdateSuspensionBuiltin() {
  UpdateQVSParamSize();
  constexpr float kFollowRate = 0.85f;  // per step
  constexpr float kFadeRate = 0.9f;
  Q3DW_ColliderParameters::Contact& contact = rays_[0].contacts[kBottom];
  const BuiltinWheel* wheel = builtinWheelCollider.Get();
  if (wheel) {
    Pose hub;
    wheel->GetWorldPose(hub.position, hub.rotation);
    pivot_ = GetObject().ToLocal(hub.position);  // the rim and tyre colliders follow it
  }
  if (wheel && wheel->IsGrounded()) {
    const WheelContact& found = wheel->Contact();
    // SetContact increments the count, so resetting it first keeps it at 1.
    numGrounded_ = 0;
    // The point is moved ahead by the distance that the mount covers in one step. Penetration
    // stays 0 because the builtin wheel carries the load.
    SetContact(rays_[0], kBottom, {found.collider.Get(), found.point + wheelVelocity_ * step_, found.normal, 0}, 0);
    Ease(force_[kBottom], found.normal * found.force * tuning.builtinStiffness_Param, dt_ * kFollowRate);
    return;
  }
  Ease(force_[kBottom], Vec3{}, dt_ * kFadeRate);
  // Until the force has faded below 0.1 N, the wheel still counts as grounded and keeps its last
  // collider and normal.
  if (force_[kBottom].Length() >= 0.1f) return;  // the last contact fades away
  force_[kBottom] = {};
  contact.isGrounded = isGrounded_[kBottom] = false;
  contact.collider = {};
  contact.normal = {};
  numGrounded_ = 0;
}

/// Reports the deepest contact of each sector.
void Q3DW_WheelCollider::UpdateReportedHit() {
  hit_.forwardDir = mount_.forward;
  hit_.sidewaysDir = mount_.right;
  if (!UsesRaycasts() && builtinWheelCollider && isGrounded_[kBottom]) {
    hit_.forwardDir = builtinWheelCollider->Contact().forward;
    hit_.sidewaysDir = builtinWheelCollider->Contact().sideways;
  }
  PerKind<const Q3DW_ColliderParameters*> chosen{};
  for (uint16_t index : active_) {
    const Q3DW_ColliderParameters& ray = rays_[index];
    for (ContactKind kind : kAllKinds) {
      if (!ray.Touches(kind)) continue;
      const auto* best = chosen[kind];
      // Compares magnitudes because the top and front are negative. On a tie the later ray wins.
      if (!best || std::abs(ray.contacts[kind].penetration) >= std::abs(best->contacts[kind].penetration))
        chosen[kind] = &ray;
      break;  // a ray counts for its first touching sector only
    }
  }
  for (ContactKind kind : kAllKinds) {
    WheelContactPoint& found = hit_.At(kind);
    // Both tests are needed: the droop limit can clear the bottom flag although a ray touches, and
    // a grounded sector can lack a chosen ray when its rays were counted for another.
    if (!isGrounded_[kind] || !chosen[kind]) {
      if (found.collider.IsSet()) found = {};
      continue;
    }
    const Q3DW_ColliderParameters::Contact& contact = chosen[kind]->contacts[kind];
    found.collider = contact.collider;
    // Removes the offset from the hub along the axle, so a hit by an outer ray 0.09 m to the right
    // is reported in the wheel's middle plane.
    found.point =
        contact.point - mount_.right * Dot(contact.point - mount_.position - mount_.ToWorld(pivot_), mount_.right);
    found.normal = contact.normal;
    found.force = force_[kind];
    found.forwardSlip = contact.forwardSlip;
    found.sidewaysSlip = chosen[kind]->sidewaysSlip;
  }
}

}  // namespace vehicle_sim
