#include "tracks/Planting.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/render/ColorSpace.hpp"
#include "tracks/Noise.hpp"

namespace tracks {

namespace {

constexpr float kShadeCell = 3;  ///< m

float Heading(const Vec3& way) {
  return std::atan2(way.x, way.z) / kDegrees;
}

/// `side` is 0 on the left and 1 on the right.
bool IsOn(Side wanted, int side) {
  return wanted == Side::Both || (wanted == Side::Right) == (side == 1);
}

/// From the barrier's line to its back, m.
float Depth(const Barrier& barrier) {
  float depth = 0;
  for (const Profile& profile : barrier.profiles)
    for (const Vec2& point : profile.points) depth = std::max(depth, point.x);
  return depth;
}

/// The x at which profiles reach the height of a board's plate.
std::vector<float> FindWalls(const std::vector<Profile>& profiles) {
  constexpr float kHeight = 1.5f;  // m
  std::vector<float> walls;
  for (const Profile& profile : profiles)
    for (size_t i = 1; i < profile.points.size(); ++i) {
      const Vec2& a = profile.points[i - 1];
      const Vec2& b = profile.points[i];
      if ((a.y < kHeight) != (b.y < kHeight)) walls.push_back(Lerp(a.x, b.x, (kHeight - a.y) / (b.y - a.y)));
    }
  return walls;
}

/// Among every `step`th.
size_t NearestStation(const Lap& lap, Vec2 position, size_t step) {
  size_t nearest = 0;
  float best = std::numeric_limits<float>::infinity();
  for (size_t i = 0; i < lap.Count(); i += step) {
    const float distance = (ToXZ(lap.At(i).position) - position).SquaredLength();
    if (distance >= best) continue;
    best = distance;
    nearest = i;
  }
  return nearest;
}

}  // namespace

bool Planter::Footprint::Contains(Vec2 position, float around) const {
  const Vec2 off = position - centre;
  return std::abs(Dot(off, right)) < half.x + around && std::abs(Dot(off, Vec2{-right.y, right.x})) < half.y + around;
}

Planter::Planter(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, const Sides& sides,
                 const Corridor& corridor, const Land& land, Props props)
    : lap_(lap),
      sides_(sides),
      corridor_(corridor),
      land_(land),
      props_(std::move(props)),
      defaultGround_(surroundings.FindGround(surroundings.land.ground)),
      surroundings_(surroundings),
      random_(static_cast<uint64_t>(drawing.seed)) {
  for (const Landmark& landmark : drawing.landmarks) AddLandmark(landmark);
  for (const Barrier& barrier : surroundings.barriers)
    for (const Posts& posts : barrier.posts)
      for (const int side : {0, 1}) AddPosts(posts, side, barrier);
  for (const Posts& piers : surroundings.piers) AddPiers(piers);
  for (const Area& area : drawing.areas)
    if (!area.border.empty()) AddBorder(area);
  AddBoards();
  std::vector<Planting> all = drawing.plantings;
  all.insert(all.end(), surroundings.plantings.begin(), surroundings.plantings.end());
  for (const bool rows : {true, false})  // rows first; scattered props avoid them
    for (size_t i = 0; i < all.size(); ++i) {
      if (all[i].row != rows || all[i].models.empty()) continue;
      if (!rows) AddScattered(all[i], static_cast<int>(i));
      for (const int side : {0, 1})
        if (rows && IsOn(all[i].side, side)) AddRow(all[i], side);
    }
  // Random numbers of their own: a change to the crowds moves no house or tree.
  Random crowdRandom(static_cast<uint64_t>(drawing.seed));
  for (const Crowd& crowd : drawing.crowds)
    for (const int side : {0, 1})
      if (IsOn(crowd.side, side)) AddCrowd(crowd, side, crowdRandom);
}

Planter::Footprint Planter::FootprintOf(const std::string& model, const ScatterInstance& instance) const {
  const engine::Box box = props_(model).bounds;
  const float c = std::cos(instance.yaw * kDegrees);
  const float s = std::sin(instance.yaw * kDegrees);
  const Vec3 centre = box.Centre() * instance.scale;
  const Vec3 half = box.Size() * (instance.scale / 2);
  return {ToXZ(instance.position) + Vec2{centre.x * c + centre.z * s, centre.z * c - centre.x * s},
          {half.x, half.z},
          {c, -s}};
}

/// Between the barriers, at any height.
bool Planter::IsOnRoad(Vec2 position) const {
  constexpr float kFarthest = 20;        // m from the centre line
  constexpr float kBarrierDepth = 0.6f;  // m
  const size_t nearest = NearestStation(lap_, position, 3);
  const Lap::Station& at = lap_.At(nearest);
  const Vec2 off = position - ToXZ(at.position);
  const float aside = Dot(off, ToXZ(at.right));
  return std::abs(aside) < at.half + sides_.At(aside > 0, nearest).barrier + kBarrierDepth &&
         off.SquaredLength() < Square(kFarthest);
}

bool Planter::IsCleared(Vec2 position) const {
  return std::ranges::any_of(clearings_,
                             [&](const Clearing& one) { return Distance(one.centre, position) < one.radius; });
}

bool Planter::IsFree(const Footprint& footprint) const {
  const Vec2 forward{-footprint.right.y, footprint.right.x};
  for (const float x : {-1.0f, 0.0f, 1.0f})
    for (const float y : {-1.0f, 0.0f, 1.0f}) {
      const Vec2 position =
          footprint.centre + footprint.right * (footprint.half.x * x) + forward * (footprint.half.y * y);
      if (IsOnRoad(position) || land_.At(position).wet) return false;
    }
  const auto overlap = [](const Footprint& a, const Footprint& b) {  // separating axis test on a's axes
    const Vec2 off = b.centre - a.centre;
    const Vec2 back{-a.right.y, a.right.x};
    const Vec2 bBack{-b.right.y, b.right.x};
    const auto meets = [&](Vec2 axis, float half) {
      const float reach = std::abs(Dot(b.right, axis)) * b.half.x + std::abs(Dot(bBack, axis)) * b.half.y;
      return std::abs(Dot(off, axis)) < (half + reach) * 0.98f;
    };
    return meets(a.right, a.half.x) && meets(back, a.half.y);
  };
  for (const Footprint& other : footprints_)
    if (Distance(other.centre, footprint.centre) < other.Radius() + footprint.Radius() && overlap(footprint, other) &&
        overlap(other, footprint))
      return false;
  return true;
}

bool Planter::Settle(const std::string& model, const Footprint& footprint, ScatterInstance& instance) const {
  const engine::Box box = props_(model).bounds;
  constexpr float kFoundation = -2;  // m; shallower models are plants
  if (box.low.y > kFoundation) return true;
  const float level = instance.position.y;
  for (const float x : {-footprint.half.x, footprint.half.x})
    for (const float y : {-footprint.half.y, footprint.half.y}) {
      const Land::Sample corner =
          land_.At(footprint.centre + footprint.right * x + Vec2{-footprint.right.y, footprint.right.x} * y);
      if (corner.ground)
        instance.position.y = std::min(instance.position.y, corner.position.y - box.low.y * instance.scale);
    }
  return level - instance.position.y < box.high.y * instance.scale * 0.2f;
}

void Planter::Add(const std::string& model, ScatterInstance instance) {
  const float cardFrom = props_(model).cardFrom * instance.scale;
  if (cardFrom > 0) instance.yaw = YawTowardsApproach(instance.position, cardFrom);
  instances_[model].push_back(instance);
  const Vec3 size = props_(model).bounds.Size() * instance.scale;
  if (size.y < 3 || size.x < 2) return;
  const float reach = std::min(9.0f, std::max(size.x, size.z) * 0.62f);
  const auto cell = [](float value) { return TruncateToInt(std::floor(value / kShadeCell)); };
  for (int x = cell(instance.position.x - reach * 1.5f); x <= cell(instance.position.x + reach * 1.5f); ++x)
    for (int z = cell(instance.position.z - reach * 1.5f); z <= cell(instance.position.z + reach * 1.5f); ++z) {
      const Vec2 centre = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(z) + 0.5f} * kShadeCell;
      const float dark = 0.42f * std::exp(-Square(Distance(centre, ToXZ(instance.position)) / reach));
      float& light = shade_.emplace(std::pair(x, z), 1.0f).first->second;
      light = std::max(0.4f, light * (1 - dark));
    }
}

