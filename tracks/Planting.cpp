#include "tracks/Planting.hpp"

#include "engine/math/Numbers.hpp"
#include "tracks/Noise.hpp"

namespace tracks {

namespace {

constexpr float kShadeCell = 3;  ///< m

float Heading(const Vec3& way) {
  return std::atan2(way.x, way.z) / kDegrees;
}

}  // namespace

bool Planter::Plot::Has(Vec2 place, float around) const {
  const Vec2 off = place - centre;
  return std::abs(Dot(off, right)) < half.x + around && std::abs(Dot(off, Vec2{-right.y, right.x})) < half.y + around;
}

Planter::Planter(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, const Sides& sides,
                 const Corridor& corridor, const Land& land, Size size)
    : lap_(lap),
      sides_(sides),
      corridor_(corridor),
      land_(land),
      size_(std::move(size)),
      usual_(surroundings.FindGround(surroundings.land.ground)),
      surroundings_(surroundings),
      random_(static_cast<uint64_t>(drawing.seed)) {
  for (const Landmark& landmark : drawing.landmarks) AddLandmark(landmark);
  for (const Barrier& barrier : surroundings.barriers)
    for (const Posts& posts : barrier.posts)
      for (const int side : {0, 1}) AddPosts(posts, side, [&](const Verge& verge) { return verge.kind == &barrier; });
  for (const Posts& piers : surroundings.piers) AddPosts(piers, 0, [](const Verge& verge) { return verge.bridge; });
  AddBoards();
  std::vector<Planting> all = drawing.plantings;
  all.insert(all.end(), surroundings.plantings.begin(), surroundings.plantings.end());
  for (const bool rows : {true, false})  // what is spread leaves room for what stands in rows
    for (size_t i = 0; i < all.size(); ++i) {
      if (all[i].row != rows || all[i].models.empty()) continue;
      if (!rows) Spread(all[i], static_cast<int>(i));
      for (const int side : {0, 1})
        if (rows && (all[i].side == Side::Both || (all[i].side == Side::Right) == (side == 1))) AddRow(all[i], side);
    }
}

Planter::Plot Planter::PlotOf(const std::string& model, const ScatterInstance& place) const {
  const engine::Mesh::Bounds box = size_(model);
  const float c = std::cos(place.yaw * kDegrees), s = std::sin(place.yaw * kDegrees);
  const Vec3 centre = box.Centre() * place.scale, half = box.Size() * (place.scale / 2);
  return {
      Flat(place.position) + Vec2{centre.x * c + centre.z * s, centre.z * c - centre.x * s}, {half.x, half.z}, {c, -s}};
}

/// Between the barriers, or above or below that.
bool Planter::IsOnRoad(Vec2 place) const {
  size_t nearest = 0;
  float best = 1e12f;
  for (size_t i = 0; i < lap_.Count(); i += 3)
    if (const float square = (Flat(lap_.At(i).place) - place).SquaredLength(); square < best)
      best = square, nearest = i;
  const Lap::Station& at = lap_.At(nearest);
  const float aside = Dot(place - Flat(at.place), Flat(at.right));
  return std::abs(aside) < at.half + sides_.At(aside > 0, nearest).barrier + 0.6f && best < 400;
}

bool Planter::IsCleared(Vec2 place) const {
  return std::ranges::any_of(clearings_, [&](const Clearing& one) { return Distance(one.centre, place) < one.radius; });
}

bool Planter::IsFree(const Plot& plot) const {
  const Vec2 forward{-plot.right.y, plot.right.x};
  for (const float x : {-1.0f, 0.0f, 1.0f})
    for (const float y : {-1.0f, 0.0f, 1.0f}) {
      const Vec2 place = plot.centre + plot.right * (plot.half.x * x) + forward * (plot.half.y * y);
      if (IsOnRoad(place) || land_.At(place).wet) return false;
    }
  const auto overlap = [](const Plot& a, const Plot& b) {  // along the sides of a
    const Vec2 off = b.centre - a.centre;
    const Vec2 back{-a.right.y, a.right.x}, bBack{-b.right.y, b.right.x};
    const auto meets = [&](Vec2 axis, float half) {
      const float reach = std::abs(Dot(b.right, axis)) * b.half.x + std::abs(Dot(bBack, axis)) * b.half.y;
      return std::abs(Dot(off, axis)) < (half + reach) * 0.98f;
    };
    return meets(a.right, a.half.x) && meets(back, a.half.y);
  };
  for (const Plot& other : plots_)
    if (Distance(other.centre, plot.centre) < other.Reach() + plot.Reach() && overlap(plot, other) &&
        overlap(other, plot))
      return false;
  return true;
}

bool Planter::Settle(const std::string& model, const Plot& plot, ScatterInstance& place) const {
  const engine::Mesh::Bounds box = size_(model);
  constexpr float kFoundation = -2;  // m; what reaches less deep stands on a stem
  if (box.low.y > kFoundation) return true;
  const float level = place.position.y;
  for (const float x : {-plot.half.x, plot.half.x})
    for (const float y : {-plot.half.y, plot.half.y}) {
      const Land::Spot corner = land_.At(plot.centre + plot.right * x + Vec2{-plot.right.y, plot.right.x} * y);
      if (corner.ground) place.position.y = std::min(place.position.y, corner.place.y - box.low.y * place.scale);
    }
  return level - place.position.y < box.high.y * place.scale * 0.2f;
}

void Planter::Add(const std::string& model, const ScatterInstance& place) {
  copies_[model].push_back(place);
  const Vec3 size = size_(model).Size() * place.scale;
  if (size.y < 3 || size.x < 2) return;
  const float reach = std::min(9.0f, std::max(size.x, size.z) * 0.62f);
  const auto cell = [](float value) { return TruncateToInt(std::floor(value / kShadeCell)); };
  for (int x = cell(place.position.x - reach * 1.5f); x <= cell(place.position.x + reach * 1.5f); ++x)
    for (int z = cell(place.position.z - reach * 1.5f); z <= cell(place.position.z + reach * 1.5f); ++z) {
      const Vec2 centre = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(z) + 0.5f} * kShadeCell;
      const float dark = 0.42f * std::exp(-Square(Distance(centre, Flat(place.position)) / reach));
      float& light = shade_.emplace(std::pair(x, z), 1.0f).first->second;
      light = std::max(0.4f, light * (1 - dark));
    }
}

