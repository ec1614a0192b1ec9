#include "vehicle_sim/ai/Racecraft.hpp"

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/ai/CornerSpeeds.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

namespace {

constexpr float kReactionTime = 0.4f;  // s until a decision affects the car's motion
constexpr float kUnlimited = 1000;     // m or m/s
constexpr float kStoppedSpeed = 3;     // m/s

}  // namespace

// ---- track coordinates ----

float Racecraft::TrackState::PredictedOffset() const {
  return lateralOffset + lateralSpeed * kReactionTime;
}

float Racecraft::TrackState::PredictedSpeed() const {
  return std::max(std::min(speed, 0.0f), speed + std::min(acceleration, 0.0f) * kReactionTime);
}

void Racecraft::Start() {
  driver_ = GetObject().Get<QVAI_Main>();
  body_ = GetObject().Find<Body>(Search::Parents);
  if (const Object* trigger = GetObject().Find("Trigger Collider 1"))
    if (const auto* box = trigger->Get<BoxCollider>()) halfSize_ = Vec2{box->size.x, box->size.z} / 2;
  if (!driver_ || !driver_->Car() || !driver_->HasTrack() || !body_ || Road().qvaiWaypointSpeed.empty()) {
    driver_ = nullptr;
    return;
  }
  std::vector<Vec3> centre;
  for (const QVAI_WaypointSpeed& point : Road().qvaiWaypointSpeed) centre.push_back(point.transform.position);
  const float grip = driver_->Car()->Grip();
  const float braking = driver_->Car()->Braking() * driver_->Settings().brakingGripFraction;
  centreLineSpeeds_ = CornerSpeeds(centre, Road().isLoop, grip * offLineGripFraction, braking * offLineGripFraction);
  std::vector<Vec3> line;
  for (const QVAICore_WaypointNavigator& point : Road().qvaiWaypointNavigator)
    line.push_back(point.valuesList[0].originalPostion);
  racingLineSpeeds_ = CornerSpeeds(line, Road().isLoop, grip, braking);
  smoothedCorridor_ = {-kUnlimited, kUnlimited};
  for (Racecraft* other : GetWorld().FindAll<Racecraft>()) {
    if (other == this || !other->driver_) continue;  // a car that starts later registers itself
    rivals_.push_back({other});
    other->rivals_.push_back({this});
  }
}

const QVAI_WaypointInstance& Racecraft::Road() const {
  return driver_->RaceTrack();
}

void Racecraft::Physics() {
  if (!driver_) return;
  const Object& car = GetObject();
  const std::vector<QVAI_WaypointSpeed>& points = Road().qvaiWaypointSpeed;
  const auto past = [&](size_t i) {
    return Dot(car.Position() - points[i].transform.position, points[i].transform.Forward());
  };
  auto at = static_cast<size_t>(driver_->qvaiCore.waypointRaceIndex);
  constexpr int kMaxStepsBack = 10;  // waypoints that a car may be behind its next one
  for (int i = 0; i < kMaxStepsBack && past(at) < 0; ++i) at = (at + points.size() - 1) % points.size();

  const PathPoint& from = points[at].transform;
  const PathPoint& to = points[(at + 1) % points.size()].transform;
  const float distancePast = past(at);
  const float fraction = distancePast / QVAI_WaypointInstance::kSpacing;
  const Vec3 forward = Lerp(from.Forward(), to.Forward(), fraction).Normalized();
  const Vec3 right = Lerp(from.Right(), to.Right(), fraction).Normalized();
  const float speed = Dot(body_->velocity, forward);
  const float across = std::abs(Dot(car.Forward(), right));
  const float straight = std::abs(Dot(car.Forward(), forward));
  constexpr float kSmoothing = 0.2f;  // low-pass weight, so that gear changes and bumps don't read as braking
  state_ = {.position = car.Position(),
            .right = right,
            .waypoint = at,
            .distanceAlong = static_cast<float>(at) * QVAI_WaypointInstance::kSpacing + distancePast,
            .lateralOffset = Dot(car.Position() - Lerp(from.position, to.position, fraction), right),
            .speed = speed,
            .lateralSpeed = Dot(body_->velocity, right),
            .acceleration = Lerp(state_.acceleration, (speed - state_.speed) / GetWorld().Delta(), kSmoothing),
            .halfLength = halfSize_.y * straight + halfSize_.x * across,
            .halfWidth = halfSize_.x * straight + halfSize_.y * across};
}

