/*
 * Drives a car by pressing keys as a player would, in one of several styles. Update is the entry
 * point: at each tap it locates the car, resets the strip of road it may use, and lets the style
 * choose between plain throttle, random antics, backing out and racing. Race first lets
 * AvoidTraffic narrow that strip and set a traffic speed, then steers for a point on the racing
 * line and picks throttle or brake from a speed profile made in the constructor. The strip, the
 * position and the traffic speed are shared members, so this order matters.
 */
#include "vehicle_sim/race/PlayerBot.hpp"

#include <algorithm>

#include "vehicle_sim/ai/CornerSpeeds.hpp"
#include "vehicle_sim/ai/TrackRecovery.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

constexpr float kWaypointSpacing = QVAI_WaypointInstance::kSpacing;
constexpr double kTapInterval = 0.09;   // s; a player can't change keys every frame
constexpr float kReactionTime = 0.27f;  // s by which a good driver anticipates the speed profile
constexpr float kEdgeDistance = 1.2f;   // m from the car's centre to the road's edge

}  // namespace

// Fields that a style leaves out keep their defaults. The table is static, so the pointers that
// FindStyle returns stay valid.
std::span<const PlayerBot::Style> PlayerBot::Styles() {
  static const Style kStyles[] = {
      {.name = "clean", .control = Control::full, .gripFraction = 0.98f, .brakingFraction = 1, .inconsistency = 0.01f},
      {.name = "beginner",
       .control = Control::full,
       .gripFraction = 0.68f,
       .brakingFraction = 0.9f,
       .brakingDelay = 0.4f,
       .inconsistency = 0.06f,
       .mistakeChance = 0.08f,
       .startDelay = 0.8f},
      {.name = "nobrake", .control = Control::noBrake},
      {.name = "throttle", .control = Control::throttleOnly},
      {.name = "wild", .control = Control::random},
  };
  return kStyles;
}

// Needs the exact name and returns null for an unknown one.
const PlayerBot::Style* PlayerBot::FindStyle(std::string_view name) {
  const auto found = std::ranges::find(Styles(), name, &Style::name);
  return found == Styles().end() ? nullptr : &*found;
}

// The driver's object must carry a QVC_Main, as it is dereferenced here. lastMoving_ starts at the
// current time, or the bot could take itself for stuck at once.
PlayerBot::PlayerBot(QVAI_Main& driver, const Style& style, uint64_t seed)
    : driver_(driver),
      car_(*driver.GetObject().Get<QVC_Main>()),
      track_(driver.RaceTrack()),
      style_(style),
      random_(seed),
      lastMoving_(driver.GetWorld().Time()) {
  std::vector<Vec3> line;
  for (const QVAICore_WaypointNavigator& waypoint : track_.qvaiWaypointNavigator)
    line.push_back(waypoint.valuesList[0].originalPostion);
  // One profile for the first racing line, in km/h. The style's fractions of grip and braking
  // shape it, so a beginner gets lower corner speeds and earlier braking from the same
  // calculation.
  speedProfile_ = CornerSpeeds(line, track_.isLoop, driver.Car()->Grip() * style.gripFraction,
                               driver.Car()->Braking() * style.brakingFraction);
  // The rivals are collected once, without the bot's own car. A car added later is not noticed,
  // and one that has gone leaves an empty reference, which the loops skip.
  for (TrackRecovery* other : driver.GetWorld().FindAll<TrackRecovery>())
    if (&other->GetObject() != &driver.GetObject()) rivals_.emplace_back(other);
}

