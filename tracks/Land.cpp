#include "tracks/Land.hpp"

#include <algorithm>
#include <unordered_map>

#include "engine/math/Numbers.hpp"
#include "tracks/Noise.hpp"
#include "tracks/Triangulation.hpp"

namespace tracks {

namespace {

constexpr float kCell = 24;        ///< m, cell size of the lookup grid
constexpr float kChunkSize = 240;  ///< m, side of a mesh chunk, the unit of frustum culling
constexpr float kFarTerrain = 90;  ///< m from the corridor; beyond, triangles are few and chunks larger
constexpr float kFarChunkSize = 900;
constexpr float kColliderRange = 60;  ///< m from the corridor within which terrain gets collision
constexpr float kClearance = 2.2f;    ///< m from a bridge's deck down to the terrain
constexpr float kTunnelCover = 7.4f;  ///< m from a tunnel's road up to the terrain
constexpr float kHiddenDepth = 1.5f;  ///< m below water at which triangles are dropped
constexpr Vec2 kQuarters[] = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};

float SmoothStep(float from, float to, float value) {
  const float t = InverseLerp(from, to, value);
  return t * t * (3 - 2 * t);
}

/// Detects the long slivers along the convex hull, which would stand up like walls.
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
      decks_.push_back({lap.At(station).position, lap.At(station).half + verge.outer, verge.IsBuried()});
    before = &verge;
  }
  for (const Area& area : drawing.areas) {
    if (area.around.size() < 3) {
      report.Add(0, "an area needs three corners or more");
      return;
    }
    outlines_.emplace_back(area);
  }
  for (size_t i = 0; i < lap.Count(); ++i) bounds_.Include(lap.At(i).position);
  const Vec3 reach{surroundings.land.reach, 0, surroundings.land.reach};
  bounds_ = {bounds_.low - reach, bounds_.high + reach};
  for (const Area& area : drawing.areas)
    for (const Vec2& corner : area.around) bounds_.Include(Vec3{corner.x, bounds_.low.y, corner.y});
  for (const Hill& hill : drawing.hills)
    for (const float side : {-hill.radius, hill.radius})
      bounds_.Include(Vec3{hill.at.x + side, bounds_.low.y, hill.at.y + side});
  Triangulate(corridor, lap, sides, report);
  ChooseGrounds();
  BuildCellGrid();
}

/// From the nearest point of the corridor's border.
float Land::DistanceToRoad(Vec2 position) const {
  float nearest = 1e12f;
  for (const Edge& edge : edges_) nearest = std::min(nearest, (ToXZ(edge.position) - position).SquaredLength());
  return std::sqrt(nearest);
}