float Racecraft::DesiredSpeed() const {
  return driver_->qvaiCore.targetSpeed * QVS_Utility::kph_to_ms;
}

float Racecraft::SpeedOnReaching(const TrackState& other) const {
  const float planned = racingLineSpeeds_[other.waypoint] * driver_->qvaiCore.navigatorSpeedReductor;
  return std::min(state_.speed, planned * QVS_Utility::kph_to_ms);
}

float Racecraft::LowestExpectedSpeed(const TrackState& other) const {
  constexpr size_t kBrakingZone = 30;  // waypoints
  constexpr float kBrakingTime = 1;    // s for which it is taken to go on slowing down
  float cornerSpeed = kUnlimited;
  for (size_t i = 0; i < kBrakingZone; ++i)
    cornerSpeed = std::min(cornerSpeed, centreLineSpeeds_[(other.waypoint + i) % centreLineSpeeds_.size()]);
  const float extrapolated = other.speed + std::min(other.acceleration, 0.0f) * kBrakingTime;
  return std::min({other.speed, std::max(0.0f, extrapolated), cornerSpeed * QVS_Utility::kph_to_ms});
}

Racecraft::Corridor Racecraft::RoadCorridor(size_t waypoint) const {
  const float half = std::max(0.0f, Road().raceWidths[waypoint] / 2 - halfSize_.x - edgeClearance) + verge_;
  return {-half, half};
}

Racecraft::Corner Racecraft::NextCorner() const {
  constexpr size_t kRange = 30;  // waypoints
  constexpr float kTurn = 0.4f;  // sine of the heading change that counts as a corner
  const std::vector<QVAI_WaypointSpeed>& points = Road().qvaiWaypointSpeed;
  for (size_t i = 2; i <= kRange; i += 2) {
    const float turn = Dot(points[(state_.waypoint + i) % points.size()].transform.Forward(), state_.right);
    if (std::abs(turn) > kTurn)
      return {std::copysign(1.0f, turn), static_cast<float>(i) * QVAI_WaypointInstance::kSpacing};
  }
  return {};
}

void Racecraft::FindEncounters() {
  constexpr float kNear = 25;  // m
  const float lap = static_cast<float>(Road().qvaiWaypointSpeed.size()) * QVAI_WaypointInstance::kSpacing;
  encounters_.clear();
  for (Rival& rival : rivals_) {
    if (!rival.car) continue;
    rival.isBlocking = false;
    const TrackState& other = rival.car->state_;
    const float ahead = Repeat(other.distanceAlong - state_.distanceAlong + lap / 2, lap) - lap / 2;
    const float speedDifference = ahead > 0 ? state_.speed - other.PredictedSpeed() : other.speed - state_.speed;
    if (std::abs(ahead) > kNear + std::max(0.0f, speedDifference) * (pullOutTime + 1)) {
      rival.side = rival.tailTime = 0;
      rival.needsVerge = false;
      continue;
    }
    // On the inside of a corner two cars are closer than the centre line distance says.
    const float direct = std::sqrt(std::max(
        0.0f, (other.position - state_.position).SquaredLength() - Square(other.lateralOffset - state_.lateralOffset)));
    encounters_.push_back(
        {.rival = &rival,
         .other = &other,
         .isAhead = ahead > 0,
         .gap = (std::abs(ahead) < kNear ? direct : std::abs(ahead)) - other.halfLength - state_.halfLength,
         .closing =
             ahead > 0 ? SpeedOnReaching(other) - other.speed : rival.car->SpeedOnReaching(state_) - state_.speed,
         .contactOffset = other.halfWidth + halfSize_.x});
  }
  std::ranges::stable_sort(encounters_, {}, &Encounter::gap);
}

