#include "vehicle_sim/ai/Racecraft.hpp"

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/ai/BendSpeeds.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

namespace {

constexpr float kReaction = 0.4f;  // s until a driver's decision shows in the car's way
constexpr float kAnywhere = 1000;  // m aside, or m/s: no limit

}  // namespace

// ---- where everybody is ----

float Racecraft::Place::AsideSoon() const {
  return aside + drift * kReaction;
}

float Racecraft::Place::SpeedSoon() const {
  return std::max(std::min(speed, 0.0f), speed + std::min(push, 0.0f) * kReaction);
}

void Racecraft::Start() {
  driver_ = GetObject().Get<QVAI_Main>();
  body_ = GetObject().Find<Body>(Search::Parents);
  if (const Object* seen = GetObject().Find("Trigger Collider 1"))
    if (const auto* box = seen->Get<BoxCollider>()) halfSize_ = Vec2{box->size.x, box->size.z} / 2;
  if (!driver_ || !driver_->Car() || !driver_->qvaiWaypointManager || !body_ || Road().qvaiWaypointSpeed.empty()) {
    driver_ = nullptr;
    return;
  }
  std::vector<Vec3> middle;
  for (const QVAI_WaypointSpeed& point : Road().qvaiWaypointSpeed) middle.push_back(point.transform.position);
  const float grip = driver_->Car()->Grip();
  laneSpeeds_ = BendSpeeds(middle, Road().isLoop, grip * laneGrip, grip * laneGrip * driver_->Settings().bendBraking);
  held_ = {-kAnywhere, kAnywhere};
  for (Racecraft* other : GetWorld().FindAll<Racecraft>()) {
    if (other == this || !other->driver_) continue;  // who starts later introduces itself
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
  constexpr int kFarthest = 10;  // points that a car may be behind the one it heads for
  for (int i = 0; i < kFarthest && past(at) < 0; ++i) at = (at + points.size() - 1) % points.size();

  const PathPoint &from = points[at].transform, &to = points[(at + 1) % points.size()].transform;
  const float since = past(at), share = since / QVAI_WaypointInstance::kSpacing;
  const Vec3 forward = Lerp(from.Forward(), to.Forward(), share).Normalized(),
             right = Lerp(from.Right(), to.Right(), share).Normalized();
  const float speed = Dot(body_->velocity, forward), across = std::abs(Dot(car.Forward(), right)),
              straight = std::abs(Dot(car.Forward(), forward));
  constexpr float kCalm = 0.2f;  // share of a new measurement: gear changes and bumps are no braking
  place_ = {.position = car.Position(),
            .right = right,
            .waypoint = at,
            .along = static_cast<float>(at) * QVAI_WaypointInstance::kSpacing + since,
            .aside = Dot(car.Position() - Lerp(from.position, to.position, share), right),
            .speed = speed,
            .drift = Dot(body_->velocity, right),
            .push = Lerp(place_.push, (speed - place_.speed) / GetWorld().Delta(), kCalm),
            .halfLength = halfSize_.y * straight + halfSize_.x * across,
            .halfWidth = halfSize_.x * straight + halfSize_.y * across};
}

float Racecraft::Wish() const {
  return driver_->qvaiCore.targetSpeed * QVS_Utility::kph_to_ms;
}

Racecraft::Lane Racecraft::WholeRoad(size_t waypoint) const {
  const float half = std::max(0.0f, Road().raceWidths[waypoint] / 2 - halfSize_.x - edgeRoom);
  return {-half, half};
}

Racecraft::Bend Racecraft::NextBend() const {
  constexpr size_t kSight = 30;  // points
  constexpr float kTurn = 0.4f;  // sine of the angle from which the road's turn is a bend
  const std::vector<QVAI_WaypointSpeed>& points = Road().qvaiWaypointSpeed;
  for (size_t i = 2; i <= kSight; i += 2) {
    const float turn = Dot(points[(place_.waypoint + i) % points.size()].transform.Forward(), place_.right);
    if (std::abs(turn) > kTurn)
      return {std::copysign(1.0f, turn), static_cast<float>(i) * QVAI_WaypointInstance::kSpacing};
  }
  return {};
}

void Racecraft::FindMeetings() {
  constexpr float kNear = 25;  // m
  const float lap = static_cast<float>(Road().qvaiWaypointSpeed.size()) * QVAI_WaypointInstance::kSpacing;
  meetings_.clear();
  for (Rival& rival : rivals_) {
    if (!rival.car) continue;
    const Place& other = rival.car->place_;
    const float ahead = Repeat(other.along - place_.along + lap / 2, lap) - lap / 2;
    const float closing = ahead > 0 ? place_.speed - other.SpeedSoon() : other.speed - place_.speed;
    if (std::abs(ahead) > kNear + std::max(0.0f, closing) * (pullOutTime + 1)) {
      rival.side = rival.pressed = 0;
      continue;
    }
    // On the inside of a bend two cars are nearer than the middle of the road tells.
    const float direct = std::sqrt(
        std::max(0.0f, (other.position - place_.position).SquaredLength() - Square(other.aside - place_.aside)));
    meetings_.push_back(
        {.rival = &rival,
         .other = &other,
         .isAhead = ahead > 0,
         .gap = (std::abs(ahead) < kNear ? direct : std::abs(ahead)) - other.halfLength - place_.halfLength,
         .closing = closing,
         .touch = other.halfWidth + halfSize_.x});
  }
  std::ranges::stable_sort(meetings_, {}, &Meeting::gap);
}

// ---- what to do about them ----

void Racecraft::Plan() {
  lane_ = {-kAnywhere, kAnywhere};
  limit_ = kAnywhere;
  steering_ = 0;
  isRacing_ = driver_ && driver_->qvaiCore.waypointStatus <= WaypointStatus::reduceSpeedBeforePitstop &&
              driver_->IsControlledOnlyByAI();
  if (!isRacing_) return;
  FindMeetings();
  for (const Meeting& meeting : meetings_) {
    // Who will be alongside in a moment counts as being there; a much faster car from behind is let by in good time.
    constexpr float kNose = 1;                           // m
    const float moment = meeting.isAhead ? 0.7f : 1.6f;  // s
    const bool isInOwnLane = std::abs(meeting.other->aside - place_.aside) > meeting.touch * 0.8f;
    if (meeting.gap < 0 || (isInOwnLane && meeting.gap < kNose + std::max(0.0f, meeting.closing) * moment))
      LeaveRoom(meeting);
    else if (meeting.isAhead)
      Attack(meeting);
    else
      meeting.rival->side = 0;
    if (meeting.isAhead) Follow(meeting);
  }
  const bool attacks = std::ranges::any_of(meetings_, [](const Meeting& one) { return one.rival->side != 0; });
  effort_ = MoveTowards(effort_, attacks, GetWorld().Delta());
  Defend();
  HoldLane();
}

/// Narrows the lane to one side of the other car. False when what is left there is too narrow.
bool Racecraft::KeepTo(float side, const Meeting& meeting) {
  const float wanted = meeting.other->AsideSoon() + side * (meeting.touch + sideRoom);
  const Lane road = WholeRoad(place_.waypoint);
  const float left = std::max(lane_.left, road.left), right = std::min(lane_.right, road.right);
  if (side > 0)
    lane_.left = std::max(lane_.left, std::min(wanted, right));
  else
    lane_.right = std::min(lane_.right, std::max(wanted, left));
  return side > 0 ? wanted - sideRoom / 2 <= right : wanted + sideRoom / 2 >= left;
}

/// Where the road is too narrow for both, the one behind gives way.
void Racecraft::LeaveRoom(const Meeting& meeting) {
  constexpr float kGiveWay = 2, kCrawl = 3;  // m/s
  const float side = place_.aside > meeting.other->aside ? 1.0f : -1.0f;
  Rival& rival = *meeting.rival;
  if (rival.side != 0) rival.side = side;
  if (!meeting.isAhead) rival.pressed = -2 * patience;
  if (!KeepTo(side, meeting) && meeting.isAhead)
    limit_ = std::min(limit_, std::max(kCrawl, meeting.other->SpeedSoon() - kGiveWay));
}

void Racecraft::Attack(const Meeting& meeting) {
  constexpr float kCrawling = 0.7f, kMuchSlower = 4;  // of the speed that this driver wants; m/s
  Rival& rival = *meeting.rival;
  const Place& other = *meeting.other;
  const float behind = meeting.gap - followRoom - followTime * place_.speed;
  // Once it has pulled out it stays there a little longer, or it would weave.
  const bool isOnTail = behind < pullOutRoom * (rival.side == 0 ? 1 : 2);
  rival.pressed = isOnTail ? rival.pressed + GetWorld().Delta() : 0;
  // Everybody closes up on a car that brakes; that is no chance yet.
  const bool isSlow =
      other.speed < kCrawling * std::min(Wish(), laneSpeeds_[other.waypoint] * QVS_Utility::kph_to_ms) ||
      (meeting.closing > kMuchSlower && other.push > -2);
  const bool isInReach = isOnTail || behind < meeting.closing * pullOutTime;
  if (rival.pressed > patience + stamina && !isSlow) {
    rival.side = 0;
    rival.pressed = -2 * patience;
  }
  const bool attacks = isInReach && (rival.side != 0 || isSlow || rival.pressed > patience);
  rival.side = attacks ? ChooseSide(meeting) : 0;
  if (rival.side != 0) KeepTo(rival.side, meeting);
}

/// The side that it has begun with; else the nearer one, and rather the inside of the next bend. 0: neither has room.
float Racecraft::ChooseSide(const Meeting& meeting) const {
  constexpr float kInside = 2;  // m of a detour that the inside is worth
  const Place& other = *meeting.other;
  const Lane road = WholeRoad(other.waypoint);
  float best = 0, least = kAnywhere;
  for (const float side : {-1.0f, 1.0f}) {
    const float needed = meeting.touch + sideRoom / 2, there = other.AsideSoon() + side * needed;
    if (side > 0 ? there > std::min(road.right, lane_.right) : there < std::max(road.left, lane_.left)) continue;
    if (side == meeting.rival->side) return side;
    if (driver_->SeesObstacle(other.position + Vec3::kUp / 2, other.right * side, needed + halfSize_.x)) continue;
    const float cost = std::max(0.0f, side * (there - place_.aside)) - kInside * side * NextBend().inside / 2;
    if (cost < least) best = side, least = cost;
  }
  return best;
}

/// No faster than lets it stay behind a car that is in its way, unless it will be out of that way in time.
void Racecraft::Follow(const Meeting& meeting) {
  constexpr float kMargin = 0.3f;  // m
  constexpr float kSwerve = 2;     // m/s across the road
  constexpr float kBraking = 5;    // m/s² more than the other
  constexpr float kCatchUp = 1;    // m/s for each m
  constexpr float kCrawl = 3;      // m/s, at which it steers round a car that stands
  const Place& other = *meeting.other;
  const float now = place_.aside - other.aside, soon = place_.AsideSoon() - other.AsideSoon();
  const float apart = now * soon < 0 ? 0 : std::min(std::abs(now), std::abs(soon));
  const float overlap = meeting.touch + kMargin - apart;
  if (overlap <= 0 || meeting.gap < -1) return;

  // Behind a car that stands it keeps the room to steer out, and backs away when that is gone.
  constexpr float kSteerOut = 3, kNoseToTail = 0.8f;  // m
  const bool stands = other.speed < kCrawl;
  if (std::abs(other.speed) < 0.5f && meeting.gap < kNoseToTail && apart < meeting.touch) {
    limit_ = -kCrawl;
    return;
  }
  const float room = meeting.gap - followRoom - (stands ? kSteerOut : 0) - followTime * place_.speed;
  float faster = room <= 0 ? room * kCatchUp : std::min(room * kCatchUp, std::sqrt(2 * kBraking * room));
  if (const float side = meeting.rival->side; side != 0) {
    const float way = meeting.touch + kMargin - side * now;
    faster = std::max(faster, (meeting.gap - followRoom) / (kReaction + std::max(way, 0.0f) / kSwerve));
    if (stands) faster = std::max(faster, kCrawl);
  }
  limit_ = std::min(limit_, std::max(0.0f, other.SpeedSoon() + faster));
}

/// One move, on the straight before a bend, and only while the other is still clear behind.
void Racecraft::Defend() {
  constexpr float kClear = 3, kTurnIn = 30, kSlow = 15;  // m, m, m/s
  const auto threat = std::ranges::find(meetings_, false, &Meeting::isAhead);
  const bool isChased = threat != meetings_.end() && threat->gap < defendWithin && place_.speed > kSlow;
  const Bend bend = isChased || covered_ != 0 ? NextBend() : Bend{};
  if (bend.distance <= kTurnIn || (covered_ != 0 && bend.inside != covered_)) {
    covered_ = 0;
    hasDecided_ = false;
    return;
  }
  const bool isFree = lane_.left == -kAnywhere && lane_.right == kAnywhere;
  if (!hasDecided_ && isFree && bend.distance > 3 * kTurnIn && threat->gap > kClear && threat->closing > -1) {
    hasDecided_ = true;
    if (GetWorld().raceRandom.Unit() < defendChance) covered_ = bend.inside;
  }
  if (covered_ == 0 || !isFree) return;
  // Less than a car's width stays open.
  const float door = std::max(0.0f, WholeRoad(place_.waypoint).right - 2 * halfSize_.x);
  (covered_ > 0 ? lane_.left : lane_.right) = covered_ * door;
}

// ---- for the driver ----

float Racecraft::LineAside(float along) const {
  const auto count = Road().qvaiWaypointNavigator.size();
  const float points = Repeat(along / QVAI_WaypointInstance::kSpacing, static_cast<float>(count));
  const auto aside = [&](size_t point) {
    const PathPoint& middle = Road().qvaiWaypointSpeed[point % count].transform;
    const auto preset = static_cast<size_t>(driver_->qvaiCore.used_navigatorPresetIndexPath);
    const Vec3& line = Road().qvaiWaypointNavigator[point % count].valuesList[preset].originalPostion;
    return Dot(line - middle.position, middle.Right());
  };
  const auto before = static_cast<size_t>(points);
  return Lerp(aside(before), aside(before + 1), points - static_cast<float>(before));
}

void Racecraft::HoldLane() {
  const Lane road = WholeRoad(place_.waypoint);
  const Lane wanted{road.Nearest(lane_.left), road.Nearest(lane_.right)};
  // An edge of the lane comes up to the car at once, and then pushes it gently.
  const float step = laneSpeed * GetWorld().Delta();
  held_.left = MoveTowards(std::max(held_.left, std::min(wanted.left, place_.AsideSoon())), wanted.left, step);
  held_.right = MoveTowards(std::min(held_.right, std::max(wanted.right, place_.AsideSoon())), wanted.right, step);

  // At a crawl only the nose tells where the car is going, and it may take all the lock to get round another.
  constexpr float kRolling = 8;  // m/s
  const float crawls = 1 - Clamp01(place_.speed / kRolling - 0.5f), speed = std::max(place_.speed, kRolling);
  const float drift = Lerp(place_.drift, speed * Dot(GetObject().Forward(), place_.right), std::max(noseShare, crawls));
  const float line = road.Nearest(LineAside(place_.along + speed * foresight));
  const float off = held_.Nearest(line) - (place_.aside + drift * foresight);
  const float calm = calmFrom / std::max(speed, calmFrom), most = Lerp(0.5f, 1.0f, crawls);
  // Turning round and backing out come first.
  const QVAICore& core = driver_->qvaiCore;
  const float underWay = core.direction > 0 ? InverseLerp(0.5f, 0.8f, core.dotDirection) : 0;
  steering_ = std::clamp(firmness * (1 + crawls) * calm * off, -most, most) * underWay;

  // A car that runs out of its lane with most of its lock on needs less speed, not more steering.
  constexpr float kMuchLock = 0.75f, kLift = 1.5f;  // of the steering; m/s for each m
  const float back = held_.Nearest(place_.AsideSoon()) - place_.AsideSoon(), lock = core.steeringInput;
  if (std::abs(lock) > kMuchLock && back * lock > 0)
    limit_ = std::min(limit_, std::max(2 * kRolling, place_.speed - kLift * std::abs(back)));

  // The less of the road it has, the less it can straighten a bend.
  const size_t ahead = (place_.waypoint + 2) % laneSpeeds_.size();
  const float inLane =
      std::min(laneSpeeds_[place_.waypoint], laneSpeeds_[ahead]) * (1 + attackPace * effort_) * QVS_Utility::kph_to_ms;
  const float share = road.right > 0 ? (held_.right - held_.left) / (2 * road.right) : 1;
  if (share < 1 && inLane < Wish()) limit_ = std::min(limit_, Lerp(inLane, Wish(), share));
}

Vec3 Racecraft::Aim(int waypoint, const Vec3& onLine) const {
  if (!isRacing_ || driver_->qvaiCore.instanceIndex != 0) return onLine;
  const PathPoint& middle = Road().qvaiWaypointSpeed[static_cast<size_t>(waypoint)].transform;
  const float line = Dot(onLine - middle.position, middle.Right());
  return onLine + middle.Right() * (held_.Nearest(line) - line);
}

float Racecraft::Pace(float skill) const {
  constexpr float kAtTheLimit = 0.95f;
  return isRacing_ ? std::max(skill, std::min(skill * (1 + attackPace * effort_), kAtTheLimit)) : skill;
}

float Racecraft::SpeedLimit_kph() const {
  const bool isBackingOut = isRacing_ && driver_->qvaiCore.direction < 0;
  return (isBackingOut ? kAnywhere : limit_) * QVS_Utility::ms_to_kph;
}

}  // namespace vehicle_sim
