/*
 * Works out, for each physics step, where the car is along and across the road, which rivals are
 * close enough to matter, and in what order to deal with them. Physics writes the track state;
 * Plan then reads the state of this car and of its rivals, so each car's Physics has to run before
 * the first Plan. Plan starts from an open corridor and no speed limit and lets the tactical
 * methods tighten them, one encounter at a time. A null driver_ marks a car that takes no part.
 */
#include "vehicle_sim/ai/Racecraft.hpp"

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/ai/CornerSpeeds.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace vehicle_sim {

// ---- track coordinates ----

float Racecraft::TrackState::PredictedOffset() const {
  // At 1 m right of the centre and drifting right at 2 m/s, this gives 1 + 2 * 0.4 = 1.8 m.
  return lateralOffset + lateralSpeed * kReactionTime;
}

float Racecraft::TrackState::PredictedSpeed() const {
  // Only braking is extrapolated, and never past standstill: 30 m/s at -10 m/s² gives 26, while 3
  // m/s gives 0 instead of -1. A car already reversing keeps its present speed.
  return std::max(std::min(speed, 0.0f), speed + std::min(acceleration, 0.0f) * kReactionTime);
}

void Racecraft::Start() {
  driver_ = GetObject().Get<QVAI_Main>();
  body_ = GetObject().Find<Body>(Search::Parents);
  if (const Object* trigger = GetObject().Find("Trigger Collider 1"))
    if (const auto* box = trigger->Get<BoxCollider>()) halfSize_ = Vec2{box->size.x, box->size.z} / 2;
  // Road() dereferences driver_, so it has to come last in this chain. Clearing driver_ makes
  // Physics and Plan skip this car and keeps later starters from registering it.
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
  // The default corridor has zero width and would pin the car to the centre line.
  smoothedCorridor_ = {-kUnlimited, kUnlimited};
  // Whichever car of a pair starts second makes both entries, so neither is missing or doubled.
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
  // The race index can lie ahead of the car, so step back to a waypoint already passed. Adding the
  // size before the modulo keeps the unsigned index from wrapping below zero.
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
  // The car's box is projected onto the road's axes. With half sizes of 0.9 and 2.15 m, a car
  // standing square across the road has a half length of 0.9 and a half width of 2.15.
  const float across = std::abs(Dot(car.Forward(), right));
  const float straight = std::abs(Dot(car.Forward(), forward));
  constexpr float kSmoothing = 0.2f;  // low-pass weight, so that gear changes and bumps don't read as braking
  // The right-hand side is evaluated before the assignment, so state_.speed and
  // state_.acceleration there are still those of the previous step.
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

Racecraft::Corridor Racecraft::RoadCorridor(size_t waypoint) const {
  // A 12 m road and a half width of 0.9 m leave 6 - 0.9 - 0.4 = 4.7 m to either side. The verge is
  // added after the clamp, so it counts in full even on a road too narrow for the car.
  const float half = std::max(0.0f, Road().raceWidths[waypoint] / 2 - halfSize_.x - edgeClearance) + verge_;
  return {-half, half};
}

Racecraft::Corner Racecraft::NextCorner() const {
  constexpr size_t kRange = 30;  // waypoints
  constexpr float kTurn = 0.4f;  // sine of the heading change that counts as a corner
  const std::vector<QVAI_WaypointSpeed>& points = Road().qvaiWaypointSpeed;
  for (size_t i = 2; i <= kRange; i += 2) {
    // Projecting a later heading onto the present right vector gives the sine of the turn,
    // positive to the right; 0.4 is about 24 degrees.
    const float turn = Dot(points[(state_.waypoint + i) % points.size()].transform.Forward(), state_.right);
    if (std::abs(turn) > kTurn)
      return {std::copysign(1.0f, turn), static_cast<float>(i) * QVAI_WaypointInstance::kSpacing};
  }
  // Distance is 0 here too, so callers must test `inside` to tell that there is no corner.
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
    // Wraps to the shorter way round: on a 1000 m lap, 990 m here and 10 m there give 20 m ahead,
    // not 980 behind.
    const float ahead = Repeat(other.distanceAlong - state_.distanceAlong + lap / 2, lap) - lap / 2;
    const float speedDifference = ahead > 0 ? state_.speed - other.PredictedSpeed() : other.speed - state_.speed;
    // The range grows with the approach speed: at 10 m/s faster it is 25 + 10 * 4 = 65 m. Beyond
    // it, the memory of an attack on this rival is dropped.
    if (std::abs(ahead) > kNear + std::max(0.0f, speedDifference) * (pullOutTime + 1)) {
      rival.side = rival.tailTime = 0;
      rival.needsVerge = false;
      continue;
    }
    // On the inside of a corner two cars are closer than the centre line distance says.
    const float direct = std::sqrt(std::max(
        0.0f, (other.position - state_.position).SquaredLength() - Square(other.lateralOffset - state_.lateralOffset)));
    // The rival pointer refers into rivals_, which may reallocate when another car starts, so
    // encounters must be rebuilt before use in each step.
    encounters_.push_back(
        {.rival = &rival,
         .other = &other,
         .isAhead = ahead > 0,
         .gap = (std::abs(ahead) < kNear ? direct : std::abs(ahead)) - other.halfLength - state_.halfLength,
         .closing =
             ahead > 0 ? SpeedOnReaching(other) - other.speed : rival.car->SpeedOnReaching(state_) - state_.speed,
         .contactOffset = other.halfWidth + halfSize_.x});
  }
  // Priority outranks distance: an obstruction 30 m ahead comes before moving traffic at 5 m.
  std::ranges::stable_sort(encounters_, {}, [&](const Encounter& one) { return std::pair(PriorityOf(one), one.gap); });
}

/// The first to be dealt with gets its side of the road. Were it the nearest, two cars that leave the grid one behind
/// the other would keep each other from getting round one that stays there.
Racecraft::Priority Racecraft::PriorityOf(const Encounter& encounter) const {
  // Overlap is tested first, so even a stationary car counts as alongside once it is level.
  if (encounter.gap < 0) return Priority::alongside;
  return encounter.isAhead && Obstructs(encounter) ? Priority::obstruction : Priority::traffic;
}

// ---- tactics ----

void Racecraft::Plan() {
  // Reset before the early return below, so that a car that isn't racing doesn't keep limits from
  // an earlier step.
  corridor_ = {-kUnlimited, kUnlimited};
  speedLimit_ = kUnlimited;
  steering_ = 0;
  verge_ = 0;
  // Saved before the flag is cleared, as IsSideBySide needs the previous step's value.
  const bool hasPulledOut = isAvoiding_;
  isAvoiding_ = isHeldUp_ = isInQueue_ = false;
  isRacing_ = driver_ && driver_->qvaiCore.waypointStatus <= WaypointStatus::reduceSpeedBeforePitstop &&
              driver_->IsControlledOnlyByAI();
  if (!isRacing_) return;
  FindEncounters();
  // Has to be known before the main loop, where IsSideBySide reads it for cars behind, whatever
  // their place in the order.
  isObstructionAhead_ =
      std::ranges::any_of(encounters_, [&](const Encounter& one) { return one.isAhead && Obstructs(one); });
  for (const Encounter& encounter : encounters_) PassOnVerge(encounter);
  for (const Encounter& encounter : encounters_) {
    if (IsSideBySide(encounter, hasPulledOut))
      LeaveRoom(encounter);
    else if (encounter.isAhead)
      Attack(encounter);
    else
      encounter.rival->side = 0;
    // Applies even when room is being left or an attack is on, so choosing a side doesn't lift the
    // speed checks.
    if (encounter.isAhead) {
      AvoidRunningInto(encounter);
      Follow(encounter);
    }
    NoteObstruction(encounter);
  }
  const bool attacks = std::ranges::any_of(encounters_, [](const Encounter& one) { return one.rival->side != 0; });
  // Changes by 1 per second, so half a second of attacking reaches 0.5.
  attackEffort_ = MoveTowards(attackEffort_, attacks, GetWorld().Delta());
  Defend();
  CancelUnwantedReverse();
  KeepLane();
}

/// A car that will be alongside shortly counts as alongside; a much faster car from behind is let by early.
bool Racecraft::IsSideBySide(const Encounter& encounter, bool hasPulledOut) const {
  constexpr float kOverlapMargin = 1;                      // m
  constexpr float kMaxCutInClosing = 3;                    // m/s
  const float leadTime = encounter.isAhead ? 0.7f : 1.6f;  // s
  constexpr float kOwnLane = 0.8f;  // fraction of the lateral offset at which the cars just clear each other
  if (encounter.gap < 0) return true;
  // With a contact offset of 1.8 m, the centres must be more than 1.44 m apart.
  const bool isInOwnLane =
      std::abs(encounter.other->lateralOffset - state_.lateralOffset) > encounter.contactOffset * kOwnLane;
  // Once it is on its way round an obstruction, those behind have to wait.
  const bool mayCutIn =
      !encounter.isAhead && (hasPulledOut || (isObstructionAhead_ && encounter.closing < kMaxCutInClosing));
  // Closing at 5 m/s, a car behind counts from 1 + 5 * 1.6 = 9 m, one ahead from 4.5 m. When
  // cutting in is allowed, only actual overlap counts.
  return isInOwnLane && !mayCutIn && encounter.gap < kOverlapMargin + std::max(0.0f, encounter.closing) * leadTime;
}

}  // namespace vehicle_sim