// ---- tactics ----

void Racecraft::Plan() {
  corridor_ = {-kUnlimited, kUnlimited};
  speedLimit_ = kUnlimited;
  steering_ = 0;
  verge_ = 0;
  const bool hasPulledOut = isAvoiding_;
  isAvoiding_ = isHeldUp_ = isInQueue_ = false;
  isRacing_ = driver_ && driver_->qvaiCore.waypointStatus <= WaypointStatus::reduceSpeedBeforePitstop &&
              driver_->IsControlledOnlyByAI();
  if (!isRacing_) return;
  FindEncounters();
  isStoppageAhead_ =
      std::ranges::any_of(encounters_, [&](const Encounter& one) { return one.isAhead && IsStopped(one); });
  for (const Encounter& encounter : encounters_) PassOnVerge(encounter);
  for (const Encounter& encounter : encounters_) {
    // A car that will be alongside shortly counts as alongside; a much faster car from behind is let by early.
    constexpr float kOverlapMargin = 1;                      // m
    const float leadTime = encounter.isAhead ? 0.7f : 1.6f;  // s
    const bool isInOwnLane =
        std::abs(encounter.other->lateralOffset - state_.lateralOffset) > encounter.contactOffset * 0.8f;
    // Once it is on its way round a stopped car, those behind have to wait.
    const bool mayCutIn =
        !encounter.isAhead && (hasPulledOut || (isStoppageAhead_ && encounter.closing < kStoppedSpeed));
    if (encounter.gap < 0 ||
        (isInOwnLane && !mayCutIn && encounter.gap < kOverlapMargin + std::max(0.0f, encounter.closing) * leadTime))
      LeaveRoom(encounter);
    else if (encounter.isAhead)
      Attack(encounter);
    else
      encounter.rival->side = 0;
    if (encounter.isAhead) Follow(encounter);
    NoteStoppage(encounter);
  }
  const bool attacks = std::ranges::any_of(encounters_, [](const Encounter& one) { return one.rival->side != 0; });
  attackEffort_ = MoveTowards(attackEffort_, attacks, GetWorld().Delta());
  Defend();
  CancelUnwantedReverse();
  KeepLane();
}

/// Narrows the corridor to one side of the other car. Returns false when the remaining gap is too narrow.
bool Racecraft::KeepTo(float side, const Encounter& encounter) {
  constexpr float kStoppedCarBerth = 0.8f;  // m more, where there is room
  const float needed = encounter.other->PredictedOffset() + side * (encounter.contactOffset + sideClearance);
  const float wanted = needed + (IsStopped(encounter) ? side * kStoppedCarBerth : 0);
  const Corridor road = RoadCorridor(state_.waypoint);
  const float left = std::max(corridor_.left, road.left);
  const float right = std::min(corridor_.right, road.right);
  if (side > 0)
    corridor_.left = std::max(corridor_.left, std::min(wanted, right));
  else
    corridor_.right = std::min(corridor_.right, std::max(wanted, left));
  return side > 0 ? needed - sideClearance / 2 <= right : needed + sideClearance / 2 >= left;
}

/// Where the road is too narrow for both, the one behind gives way.
void Racecraft::LeaveRoom(const Encounter& encounter) {
  constexpr float kGiveWay = 2;  // m/s
  constexpr float kCrawl = 3;    // m/s
  const float side = state_.lateralOffset > encounter.other->lateralOffset ? 1.0f : -1.0f;
  Rival& rival = *encounter.rival;
  if (rival.side != 0) rival.side = side;
  if (!encounter.isAhead) rival.tailTime = -2 * patience;
  // A stopped car ahead is passed in single file.
  const bool formsFile = isStoppageAhead_ && !IsStopped(encounter);
  const bool fits = KeepTo(side, encounter);
  if ((!fits || formsFile) && encounter.isAhead)
    speedLimit_ = std::min(speedLimit_, std::max(kCrawl, encounter.other->PredictedSpeed() - kGiveWay));
}