float Land::Height(Vec2 position) const {
  // The base height is the inverse-distance weighted mean of the corridor's border.
  float sum = 0;
  float weights = 0;
  float nearest = 1e12f;
  for (const Edge& edge : edges_) {
    const float square = (ToXZ(edge.position) - position).SquaredLength();
    const float weight = 1 / (Square(square) + 1e-3f);
    sum += weight * edge.position.y;
    weights += weight;
    nearest = std::min(nearest, square);
  }
  nearest = std::sqrt(nearest);
  const LandShape& land = surroundings_.land;
  float height = sum / weights;
  float hills = FractalNoise(position.x / land.size, position.y / land.size, drawing_.seed * 31, 5) - 0.42f;
  if (land.ragged > 0) {
    const float ridges =
        1 - std::abs(FractalNoise(position.x / land.size * 1.7f, position.y / land.size * 1.7f, 57, 4) - 0.5f) * 6;
    hills += land.ragged * 0.35f * (ridges - 0.4f) * SmoothStep(land.from + 30, land.to * 1.5f, nearest);
  }
  height += land.height * 2 * hills * SmoothStep(land.from, land.to, nearest);
  height += land.rise * std::clamp(nearest - land.from, 0.0f, land.reach);
  for (const Hill& hill : drawing_.hills) {
    const float up = 1 - Distance(hill.at, position) / hill.radius;
    const float rough = land.ragged * 0.5f * (FractalNoise(position.x / 110, position.y / 110, 58, 4) - 0.5f);
    if (up > 0)
      height += (1 + rough) * hill.height * SmoothStep(0, 1 - 0.9f * hill.steep, up) * SmoothStep(1, 25, nearest);
  }
  if (land.crags > 0) {
    constexpr float kCragSize = 70;  // m
    const float ridged = 1 - 5 * std::abs(FractalNoise(position.x / kCragSize, position.y / kCragSize, 59, 3) - 0.5f);
    height += land.crags * ridged * SmoothStep(land.from, land.to / 2, nearest);
  }
  for (size_t i = 0; i < outlines_.size(); ++i) {
    const Area& area = drawing_.areas[i];
    if (IsGiven(area.level))
      height = Lerp(height, area.level,
                    1 - SmoothStep(0, std::max(0.01f, area.bank), outlines_[i].SignedDistance(position)));
  }
  for (const Deck& deck : decks_) {
    const float beside = std::max(0.0f, Distance(ToXZ(deck.position), position) - deck.half - 3) * 0.8f;
    height = deck.isTunnel ? std::max(height, deck.position.y + kTunnelCover - beside)
                           : std::min(height, deck.position.y - kClearance + beside);
  }
  return height;
}

/// Blends the grounds' colours by slope and altitude.
Vec3 Land::ColorOf(const Ground& ground, size_t corner) const {
  const LandShape& land = surroundings_.land;
  const Ground* level = surroundings_.FindGround(land.ground);
  const Ground* steep = surroundings_.FindGround(land.steepGround);
  const Ground* high = surroundings_.FindGround(land.highGround);
  const Vec3& position = positions_[corner];
  if (&ground != level && &ground != steep && &ground != high) return ColorAt(ground, position);
  const float slope = std::acos(std::clamp(normals_[corner].y, -1.0f, 1.0f)) / kDegrees;
  Vec3 color = ColorAt(*level, position);
  if (high) {
    const float line = land.high + 30 * (FractalNoise(position.x / 60, position.z / 60, 8, 3) - 0.5f);
    color = Lerp(color, ColorAt(*high, position), SmoothStep(line - 12, line + 8, position.y));
  }
  return steep ? Lerp(color, ColorAt(*steep, position), SmoothStep(land.steep - 12, land.steep + 2, slope)) : color;
}

/// Jittered quadtree samples, denser near the road.
std::vector<Vec2> Land::SamplePoints() const {
  constexpr float kLargest = 512;  // m
  std::vector<Vec2> points;
  for (float x = bounds_.low.x; x < bounds_.high.x; x += kLargest)
    for (float z = bounds_.low.z; z < bounds_.high.z; z += kLargest) SampleSquare({x, z}, kLargest, points);
  return points;
}

void Land::SampleSquare(Vec2 low, float size, std::vector<Vec2>& points) const {
  const Vec2 centre = low + Vec2{size, size} / 2;
  const float toRoad = DistanceToRoad(centre);
  const float wanted = std::clamp(3.5f + toRoad * surroundings_.land.coarseness, 4.0f, 256.0f);
  if (size > wanted * 1.4f) {
    for (const Vec2 part : kQuarters) SampleSquare(low + part * (size / 2), size / 2, points);
    return;
  }
  const Vec2 moved{ValueNoise(centre.x * 1.37f, centre.y * 1.11f, 71) - 0.5f,
                   ValueNoise(centre.x * 1.21f, centre.y * 1.47f, 72) - 0.5f};
  if (toRoad > size * 0.45f) points.push_back(centre + moved * (size * 0.7f));
}