const PlayerBot::Keys& PlayerBot::Update() {
  // Cleared on each call, even between taps, so a reset is reported for a single call while the
  // other keys stay held until the next tap.
  keys_.reset = false;
  now_ = driver_.GetWorld().Time();
  if (now_ < nextTap_) return keys_;
  nextTap_ = now_ + kTapInterval;
  position_ = Locate(track_, car_.GetObject().Position());
  speed_ = car_.vehicleRigidbody->velocity.Length();
  // A road 12 m wide leaves offsets from -4.8 to 4.8 m. The limits are set anew at each tap, which
  // undoes what AvoidTraffic narrowed at the previous one.
  const float halfRoad = track_.raceWidths[position_.waypoint] / 2 - kEdgeDistance;
  minOffset_ = -halfRoad;
  maxOffset_ = halfRoad;

  // Pushed along while the car is held, so the style's delay counts from the release, and the wait
  // isn't mistaken for being stuck.
  if (driver_.IsHeldAtStart()) startTime_ = lastMoving_ = now_ + static_cast<double>(style_.startDelay);
  // The comparison includes equality so that a style without a delay is still in this branch while
  // it is held, with the throttle already pressed. A beginner presses nothing until 0.8 s after
  // the release.
  if (now_ <= startTime_)
    keys_ = {.up = style_.startDelay == 0};
  else if (style_.control == Control::throttleOnly)
    keys_ = {.up = true};
  else if (style_.control == Control::random)
    Misbehave();
  else if (!BackOutWhenStuck())
    Race();
  return keys_;
}

// ---- the line and its speeds ----

size_t PlayerBot::WaypointAt(float distance) const {
  // Wraps distances beyond either end: on a lap of 1000 m, 1003 gives waypoint 0 and -4 gives 199.
  // The final modulo catches a quotient that rounds up to the number of waypoints.
  return static_cast<size_t>(Repeat(distance, LapLength(track_)) / kWaypointSpacing) % speedProfile_.size();
}

// Projects the racing line's point onto the road's right direction, so the result is positive to
// the right of the centre line.
float PlayerBot::LineOffset(float distance) const {
  const size_t waypoint = WaypointAt(distance);
  const PathPoint& centre = track_.qvaiWaypointSpeed[waypoint].transform;
  return Dot(track_.qvaiWaypointNavigator[waypoint].valuesList[0].originalPostion - centre.position, centre.Right());
}

// Interpolates between waypoints to avoid jumps in the limit. At 12 m the fraction is 0.4, so
// speeds of 100 and 110 km/h at waypoints 2 and 3 give 104 km/h, about 28.9 m/s.
float PlayerBot::ProfileSpeed(float distance) const {
  const float fraction = Repeat(distance, kWaypointSpacing) / kWaypointSpacing;
  return Lerp(speedProfile_[WaypointAt(distance)], speedProfile_[WaypointAt(distance + kWaypointSpacing)], fraction) *
         QVS_Utility::kph_to_ms;
}

// A point further away at higher speed steadies the steering: 15.4 m at 20 m/s. A direction of -1
// looks back along the track, for driving the wrong way.
Vec3 PlayerBot::LookAheadPoint(float direction) const {
  constexpr float kLookAhead = 7;          // m
  constexpr float kLookAheadTime = 0.42f;  // s
  const float distance = position_.distance + direction * (kLookAhead + kLookAheadTime * speed_);
  const auto pointAt = [&](float along) {
    const PathPoint& centre = track_.qvaiWaypointSpeed[WaypointAt(along)].transform;
    // Keeps the line within the strip that Update and AvoidTraffic have left free. This is how the
    // bot moves aside for a rival.
    return centre.position + centre.Right() * std::min(std::max(LineOffset(along), minOffset_), maxOffset_);
  };
  return Lerp(pointAt(distance), pointAt(distance + kWaypointSpacing),
              Repeat(distance, kWaypointSpacing) / kWaypointSpacing);
}

// ---- driving ----