void Racecraft::Attack(const Encounter& encounter) {
  constexpr float kCrawling = 0.7f;  // fraction of the desired speed
  constexpr float kMuchSlower = 4;   // m/s
  constexpr float kGaining = 0.5f;   // m/s
  Rival& rival = *encounter.rival;
  const TrackState& other = *encounter.other;
  const float behind = encounter.gap - followDistance - followTime * state_.speed;
  const bool isGaining = encounter.closing > kGaining;
  // Hysteresis, or the car would weave in and out.
  const bool isOnTail =
      behind < tailDistance * (rival.side == 0 ? 1 : 2) || (isGaining && behind < encounter.closing * pullOutTime);
  rival.tailTime = isOnTail ? rival.tailTime + GetWorld().Delta() : 0;
  // Closing on a car that is merely braking is no overtaking chance.
  const bool isSlow =
      other.speed < kCrawling * std::min(DesiredSpeed(), centreLineSpeeds_[other.waypoint] * QVS_Utility::kph_to_ms) ||
      (encounter.closing > kMuchSlower && other.acceleration > -2);
  constexpr float kStoppedCarReach = 15;  // m; it stops further back than a tail reaches
  const bool isInReach = isOnTail || behind < encounter.closing * pullOutTime ||
                         (IsStopped(encounter) && encounter.gap < kStoppedCarReach);
  if (rival.tailTime > patience + attackTimeout && !isSlow && !isGaining) {
    rival.side = 0;
    rival.tailTime = -2 * patience;
  }
  // Pulling out of a queue would only block the way round whatever holds it up.
  const bool attacks = isInReach && !rival.car->isHeldUp_ &&
                       (rival.side != 0 || isSlow || (rival.tailTime > patience && HasStraightAhead()));
  rival.side = attacks ? ChooseSide(encounter) : 0;
  if (rival.side != 0 && IsTooLateToPass(encounter)) rival.side = 0;
  rival.isBlocking = attacks && rival.side == 0 && IsStopped(encounter);
  if (rival.side != 0) KeepTo(rival.side, encounter);
}

/// Pulling out in a corner costs more speed than the attack can gain.
bool Racecraft::HasStraightAhead() const {
  const auto range = static_cast<size_t>(state_.speed * attackStraight / QVAI_WaypointInstance::kSpacing);
  for (size_t i = 0; i <= range; ++i)
    if (centreLineSpeeds_[(state_.waypoint + i) % centreLineSpeeds_.size()] * QVS_Utility::kph_to_ms < state_.speed)
      return false;
  return true;
}

/// A car that turns in off the line without being about to draw alongside only loses ground.
bool Racecraft::IsTooLateToPass(const Encounter& encounter) const {
  constexpr float kDecisiveClosing = 3;  // m/s
  constexpr float kRacingSpeed = 10;     // m/s
  constexpr float kTurnInTime = 2;       // s before the corner
  constexpr float kMaxDiveGap = 3;       // m from which it may still dive down the inside
  if (encounter.closing >= kDecisiveClosing || encounter.other->speed <= kRacingSpeed) return false;
  const Corner corner = NextCorner();
  const bool isAtCorner = corner.inside != 0 && corner.distance < state_.speed * kTurnInTime;
  return isAtCorner && (encounter.rival->side != corner.inside || encounter.gap > kMaxDiveGap);
}

bool Racecraft::IsStopped(const Encounter& encounter) const {
  constexpr float kLaunchTime = 1;  // s in which a car that is getting away from the grid isn't stopped
  const TrackState& other = *encounter.other;
  const bool hasLaunched = driver_->qvaiCore.lap >= 0 || driver_->qvaiCore.lapTime > kLaunchTime;
  return hasLaunched && std::abs(other.speed) < kStoppedSpeed;
}