/// The corridor's borders. They close across the road where a bridge or tunnel begins.
void Land::PlanBorders(const Corridor& corridor, const Lap& lap, const Sides& sides, Plan& plan) const {
  for (const Edge& edge : edges_) {
    plan.points.push_back(ToXZ(edge.position));
    plan.heights.push_back(edge.position.y);
  }
  const int ends = static_cast<int>(edges_.size());
  const std::vector<size_t>& rows = corridor.Rows();
  for (int i = 0; i < ends; i += 2) {
    const int next = (i + 2) % ends;
    const auto here = std::lower_bound(rows.begin(), rows.end(), edges_[static_cast<size_t>(i)].station);
    const size_t expected = here + 1 == rows.end() ? rows[0] : *(here + 1);
    plan.continues.push_back(edges_[static_cast<size_t>(next)].station == expected);
    if (plan.continues.back()) {
      plan.constraints.push_back({i, next});
      plan.constraints.push_back({i + 1, next + 1});
    } else if (sides.At(0, expected).IsBuried()) {
      PlanPortal(i, lap.At(edges_[static_cast<size_t>(i)].station).forward, plan);
      PlanPortal(next, -lap.At(edges_[static_cast<size_t>(next)].station).forward, plan);
    } else {
      plan.constraints.push_back({i, i + 1});
      plan.constraints.push_back({next, next + 1});
    }
  }
}

/// The terrain resumes above a tunnel's portal, just behind it. `left` is the left end of the border there.
void Land::PlanPortal(int left, const Vec3& inwards, Plan& plan) const {
  constexpr float kBehind = 0.3f;  // m
  const int above = static_cast<int>(plan.points.size());
  for (const int end : {left, left + 1}) {
    const Vec3& position = edges_[static_cast<size_t>(end)].position;
    plan.points.push_back(ToXZ(position + inwards * kBehind));
    plan.heights.push_back(position.y + kTunnelCover);
  }
  plan.constraints.insert(plan.constraints.end(), {{left, above}, {above, above + 1}, {above + 1, left + 1}});
}

/// The outlines of areas, except close to the road.
void Land::PlanAreas(Plan& plan) const {
  constexpr float kRoom = 1.2f;       // m from the corridor
  constexpr float kSteepestBank = 6;  // m; a wider one needs no edge at its foot
  const auto isClear = [&](Vec2 position) { return DistanceToRoad(position) >= kRoom; };
  const auto addLine = [&](const std::vector<Vec2>& line) {
    const int first = static_cast<int>(plan.points.size());
    plan.points.insert(plan.points.end(), line.begin(), line.end());
    for (size_t i = 0; i < line.size(); ++i) {
      const size_t next = (i + 1) % line.size();
      if (isClear(line[i]) && isClear(line[next]))
        plan.constraints.push_back({first + static_cast<int>(i), first + static_cast<int>(next)});
    }
  };
  for (size_t i = 0; i < outlines_.size(); ++i) {
    const Area& area = drawing_.areas[i];
    if (area.ground.empty() && !IsGiven(area.level)) continue;
    addLine(outlines_[i].Points());
    if (IsGiven(area.level) && area.bank < kSteepestBank) addLine(outlines_[i].Offset(area.bank));
  }
}

/// The triangles under the road. Bridges and tunnels divide it into parts.
std::vector<bool> Land::FindRoad(const Triangulation& mesh, const Plan& plan) const {
  std::vector<bool> road;
  for (size_t i = 0; i < plan.continues.size(); ++i) {
    const bool isPartsBegin = plan.continues[i] && (i == 0 || !plan.continues[i - 1]);
    if (!isPartsBegin) continue;
    Vec2 middle;
    for (const size_t edge : {2 * i, 2 * i + 1, 2 * i + 2, 2 * i + 3})
      middle += ToXZ(edges_[edge % edges_.size()].position) / 4;
    const std::vector<bool> part = mesh.FloodFill(middle);
    road.resize(part.size());
    for (size_t k = 0; k < part.size(); ++k) road[k] = road[k] || part[k];
  }
  return road;
}