float Planter::LightAt(const Vec3& place) const {
  const float x = place.x / kShadeCell - 0.5f, z = place.z / kShadeCell - 0.5f;
  const int column = TruncateToInt(std::floor(x)), row = TruncateToInt(std::floor(z));
  const auto at = [&](int right, int up) {
    const auto found = shade_.find({column + right, row + up});
    return found == shade_.end() ? 1.0f : found->second;
  };
  const float u = x - static_cast<float>(column), v = z - static_cast<float>(row);
  return Lerp(Lerp(at(0, 0), at(1, 0), u), Lerp(at(0, 1), at(1, 1), u), v);
}

void Planter::AddPosts(const Posts& posts, int side, const std::function<bool(const Verge&)>& isHere) {
  float next = 0;
  for (size_t i = 0; i < lap_.Count(); ++i) {
    const Verge& verge = sides_.At(side, i);
    if (!isHere(verge)) continue;
    if (static_cast<float>(i) < next) continue;
    next = static_cast<float>(i) + posts.every;
    const Lap::Station& at = lap_.At(i);
    const bool isPier = verge.bridge && !isHere({});
    Vec3 place = isPier ? at.place : corridor_.Place(side, i, verge.barrier + posts.out);
    const Vec3 inwards = at.right * (side ? -1.0f : 1.0f);
    if (isPier) place.y = land_.At(Flat(place)).place.y;
    Add(posts.model, {place, Heading(isPier ? at.ahead : inwards), 1});
  }
}

