// Attacking, defending and driving side by side: each narrows the corridor to one side of the other car.
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/Racecraft.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

/// Narrows the corridor to one side of the other car. Returns false when the remaining gap is too narrow.
bool Racecraft::KeepTo(float side, const Encounter& encounter) {
  constexpr float kObstructionBerth = 0.8f;  // m more, where there is room
  const float needed = encounter.other->PredictedOffset() + side * (encounter.contactOffset + sideClearance);
  const float wanted = needed + (Obstructs(encounter) ? side * kObstructionBerth : 0);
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
  // An obstruction is passed in single file.
  const bool formsFile = isObstructionAhead_ && !Obstructs(encounter);
  const bool fits = KeepTo(side, encounter);
  if ((!fits || formsFile) && encounter.isAhead)
    speedLimit_ = std::min(speedLimit_, std::max(kCrawl, encounter.other->PredictedSpeed() - kGiveWay));
}

void Racecraft::Attack(const Encounter& encounter) {
  constexpr float kGaining = 0.5f;         // m/s
  constexpr float kObstructionReach = 15;  // m; it stops further back than a tail reaches
  Rival& rival = *encounter.rival;
  const float behind = encounter.gap - followDistance - followTime * state_.speed;
  const bool isGaining = encounter.closing > kGaining;
  // Hysteresis, or the car would weave in and out.
  const bool isOnTail =
      behind < tailDistance * (rival.side == 0 ? 1 : 2) || (isGaining && behind < encounter.closing * pullOutTime);
  rival.tailTime = isOnTail ? rival.tailTime + GetWorld().Delta() : 0;
  const bool isSlow = IsSlow(encounter);
  const bool isInReach = isOnTail || behind < encounter.closing * pullOutTime ||
                         (Obstructs(encounter) && encounter.gap < kObstructionReach);
  if (rival.tailTime > patience + attackTimeout && !isSlow && !isGaining) {
    rival.side = 0;
    rival.tailTime = -2 * patience;
  }
  // Pulling out of a queue would only block the way round whatever holds it up.
  const bool attacks = isInReach && !rival.car->isHeldUp_ &&
                       (rival.side != 0 || isSlow || (rival.tailTime > patience && HasStraightAhead()));
  rival.side = attacks ? ChooseSide(encounter) : 0;
  if (rival.side != 0 && IsTooLateToPass(encounter)) rival.side = 0;
  rival.isBlocking = attacks && rival.side == 0 && Obstructs(encounter);
  if (rival.side != 0) KeepTo(rival.side, encounter);
}

/// Whether it is worth passing at once. A car that brakes for a corner or is still getting up to speed isn't slow.
bool Racecraft::IsSlow(const Encounter& encounter) const {
  constexpr float kDawdling = 0.7f;  // fraction of the speed that the road allows
  constexpr float kMuchSlower = 4;   // m/s
  constexpr float kBraking = -2;     // m/s²
  constexpr float kGettingAway = 2;  // m/s²
  const TrackState& other = *encounter.other;
  const float possibleSpeed = std::min(DesiredSpeed(), centreLineSpeeds_[other.waypoint] * QVS_Utility::kph_to_ms);
  return (other.speed < kDawdling * possibleSpeed && other.acceleration < kGettingAway) ||
         (encounter.closing > kMuchSlower && other.acceleration > kBraking);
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

/// Pulling out in a corner costs more speed than the attack can gain.
bool Racecraft::HasStraightAhead() const {
  const float distance = std::max(0.0f, state_.speed) * attackStraight;
  const auto range = static_cast<size_t>(distance / QVAI_WaypointInstance::kSpacing);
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

/// Covers the inside with one move on the straight before a corner, and only while the attacker is clear behind.
void Racecraft::Defend() {
  constexpr float kClear = 3;     // m
  constexpr float kTurnIn = 30;   // m
  constexpr float kTooLate = 90;  // m before the corner, to begin a defence
  constexpr float kSlow = 15;     // m/s
  const auto threat = std::ranges::find(encounters_, false, &Encounter::isAhead);
  const bool isChased = threat != encounters_.end() && threat->gap < defendWithin && state_.speed > kSlow;
  const Corner corner = isChased || defendedSide_ != 0 ? NextCorner() : Corner{};
  if (corner.distance <= kTurnIn || (defendedSide_ != 0 && corner.inside != defendedSide_)) {
    defendedSide_ = 0;
    defenceDecided_ = false;
    return;
  }
  const bool isFree = corridor_.left == -kUnlimited && corridor_.right == kUnlimited;
  if (!defenceDecided_ && isFree && corner.distance > kTooLate && threat->gap > kClear && threat->closing > -1) {
    defenceDecided_ = true;
    if (GetWorld().raceRandom.Unit() < defendChance) defendedSide_ = corner.inside;
  }
  if (defendedSide_ == 0 || !isFree) return;
  // Leaves less than a car's width on the inside.
  const float coverOffset = std::max(0.0f, RoadCorridor(state_.waypoint).right - 2 * halfSize_.x);
  float& edge = defendedSide_ > 0 ? corridor_.left : corridor_.right;
  edge = defendedSide_ * coverOffset;
}

}  // namespace vehicle_sim