void Land::Triangulate(const Corridor& corridor, const Lap& lap, const Sides& sides, Report& report) {
  Plan plan;
  PlanBorders(corridor, lap, sides, plan);
  PlanAreas(plan);
  for (const Vec2& position : SamplePoints()) plan.points.push_back(position);

  Triangulation mesh(plan.points);
  for (const auto& [a, b] : plan.constraints) {
    const bool isBorder = static_cast<size_t>(a) < edges_.size();
    if (mesh.ConstrainEdge(a, b) || !isBorder) continue;
    report.Add(0, "the road's sides cross each other at " +
                      lap.Name(static_cast<float>(edges_[static_cast<size_t>(a)].station)));
  }
  for (size_t i = 0; i < plan.points.size(); ++i) {
    const Vec2 point = plan.points[i];
    positions_.push_back({point.x, i < plan.heights.size() ? plan.heights[i] : Height(point), point.y});
  }
  for (const std::array<int, 3>& corners : mesh.Triangles(FindRoad(mesh, plan)))
    if (!IsSliver(plan.points, corners)) triangles_.push_back({corners, nullptr});
  ComputeNormals();
}

void Land::ComputeNormals() {
  normals_.resize(positions_.size());
  for (const Triangle& triangle : triangles_) {
    const auto at = [&](size_t k) { return positions_[static_cast<size_t>(triangle.corners[k])]; };
    const Vec3 normal = Cross(at(1) - at(0), at(2) - at(0));
    for (const int corner : triangle.corners) normals_[static_cast<size_t>(corner)] += normal;
  }
  for (Vec3& normal : normals_) normal = normal.Normalized();
}

void Land::ChooseGrounds() {
  const LandShape& land = surroundings_.land;
  const Ground* level = surroundings_.FindGround(land.ground);
  const Ground* steep = surroundings_.FindGround(land.steepGround);
  const float steepest = std::cos(land.steep * kDegrees);
  for (Triangle& triangle : triangles_) {
    const auto at = [&](size_t k) { return positions_[static_cast<size_t>(triangle.corners[k])]; };
    const Vec3 centre = (at(0) + at(1) + at(2)) / 3;
    const auto isSteep = [&](int corner) { return normals_[static_cast<size_t>(corner)].y < steepest; };
    const bool isCliff = Cross(at(1) - at(0), at(2) - at(0)).Normalized().y < 0.5f;  // by the face normal alone
    triangle.ground = steep && (isCliff || std::ranges::all_of(triangle.corners, isSteep)) ? steep : level;
    for (size_t i = 0; i < outlines_.size(); ++i)
      if (!drawing_.areas[i].ground.empty() &&
          outlines_[i].SignedDistance(ToXZ(centre)) < (drawing_.areas[i].bank < 2 ? drawing_.areas[i].bank : 0))
        triangle.ground = surroundings_.FindGround(drawing_.areas[i].ground);
  }
}

void Land::BuildCellGrid() {
  columns_ = TruncateToInt((bounds_.high.x - bounds_.low.x) / kCell) + 2;
  const int rows = TruncateToInt((bounds_.high.z - bounds_.low.z) / kCell) + 2;
  cells_.resize(static_cast<size_t>(columns_ * rows));
  for (size_t i = 0; i < triangles_.size(); ++i) {
    engine::Box box;
    for (const int corner : triangles_[i].corners) box.Include(positions_[static_cast<size_t>(corner)]);
    const auto cell = [&](float value, float from, int count) {
      return std::clamp(TruncateToInt((value - from) / kCell), 0, count - 1);
    };
    for (int x = cell(box.low.x, bounds_.low.x, columns_); x <= cell(box.high.x, bounds_.low.x, columns_); ++x)
      for (int z = cell(box.low.z, bounds_.low.z, rows); z <= cell(box.high.z, bounds_.low.z, rows); ++z)
        cells_[static_cast<size_t>(z * columns_ + x)].push_back(static_cast<int>(i));
  }
}

