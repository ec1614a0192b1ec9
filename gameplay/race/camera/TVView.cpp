/*
 * Picks a trackside post for the followed car, hangs the camera root on it, then zooms and aims.
 * Each frame tests the line of sight first, then chooses the post, moves the root, zooms and
 * finally aims, since each step uses what the earlier ones set. Aiming also decides whether the
 * car has been hidden too long, which the next frame's choice of post reads. The post index and
 * zoom live in the group's settings, while timers and distances are kept in the view. Choosing the
 * leader is independent of this path.
 */
#include "gameplay/race/camera/TVView.hpp"

#include "engine/physics/Physics.hpp"
#include "gameplay/race/camera/Views.hpp"

namespace gameplay {

using engine::Object;
using engine::Vec3;
using vehicle_sim::QVAI_TVCamera;

namespace {

// Stays above zero because UpdateZoom only multiplies and divides the factor, so a zero could
// never grow again.
constexpr float kMinDistanceFactor = 0.001f;
constexpr double kAimGraceTime = 0.25;  // s that a hidden car is still followed
constexpr double kLostTime = 0.75;      // s after which another post takes over
constexpr double kMinShotTime = 1.5;    // s

int PostCount(const TVView::Shot& shot) {
  return static_cast<int>(shot.group.tvCameras.size());
}

// Refers into the group itself, so assigning to the result switches the post for everything that
// uses this group.
int& CurrentPost(const TVView::Shot& shot) {
  return shot.group.qvcTVCamera.tvCameraContainerIndex;
}

// Wraps round: with 3 posts, 2 is followed by 0.
int GetNextTVCamera(const TVView::Shot& shot, int index) {
  return (index + 1) % PostCount(shot);
}

// Does no range check; Update brings a stale index back to 0 before it gets here.
Object& Post(const TVView::Shot& shot, int index) {
  return *shot.group.tvCameras[static_cast<size_t>(index)];
}

/// Heights are ignored, so that a tall post does not count as a distant one.
float DistanceToPost(const TVView::Shot& shot, int index, const Vec3& from) {
  const Vec3 offset = Post(shot, index).Position() - from;
  return std::hypot(offset.x, offset.z);
}

// Shared by SeesCar and MoveToCurrentPost, so that the rays start at the height the camera is
// given.
Vec3 LensOffset(const QVAI_TVCamera& settings) {
  return Vec3::kUp * (settings.lookAtPlayer ? settings.heightOffset_Player : settings.heightOffset_First);
}

/// Line of sight, by five parallel rays: a mast or a sign alone does not hide the car.
bool SeesCar(const TVView::Shot& shot, int post) {
  constexpr float kRaySpread = 0.5f;  // m
  const Vec3 eye = Post(shot, post).Position() + LensOffset(shot.group.qvcTVCamera);
  const Vec3 forward = (shot.aimPoint - eye).Normalized();
  const Vec3 right = Cross(Vec3::kUp, forward).Normalized() * kRaySpread;
  // Needs no scaling: forward has length 1 and is perpendicular to right, so this is also 0.5 m
  // long.
  const Vec3 up = Cross(forward, right);
  auto& physics = shot.camera.GetWorld().Get<engine::Physics>();
  // The centre ray goes first, so an open view costs a single cast.
  for (const Vec3& offset : {Vec3{}, -up, up, right, -right}) {
    const engine::RayHit hit = physics.Cast({eye + offset, forward, Distance(eye, shot.aimPoint)}, {.triggers = false});
    if (!hit) return true;
    const Object& met = hit.collider->GetObject();
    // The ray ends at the first hit, so what stands behind a transparent object is not tested.
    if (&met == &shot.car || met.IsDescendantOf(shot.car) || met.layer == shot.transparentLayer) return true;
  }
  return false;
}

/// Eases the field of view towards its target; a `step` of 1 sets it at once.
void SetFiledOfViewTVCamera(const TVView::Shot& shot, float step) {
  constexpr float kMaxFieldOfView = 70;  // degrees
  constexpr float kSpeedFactorRate = 50;
  QVAI_TVCamera& tv = shot.group.qvcTVCamera;
  tv.finalFOVParam = tv.fovZoom * (tv.useChangeFOVDistance ? tv.currentFOVDistance : 1);
  if (tv.useChangeFOVSpeed) {
    // The step shrinks as the factor nears 1: over 0.02 s it is 0.5 at a factor of 0.5, but 0.1 at
    // 0.9.
    vehicle_sim::Ease(tv.currentFOVSpeed, engine::Lerp(0.5f, 1.0f, shot.speedFraction),
                      shot.camera.GetWorld().Delta() * kSpeedFactorRate * (1 - tv.currentFOVSpeed));
    tv.finalFOVParam *= tv.currentFOVSpeed;
  }
  // With both options off, currentFOV keeps its value and only the framing below can widen the
  // view.
  if (tv.useChangeFOVSpeed || tv.useChangeFOVDistance) {
    const float narrowest = tv.lookAtPlayer ? tv.minimumFieldOfViewPlayer : tv.minimumFieldOfViewFirst;
    const float widest = tv.lookAtPlayer ? tv.maximumFieldOfViewPlayer : tv.maximumFieldOfViewFirst;
    const float target = std::min(engine::Lerp(narrowest, widest, tv.finalFOVParam), kMaxFieldOfView);
    vehicle_sim::Ease(tv.currentFOV, target, step);
  }
  // The zoom follows the distance only slowly, and would crop a car that passes close to the post.
  constexpr float kMinFrameHeight = 6;  // m at the car
  const float distance = Distance(Post(shot, CurrentPost(shot)).Position(), shot.aimPoint);
  // At 60 m this is about 6 degrees and rarely matters; at 10 m it is about 33, and at 3 m it
  // would be 90, so the cap of 70 applies.
  const float framesCar = 2 * std::atan2(kMinFrameHeight / 2, distance) / engine::kDegrees;
  shot.camera.fieldOfView = std::max(tv.currentFOV, std::min(framesCar, kMaxFieldOfView));
}

}  // namespace

// The order matters: the field of view depends on the chosen post, and Aim needs both the field of
// view and the root's new position.
void TVView::Enter(const Shot& shot) {
  oldFirstVehicle_ = firstVehicle_;
  lastSkippedCamera_ = -1;
  changeTvCamera_ = false;
  ResetTVCameraIndex(shot);
  ResetFieldOfViewTVCamera(shot);
  MoveToCurrentPost(shot);
  Aim(shot);
}

bool TVView::Update(const Shot& shot) {
  if (CurrentPost(shot) >= PostCount(shot)) CurrentPost(shot) = 0;
  UpdateVisibility(shot);
  // The flag comes from the previous frame's Aim. If no tried post sees the car, the choice falls
  // back to distance.
  if (!changeTvCamera_ || !GotoPostThatSeesCar(shot)) GotoNextCamera(shot);
  const bool hasCut = MoveToCurrentPost(shot);
  UpdateZoom(shot);
  Aim(shot);
  return hasCut;
}

// ---- choosing the post ----

/// Replays the path up to the car. The nearest post could belong to another stretch of the track.
void TVView::ResetTVCameraIndex(const Shot& shot) {
  int& post = CurrentPost(shot);
  post = 0;
  closestDistance_ = 0;
  const auto* driver = shot.car.Find<vehicle_sim::QVAI_Main>(engine::Search::Children);
  if (!driver || !driver->qvaiWaypointManager) return;
  const auto& waypoints = driver->Path().qvaiWaypointNavigator;
  // Keeps the count within the list, as first() requires, for a negative index as well as one past
  // the end.
  const size_t passed = std::min(waypoints.size(), static_cast<size_t>(std::max(0, driver->GetWaypointIndex())));
  for (const auto& waypoint : std::span(waypoints).first(passed)) {
    if (waypoint.valuesList.empty()) continue;
    const Vec3& position = waypoint.valuesList.front().originalPostion;
    const float toCurrent = DistanceToPost(shot, post, position);
    const float toNext = DistanceToPost(shot, GetNextTVCamera(shot, post), position);
    // With posts at 0 and 100 m and waypoints at 10, 40 and 60 m, the first sets the closest
    // distance to 10, the second changes nothing, and the third is nearer to the next post (40
    // against 60), so the post advances.
    if (toCurrent < closestDistance_ || closestDistance_ == 0) {
      closestDistance_ = toCurrent;
    } else if (toCurrent > toNext) {
      post = GetNextTVCamera(shot, post);
      closestDistance_ = toNext;
    }
  }
}

void TVView::UpdateVisibility(const Shot& shot) {
  const bool isVisible = !shot.group.qvcTVCamera.useTVCameraRaycast || SeesCar(shot, CurrentPost(shot));
  // Stamped only when the car goes out of sight, so that the hidden time keeps growing while it
  // stays hidden.
  if (isVisibleFromTVCamera_ && !isVisible) notVisibleStartTime_ = shot.camera.GetWorld().Time();
  isVisibleFromTVCamera_ = isVisible;
}

/// Returns whether any post sees the car.
bool TVView::GotoPostThatSeesCar(const Shot& shot) {
  int& current = CurrentPost(shot);
  // Starts with the current post, which is kept if it sees the car again. Of 4 posts with 2
  // current, it tries 2, 3 and 0, but not 1, the one before. A single post is never tried.
  for (int i = 0; i < PostCount(shot) - 1; ++i) {
    const int candidate = (current + i) % PostCount(shot);
    if (!SeesCar(shot, candidate)) continue;
    if (candidate != current && current != lastSkippedCamera_) {
      lastSkippedCamera_ = current;
      current = candidate;
      closestDistance_ = DistanceToPost(shot, current, shot.car.Position());
      ResetFieldOfViewTVCamera(shot);
    }
    return true;
  }
  return false;
}

void TVView::GotoNextCamera(const Shot& shot) {
  const float distance = DistanceToPost(shot, CurrentPost(shot), shot.car.Position());
  // While the car still comes closer, no cut is considered, even if the next post is nearer.
  if (distance < closestDistance_ || closestDistance_ == 0) {
    closestDistance_ = distance;
    return;
  }
  const QVAI_TVCamera& tv = shot.group.qvcTVCamera;
  const int next = GetNextTVCamera(shot, CurrentPost(shot));
  const float toNext = DistanceToPost(shot, next, shot.car.Position());
  // A factor below 1 delays the cut: at 15 m from this post and 14 m from the next, a factor of 1
  // cuts, but 0.8 waits until the next is within 12 m.
  if (toNext >= distance * (tv.lookAtPlayer ? tv.switchParam_Player : tv.switchParam_First)) return;
  lastSkippedCamera_ = -1;
  CurrentPost(shot) = next;
  closestDistance_ = toNext;
  ResetFieldOfViewTVCamera(shot);
}

bool TVView::MoveToCurrentPost(const Shot& shot) {
  Object& post = Post(shot, CurrentPost(shot));
  // The parent tells which post was shown last, so the choosing methods only need to change the
  // index.
  const bool isNew = shot.root.Parent() != &post;
  if (isNew) {
    shot.root.SetParent(&post, engine::Keep::World);
    tvCameraChanged_ = true;
    // Starting as hidden keeps the next UpdateVisibility from restamping the time. If the car
    // stays hidden, it is followed for kMinShotTime, after which the hidden time already exceeds
    // kLostTime and another post is sought.
    isVisibleFromTVCamera_ = false;
    notVisibleStartTime_ = shot.camera.GetWorld().Time();
    newCamTime_ = notVisibleStartTime_;
    targetStep_ = {};
  }
  shot.root.SetLocalPosition(LensOffset(shot.group.qvcTVCamera));
  return isNew;
}

// ---- zoom and aim ----

void TVView::ResetFieldOfViewTVCamera(const Shot& shot) {
  shot.group.qvcTVCamera.currentFOVDistance = kMinDistanceFactor;
  SetFiledOfViewTVCamera(shot, 1);
  // Without these two lines the jump between posts would count as motion of the car, in the pan
  // and in the zoom.
  targetPosition_ = shot.aimPoint;
  lastDistance_ = DistanceToPost(shot, CurrentPost(shot), shot.car.Position());
}

/// The view widens while the car comes closer, and narrows while it drives away.
void TVView::UpdateZoom(const Shot& shot) {
  constexpr float kMovingZoomRate = 10;
  constexpr float kRestingZoomRate = 2.5f;
  constexpr float kRestingSpeed = 3;  // m/s
  constexpr float kMinZoom = 0.00005f;
  constexpr float kMaxZoom = 110;
  QVAI_TVCamera& tv = shot.group.qvcTVCamera;
  const engine::World& world = shot.camera.GetWorld();
  const float seconds = world.Delta();
  const float distance = DistanceToPost(shot, CurrentPost(shot), shot.car.Position());
  // Stores the new distance and yields the metres gained since the last frame, positive when the
  // car comes closer.
  const float approach = std::exchange(lastDistance_, distance) - distance;
  const auto* car = shot.car.Get<vehicle_sim::QVC_Main>();
  const bool isGrounded = !car || car->numWheelGrounded > 1;
  // A car with at most one wheel on the ground counts as resting. With zoom speeds of 1 and 0.02
  // s, the factor is multiplied by 1.05 at rest and by 1.2 on approach, and divided by 1.2 when
  // driving away.
  if (!isGrounded || std::abs(approach) <= kRestingSpeed * seconds)
    tv.currentFOVDistance *= 1 + kRestingZoomRate * tv.zoomFOVDistanceSpeedOut * seconds;
  else if (approach > 0)
    tv.currentFOVDistance *= 1 + kMovingZoomRate * tv.zoomFOVDistanceSpeedOut * seconds;
  else
    tv.currentFOVDistance /= 1 + kMovingZoomRate * tv.zoomFOVDistanceSpeedIn * seconds;
  tv.currentFOVDistance = std::clamp(tv.currentFOVDistance, kMinDistanceFactor, 1.0f);
  tv.fovZoom = std::clamp(InputMouseWheel2(world, tv.fovZoom, tv.distanceIncrement), kMinZoom, kMaxZoom);
  SetFiledOfViewTVCamera(shot, DampValue(world, tv.zoomFOVDistanceSmooth));
}

/// Behind an obstacle the pan runs on and slows down, as a camera operator's would.
void TVView::Aim(const Shot& shot) {
  constexpr double kPanDecayRate = 10;  // per second
  const double now = shot.camera.GetWorld().Time();
  const double hiddenTime = now - notVisibleStartTime_;
  const bool isSeen = isVisibleFromTVCamera_ || hiddenTime < kAimGraceTime || now - newCamTime_ < kMinShotTime;
  if (isSeen) tvCameraChanged_ = false;
  if (isSeen || tvCameraChanged_) {
    targetStep_ = shot.aimPoint - targetPosition_;
    targetPosition_ = shot.aimPoint;
    changeTvCamera_ = false;
  } else {
    // The divisor is 1 at 0.25 s hidden, 2 at 0.35 s and 6 at 0.75 s, so the pan fades without a
    // jerk.
    targetPosition_ += targetStep_ / static_cast<float>((hiddenTime - kAimGraceTime) * kPanDecayRate + 1);
    changeTvCamera_ = hiddenTime > kLostTime;
  }
  // The car drives below the middle, where no banner covers it, and the horizon is seen above it.
  constexpr float kHeadroom = 0.14f;  // of the field of view
  // At a field of view of 50 degrees and 40 m, this aims 7 degrees, or about 4.9 m, above the
  // target.
  const float up = std::tan(shot.camera.fieldOfView * kHeadroom * engine::kDegrees) *
                   Distance(shot.root.Position(), targetPosition_);
  shot.root.LookAt(targetPosition_ + engine::Vec3::kUp * up);
}

Object* TVView::GetFirstVehicle(const vehicle_sim::QVAI_SceneManager& race) {
  constexpr int kFramesToTakeOver = 50;
  int mostWaypoints = 0;
  for (size_t slot = 0; slot < race.spawnedVehicles.size(); ++slot) {
    const vehicle_sim::QVAI_Main* driver = race.Driver(slot);
    // On a tie the lower slot wins, and until a waypoint is passed the former leader stays.
    if (!driver || driver->qvaiCore.totalWPPassed <= mostWaypoints) continue;
    mostWaypoints = driver->qvaiCore.totalWPPassed;
    firstVehicle_ = static_cast<int>(slot);
  }
  // Counts calls in which the leader differs from the followed car. The 51st in a row switches;
  // regaining the lead earlier starts the count again.
  framesInLead_ = firstVehicle_ == oldFirstVehicle_ ? 0 : framesInLead_ + 1;
  if (framesInLead_ > kFramesToTakeOver) oldFirstVehicle_ = firstVehicle_;
  const auto slot = static_cast<size_t>(oldFirstVehicle_);
  return slot < race.spawnedVehicles.size() ? race.spawnedVehicles[slot].Get() : nullptr;
}

}  // namespace gameplay