/// Faces the point of the lap where a driver comes within that distance. A tree that changes there from a card to its
/// full shape keeps its outline.
float Planter::YawTowardsApproach(const Vec3& position, float distance) const {
  size_t station = NearestStation(lap_, ToXZ(position), 4) + lap_.Count();
  for (size_t i = 0; i < lap_.Count() / 2 && Distance(lap_.At(station).position, position) < distance; ++i) --station;
  return Heading(lap_.At(station).position - position);
}

float Planter::LightAt(const Vec3& position) const {
  const float x = position.x / kShadeCell - 0.5f;
  const float z = position.z / kShadeCell - 0.5f;
  const int column = TruncateToInt(std::floor(x));
  const int row = TruncateToInt(std::floor(z));
  const auto at = [&](int right, int up) {
    const auto found = shade_.find({column + right, row + up});
    return found == shade_.end() ? 1.0f : found->second;
  };
  const float u = x - static_cast<float>(column);
  const float v = z - static_cast<float>(row);
  return Lerp(Lerp(at(0, 0), at(1, 0), u), Lerp(at(0, 1), at(1, 1), u), v);
}

bool Planter::IsBuiltUp(const Vec3& position) const {
  constexpr float kBeside = 20;  // m from the centre line
  return std::ranges::any_of(footprints_, [&](const Footprint& one) { return one.Contains(ToXZ(position), kBeside); });
}