Land::Sample Land::At(Vec2 position) const {
  Sample sample;
  const int x = TruncateToInt((position.x - bounds_.low.x) / kCell);
  const int z = TruncateToInt((position.y - bounds_.low.z) / kCell);
  if (position.x < bounds_.low.x || position.y < bounds_.low.z || position.x > bounds_.high.x ||
      position.y > bounds_.high.z)
    return sample;
  for (const int number : cells_[static_cast<size_t>(z * columns_ + x)]) {
    const Triangle& triangle = triangles_[static_cast<size_t>(number)];
    const auto at = [&](size_t k) { return positions_[static_cast<size_t>(triangle.corners[k])]; };
    const Vec2 a = ToXZ(at(0));
    const Vec2 b = ToXZ(at(1)) - a;
    const Vec2 c = ToXZ(at(2)) - a;
    const Vec2 p = position - a;
    const float area = b.x * c.y - b.y * c.x;
    const float v = (p.x * c.y - p.y * c.x) / area;
    const float w = (b.x * p.y - b.y * p.x) / area;
    if (v < 0 || w < 0 || v + w > 1) continue;
    sample.position = at(0) + (at(1) - at(0)) * v + (at(2) - at(0)) * w;
    sample.normal = Cross(at(1) - at(0), at(2) - at(0)).Normalized();
    sample.ground = triangle.ground;
    break;
  }
  sample.away = DistanceToRoad(position);
  for (const Deck& deck : decks_) {
    if (deck.isTunnel) continue;
    const float fromDeck = Distance(ToXZ(deck.position), position) - deck.half;
    sample.away = std::min(sample.away, std::max(0.0f, fromDeck));
    if (fromDeck < 4) sample.ground = nullptr;
  }
  for (size_t i = 0; i < outlines_.size(); ++i)
    if (!drawing_.areas[i].water.empty() && outlines_[i].SignedDistance(position) < drawing_.areas[i].bank &&
        sample.position.y < drawing_.areas[i].waterLevel + 0.2f)
      sample.wet = true;
  return sample;
}

/// The axis (0 to 2) closest to the triangle's normal. Cliffs take a planar UV projection along it.
int Land::DominantAxis(const Triangle& triangle) const {
  const auto at = [&](size_t k) { return positions_[static_cast<size_t>(triangle.corners[k])]; };
  const Vec3 normal = Cross(at(1) - at(0), at(2) - at(0));
  const float x = std::abs(normal.x);
  const float y = std::abs(normal.y);
  const float z = std::abs(normal.z);
  if (y > x && y > z) return 1;
  return x > z ? 0 : 2;
}

void Land::Draw(const AmbientOcclusion& occlusion, TrackModel& model) const {
  std::map<std::pair<std::string, const Ground*>, std::unordered_map<int, uint32_t>> vertexIndices;
  for (const Triangle& triangle : triangles_) {
    if (!triangle.ground) continue;
    Vec3 centre;
    bool isHidden = true;
    float nearest = 1e12f;
    for (const int corner : triangle.corners) {
      const Vec3& position = positions_[static_cast<size_t>(corner)];
      centre += position / 3;
      const auto isDeep = [&](size_t i) {
        const Area& area = drawing_.areas[i];
        return !area.water.empty() && position.y < area.waterLevel - kHiddenDepth &&
               outlines_[i].SignedDistance(ToXZ(position)) < area.bank;
      };
      bool deep = false;
      for (size_t i = 0; i < outlines_.size(); ++i) deep = deep || isDeep(i);
      isHidden = isHidden && deep;
    }
    if (isHidden) continue;
    for (const Edge& edge : edges_) nearest = std::min(nearest, (edge.position - centre).SquaredLength());
    const bool isFar = nearest > Square(kFarTerrain);
    const float chunkSize = isFar ? kFarChunkSize : kChunkSize;
    const auto cell = [&](float value) { return std::to_string(TruncateToInt(std::floor(value / chunkSize)) + 500); };
    const std::string chunk = (isFar ? "Far land " : "Land ") + cell(centre.x) + " " + cell(centre.z);
    TrackMesh::Submesh& part = model.ground.Get(chunk, triangle.ground->material);
    auto& known = vertexIndices[{chunk, triangle.ground}];
    const int axis = triangle.ground->name == surroundings_.land.steepGround ? DominantAxis(triangle) : 1;
    Mesh::Vertex solid[3];
    for (size_t k = 0; k < 3; ++k) {
      const int corner = triangle.corners[k];
      const Vec3& position = positions_[static_cast<size_t>(corner)];
      const auto [found, isNew] = known.emplace(corner * 3 + axis, static_cast<uint32_t>(part.vertices.size()));
      const Vec2 projections[] = {{position.z, position.y}, ToXZ(position), {position.x, position.y}};
      const Vec2 across = projections[axis];
      if (isNew)
        part.vertices.push_back(
            {position, normals_[static_cast<size_t>(corner)], across / triangle.ground->tile,
             ToVertexColor(ColorOf(*triangle.ground, static_cast<size_t>(corner)) * occlusion(position))});
      part.indices.push_back(found->second);
      solid[k].position = position;
    }
    if (nearest < Square(kColliderRange)) model.solid.AddTriangle(triangle.ground->physics, "", solid);
  }
  DrawWater(model);
}