/// Pure pursuit with yaw rate feedback against understeer, turned into key taps.
float PlayerBot::SteerTowards(const Vec3& target) {
  constexpr float kFullLockAcceleration = 18;  // lateral m/s²
  constexpr float kTurningRadius = 6;          // m
  constexpr float kYawFeedback = 1;
  constexpr float kMinSpeed = 5;        // m/s; keeps the measured curvature finite
  constexpr float kTapFraction = 0.4f;  // of the way to full lock, or back to centre, that one tap covers
  const Vec3 local = car_.GetObject().ToLocal(target);
  // The curvature of the circle that starts along the car's heading and passes through the target.
  // A target 2 m right and 14 m ahead gives 4 / 200 = 0.02, a radius of 50 m.
  const float curvature = 2 * local.x / std::max(local.SquaredLength(), 1.0f);
  const float actualCurvature = car_.vehicleRigidbody->angularVelocity.y / std::max(speed_, kMinSpeed);
  // What full lock can achieve: the turning radius limits it at low speed, grip at high speed. At
  // 10 m/s it is 1/6, at 30 m/s 18 / 900 = 0.02.
  const float fullLockCurvature = std::min(kFullLockAcceleration / std::max(speed_ * speed_, 1.0f), 1 / kTurningRadius);
  // A car that turns less than wanted gets extra lock. With 0.02 wanted, 0.015 measured and 0.02
  // at full lock, the result is 1.25; values beyond 1 tell Race that the car is at its limit.
  float steering = (curvature + (curvature - actualCurvature) * kYawFeedback) / fullLockCurvature;
  // The circle formula is of no use for a target behind the car, so it turns at full lock towards
  // that side.
  if (local.z < 0) steering = std::copysign(1.0f, local.x);
  // Estimates the steering after a tap without a key, and presses one if that ends nearer to the
  // goal. From 0.5 the wheel would return to 0.3, or reach 0.7 with the right key, so a wanted
  // value above 0.5 presses right.
  const float released = car_.steerInput * (1 - kTapFraction);
  keys_.left = steering < released - kTapFraction / 2;
  keys_.right = steering > released + kTapFraction / 2;
  return steering;
}

// Steering comes first, then the speed limit as the lowest of several, and the pedals follow from
// it.
void PlayerBot::Race() {
  constexpr float kCoastBand = 0.7f;      // m/s above the limit before it brakes
  constexpr float kBoostMargin = 8;       // m/s below the limit from which boost is of use
  constexpr float kTurnRoundSpeed = 6;    // m/s
  constexpr float kMistake = 1.4f;        // multiplies the profile
  constexpr double kJudgementTime = 5;    // s
  constexpr float kRunWideLift = 1.5f;    // m/s per m beyond the road's edge
  constexpr float kMinRunWideSpeed = 12;  // m/s
  constexpr float kRunWideTime = 0.3f;    // s ahead
  constexpr float kMaxSteering = 1.1f;
  constexpr float kMaxBoostSteering = 0.4f;
  constexpr float kMaxSlip = 0.12f;  // sine of the slip angle
  keys_ = {};
  // Has to run before the look-ahead point is taken, because it narrows the strip and sets
  // trafficSpeed_, both of which are used below.
  AvoidTraffic();
  const float steering = SteerTowards(LookAheadPoint(1));
  if (style_.control == Control::noBrake) {
    keys_.up = true;
    return;
  }
  if (now_ >= nextJudgement_) {
    nextJudgement_ = now_ + kJudgementTime;
    // The misjudgement lasts for 5 s, not for one tap, so it shows as a wrong corner speed rather
    // than as jitter. A beginner draws 0.94 to 1.06, or 1.4 in a mistake.
    judgement_ = 1 + random_.Range(-style_.inconsistency, style_.inconsistency);
    if (random_.Unit() < style_.mistakeChance) judgement_ = kMistake;
  }
  // At 50 m/s a style without delay reads the profile 13.5 m ahead. The beginner's delay of 0.4 s
  // makes it -6.5 m, so it reads behind the car and brakes late.
  const float anticipation = (kReactionTime - style_.brakingDelay) * speed_;
  float limit = std::min(ProfileSpeed(position_.distance + anticipation) * judgement_, trafficSpeed_);
  const PathPoint& centre = track_.qvaiWaypointSpeed[position_.waypoint].transform;
  const float lateralSpeed = Dot(car_.vehicleRigidbody->velocity, centre.Right());
  const float predictedOffset = position_.lateralOffset + lateralSpeed * kRunWideTime;
  const float runWide = std::abs(predictedOffset) - track_.raceWidths[position_.waypoint] / 2;
  // Slows down only while the car is drifting outwards. At 20 m/s, an offset of 5.5 m with 3 m/s
  // outwards predicts 6.4 m; on a road 12 m wide that is 0.4 m too far, and the limit becomes 19.4
  // m/s.
  if (runWide > 0 && lateralSpeed * predictedOffset > 0)
    limit = std::min(limit, std::max(kMinRunWideSpeed, speed_ - kRunWideLift * runWide));
  // A dot product under 0.5 means facing more than 60 degrees away from the road's direction, so
  // the car slows down to turn round.
  if (Dot(car_.GetObject().Forward(), centre.Forward()) < 0.5f) limit = std::min(limit, kTurnRoundSpeed);

  // More throttle in a slide, or with more than full lock needed, would only run the car wide.
  const Vec3 localVelocity = car_.GetObject().Rotation().Inverse() * car_.vehicleRigidbody->velocity;
  const bool isAtLimit =
      speed_ > kMinRunWideSpeed && (std::abs(steering) > kMaxSteering || std::abs(localVelocity.x) > kMaxSlip * speed_);
  // At gear 0 or below the throttle is pressed whatever the limit, which also keeps the brake off.
  // Otherwise the car coasts in the 0.7 m/s above the limit, so the pedals don't alternate at each
  // tap.
  keys_.up = (speed_ < limit && !isAtLimit) || car_.currentGear <= 0;
  keys_.down = speed_ > limit + kCoastBand && !keys_.up;
  keys_.boost = car_.qvcVS.useNOS && keys_.up && speed_ < limit - kBoostMargin &&
                std::abs(steering) < kMaxBoostSteering && !car_.nosExhausted;
}