void Planter::AddLandmark(const Landmark& landmark) {
  ScatterInstance place{{landmark.at.x, 0, landmark.at.y}, landmark.turn, landmark.size};
  if (!IsGiven(landmark.at.x)) {
    const Lap::Station at = lap_.Between(lap_.Along(landmark.by));
    place.position = Lap::Aside(at, landmark.aside);
    place.yaw += Heading(at.ahead);
  }
  const Land::Spot ground = land_.At(Flat(place.position));
  if (ground.ground) place.position.y = ground.place.y;
  if (IsGiven(landmark.height)) place.position.y = landmark.height;
  if (landmark.clearing > 0) clearings_.push_back({Flat(place.position), landmark.clearing});
  if (!landmark.use.empty()) {
    used_[landmark.use].push_back(place);
    constexpr float kRoom = 6;  // m to each side that trees leave free
    plots_.push_back({Flat(place.position), Vec2{kRoom, kRoom} * place.scale, {1, 0}});
    return;
  }
  Add(landmark.model, place);
  plots_.push_back(PlotOf(landmark.model, place));
}

void Planter::AddBoards() {
  constexpr float kHard = 1 / 110.0f;
  const size_t count = lap_.Count();
  for (size_t i = 0; i < count; ++i) {
    const float bend = lap_.At(i + 1).bend;
    if (std::abs(bend) < kHard || std::abs(lap_.At(i).bend) >= kHard || sides_.Braking(i) < 0.4f) continue;
    const int outside = bend > 0 ? 0 : 1;
    const auto place = [&](size_t station, float out) {
      return corridor_.Place(outside, station, sides_.At(outside, station).barrier + out);
    };
    // Straight ahead of those who come.
    const size_t from = i + count - 15;
    const Vec3 ahead = lap_.At(from).ahead;
    size_t best = i;
    for (size_t k = i; k < i + 90; ++k) {
      const auto off = [&](size_t station) {
        return std::abs(Dot(place(station, 0) - lap_.At(from).place, lap_.At(from).right));
      };
      if (off(k) < off(best)) best = k;
    }
    const std::string& board = bend > 0 ? surroundings_.turnRight : surroundings_.turnLeft;
    if (!board.empty()) Add(board, {place(best, 1.2f), Heading(-ahead), 1});
    size_t straight = 1;  // m before it
    while (straight <= 150 && std::abs(lap_.At(i + count - straight).bend) < kHard) ++straight;
    if (straight <= 100) continue;
    for (size_t k = 0; k < surroundings_.brakeBoards.size() && k < 3; ++k) {
      const size_t before = 150 - 50 * k, station = i + count - before;
      if (before >= straight) continue;
      Add(surroundings_.brakeBoards[k], {place(station, 0.5f), Heading(-lap_.At(station).ahead), 1});
    }
  }
}

void Planter::AddRow(const Planting& planting, int side) {
  const bool isWhole = planting.from == planting.to;
  const float from = lap_.Along(planting.from),
              length = isWhole ? lap_.Length() : Repeat(lap_.Along(planting.to) - from, lap_.Length());
  const float outwards = side ? 1.0f : -1.0f;
  const int kinds = static_cast<int>(planting.models.size());
  int kind = random_.Range(0, kinds);
  for (float along = 0; along < length;) {
    if (kinds > 1) kind = (kind + random_.Range(1, kinds)) % kinds;  // never the same twice in a row
    const std::string& model = planting.models[static_cast<size_t>(kind)];
    const float size = random_.Range(planting.size.x, planting.size.y);
    const engine::Mesh::Bounds box = size_(model);
    const float wide = box.Size().x * size;
    const float middle = from + along + wide / 2;
    const size_t station = lap_.Index(middle);
    const Lap::Station& at = lap_.At(station);
    const float out =
        sides_.At(side, station).barrier + planting.nearest + (planting.nearest < 0 ? 0 : box.high.z * size);
    const Vec3 edge = corridor_.Place(side, station, sides_.At(side, station).outer);
    ScatterInstance place{at.place + at.right * ((at.half + out) * outwards), 0, size};
    place.yaw = Heading(at.right * -outwards) + (IsGiven(planting.turn) ? planting.turn : 0);
    const Land::Spot ground = land_.At(Flat(place.position));
    place.position.y = ground.ground ? ground.place.y : corridor_.Place(side, station, out).y;
    if (planting.every == 0) {
      place.position.y = edge.y;  // doors open onto the pavement
      const Plot plot = PlotOf(model, place);
      if (IsFree(plot) && !IsCleared(plot.centre)) {
        plots_.push_back(plot);
        Add(model, place);
        along += wide;
      } else {
        along += 2;
      }
      continue;
    }
    if (!sides_.At(side, station).bridge || planting.nearest < 0) Add(model, place);
    along += planting.every;
  }
}