void Racecraft::NoteStoppage(const Encounter& encounter) {
  constexpr float kRange = 25;  // m
  if (encounter.gap > kRange) return;
  const bool isStopped = IsStopped(encounter);
  isAvoiding_ |= isStopped && (encounter.rival->side != 0 || encounter.gap < 0);
  if (!encounter.isAhead || std::abs(encounter.other->lateralOffset - state_.lateralOffset) > encounter.contactOffset)
    return;
  const bool isHeldUpToo = encounter.rival->car->isHeldUp_;
  isHeldUp_ |= isStopped || isHeldUpToo;
  isInQueue_ |= isHeldUpToo;
}

/// Widens the road, at a low speed, until this car is past a stopped one that leaves no gap on the asphalt.
void Racecraft::PassOnVerge(const Encounter& encounter) {
  constexpr float kApproachBraking = 4;  // m/s²
  constexpr float kLineUpDistance = 12;  // m
  Rival& rival = *encounter.rival;
  const bool isPast = !encounter.isAhead && encounter.gap > 0;
  if (isPast || !IsStopped(encounter) || rival.car->isHeldUp_)
    rival.needsVerge = false;
  else if (encounter.isAhead && verge_ == 0 && ChooseSide(encounter) == 0)
    rival.needsVerge = true;
  if (!rival.needsVerge) return;
  verge_ = vergeWidth;
  const float brakingDistance = std::max(0.0f, encounter.gap - kLineUpDistance);
  speedLimit_ = std::min(speedLimit_, std::sqrt(Square(vergeSpeed) + 2 * kApproachBraking * brakingDistance));
}

/// The automatic gearbox engages reverse whenever the car is braked to a standstill, even just to wait in a queue.
void Racecraft::CancelUnwantedReverse() {
  QVAICore& core = driver_->qvaiCore;
  if (core.direction > 0)
    stoppedForTraffic_ = speedLimit_ >= 0 && speedLimit_ < kStoppedSpeed;
  else if (stoppedForTraffic_ || !HasRoomBehind())
    core.returnToForward = true;
}

bool Racecraft::HasRoomBehind() const {
  constexpr float kReversingRoom = 2;  // m
  return std::ranges::none_of(encounters_, [&](const Encounter& encounter) {
    return !encounter.isAhead && encounter.gap < kReversingRoom &&
           std::abs(encounter.other->lateralOffset - state_.lateralOffset) < encounter.contactOffset;
  });
}

/// Keeps the side already chosen; otherwise takes the nearer one, favouring the inside of the next corner. 0: no room.
float Racecraft::ChooseSide(const Encounter& encounter) const {
  constexpr float kInside = 2;  // m of extra lateral travel that the inside is worth
  const TrackState& other = *encounter.other;
  const Corridor road = RoadCorridor(other.waypoint);
  float best = 0;
  float bestCost = kUnlimited;
  for (const float side : {-1.0f, 1.0f}) {
    const float needed = encounter.contactOffset + sideClearance / 2;
    const float targetOffset = other.PredictedOffset() + side * needed;
    if (side > 0 ? targetOffset > std::min(road.right, corridor_.right)
                 : targetOffset < std::max(road.left, corridor_.left))
      continue;
    if (side == encounter.rival->side) return side;
    if (driver_->HitsObstacle(other.position + Vec3::kUp / 2, other.right * side, needed + halfSize_.x)) continue;
    const float cost =
        std::max(0.0f, side * (targetOffset - state_.lateralOffset)) - kInside * side * NextCorner().inside / 2;
    if (cost >= bestCost) continue;
    best = side;
    bestCost = cost;
  }
  return best;
}