void PlayerBot::AvoidTraffic() {
  constexpr float kCarLength = 5.5f;        // m between centres, nose to tail with a little room
  constexpr float kContactWidth = 2.1f;     // m between centres, side by side
  constexpr float kPassingWidth = 2.9f;     // m
  constexpr float kPullOutTime = 1.5f;      // s before it would reach a slower car
  constexpr float kPullOutDistance = 4;     // m
  constexpr float kFollowDeceleration = 3;  // m/s² more than the car ahead
  constexpr float kCreepSpeed = 3;          // m/s
  constexpr float kOffLineLoss = 0.025f;    // fraction of the corner speed lost per m off the racing line
  // Taken before the loop, since maxOffset_ may shrink with each rival while the road itself stays
  // as wide.
  const float halfRoad = maxOffset_;
  trafficSpeed_ = std::numeric_limits<float>::infinity();
  for (const Ref<TrackRecovery>& rival : rivals_) {
    if (!rival) continue;
    const TrackPosition& other = rival->Position();
    const float ahead = DistanceAhead(track_, position_, other);
    const float otherSpeed = rival->GetObject().Get<Body>()->velocity.Length();
    const float gap = ahead - kCarLength;
    // Ignores cars more than a length behind, and those too far ahead to matter yet. Closing at 10
    // m/s, it reacts from a gap of 4 + 15 = 19 m; at equal speed, from 4 m.
    if (ahead < -kCarLength || gap > kPullOutDistance + std::max(0.0f, speed_ - otherSpeed) * kPullOutTime) continue;

    const float across = position_.lateralOffset - other.lateralOffset;
    float side = std::copysign(1.0f, across);
    const bool isBehindIt = gap > 0 && std::abs(across) < kContactWidth;
    // Changes sides while still behind if the road is too narrow there. With 4.8 m of usable half
    // width and a rival at 2.5 m, passing on the right needs 5.4 m, so it goes left. Once
    // alongside, it keeps its side, as crossing over would mean contact.
    if (isBehindIt && side * other.lateralOffset + kPassingWidth > halfRoad) side = -side;
    if (side > 0)
      minOffset_ = std::max(minOffset_, std::min(other.lateralOffset + kPassingWidth, maxOffset_));
    else
      maxOffset_ = std::min(maxOffset_, std::max(other.lateralOffset - kPassingWidth, minOffset_));
    if (ahead > kCarLength / 2 && std::abs(across) < kContactWidth) {
      // The excess speed that a deceleration of 3 m/s² can shed within the gap: 6 m/s at 6 m. When
      // the gap is negative, it is used as a speed, so 1 m too close means 1 m/s slower than the
      // rival.
      const float closingSpeed = gap > 0 ? std::sqrt(2 * kFollowDeceleration * gap) : gap;
      trafficSpeed_ = std::min(trafficSpeed_, std::max(otherSpeed + closingSpeed, kCreepSpeed));
    }
  }
  // Off the racing line a corner is tighter.
  const float lookAhead = position_.distance + speed_;
  const float line = std::clamp(LineOffset(lookAhead), -halfRoad, halfRoad);
  // How far the free strip forces the car off its line, looking one second ahead. Being 2 m off
  // lowers the profile speed by 5 %.
  const float offLine = std::max({minOffset_ - line, line - maxOffset_, 0.0f});
  if (offLine > 0)
    trafficSpeed_ = std::min(trafficSpeed_,
                             ProfileSpeed(position_.distance + speed_ * kReactionTime) * (1 - kOffLineLoss * offLine));
}