Vec3 Planter::LampLightAt(const Vec3& position) const {
  Vec3 light = SrgbToLinear(surroundings_.unlit);
  for (const BakedLamp& lamp : surroundings_.lamps) {
    const auto found = instances_.find(lamp.model);
    if (found == instances_.end()) continue;
    const Vec3 color = SrgbToLinear(lamp.color);
    for (const ScatterInstance& instance : found->second) {
      const Vec3 forward{std::sin(instance.yaw * kDegrees), 0, std::cos(instance.yaw * kDegrees)};
      light += color * std::exp(-Square(Distance(instance.position + forward * lamp.forward, position) / lamp.radius));
    }
  }
  return light / std::max({1.0f, light.x, light.y, light.z});
}

void Planter::AddPosts(const Posts& posts, int side, const Barrier& barrier) {
  float next = 0;
  for (size_t i = 0; i < lap_.Count(); ++i) {
    const Verge& verge = sides_.At(side, i);
    if (verge.kind != &barrier || static_cast<float>(i) < next) continue;
    next = static_cast<float>(i) + posts.every;
    const Vec3 inwards = lap_.At(i).right * (side ? -1.0f : 1.0f);
    Add(posts.model, {corridor_.Position(side, i, verge.barrier + posts.out), Heading(inwards), 1});
  }
}

void Planter::AddPiers(const Posts& piers) {
  const auto crossesRoad = [&](const Vec3& deck) {
    constexpr float kBelow = 5;  // m; any less is the bridge itself
    for (size_t i = 0; i < lap_.Count(); ++i) {
      const Lap::Station& other = lap_.At(i);
      const bool isNear = Distance(ToXZ(other.position), ToXZ(deck)) < other.half + piers.every;
      if (isNear && other.position.y < deck.y - kBelow) return true;
    }
    return false;
  };
  for (float along = 0; along < lap_.Length(); along += piers.every) {
    const Lap::Station at = lap_.Interpolate(along);
    if (sides_.At(0, lap_.Index(along)).bridge && !crossesRoad(at.position))
      Add(piers.model, {at.position, Heading(at.forward), 1});
  }
}