/// Car following: limits the speed to stay behind a car in the way, unless a lane change clears it in time.
void Racecraft::Follow(const Encounter& encounter) {
  constexpr float kMargin = 0.3f;  // m
  constexpr float kSwerve = 2;     // lateral speed, m/s
  constexpr float kCrawl = 3;      // m/s, for steering round a stopped car
  const TrackState& other = *encounter.other;
  const float now = state_.lateralOffset - other.lateralOffset;
  const float soon = state_.PredictedOffset() - other.PredictedOffset();
  const float apart = now * soon < 0 ? 0 : std::min(std::abs(now), std::abs(soon));
  const float overlap = encounter.contactOffset + kMargin - apart;
  // Side by side is no following, but of two cars that are hooked together the rear one has to let go.
  const bool isAlongside = encounter.gap < -1 && std::abs(now) > encounter.contactOffset - kMargin / 2;
  if ((overlap <= 0 && !encounter.rival->isBlocking) || isAlongside) return;

  // Behind a stopped car, keep enough room to steer out, and reverse when it is gone.
  constexpr float kSteerOut = 5;       // m
  constexpr float kNoseToTail = 0.8f;  // m
  const bool isStopped = other.speed < kCrawl;
  if (std::abs(other.speed) < 0.5f && encounter.gap < kNoseToTail && apart < encounter.contactOffset) {
    speedLimit_ = HasRoomBehind() ? -kCrawl : 0;  // braking on at a standstill engages reverse
    encounter.rival->needsVerge = true;           // the gap on the road was too tight to steer into
    return;
  }
  const float room = encounter.gap - followDistance - (isStopped ? kSteerOut : 0) - followTime * state_.speed;
  float speedMargin = SpeedMargin(other, room, isStopped);
  if (const float side = encounter.rival->side; side != 0) {
    const float lateralTravel = encounter.contactOffset + kMargin - side * now;
    const float laneChangeTime = kReactionTime + std::max(lateralTravel, 0.0f) / kSwerve;
    const float brakingLoss = other.speed - LowestExpectedSpeed(other);
    speedMargin = std::max(speedMargin, (encounter.gap - followDistance) / laneChangeTime - brakingLoss);
    if (isStopped) speedMargin = std::max(speedMargin, kCrawl);
  }
  speedLimit_ = std::min(speedLimit_, std::max(0.0f, other.speed + speedMargin));
}

/// Gipps's safe speed, except that the car ahead is expected to brake for the next corner and not to a standstill.
/// Otherwise every follower would brake early, and the field would spread out at each corner.
float Racecraft::SpeedMargin(const TrackState& other, float room, bool isStopped) const {
  constexpr float kBrakingFraction = 0.8f;  // of the car's braking
  constexpr float kCatchUp = 3;             // m/s per m of room
  constexpr float kGentleCatchUp = 1;       // the same behind a stopped car, and for dropping back
  constexpr float kGentleBraking = 5;       // m/s²
  if (room <= 0) return room * kGentleCatchUp;
  const float deceleration = isStopped ? kGentleBraking : driver_->Car()->Braking() * kBrakingFraction;
  const float lowestSpeed = LowestExpectedSpeed(other);
  const float safeSpeed = lowestSpeed + std::sqrt(Square(other.speed - lowestSpeed) + 2 * deceleration * room);
  return std::min(room * (isStopped ? kGentleCatchUp : kCatchUp), safeSpeed - other.speed);
}