void Planter::Spread(const Planting& planting, int number) {
  const engine::Mesh::Bounds& land = land_.Bounds();
  const Ground* wanted = planting.ground.empty() ? usual_ : surroundings_.FindGround(planting.ground);
  const float from = lap_.Along(planting.from), length = Repeat(lap_.Along(planting.to) - from, lap_.Length());
  const bool isWhole = planting.from == planting.to;
  const Vec3 box = size_(planting.models[0]).Size();
  const bool isLarge = box.x > 8, isTall = box.y > 4;
  for (float x = land.low.x; x < land.high.x; x += planting.every)
    for (float z = land.low.z; z < land.high.z; z += planting.every) {
      const Vec2 place = Vec2{x, z} + Vec2{random_.Unit(), random_.Unit()} * planting.every;
      const float pick = random_.Unit(), size = random_.Range(planting.size.x, planting.size.y),
                  turn = random_.Range(0.0f, 360.0f);
      if (planting.grove > 0) {
        const float wood = Fractal(place.x / planting.grove, place.y / planting.grove, 90 + number, 3);
        // Half of the noise lies within 0.09 of its middle.
        if (wood < 0.5f + 0.22f * (1 - 2 * planting.share) + 0.05f * (pick - 0.5f)) continue;
      } else if (pick > planting.share) {
        continue;
      }
      const Land::Spot spot = land_.At(place);
      if (spot.ground != wanted || spot.wet || spot.away < planting.nearest || spot.away > planting.farthest) continue;
      // What stands further back is hidden by the first rows, unless it is planted to be seen from afar.
      constexpr float kFront = 40;
      if (!isLarge && random_.Unit() * spot.away > kFront && planting.nearest < kFront) continue;
      if (isTall && IsCleared(place)) continue;
      if (spot.normal.y < std::cos(planting.steepest * kDegrees)) continue;
      if (spot.place.y < planting.heights.x || spot.place.y > planting.heights.y) continue;
      size_t nearest = 0;
      if (!isWhole || planting.side != Side::Both || isLarge) {
        float best = 1e12f;
        for (size_t i = 0; i < lap_.Count(); i += 4)
          if (const float square = (Flat(lap_.At(i).place) - place).SquaredLength(); square < best)
            best = square, nearest = i;
        if (!isWhole && Repeat(static_cast<float>(nearest) - from, lap_.Length()) > length) continue;
        const bool isRight = Dot(spot.place - lap_.At(nearest).place, lap_.At(nearest).right) > 0;
        if (planting.side != Side::Both && (planting.side == Side::Right) != isRight) continue;
      }
      const std::string& model =
          planting.models[static_cast<size_t>(random_.Range(0, static_cast<int>(planting.models.size())))];
      ScatterInstance made{spot.place, IsGiven(planting.turn) ? planting.turn : turn, size};
      if (isLarge) {  // houses stand in line with the road, and not in each other
        made.yaw = Heading(lap_.At(nearest).right) + 90 * std::floor(turn / 90);
        const Plot plot = PlotOf(model, made);
        if (!IsFree(plot) || !Settle(model, plot, made)) continue;
        plots_.push_back(plot);
      } else if (std::any_of(plots_.begin(), plots_.end(), [&](const Plot& plot) { return plot.Has(place, 1.5f); })) {
        continue;
      }
      Add(model, made);
    }
}

}  // namespace tracks