void Planter::AddBorder(const Area& area) {
  constexpr float kFromRoad = 3;  // m
  const Outline outline(area);
  const std::vector<Vec2>& points = outline.Points();
  float along = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    const Vec2 next = points[(i + 1) % points.size()];
    const float length = Distance(points[i], next);
    for (; along < length; along += area.borderEvery) {
      const Land::Sample sample = land_.At(Lerp(points[i], next, along / length));
      if (!sample.ground || sample.wet || sample.away < kFromRoad || IsCleared(ToXZ(sample.position))) continue;
      const auto pick = static_cast<size_t>(random_.Range(0, static_cast<int>(area.border.size())));
      Add(area.border[pick], {sample.position, random_.Range(0.0f, 360.0f), random_.Range(0.85f, 1.2f)});
    }
    along -= length;
  }
}

void Planter::AddLandmark(const Landmark& landmark) {
  ScatterInstance instance{{landmark.at.x, 0, landmark.at.y}, landmark.turn, landmark.size};
  if (!IsGiven(landmark.at.x)) {
    const Lap::Station at = lap_.Interpolate(lap_.Along(landmark.by));
    instance.position = Lap::LateralPoint(at, landmark.aside);
    instance.yaw += Heading(at.forward);
  }
  const Land::Sample ground = land_.At(ToXZ(instance.position));
  if (ground.ground) instance.position.y = ground.position.y;
  if (IsGiven(landmark.height)) instance.position.y = landmark.height;
  if (landmark.clearing > 0) clearings_.push_back({ToXZ(instance.position), landmark.clearing});
  if (!landmark.use.empty()) {
    templates_[landmark.use].push_back(instance);
    constexpr float kClearance = 6;  // m to each side kept free of trees
    footprints_.push_back({ToXZ(instance.position), Vec2{kClearance, kClearance} * instance.scale, {1, 0}});
    return;
  }
  Add(landmark.model, instance);
  footprints_.push_back(FootprintOf(landmark.model, instance));
}

void Planter::AddBoards() {
  constexpr float kHard = 1 / 110.0f;
  const size_t count = lap_.Count();
  for (size_t i = 0; i < count; ++i) {
    const float curvature = lap_.At(i + 1).curvature;
    if (std::abs(curvature) < kHard || std::abs(lap_.At(i).curvature) >= kHard || sides_.Braking(i) < 0.4f) continue;
    const int outside = curvature > 0 ? 0 : 1;
    // The board stands where the approach points at the barrier.
    const size_t from = i + count - 15;
    const Vec3 forward = lap_.At(from).forward;
    size_t best = i;
    for (size_t k = i; k < i + 90; ++k) {
      const auto off = [&](size_t station) {
        const Vec3 foot = corridor_.Position(outside, station, sides_.At(outside, station).barrier);
        return std::abs(Dot(foot - lap_.At(from).position, lap_.At(from).right));
      };
      if (off(k) < off(best)) best = k;
    }
    const std::string& board = curvature > 0 ? surroundings_.turnRight : surroundings_.turnLeft;
    if (!board.empty()) AddBoard(board, outside, best, 1.2f, -forward);
    size_t straight = 1;  // m before it
    while (straight <= 150 && std::abs(lap_.At(i + count - straight).curvature) < kHard) ++straight;
    if (straight <= 100) continue;
    for (size_t k = 0; k < surroundings_.brakeBoards.size() && k < 3; ++k) {
      const size_t before = 150 - 50 * k;
      const size_t station = i + count - before;
      if (before >= straight) continue;
      AddBoard(surroundings_.brakeBoards[k], outside, station, 0.5f, -lap_.At(station).forward);
    }
  }
}