/// Covers the inside with one move on the straight before a corner, and only while the attacker is clear behind.
void Racecraft::Defend() {
  constexpr float kClear = 3;    // m
  constexpr float kTurnIn = 30;  // m
  constexpr float kSlow = 15;    // m/s
  const auto threat = std::ranges::find(encounters_, false, &Encounter::isAhead);
  const bool isChased = threat != encounters_.end() && threat->gap < defendWithin && state_.speed > kSlow;
  const Corner corner = isChased || defendedSide_ != 0 ? NextCorner() : Corner{};
  if (corner.distance <= kTurnIn || (defendedSide_ != 0 && corner.inside != defendedSide_)) {
    defendedSide_ = 0;
    defenceDecided_ = false;
    return;
  }
  const bool isFree = corridor_.left == -kUnlimited && corridor_.right == kUnlimited;
  if (!defenceDecided_ && isFree && corner.distance > 3 * kTurnIn && threat->gap > kClear && threat->closing > -1) {
    defenceDecided_ = true;
    if (GetWorld().raceRandom.Unit() < defendChance) defendedSide_ = corner.inside;
  }
  if (defendedSide_ == 0 || !isFree) return;
  // Leaves less than a car's width on the inside.
  const float coverOffset = std::max(0.0f, RoadCorridor(state_.waypoint).right - 2 * halfSize_.x);
  float& edge = defendedSide_ > 0 ? corridor_.left : corridor_.right;
  edge = defendedSide_ * coverOffset;
}

// ---- outputs to the driver ----

float Racecraft::RacingLineOffset(float distanceAlong) const {
  const auto count = Road().qvaiWaypointNavigator.size();
  const float points = Repeat(distanceAlong / QVAI_WaypointInstance::kSpacing, static_cast<float>(count));
  const auto lateralOffset = [&](size_t point) {
    const PathPoint& centre = Road().qvaiWaypointSpeed[point % count].transform;
    const auto preset = static_cast<size_t>(driver_->qvaiCore.used_navigatorPresetIndexPath);
    const Vec3& line = Road().qvaiWaypointNavigator[point % count].valuesList[preset].originalPostion;
    return Dot(line - centre.position, centre.Right());
  };
  const auto before = static_cast<size_t>(points);
  return Lerp(lateralOffset(before), lateralOffset(before + 1), points - static_cast<float>(before));
}

void Racecraft::KeepLane() {
  const Corridor road = RoadCorridor(state_.waypoint);
  const Corridor wanted{road.Clamp(corridor_.left), road.Clamp(corridor_.right)};
  // A corridor edge jumps up to the car, then pushes it sideways at the lane change speed.
  constexpr float kAvoidanceHaste = 3;
  const float step = laneChangeSpeed * (isAvoiding_ ? kAvoidanceHaste : 1) * GetWorld().Delta();
  smoothedCorridor_.left =
      MoveTowards(std::max(smoothedCorridor_.left, std::min(wanted.left, state_.PredictedOffset())), wanted.left, step);
  smoothedCorridor_.right = MoveTowards(
      std::min(smoothedCorridor_.right, std::max(wanted.right, state_.PredictedOffset())), wanted.right, step);

  // At a crawl only the heading predicts the car's course, and getting round another car may take full lock.
  constexpr float kRolling = 8;  // m/s
  const float crawlWeight = 1 - Clamp01(state_.speed / kRolling - 0.5f);
  const float speed = std::max(state_.speed, kRolling);
  const float lateralSpeed =
      Lerp(state_.lateralSpeed, speed * Dot(GetObject().Forward(), state_.right), std::max(headingWeight, crawlWeight));
  const float line = road.Clamp(RacingLineOffset(state_.distanceAlong + speed * predictionTime));
  const float error = smoothedCorridor_.Clamp(line) - (state_.lateralOffset + lateralSpeed * predictionTime);
  const float gainScale = gainFalloffSpeed / std::max(speed, gainFalloffSpeed);
  const float maxSteering = Lerp(0.5f, 1.0f, crawlWeight);
  // Turning round and reversing take priority.
  const QVAICore& core = driver_->qvaiCore;
  const float forwardWeight = core.direction > 0 ? InverseLerp(0.5f, 0.8f, core.dotDirection) : 0;
  steering_ = std::clamp(laneGain * (1 + crawlWeight) * gainScale * error, -maxSteering, maxSteering) * forwardWeight;

  LiftWhenRunningWide(error);
  SlowDownOffLine(speed);
}