void Land::DrawWater(TrackModel& model) const {
  constexpr float kLargest = 512;  // m, side of a tile
  constexpr float kHorizon = 1500;
  constexpr float kMargin = 40;
  for (size_t i = 0; i < outlines_.size(); ++i) {
    if (drawing_.areas[i].water.empty()) continue;
    engine::Box box;
    for (const Vec2& point : outlines_[i].Points()) box.Include(Vec3{point.x, 0, point.y});
    const auto first = [](float value, float border) {
      return std::floor(std::max(value - kMargin, border - kHorizon) / kLargest) * kLargest;
    };
    const float east = std::min(box.high.x + kMargin, bounds_.high.x + kHorizon);
    const float north = std::min(box.high.z + kMargin, bounds_.high.z + kHorizon);
    for (float x = first(box.low.x, bounds_.low.x); x < east; x += kLargest)
      for (float z = first(box.low.z, bounds_.low.z); z < north; z += kLargest)
        DrawWaterTile(i, {x, z}, kLargest, model);
  }
}

/// Divides a tile near the road or the shore into four.
void Land::DrawWaterTile(size_t areaIndex, Vec2 low, float size, TrackModel& model) const {
  constexpr float kHalfDiagonal = 0.72f;  // of the unit square, rounded up
  constexpr float kSmallest = 16;         // m
  const Area& area = drawing_.areas[areaIndex];
  const Vec2 centre = low + Vec2{size, size} / 2;
  const float fromShore = outlines_[areaIndex].SignedDistance(centre);
  if (fromShore > size * kHalfDiagonal + std::min(area.bank, 30.0f)) return;
  if (size > kSmallest && (size > DistanceToRoad(centre) * 0.4f || fromShore > -size * kHalfDiagonal)) {
    for (const Vec2 part : kQuarters) DrawWaterTile(areaIndex, low + part * (size / 2), size / 2, model);
    return;
  }
  std::vector<TrackMesh::Row> rows;
  for (const float z : {0.0f, 1.0f}) {
    TrackMesh::Row row;
    for (const float x : {0.0f, 1.0f}) {
      const Vec2 at = low + Vec2{x, z} * size;
      const Vec3 waves{(ValueNoise(at.x / 9, at.y / 9, 21) - 0.5f) * 0.05f, 1,
                       (ValueNoise(at.x / 9, at.y / 9, 22) - 0.5f) * 0.05f};
      row.push_back({{at.x, area.waterLevel, at.y}, waves.Normalized(), at / 20, {255, 255, 255, 255}});
    }
    rows.push_back(row);
  }
  const auto cell = [](float value) { return std::to_string(TruncateToInt(std::floor(value / kFarChunkSize)) + 500); };
  model.ground.AddGrid("Water " + cell(centre.x) + " " + cell(centre.y), area.water, rows);
}

}  // namespace tracks