/// Places a board `out` metres behind the barrier's line, or in front of a wall that would hide some of it.
void Planter::AddBoard(const std::string& model, int side, size_t station, float out, const Vec3& front) {
  constexpr float kGap = 0.05f;  // m
  const engine::Box box = props_(model).bounds;
  const Vec3 across = Cross(Vec3::kUp, front).Normalized();
  const float reach = std::abs(Dot(across, lap_.At(station).right)) * box.Size().x / 2 + kGap;
  const float room = DistanceToWall(side, station) - reach;
  Vec3 foot = corridor_.Position(side, station, sides_.At(side, station).barrier + std::min(out, room));
  if (room < out) foot.y -= box.low.y;  // on its full post: cars that scrape along the wall pass below the plate
  Add(model, {foot, Heading(front), 1});
}

/// From the barrier's line to the wall of a rampart or a tunnel, m; infinite where there is none.
float Planter::DistanceToWall(int side, size_t station) const {
  // Barriers and tunnels are the same from one cross-section to the next.
  const size_t row = *std::prev(std::ranges::upper_bound(corridor_.Rows(), station % lap_.Count()));
  const Verge& verge = sides_.At(side, row);
  float nearest = std::numeric_limits<float>::infinity();
  for (const float out : FindWalls(verge.kind->profiles)) nearest = std::min(nearest, out);
  if (!verge.lining) return nearest;
  const float width = lap_.At(row).half * 2 + sides_.At(0, row).barrier + sides_.At(1, row).barrier;
  for (const float across : FindWalls(verge.lining->profiles))
    if ((across > 0.5f) == (side == 1)) nearest = std::min(nearest, (side ? across - 1 : -across) * width);
  return nearest;
}

void Planter::AddRow(const Planting& planting, int side) {
  const bool isWhole = planting.from == planting.to;
  const float from = lap_.Along(planting.from);
  const float length = isWhole ? lap_.Length() : Repeat(lap_.Along(planting.to) - from, lap_.Length());
  const float outwards = side ? 1.0f : -1.0f;
  const int kinds = static_cast<int>(planting.models.size());
  int kind = random_.Range(0, kinds);
  for (float along = 0; along < length;) {
    if (kinds > 1) kind = (kind + random_.Range(1, kinds)) % kinds;  // never the same twice in a row
    const std::string& model = planting.models[static_cast<size_t>(kind)];
    const float size = random_.Range(planting.size.x, planting.size.y);
    const engine::Box box = props_(model).bounds;
    const float wide = box.Size().x * size;
    const float middle = from + along + wide / 2;
    const size_t station = lap_.Index(middle);
    const Lap::Station& at = lap_.At(station);
    const float out =
        sides_.At(side, station).barrier + planting.nearest + (planting.nearest < 0 ? 0 : box.high.z * size);
    const Vec3 edge = corridor_.Position(side, station, sides_.At(side, station).outer);
    ScatterInstance instance{at.position + at.right * ((at.half + out) * outwards), 0, size};
    instance.yaw = Heading(at.right * -outwards) + (IsGiven(planting.turn) ? planting.turn : 0);
    const Land::Sample ground = land_.At(ToXZ(instance.position));
    instance.position.y = ground.ground ? ground.position.y : corridor_.Position(side, station, out).y;
    if (planting.every == 0) {
      instance.position.y = edge.y;  // doors open onto the pavement
      const Footprint footprint = FootprintOf(model, instance);
      if (IsFree(footprint) && !IsCleared(footprint.centre)) {
        footprints_.push_back(footprint);
        Add(model, instance);
        along += wide;
      } else {
        along += 2;
      }
      continue;
    }
    const Verge& verge = sides_.At(side, station);
    const bool hasFooting = verge.bridge ? out <= verge.outer : !ground.wet;
    const bool isBlocked = planting.nearest > 0 && box.Size().y > 3 && IsCleared(ToXZ(instance.position));
    if (hasFooting && !isBlocked && !verge.lining) Add(model, instance);
    along += planting.every;
  }
}