/// A car that understeers out of its corridor, or far off its line, needs less speed, not more steering.
void Racecraft::LiftWhenRunningWide(float lineError) {
  constexpr float kHeavyLock = 0.75f;
  constexpr float kFullLock = 0.9f;
  constexpr float kCorridorLift = 1.5f;  // m/s per m outside the corridor
  constexpr float kLineLift = 0.7f;      // m/s per m beyond the tolerance
  constexpr float kLineTolerance = 2;    // m
  constexpr float kMinSpeed = 16;        // m/s
  const float lock = driver_->qvaiCore.steeringInput;
  const float inwards = std::copysign(1.0f, lock);
  const float overshoot = smoothedCorridor_.Clamp(state_.PredictedOffset()) - state_.PredictedOffset();
  float lift = 0;
  if (std::abs(lock) > kHeavyLock) lift = kCorridorLift * overshoot * inwards;
  if (std::abs(lock) > kFullLock) lift = std::max(lift, kLineLift * (lineError * inwards - kLineTolerance));
  if (lift > 0) speedLimit_ = std::min(speedLimit_, std::max(kMinSpeed, state_.speed - lift));
}

/// A narrower corridor leaves less room to straighten a corner, unless the racing line runs inside it anyway.
void Racecraft::SlowDownOffLine(float speed) {
  constexpr int kSamples = 9;
  constexpr float kSampleInterval = 0.25f;  // s
  const Corridor road = RoadCorridor(state_.waypoint);
  if (road.right <= 0) return;
  float offLine = 0;
  for (int i = 0; i < kSamples; ++i) {
    const float distance = state_.distanceAlong + speed * kSampleInterval * static_cast<float>(i);
    const float line = road.Clamp(RacingLineOffset(distance));
    offLine = std::max(offLine, std::abs(smoothedCorridor_.Clamp(line) - line));
  }
  const float widthFraction = (smoothedCorridor_.right - smoothedCorridor_.left) / (2 * road.right);
  const float freedom = std::max(widthFraction, 1 - offLine / road.right);
  const size_t ahead = (state_.waypoint + 2) % centreLineSpeeds_.size();
  const float inLane = std::min(centreLineSpeeds_[state_.waypoint], centreLineSpeeds_[ahead]) *
                       (1 + attackPace * attackEffort_) * QVS_Utility::kph_to_ms;
  if (freedom < 1 && inLane < DesiredSpeed())
    speedLimit_ = std::min(speedLimit_, Lerp(inLane, DesiredSpeed(), freedom));
}

/// A far look-ahead point lies beyond a stopped car and would pull this one straight into it.
int Racecraft::LookAhead(int waypoints) const {
  constexpr float kAvoidanceTime = 0.7f;  // s
  if (!isAvoiding_) return waypoints;
  // The driver's own waypoint is already up to two ahead of the car.
  return std::min(waypoints, static_cast<int>(state_.speed * kAvoidanceTime / QVAI_WaypointInstance::kSpacing));
}

Vec3 Racecraft::Aim(int waypoint, const Vec3& onLine) const {
  if (!isRacing_ || driver_->qvaiCore.instanceIndex != 0) return onLine;
  const PathPoint& centre = Road().qvaiWaypointSpeed[static_cast<size_t>(waypoint)].transform;
  const float line = Dot(onLine - centre.position, centre.Right());
  return onLine + centre.Right() * (smoothedCorridor_.Clamp(line) - line);
}

float Racecraft::Pace(float skill) const {
  constexpr float kAtTheLimit = 1;
  return isRacing_ ? std::max(skill, std::min(skill * (1 + attackPace * attackEffort_), kAtTheLimit)) : skill;
}

float Racecraft::SpeedLimit_kph() const {
  const bool isBackingOut = isRacing_ && driver_->qvaiCore.direction < 0;
  if (!isBackingOut) return speedLimit_ * QVS_Utility::ms_to_kph;
  return (encounters_.empty() ? kUnlimited : reverseSpeed) * QVS_Utility::ms_to_kph;
}

}  // namespace vehicle_sim
