#include "tracks/Land.hpp"

#include <algorithm>
#include <unordered_map>

#include "engine/math/Numbers.hpp"
#include "tracks/Noise.hpp"
#include "tracks/Triangulation.hpp"

namespace tracks {

namespace {

constexpr float kCell = 24;        ///< m, of the squares by which triangles are found
constexpr float kLandPiece = 170;  ///< m, of those that are drawn as one
constexpr float kSolid = 60;       ///< m from the road's sides that cars can stand on
constexpr float kRoom = 2.2f;      ///< m, from a bridge's road down to the land
constexpr float kRoof = 7.4f;      ///< m, from a tunnel's road up to it
constexpr float kHidden = 1.5f;    ///< m below water, where nobody sees the ground

float Smooth(float from, float to, float value) {
  const float t = InverseLerp(from, to, value);
  return t * t * (3 - 2 * t);
}

/// Along the land's outer edge long flat triangles join points that lie far from each other: they stand like walls.
bool IsSliver(const std::vector<Vec2>& points, const std::array<int, 3>& corners) {
  constexpr float kLong = 150;
  for (size_t i = 0; i < 3; ++i) {
    const Vec2 middle = points[static_cast<size_t>(corners[i])];
    const Vec2 a = points[static_cast<size_t>(corners[(i + 1) % 3])] - middle;
    const Vec2 b = points[static_cast<size_t>(corners[(i + 2) % 3])] - middle;
    if (Dot(a, b) < -0.86f * a.Length() * b.Length() && (a - b).Length() > kLong) return true;
  }
  return false;
}

}  // namespace

Land::Land(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, const Sides& sides,
           const Corridor& corridor, Report& report)
    : drawing_(drawing), surroundings_(surroundings) {
  const Verge* before = &sides.At(0, corridor.Rows().back());
  for (const size_t station : corridor.Rows()) {
    const Verge& verge = sides.At(0, station);
    const bool isEntrance = verge.IsBuried() && before->IsOpen();  // the land stays open up to a tunnel's front
    if (verge.IsOpen() || isEntrance)
      for (const int side : {0, 1}) edges_.push_back({corridor.Border(side, station), station});
    else
      decks_.push_back({lap.At(station).place, lap.At(station).half + verge.outer, verge.IsBuried()});
    before = &verge;
  }
  for (const Area& area : drawing.areas) {
    if (area.around.size() < 3) {
      report.Add(0, "an area needs three corners or more");
      return;
    }
    outlines_.emplace_back(area);
  }
  bounds_ = {lap.At(0).place, lap.At(0).place};
  for (size_t i = 0; i < lap.Count(); ++i) bounds_.Include(lap.At(i).place);
  const Vec3 reach{surroundings.land.reach, 0, surroundings.land.reach};
  bounds_ = {bounds_.low - reach, bounds_.high + reach};
  for (const Area& area : drawing.areas)
    for (const Vec2& corner : area.around) bounds_.Include({corner.x, bounds_.low.y, corner.y});
  for (const Hill& hill : drawing.hills)
    for (const float side : {-hill.radius, hill.radius})
      bounds_.Include({hill.at.x + side, bounds_.low.y, hill.at.y + side});
  Join(corridor, lap, sides, report);
  ChooseGrounds();
  Sort();
}

float Land::Height(Vec2 place) const {
  // Near the road its height, further off a mean of all that lies around.
  float sum = 0, weights = 0, nearest = 1e12f;
  for (const Edge& edge : edges_) {
    const float square = (Flat(edge.place) - place).SquaredLength(), weight = 1 / (Square(square) + 1e-3f);
    sum += weight * edge.place.y;
    weights += weight;
    nearest = std::min(nearest, square);
  }
  nearest = std::sqrt(nearest);
  const LandShape& land = surroundings_.land;
  float height = sum / weights;
  float hills = Fractal(place.x / land.size, place.y / land.size, drawing_.seed * 31, 5) - 0.42f;
  if (land.ragged > 0) {
    const float ridges =
        1 - std::abs(Fractal(place.x / land.size * 1.7f, place.y / land.size * 1.7f, 57, 4) - 0.5f) * 6;
    hills += land.ragged * 0.35f * (ridges - 0.4f) * Smooth(land.from + 30, land.to * 1.5f, nearest);
  }
  height += land.height * 2 * hills * Smooth(land.from, land.to, nearest);
  height += land.rise * std::clamp(nearest - land.from, 0.0f, land.reach);
  for (const Hill& hill : drawing_.hills) {
    const float up = 1 - Distance(hill.at, place) / hill.radius;
    const float rough = land.ragged * 0.5f * (Fractal(place.x / 110, place.y / 110, 58, 4) - 0.5f);
    if (up > 0) height += (1 + rough) * hill.height * Smooth(0, 1 - 0.9f * hill.steep, up) * Smooth(1, 25, nearest);
  }
  for (size_t i = 0; i < outlines_.size(); ++i) {
    const Area& area = drawing_.areas[i];
    if (IsGiven(area.level))
      height = Lerp(height, area.level, 1 - Smooth(0, std::max(0.01f, area.bank), outlines_[i].Away(place)));
  }
  for (const Deck& deck : decks_) {
    const float beside = std::max(0.0f, Distance(Flat(deck.place), place) - deck.half - 3) * 0.8f;
    height = deck.isTunnel ? std::max(height, deck.place.y + kRoof - beside)
                           : std::min(height, deck.place.y - kRoom + beside);
  }
  return height;
}

/// Grounds change into each other where the land gets steep or high.
Vec3 Land::ColorOf(const Ground& ground, size_t corner) const {
  const LandShape& land = surroundings_.land;
  const Ground *level = surroundings_.FindGround(land.ground), *steep = surroundings_.FindGround(land.steepGround),
               *high = surroundings_.FindGround(land.highGround);
  const Vec3& place = places_[corner];
  if (&ground != level && &ground != steep && &ground != high) return ColorAt(ground, place);
  const float slope = std::acos(std::clamp(normals_[corner].y, -1.0f, 1.0f)) / kDegrees;
  Vec3 color = ColorAt(*level, place);
  if (high) {
    const float line = land.high + 30 * (Fractal(place.x / 60, place.z / 60, 8, 3) - 0.5f);
    color = Lerp(color, ColorAt(*high, place), Smooth(line - 12, line + 8, place.y));
  }
  return steep ? Lerp(color, ColorAt(*steep, place), Smooth(land.steep - 12, land.steep + 2, slope)) : color;
}

/// Points everywhere, the closer together the nearer they lie to the road.
std::vector<Vec2> Land::Spread() const {
  std::vector<Vec2> points;
  const auto split = [&](const auto& self, Vec2 low, float size) -> void {
    const Vec2 centre = low + Vec2{size, size} / 2;
    float nearest = 1e12f;
    for (const Edge& edge : edges_) nearest = std::min(nearest, (Flat(edge.place) - centre).SquaredLength());
    nearest = std::sqrt(nearest);
    const float wanted = std::clamp(3.5f + nearest * 0.13f, 4.0f, 256.0f);
    if (size > wanted * 1.4f) {
      for (const Vec2 part : {Vec2{0, 0}, Vec2{1, 0}, Vec2{0, 1}, Vec2{1, 1}})
        self(self, low + part * (size / 2), size / 2);
      return;
    }
    const Vec2 moved{Noise(centre.x * 1.37f, centre.y * 1.11f, 71) - 0.5f,
                     Noise(centre.x * 1.21f, centre.y * 1.47f, 72) - 0.5f};
    if (nearest > size * 0.45f) points.push_back(centre + moved * (size * 0.7f));
  };
  constexpr float kLargest = 512;
  for (float x = bounds_.low.x; x < bounds_.high.x; x += kLargest)
    for (float z = bounds_.low.z; z < bounds_.high.z; z += kLargest) split(split, {x, z}, kLargest);
  return points;
}

void Land::Join(const Corridor& corridor, const Lap& lap, const Sides& sides, Report& report) {
  std::vector<Vec2> points;
  std::vector<float> heights;  ///< of the first points, which don't follow the land
  std::vector<std::pair<int, int>> kept;
  for (const Edge& edge : edges_) {
    points.push_back(Flat(edge.place));
    heights.push_back(edge.place.y);
  }
  // Borders of the road run on from cross-section to cross-section. Where a bridge begins they close.
  const int ends = static_cast<int>(edges_.size());
  std::vector<bool> goesOn;  ///< by cross-section
  const std::vector<size_t>& rows = corridor.Rows();
  for (int i = 0; i < ends; i += 2) {
    const int next = (i + 2) % ends;
    const auto here = std::lower_bound(rows.begin(), rows.end(), edges_[static_cast<size_t>(i)].station);
    const size_t expected = here + 1 == rows.end() ? rows[0] : *(here + 1);
    goesOn.push_back(edges_[static_cast<size_t>(next)].station == expected);
    if (goesOn.back()) {
      kept.push_back({i, next});
      kept.push_back({i + 1, next + 1});
      continue;
    }
    const bool isTunnel = sides.At(0, expected).IsBuried();
    for (const int end : {i, next}) {
      const auto a = static_cast<size_t>(end);
      if (!isTunnel) {
        kept.push_back({end, end + 1});
        continue;
      }
      // The land begins again above the entrance, a hand's breadth behind it.
      const Vec3 inwards = lap.At(edges_[a].station).ahead * (end == i ? 0.3f : -0.3f);
      const int above = static_cast<int>(points.size());
      for (const size_t edge : {a, a + 1}) {
        points.push_back(Flat(edges_[edge].place + inwards));
        heights.push_back(edges_[edge].place.y + kRoof);
      }
      kept.insert(kept.end(), {{end, above}, {above, above + 1}, {above + 1, end + 1}});
    }
  }
  const auto isClear = [&](Vec2 place, float room) {
    return std::none_of(edges_.begin(), edges_.end(),
                        [&](const Edge& edge) { return (Flat(edge.place) - place).SquaredLength() < Square(room); });
  };
  for (size_t i = 0; i < outlines_.size(); ++i) {
    const Area& area = drawing_.areas[i];
    const auto add = [&](const std::vector<Vec2>& line) {
      const int first = static_cast<int>(points.size());
      std::vector<bool> clear;
      for (const Vec2& place : line) {
        points.push_back(place);
        clear.push_back(isClear(place, 1.2f));
      }
      for (size_t k = 0; k < line.size(); ++k) {
        const size_t next = (k + 1) % line.size();
        if (clear[k] && clear[next]) kept.push_back({first + static_cast<int>(k), first + static_cast<int>(next)});
      }
    };
    if (area.ground.empty() && !IsGiven(area.level)) continue;
    add(outlines_[i].Points());
    if (IsGiven(area.level) && area.bank < 6) add(outlines_[i].Around(area.bank));
  }
  for (const Vec2& place : Spread()) points.push_back(place);

  Triangulation mesh(points);
  for (size_t i = 0; i < kept.size(); ++i) {
    const auto [a, b] = kept[i];
    if (mesh.Keep(a, b) || a >= ends) continue;
    report.Add(0, "the road's sides cross each other at " +
                      lap.Name(static_cast<float>(edges_[static_cast<size_t>(a)].station)));
  }
  std::vector<bool> road;  ///< triangles under it
  for (size_t i = 0; i < goesOn.size(); ++i) {
    if (!goesOn[i] || (i > 0 && goesOn[i - 1])) continue;  // once for each part between bridges
    Vec2 middle;
    for (const size_t edge : {2 * i, 2 * i + 1, 2 * i + 2, 2 * i + 3})
      middle += Flat(edges_[edge % edges_.size()].place) / 4;
    const std::vector<bool> part = mesh.Region(middle);
    road.resize(part.size());
    for (size_t k = 0; k < part.size(); ++k) road[k] = road[k] || part[k];
  }

  for (size_t i = 0; i < points.size(); ++i) {
    places_.push_back({points[i].x, i < heights.size() ? heights[i] : Height(points[i]), points[i].y});
  }
  for (const std::array<int, 3>& corners : mesh.Triangles(road))
    if (!IsSliver(points, corners)) triangles_.push_back({corners, nullptr});
  normals_.resize(places_.size());
  for (const Triangle& triangle : triangles_) {
    const auto at = [&](size_t k) { return places_[static_cast<size_t>(triangle.corners[k])]; };
    const Vec3 normal = Cross(at(1) - at(0), at(2) - at(0));
    for (const int corner : triangle.corners) normals_[static_cast<size_t>(corner)] += normal;
  }
  for (Vec3& normal : normals_) normal = normal.Normalized();
}

void Land::ChooseGrounds() {
  const LandShape& land = surroundings_.land;
  const Ground *level = surroundings_.FindGround(land.ground), *steep = surroundings_.FindGround(land.steepGround);
  const float steepest = std::cos(land.steep * kDegrees);
  for (Triangle& triangle : triangles_) {
    const auto at = [&](size_t k) { return places_[static_cast<size_t>(triangle.corners[k])]; };
    const Vec3 centre = (at(0) + at(1) + at(2)) / 3;
    const auto isSteep = [&](int corner) { return normals_[static_cast<size_t>(corner)].y < steepest; };
    const bool isCliff = Cross(at(1) - at(0), at(2) - at(0)).Normalized().y < 0.5f;  // whatever lies around it
    triangle.ground = steep && (isCliff || std::ranges::all_of(triangle.corners, isSteep)) ? steep : level;
    for (size_t i = 0; i < outlines_.size(); ++i)
      if (!drawing_.areas[i].ground.empty() &&
          outlines_[i].Away(Flat(centre)) < (drawing_.areas[i].bank < 2 ? drawing_.areas[i].bank : 0))
        triangle.ground = surroundings_.FindGround(drawing_.areas[i].ground);
  }
}

void Land::Sort() {
  columns_ = TruncateToInt((bounds_.high.x - bounds_.low.x) / kCell) + 2;
  const int rows = TruncateToInt((bounds_.high.z - bounds_.low.z) / kCell) + 2;
  cells_.resize(static_cast<size_t>(columns_ * rows));
  for (size_t i = 0; i < triangles_.size(); ++i) {
    Vec3 low{1e9f, 0, 1e9f}, high{-1e9f, 0, -1e9f};
    for (const int corner : triangles_[i].corners) {
      const Vec3& place = places_[static_cast<size_t>(corner)];
      low = {std::min(low.x, place.x), 0, std::min(low.z, place.z)};
      high = {std::max(high.x, place.x), 0, std::max(high.z, place.z)};
    }
    const auto cell = [&](float value, float from, int count) {
      return std::clamp(TruncateToInt((value - from) / kCell), 0, count - 1);
    };
    for (int x = cell(low.x, bounds_.low.x, columns_); x <= cell(high.x, bounds_.low.x, columns_); ++x)
      for (int z = cell(low.z, bounds_.low.z, rows); z <= cell(high.z, bounds_.low.z, rows); ++z)
        cells_[static_cast<size_t>(z * columns_ + x)].push_back(static_cast<int>(i));
  }
}

Land::Spot Land::At(Vec2 place) const {
  Spot spot;
  const int x = TruncateToInt((place.x - bounds_.low.x) / kCell), z = TruncateToInt((place.y - bounds_.low.z) / kCell);
  if (place.x < bounds_.low.x || place.y < bounds_.low.z || place.x > bounds_.high.x || place.y > bounds_.high.z)
    return spot;
  for (const int number : cells_[static_cast<size_t>(z * columns_ + x)]) {
    const Triangle& triangle = triangles_[static_cast<size_t>(number)];
    const auto at = [&](size_t k) { return places_[static_cast<size_t>(triangle.corners[k])]; };
    const Vec2 a = Flat(at(0)), b = Flat(at(1)) - a, c = Flat(at(2)) - a, p = place - a;
    const float area = b.x * c.y - b.y * c.x, v = (p.x * c.y - p.y * c.x) / area, w = (b.x * p.y - b.y * p.x) / area;
    if (v < 0 || w < 0 || v + w > 1) continue;
    spot.place = at(0) + (at(1) - at(0)) * v + (at(2) - at(0)) * w;
    spot.normal = Cross(at(1) - at(0), at(2) - at(0)).Normalized();
    spot.ground = triangle.ground;
    break;
  }
  float nearest = 1e12f;
  for (const Edge& edge : edges_) nearest = std::min(nearest, (Flat(edge.place) - place).SquaredLength());
  spot.away = std::sqrt(nearest);
  for (const Deck& deck : decks_)
    if (!deck.isTunnel && Distance(Flat(deck.place), place) < deck.half + 4) spot.ground = nullptr;
  for (size_t i = 0; i < outlines_.size(); ++i)
    if (!drawing_.areas[i].water.empty() && outlines_[i].Away(place) < drawing_.areas[i].bank &&
        spot.place.y < drawing_.areas[i].waterLevel + 0.2f)
      spot.wet = true;
  return spot;
}

/// The axis, 0 to 2, from which a triangle looks largest: pictures on cliffs aren't drawn out when they lie so.
int Land::SeenFrom(const Triangle& triangle) const {
  const auto at = [&](size_t k) { return places_[static_cast<size_t>(triangle.corners[k])]; };
  const Vec3 normal = Cross(at(1) - at(0), at(2) - at(0));
  const float x = std::abs(normal.x), y = std::abs(normal.y), z = std::abs(normal.z);
  return y > x && y > z ? 1 : x > z ? 0 : 2;
}

void Land::Draw(const SkyLight& skyLight, TrackModel& model) const {
  std::map<std::pair<std::string, const Ground*>, std::unordered_map<int, uint32_t>> numbers;
  for (const Triangle& triangle : triangles_) {
    if (!triangle.ground) continue;
    Vec3 centre;
    bool isHidden = true;
    float nearest = 1e12f;
    for (const int corner : triangle.corners) {
      const Vec3& place = places_[static_cast<size_t>(corner)];
      centre += place / 3;
      const auto isDeep = [&](size_t i) {
        const Area& area = drawing_.areas[i];
        return !area.water.empty() && place.y < area.waterLevel - kHidden && outlines_[i].Away(Flat(place)) < area.bank;
      };
      bool deep = false;
      for (size_t i = 0; i < outlines_.size(); ++i) deep = deep || isDeep(i);
      isHidden = isHidden && deep;
    }
    if (isHidden) continue;
    for (const Edge& edge : edges_) nearest = std::min(nearest, (edge.place - centre).SquaredLength());
    const auto cell = [](float value) { return std::to_string(TruncateToInt(std::floor(value / kLandPiece)) + 500); };
    const std::string piece = "Land " + cell(centre.x) + " " + cell(centre.z);
    TrackMesh::Part& part = model.ground.Get(piece, triangle.ground->material);
    auto& known = numbers[{piece, triangle.ground}];
    const int seen = triangle.ground->name == surroundings_.land.steepGround ? SeenFrom(triangle) : 1;
    Mesh::Vertex solid[3];
    for (size_t k = 0; k < 3; ++k) {
      const int corner = triangle.corners[k];
      const Vec3& place = places_[static_cast<size_t>(corner)];
      const auto [found, isNew] = known.emplace(corner * 3 + seen, static_cast<uint32_t>(part.vertices.size()));
      const Vec2 across = seen == 0 ? Vec2{place.z, place.y} : seen == 1 ? Flat(place) : Vec2{place.x, place.y};
      if (isNew)
        part.vertices.push_back({place, normals_[static_cast<size_t>(corner)], across / triangle.ground->tile,
                                 ToPixel(ColorOf(*triangle.ground, static_cast<size_t>(corner)) * skyLight(place))});
      part.corners.push_back(found->second);
      solid[k].position = place;
    }
    if (nearest < Square(kSolid)) model.solid.AddTriangle(triangle.ground->physics, "", solid);
  }
  DrawWater(model);
}

void Land::DrawWater(TrackModel& model) const {
  for (size_t i = 0; i < outlines_.size(); ++i) {
    const Area& area = drawing_.areas[i];
    if (area.water.empty()) continue;
    const auto lay = [&](const auto& self, Vec2 low, float size) -> void {
      const Vec2 centre = low + Vec2{size, size} / 2;
      const float away = outlines_[i].Away(centre);
      if (away > size * 0.72f + std::min(area.bank, 30.0f)) return;
      float nearest = 1e12f;
      for (const Edge& edge : edges_) nearest = std::min(nearest, (Flat(edge.place) - centre).SquaredLength());
      if (size > 16 && (size > std::sqrt(nearest) * 0.4f || away > -size * 0.72f)) {
        for (const Vec2 part : {Vec2{0, 0}, Vec2{1, 0}, Vec2{0, 1}, Vec2{1, 1}})
          self(self, low + part * (size / 2), size / 2);
        return;
      }
      std::vector<TrackMesh::Row> rows;
      for (const float z : {0.0f, 1.0f}) {
        TrackMesh::Row row;
        for (const float x : {0.0f, 1.0f}) {
          const Vec2 at = low + Vec2{x, z} * size;
          const Vec3 waves{(Noise(at.x / 9, at.y / 9, 21) - 0.5f) * 0.05f, 1,
                           (Noise(at.x / 9, at.y / 9, 22) - 0.5f) * 0.05f};
          row.push_back({{at.x, area.waterLevel, at.y}, waves.Normalized(), at / 20, {255, 255, 255, 255}});
        }
        rows.push_back(row);
      }
      const auto cell = [](float value) { return std::to_string(TruncateToInt(std::floor(value / 500)) + 500); };
      model.ground.AddSheet("Water " + cell(centre.x) + " " + cell(centre.y), area.water, rows);
    };
    constexpr float kLargest = 512, kHorizon = 1500;
    Vec2 low = outlines_[i].Points()[0], high = low;
    for (const Vec2& point : outlines_[i].Points()) {
      low = {std::min(low.x, point.x), std::min(low.y, point.y)};
      high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    const auto first = [](float value, float border) {
      return std::floor(std::max(value - 40, border - kHorizon) / kLargest) * kLargest;
    };
    for (float x = first(low.x, bounds_.low.x); x < std::min(high.x + 40, bounds_.high.x + kHorizon); x += kLargest)
      for (float z = first(low.y, bounds_.low.z); z < std::min(high.y + 40, bounds_.high.z + kHorizon); z += kLargest)
        lay(lay, {x, z}, kLargest);
  }
}

}  // namespace tracks