/// Lines up flat groups of people behind the barrier, wherever they have room and a view.
void Planter::AddCrowd(const Crowd& crowd, int side, Random& random) {
  const std::vector<std::string>& groups = surroundings_.spectators;
  if (groups.empty()) return;
  const float from = lap_.Along(crowd.from);
  const float length = Repeat(lap_.Along(crowd.to) - from, lap_.Length());
  for (float along = 0; along < length;) {
    const std::string& model = groups[static_cast<size_t>(random.Range(0, static_cast<int>(groups.size())))];
    const float size = random.Range(0.96f, 1.05f);
    const float wide = std::max(1.0f, props_(model).bounds.Size().x * size);
    AddSpectators(model, size, lap_.Index(from + along + wide / 2), side);
    along += wide * (1 + random.Range(0.0f, 2.0f) * (1 / crowd.density - 1));
  }
}

void Planter::AddSpectators(const std::string& model, float size, size_t station, int side) {
  constexpr float kSpace = 0.15f;       // m between the barrier and the people
  constexpr float kMostBent = 0.35f;    // m by which the barrier may leave a flat group's line
  constexpr float kHighestBarrier = 4;  // m; nobody looks over a rampart
  const Lap::Station& at = lap_.At(station);
  const Verge& verge = sides_.At(side, station);
  if (verge.lining || verge.kind->height > kHighestBarrier) return;

  // The group stands parallel to its piece of the barrier, behind the point that reaches out farthest.
  const auto half = static_cast<size_t>(std::ceil(props_(model).bounds.Size().x * size / 2));
  std::vector<Vec3> foot;
  for (size_t i = station + lap_.Count() - half; i <= station + lap_.Count() + half; ++i)
    foot.push_back(corridor_.Position(side, i, sides_.At(side, i).barrier));
  const Vec3 right = Cross(Vec3::kUp, foot.back() - foot.front()).Normalized();
  const Vec3 outwards = side ? right : -right;
  const Vec3 middle = (foot.front() + foot.back()) / 2;
  float bent = 0;
  for (const Vec3& point : foot) bent = std::max(bent, Dot(point - middle, outwards));
  const float out = bent + Depth(*verge.kind) + kSpace;
  if (bent > kMostBent || (verge.bridge && out > verge.outer - verge.barrier)) return;
  ScatterInstance group{middle + outwards * out, Heading(-outwards), size};
  const Land::Sample ground = land_.At(ToXZ(group.position));
  if (!verge.bridge && ground.wet) return;
  if (!verge.bridge && ground.ground) group.position.y = ground.position.y;

  const Footprint place = FootprintOf(model, group);
  const auto isTaken = [&](const Footprint& other) {
    if (other.Contains(ToXZ(at.position), 0)) return false;  // it spans the road: there is room below it
    return std::ranges::any_of(std::array{-1.0f, 0.0f, 1.0f}, [&](float end) {
      return other.Contains(place.centre + place.right * (place.half.x * end), 0);
    });
  };
  const auto hides = [&](const std::string& board) {
    const auto isBehind = [&](const ScatterInstance& one) {
      return Distance(ToXZ(one.position), place.centre) < place.half.x + 1;
    };
    const auto found = instances_.find(board);
    return found != instances_.end() && std::ranges::any_of(found->second, isBehind);
  };
  if (std::ranges::any_of(footprints_, isTaken) || std::ranges::any_of(surroundings_.brakeBoards, hides)) return;
  Add(model, group);
}

void Planter::AddScattered(const Planting& planting, int number) {
  // Terrain queries are slow, so positions far outside the lap's bounding box are rejected first.
  constexpr float kWidestCorridor = 40;  // m from the centre line
  engine::Box lapBounds;
  for (size_t i = 0; i < lap_.Count(); ++i) lapBounds.Include(lap_.At(i).position);
  const Vec2 reach = ToXZ(lapBounds.Size()) / 2 + Vec2{1, 1} * (planting.farthest + kWidestCorridor);
  const engine::Box& land = land_.Bounds();
  for (float x = land.low.x; x < land.high.x; x += planting.every)
    for (float z = land.low.z; z < land.high.z; z += planting.every) {
      const Vec2 position = Vec2{x, z} + Vec2{random_.Unit(), random_.Unit()} * (planting.every * planting.jitter);
      const float pick = random_.Unit();
      const float size = random_.Range(planting.size.x, planting.size.y);
      const float turn = random_.Range(0.0f, 360.0f);
      if (!IsPicked(planting, number, position, pick)) continue;
      const Vec2 off = position - ToXZ(lapBounds.Centre());
      if (std::abs(off.x) > reach.x || std::abs(off.y) > reach.y) continue;
      const Land::Sample sample = land_.At(position);
      if (Suits(planting, sample, position)) AddOnLand(planting, sample, position, size, turn);
    }
}

