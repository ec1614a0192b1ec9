#include "tracks/Corridor.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "engine/render/ColorSpace.hpp"
#include "tracks/Noise.hpp"

namespace tracks {

namespace {

constexpr int kLeft = 0;
constexpr int kRight = 1;
constexpr float kChunkLength = 130;   ///< m of road per mesh chunk, the unit of frustum culling
constexpr float kVergeSlope = 0.03f;  ///< m of drop per metre outwards

/// Of the ground textures; divided out, so that palettes give the final colour.
constexpr float kTextureMeanAlbedo = 0.5f;

/// Splits a chunk where `key` of a station changes. Neighbouring parts share a row.
template <class Key, class Chunk>
std::vector<Chunk> SplitBy(const Key& key, const Chunk& chunk) {
  std::vector<Chunk> parts;
  for (size_t i = 0; i + 1 < chunk.rows.size(); ++i) {
    if (i == 0 || key(chunk.rows[i]) != key(chunk.rows[i - 1])) parts.push_back({chunk.name, {chunk.rows[i]}});
    parts.back().rows.push_back(chunk.rows[i + 1]);
  }
  return parts;
}

}  // namespace

Vec3 ColorAt(const Ground& ground, const Vec3& position) {
  const float fine = 0.9f + 0.2f * ValueNoise(position.x / 7, position.z / 7, 11);
  if (ground.colors.empty()) return Vec3::kOne * std::min(1.0f, fine);
  const float patch = FractalNoise(position.x / ground.patch, position.z / ground.patch, 5, 3);
  const float choice = Clamp01((patch - 0.25f) * 2) * static_cast<float>(ground.colors.size() - 1);
  const auto first = std::min(static_cast<size_t>(choice), ground.colors.size() - 1);
  const size_t second = std::min(first + 1, ground.colors.size() - 1);
  const Vec3 color = Lerp(engine::SrgbToLinear(ground.colors[first]), engine::SrgbToLinear(ground.colors[second]),
                          choice - static_cast<float>(first));
  return color * (fine / kTextureMeanAlbedo);
}

Corridor::Corridor(const Lap& lap, const Sides& sides, const Surroundings& surroundings)
    : lap_(lap), sides_(sides), surroundings_(surroundings) {
  // Adaptive spacing: a chord may deviate 2 cm from the curve.
  constexpr float kMaxChordError = 0.02f;
  constexpr float kMaxSpacing = 7;
  float since = 1e9f;
  for (size_t i = 0; i < lap.Count(); ++i, since += 1) {
    float curvature = 0;
    for (size_t k = 0; k < 8; ++k) curvature = std::max(curvature, std::abs(lap.At(i + k).curvature));
    const float step = std::min(kMaxSpacing, std::sqrt(8 * kMaxChordError / std::max(curvature, 1e-4f)));
    if (since < std::max(2.0f, std::floor(step))) continue;
    rows_.push_back(i);
    since = 0;
  }
}

Vec3 Corridor::Position(int side, size_t station, float out) const {
  const Lap::Station& at = lap_.At(station);
  const Verge& verge = sides_.At(side, station);
  const float falls = std::max(0.0f, std::min(out, verge.outer) - verge.kerb) * (verge.bridge ? 0 : kVergeSlope);
  return Lap::LateralPoint(at, (side ? 1.0f : -1.0f) * (at.half + out)) - Vec3::kUp * falls;
}

float Corridor::LightAt(size_t station) const {
  constexpr int kFade = 10;  // m, at both ends of a tunnel
  float light = 0;
  for (int k = -kFade; k <= kFade; k += 2) {
    const Lining* lining = sides_.At(kRight, station + lap_.Count() + static_cast<size_t>(k)).lining;
    light += (lining ? lining->dark : 1) / static_cast<float>(kFade + 1);
  }
  return light;
}

void Corridor::Loft(const Chunk& chunk, int side, bool smooth, const Section& section, TrackMesh& mesh,
                    const std::string& material) const {
  std::vector<TrackMesh::Row> rows;
  for (const size_t station : chunk.rows) {
    std::vector<Point> points = section(station);
    if (side == kLeft) std::reverse(points.begin(), points.end());
    const Vec3& forward = lap_.At(station).forward;
    const auto facing = [&](size_t from, size_t to) {
      return Cross(forward, points[to].position - points[from].position).Normalized();
    };
    TrackMesh::Row row;
    const auto add = [&](size_t i, const Vec3& normal) {
      row.push_back({points[i].position, normal, points[i].uv, ToVertexColor(points[i].color)});
    };
    const size_t last = points.size() - 1;
    if (smooth)
      for (size_t i = 0; i <= last; ++i) {
        const Vec3 before = i ? facing(i - 1, i) : Vec3{};
        const Vec3 after = i < last ? facing(i, i + 1) : Vec3{};
        add(i, (before + after).Normalized());
      }
    else
      for (size_t i = 0; i < last; ++i)
        for (const size_t end : {i, i + 1}) add(end, facing(i, i + 1));
    rows.push_back(std::move(row));
  }
  if (smooth) return mesh.AddGrid(chunk.name, material, rows);
  for (size_t i = 0; i + 1 < rows[0].size(); i += 2) {
    std::vector<TrackMesh::Row> pair;
    for (const TrackMesh::Row& row : rows) pair.push_back({row[i], row[i + 1]});
    mesh.AddGrid(chunk.name, material, pair);
  }
}

void Corridor::Draw(const std::vector<float>& line, const AmbientOcclusion& occlusion, TrackModel& model) const {
  std::vector<Chunk> chunks;
  for (size_t i = 0; i < rows_.size(); ++i) {
    if (chunks.empty() || Along(rows_[i]) - Along(chunks.back().rows[0]) >= kChunkLength) {
      if (!chunks.empty()) chunks.back().rows.push_back(rows_[i]);
      chunks.push_back({"Lap " + std::to_string(100 + chunks.size()), {}});
    }
    chunks.back().rows.push_back(rows_[i]);
  }
  chunks.back().rows.push_back(rows_[0] + lap_.Count());  // not wrapped, so that texture coordinates keep increasing
  for (const Chunk& chunk : chunks) {
    DrawRoad(chunk, line, occlusion, model);
    DrawBridge(chunk, model);
    DrawLining(chunk, model);
    for (const int side : {kLeft, kRight}) {
      DrawVerge(chunk, side, occlusion, model);
      DrawBarriers(chunk, side, model);
    }
  }
}

void Corridor::DrawRoad(const Chunk& chunk, const std::vector<float>& line, const AmbientOcclusion& occlusion,
                        TrackModel& model) const {
  constexpr int kColumns = 12;
  const float tiles = std::max(1.0f, std::round(lap_.Length() / surroundings_.roadTile));
  Loft(
      chunk, kRight, true,
      [&](size_t station) {
        const Lap::Station& at = lap_.At(station);
        const float driven = line[station % line.size()];
        const float light = LightAt(station);
        const float rubber = 0.24f + 0.30f * std::max(sides_.Braking(station), Clamp01(std::abs(at.curvature) * 90));
        std::vector<Point> points;
        for (int i = 0; i <= kColumns; ++i) {
          const float fraction = static_cast<float>(i) / kColumns;
          const float aside = (fraction * 2 - 1) * at.half;
          const Vec3 position = Lap::LateralPoint(at, aside);
          const float worn = std::exp(-Square((aside - driven) / 1.45f));
          const float patchy = 0.84f + 0.22f * FractalNoise(position.x / 23, position.z / 23, 3, 2);
          points.push_back({position,
                            {fraction, Along(station) / lap_.Length() * tiles},
                            Vec3::kOne * (light * patchy * (1 - rubber * worn) * (0.5f + 0.5f * occlusion(position)))});
        }
        return points;
      },
      model.ground, surroundings_.road);
  Loft(
      {"Road", chunk.rows}, kRight, true,
      [&](size_t station) {
        const Lap::Station& at = lap_.At(station);
        std::vector<Point> points;
        for (const float fraction : {-1.0f, 0.0f, 1.0f})
          points.push_back({Lap::LateralPoint(at, fraction * at.half), {}});
        return points;
      },
      model.solid, "");
}

void Corridor::DrawGround(const Chunk& chunk, int side, const Ground* Verge::*ground, float Verge::*from,
                          float Verge::*to, const AmbientOcclusion& occlusion, TrackModel& model) const {
  constexpr float kUnderKerb = 0.25f;  // of its width: the visible ground begins below it, or a gap would show
  const auto groundAt = [&](size_t station) { return sides_.At(side, station).*ground; };
  for (const Chunk& part : SplitBy(groundAt, chunk)) {
    const Ground* here = groundAt(part.rows[0]);
    if (!here) continue;
    const auto section = [&](int columns, float underKerb, size_t station) {
      const Verge& verge = sides_.At(side, station);
      std::vector<Point> points;
      for (int i = 0; i <= columns; ++i) {
        const float start = verge.*from - (from == &Verge::kerb ? underKerb * verge.kerb : 0);
        const float out = Lerp(start, verge.*to, static_cast<float>(i) / static_cast<float>(columns));
        const Vec3 position = Position(side, station, out);
        // Ambient occlusion at the foot of the barrier.
        const float shade = 1 - 0.3f * std::exp(-Square((out - verge.barrier) / 0.5f));
        points.push_back({position, Vec2{position.x, position.z} / here->tile,
                          ColorAt(*here, position) * (shade * occlusion(position) * LightAt(station))});
      }
      return points;
    };
    Loft(
        part, side, true, [&](size_t station) { return section(4, kUnderKerb, station); }, model.ground,
        here->material);
    Loft(
        {here->physics, part.rows}, side, true, [&](size_t station) { return section(1, 0, station); }, model.solid,
        "");
  }
}

void Corridor::DrawProfile(const Chunk& chunk, int side, const Profile& profile, float Verge::*from, float scale,
                           TrackMesh& mesh) const {
  float whole = 0;
  for (size_t i = 1; i < profile.points.size(); ++i) whole += Distance(profile.points[i], profile.points[i - 1]);
  Loft(
      chunk, side, profile.smooth,
      [&](size_t station) {
        const Verge& verge = sides_.At(side, station);
        const float wide = scale > 0 ? verge.kerb / scale : 1;
        const float start = from ? verge.*from : 0;
        const Vec3 color = engine::SrgbToLinear(profile.color) * LightAt(station);
        std::vector<Point> points;
        float across = 0;
        for (size_t i = 0; i < profile.points.size(); ++i) {
          if (i) across += Distance(profile.points[i], profile.points[i - 1]) / whole;
          const Vec2& point = profile.points[i];
          points.push_back(
              {Position(side, station, start + point.x * wide) + Vec3::kUp * (point.y * std::min(1.0f, wide)),
               {across * profile.repeatsAcross, Along(station) / profile.tile},
               color});
        }
        return points;
      },
      mesh, profile.material);
}

void Corridor::DrawVerge(const Chunk& chunk, int side, const AmbientOcclusion& occlusion, TrackModel& model) const {
  for (const Profile& profile : surroundings_.kerb) {
    const float width = profile.points.back().x;
    DrawProfile(chunk, side, profile, nullptr, width, model.ground);
  }
  Loft(
      {"Curb", chunk.rows}, side, true,
      [&](size_t station) {
        const float kerb = sides_.At(side, station).kerb;
        return std::vector<Point>{
            {Position(side, station, 0), {}},
            {Position(side, station, kerb * 0.5f) + Vec3::kUp * (0.04f * std::min(1.0f, kerb)), {}},
            {Position(side, station, kerb), {}}};
      },
      model.solid, "");
  DrawGround(chunk, side, &Verge::ground, &Verge::kerb, &Verge::soft, occlusion, model);
  DrawGround(chunk, side, &Verge::runOff, &Verge::soft, &Verge::barrier, occlusion, model);
  DrawGround(chunk, side, &Verge::apron, &Verge::barrier, &Verge::outer, occlusion, model);
}

void Corridor::DrawBarriers(const Chunk& chunk, int side, TrackModel& model) const {
  const auto kindAt = [&](size_t station) { return sides_.At(side, station).kind; };
  for (const Chunk& part : SplitBy(kindAt, chunk)) {
    const Barrier* kind = kindAt(part.rows[0]);
    if (!kind) continue;
    for (const Profile& profile : kind->profiles) DrawProfile(part, side, profile, &Verge::barrier, 0, model.fixtures);
    Loft(
        {"Barrier", part.rows}, side, true,
        [&](size_t station) {
          const Vec3 foot = Position(side, station, sides_.At(side, station).barrier);
          return std::vector<Point>{{foot - Vec3::kUp * 0.3f, {}}, {foot + Vec3::kUp * kind->height, {}}};
        },
        model.solid, "");
  }
}

void Corridor::DrawBridge(const Chunk& chunk, TrackModel& model) const {
  for (size_t i = 0; i + 1 < chunk.rows.size(); ++i) {
    if (!sides_.At(kLeft, chunk.rows[i]).bridge) continue;
    const Chunk part{chunk.name, {chunk.rows[i], chunk.rows[i + 1]}};
    for (const Profile& profile : surroundings_.bridge) {
      for (const int side : {kLeft, kRight}) DrawProfile(part, side, profile, &Verge::outer, 0, model.fixtures);
      // The underside, between the lowest points of both sides.
      Loft(
          part, kLeft, false,
          [&](size_t station) {
            std::vector<Point> points;
            for (const int side : {kLeft, kRight}) {
              const Vec2& low = profile.points.back();
              points.push_back({Position(side, station, sides_.At(side, station).outer + low.x) + Vec3::kUp * low.y,
                                {static_cast<float>(side) * 4, Along(station) / profile.tile},
                                engine::SrgbToLinear(profile.color) * 0.6f});
            }
            return points;
          },
          model.fixtures, profile.material);
    }
  }
}

/// A point of a tunnel's cross-section; x runs from 0 at the left barrier to 1 at the right one.
Vec3 Corridor::TunnelPoint(size_t station, Vec2 point) const {
  const Vec3 left = Position(kLeft, station, sides_.At(kLeft, station).barrier);
  const Vec3 right = Position(kRight, station, sides_.At(kRight, station).barrier);
  return left + (right - left) * point.x + Vec3::kUp * point.y;
}

void Corridor::DrawLining(const Chunk& chunk, TrackModel& model) const {
  for (size_t i = 0; i + 1 < chunk.rows.size(); ++i) {
    const size_t here = chunk.rows[i];
    const size_t next = chunk.rows[i + 1];
    const Lining* lining = sides_.At(kRight, here).lining;
    const Lining* later = sides_.At(kRight, next).lining;
    if (lining != later) DrawPortal(chunk, lining ? lining : later, next, !lining, model);
    if (!lining) continue;
    for (const Profile& profile : lining->profiles)
      Loft(
          {chunk.name, {here, next}}, kRight, profile.smooth,
          [&](size_t station) {
            std::vector<Point> points;
            float across = 0;
            for (size_t k = 0; k < profile.points.size(); ++k) {
              if (k) across += Distance(profile.points[k], profile.points[k - 1]) / 4;
              points.push_back({TunnelPoint(station, profile.points[k]),
                                {across, Along(station) / profile.tile},
                                engine::SrgbToLinear(profile.color) * LightAt(station)});
            }
            return points;
          },
          model.fixtures, profile.material);
  }
}

/// The wall around a tunnel's entrance or exit.
void Corridor::DrawPortal(const Chunk& chunk, const Lining* lining, size_t station, bool isEntrance,
                          TrackModel& model) const {
  const std::vector<Vec2>& outer = lining->front.points;
  const std::vector<Vec2>& inner = lining->profiles.at(0).points;
  if (outer.size() != inner.size()) return;
  const Vec3 facing = lap_.At(station).forward * (isEntrance ? -1.0f : 1.0f);
  std::vector<TrackMesh::Row> rows;
  for (const std::vector<Vec2>* line : {&inner, &outer}) {
    TrackMesh::Row row;
    for (const Vec2& point : *line) {
      const Vec3 position = TunnelPoint(station, point);
      const float across = Dot(position, lap_.At(station).right);
      row.push_back({position, facing, Vec2{position.y, across} / lining->front.tile,
                     ToVertexColor(engine::SrgbToLinear(lining->front.color))});
    }
    if (isEntrance) std::reverse(row.begin(), row.end());
    rows.push_back(std::move(row));
  }
  model.fixtures.AddGrid(chunk.name, lining->front.material, rows);
}

}  // namespace tracks