/// Returns true while it reverses away from whatever stopped it.
bool PlayerBot::BackOutWhenStuck() {
  constexpr float kStuckSpeed = 1;      // m/s
  constexpr double kStuckTime = 2;      // s
  constexpr double kReverseTime = 2.5;  // s, including the gear change
  // Reversing counts as moving, so a further attempt needs another two seconds of standstill after
  // this one ends.
  if (speed_ > kStuckSpeed || now_ < reverseUntil_) lastMoving_ = now_;
  if (now_ > lastMoving_ + kStuckTime) reverseUntil_ = now_ + kReverseTime;
  if (now_ >= reverseUntil_) return false;
  const bool isTargetRight = car_.GetObject().ToLocal(LookAheadPoint(1)).x > 0;
  // Steers away from the target because a car that reverses on left lock swings its nose to the
  // right.
  keys_ = {.down = true, .left = isTargetRight, .right = !isTargetRight};
  return true;
}

// ---- the random style ----

void PlayerBot::Misbehave() {
  constexpr float kMinAnticTime = 3;   // s
  constexpr float kMaxAnticTime = 12;  // s
  constexpr float kResetChance = 0.1f;
  constexpr float kKeyChangeChance = 0.2f;
  constexpr float kWallOffset = 20;  // m to the side of the look-ahead point
  // The tap that starts an antic releases the keys and returns. If the new antic is racing, it may
  // press reset instead.
  if (now_ >= anticEnd_) {
    // Every other antic is plain racing, which builds up the speed for the next crash.
    antic_ = antic_ == Antic::race ? static_cast<Antic>(random_.Range(1, static_cast<int>(Antic::count))) : Antic::race;
    anticEnd_ = now_ + static_cast<double>(random_.Range(kMinAnticTime, kMaxAnticTime));
    anticSide_ = random_.Unit() < 0.5f ? -1 : 1;
    keys_ = {.reset = antic_ == Antic::race && random_.Unit() < kResetChance};
    return;
  }
  // Parking and key mashing return before the stuck check, which would otherwise drive a parked
  // car away.
  if (antic_ == Antic::park) {
    keys_ = {.left = anticSide_<0, .right = anticSide_> 0, .handbrake = true};
    return;
  }
  if (antic_ == Antic::mashKeys) {
    // Flips keys from their state at the last tap, so a pressed key is held for five taps on
    // average.
    for (bool* key : {&keys_.up, &keys_.down, &keys_.left, &keys_.right, &keys_.handbrake, &keys_.boost})
      if (random_.Unit() < kKeyChangeChance) *key = !*key;
    return;
  }
  if (BackOutWhenStuck()) return;
  if (antic_ == Antic::race) return Race();
  // The remaining antics hold the throttle and differ just in their target. For the wrong way the
  // target starts out behind the car, so SteerTowards gives full lock until it has turned round.
  keys_ = {.up = true};
  if (antic_ == Antic::wrongWay) SteerTowards(LookAheadPoint(-1));
  if (antic_ == Antic::ram) SteerTowards(NearestRival());
  if (antic_ == Antic::hitWall)
    SteerTowards(LookAheadPoint(1) +
                 track_.qvaiWaypointSpeed[position_.waypoint].transform.Right() * (anticSide_ * kWallOffset));
}

// Takes the closest rival within 80 m in a straight line, not along the track. With none in range
// it returns the look-ahead point, so the bot keeps following the road.
Vec3 PlayerBot::NearestRival() const {
  constexpr float kRammingRange = 80;  // m
  Vec3 target = LookAheadPoint(1);
  float nearest = kRammingRange;
  for (const Ref<TrackRecovery>& rival : rivals_) {
    if (!rival) continue;
    const float distance = Distance(rival->GetObject().Position(), car_.GetObject().Position());
    if (distance >= nearest) continue;
    nearest = distance;
    target = rival->GetObject().Position();
  }
  return target;
}

}  // namespace vehicle_sim