/// Chooses a share of all positions: at random, or in groves.
bool Planter::IsPicked(const Planting& planting, int number, Vec2 position, float pick) {
  if (planting.grove <= 0) return pick <= planting.share;
  const float wood = FractalNoise(position.x / planting.grove, position.y / planting.grove, 90 + number, 3);
  // Half of the noise lies within 0.09 of its middle.
  return wood >= 0.5f + 0.22f * (1 - 2 * planting.share) + 0.05f * (pick - 0.5f);
}

/// Whether the ground there is what the planting wants.
bool Planter::Suits(const Planting& planting, const Land::Sample& sample, Vec2 position) {
  constexpr float kFront = 40;  // m
  const Ground* wanted = planting.ground.empty() ? defaultGround_ : surroundings_.FindGround(planting.ground);
  if (sample.ground != wanted || sample.wet) return false;
  if (sample.away < planting.nearest || sample.away > planting.farthest) return false;
  // Thin out with distance, since the front rows hide the rest; but not plantings meant for the distance.
  const bool isThinned = !IsLarge(planting) && planting.jitter == 1;
  if (isThinned && random_.Unit() * sample.away > kFront && planting.nearest < kFront) return false;
  const bool isTall = props_(planting.models[0]).bounds.Size().y > 4;
  if (isTall && IsCleared(position)) return false;
  return sample.normal.y >= std::cos(planting.steepest * kDegrees) && sample.position.y >= planting.heights.x &&
         sample.position.y <= planting.heights.y;
}

bool Planter::IsLarge(const Planting& planting) const {
  constexpr float kLarge = 8;  // m wide
  return props_(planting.models[0]).bounds.Size().x > kLarge;
}

/// Adds a prop unless it lies outside the planting's section of the lap or has no room.
void Planter::AddOnLand(const Planting& planting, const Land::Sample& sample, Vec2 position, float size, float turn) {
  const size_t nearest = NearestStation(lap_, position, 4);
  const Lap::Station& station = lap_.At(nearest);
  if (planting.from != planting.to) {
    const float from = lap_.Along(planting.from);
    const float length = Repeat(lap_.Along(planting.to) - from, lap_.Length());
    if (Repeat(static_cast<float>(nearest) - from, lap_.Length()) > length) return;
  }
  const bool isRight = Dot(sample.position - station.position, station.right) > 0;
  if (planting.side != Side::Both && (planting.side == Side::Right) != isRight) return;

  const auto kind = static_cast<size_t>(random_.Range(0, static_cast<int>(planting.models.size())));
  const std::string& model = planting.models[kind];
  ScatterInstance instance{sample.position, IsGiven(planting.turn) ? planting.turn : turn, size};
  if (IsLarge(planting)) {  // buildings align with the road and must not overlap
    instance.yaw = Heading(station.right) + 90 * std::floor(turn / 90);
    const Footprint footprint = FootprintOf(model, instance);
    if (!IsFree(footprint) || !Settle(model, footprint, instance)) return;
    footprints_.push_back(footprint);
  } else {
    constexpr float kRoom = 1.5f;  // m
    const auto isTaken = [&](const Footprint& footprint) { return footprint.Contains(position, kRoom); };
    if (std::ranges::any_of(footprints_, isTaken)) return;
  }
  Add(model, instance);
}

}  // namespace tracks
