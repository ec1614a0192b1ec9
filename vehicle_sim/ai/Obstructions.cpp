// Getting round cars that stand or crawl, and the queues behind them.
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/Racecraft.hpp"

namespace vehicle_sim {

/// Whether the other car stands or crawls, as nobody would who races.
bool Racecraft::Obstructs(const Encounter& encounter) const {
  constexpr float kCrawl = 8;              // m/s, less than in any corner
  constexpr float kLaunchTime = 1.6f;      // s until the slowest car has left the grid at more than that
  constexpr float kHesitantLaunch = 0.5f;  // fraction of this car's speed until then
  const QVAICore& core = driver_->qvaiCore;
  const bool isLaunching = core.lap < 0 && core.lapTime < kLaunchTime;
  const float limit = isLaunching ? std::min(kCrawl, kHesitantLaunch * state_.speed) : kCrawl;
  return std::abs(encounter.other->speed) < limit;
}

void Racecraft::NoteObstruction(const Encounter& encounter) {
  constexpr float kRange = 25;  // m
  if (encounter.gap > kRange) return;
  const bool obstructs = Obstructs(encounter);
  isAvoiding_ |= obstructs && (encounter.rival->side != 0 || encounter.gap < 0);
  if (!encounter.isAhead || std::abs(encounter.other->lateralOffset - state_.lateralOffset) > encounter.contactOffset)
    return;
  const bool isHeldUpToo = encounter.rival->car->isHeldUp_;
  isHeldUp_ |= obstructs || isHeldUpToo;
  isInQueue_ |= isHeldUpToo;
}

/// Widens the road, at a low speed, until this car is past an obstruction that leaves no gap on the asphalt.
void Racecraft::PassOnVerge(const Encounter& encounter) {
  constexpr float kApproachBraking = 4;  // m/s²
  constexpr float kLineUpDistance = 12;  // m
  Rival& rival = *encounter.rival;
  const bool isPast = !encounter.isAhead && encounter.gap > 0;
  if (isPast || !Obstructs(encounter) || rival.car->isHeldUp_)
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
  constexpr float kStandstill = 3;  // m/s
  QVAICore& core = driver_->qvaiCore;
  if (core.direction > 0)
    stoppedForTraffic_ = speedLimit_ >= 0 && speedLimit_ < kStandstill;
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

}  // namespace vehicle_sim
