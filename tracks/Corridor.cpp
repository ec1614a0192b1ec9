#include "tracks/Corridor.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "engine/render/ColorSpace.hpp"
#include "tracks/Noise.hpp"

namespace tracks {

namespace {

constexpr int kLeft = 0, kRight = 1;
constexpr float kPiece = 90;    ///< m of the lap that are drawn as one
constexpr float kFall = 0.03f;  ///< of verges, m for each metre outwards

constexpr float kPictureLight = 0.5f;  ///< mean of the grounds' pictures, so that their colours are those one sees

}  // namespace

Vec3 ColorAt(const Ground& ground, const Vec3& place) {
  const float fine = 0.9f + 0.2f * Noise(place.x / 7, place.z / 7, 11);
  if (ground.colors.empty()) return Vec3::kOne * std::min(1.0f, fine);
  const float patch = Fractal(place.x / ground.patch, place.z / ground.patch, 5, 3);
  const float choice = Clamp01((patch - 0.25f) * 2) * static_cast<float>(ground.colors.size() - 1);
  const auto first = std::min(static_cast<size_t>(choice), ground.colors.size() - 1);
  const size_t second = std::min(first + 1, ground.colors.size() - 1);
  const Vec3 color = Lerp(engine::SrgbToLinear(ground.colors[first]), engine::SrgbToLinear(ground.colors[second]),
                          choice - static_cast<float>(first));
  return color * (fine / kPictureLight);
}

Corridor::Corridor(const Lap& lap, const Sides& sides, const Surroundings& surroundings)
    : lap_(lap), sides_(sides), surroundings_(surroundings) {
  // The middle of each piece of road may lie 2 cm beside its straight line.
  constexpr float kOff = 0.02f, kLongest = 7;
  float since = 1e9f;
  for (size_t i = 0; i < lap.Count(); ++i, since += 1) {
    float bend = 0;
    for (size_t k = 0; k < 8; ++k) bend = std::max(bend, std::abs(lap.At(i + k).bend));
    const float step = std::min(kLongest, std::sqrt(8 * kOff / std::max(bend, 1e-4f)));
    if (since < std::max(2.0f, std::floor(step))) continue;
    rows_.push_back(i);
    since = 0;
  }
}

Vec3 Corridor::Place(int side, size_t station, float out) const {
  const Lap::Station& at = lap_.At(station);
  const Verge& verge = sides_.At(side, station);
  const float falls = std::max(0.0f, std::min(out, verge.outer) - verge.kerb) * (verge.bridge ? 0 : kFall);
  return Lap::Aside(at, (side ? 1.0f : -1.0f) * (at.half + out)) - Vec3::kUp * falls;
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

void Corridor::Lay(const Run& run, int side, bool smooth, const Section& section, TrackMesh& mesh,
                   const std::string& material) const {
  std::vector<TrackMesh::Row> rows;
  for (const size_t station : run.rows) {
    std::vector<Point> points = section(station);
    if (side == kLeft) std::reverse(points.begin(), points.end());
    const Vec3& ahead = lap_.At(station).ahead;
    const auto facing = [&](size_t from, size_t to) {
      return Cross(ahead, points[to].place - points[from].place).Normalized();
    };
    TrackMesh::Row row;
    const auto add = [&](size_t i, const Vec3& normal) {
      row.push_back({points[i].place, normal, points[i].uv, ToPixel(points[i].color)});
    };
    const size_t last = points.size() - 1;
    if (smooth)
      for (size_t i = 0; i <= last; ++i) {
        const Vec3 before = i ? facing(i - 1, i) : Vec3{}, after = i < last ? facing(i, i + 1) : Vec3{};
        add(i, (before + after).Normalized());
      }
    else
      for (size_t i = 0; i < last; ++i)
        for (const size_t end : {i, i + 1}) add(end, facing(i, i + 1));
    rows.push_back(std::move(row));
  }
  if (smooth) return mesh.AddSheet(run.name, material, rows);
  for (size_t i = 0; i + 1 < rows[0].size(); i += 2) {
    std::vector<TrackMesh::Row> pair;
    for (const TrackMesh::Row& row : rows) pair.push_back({row[i], row[i + 1]});
    mesh.AddSheet(run.name, material, pair);
  }
}

void Corridor::Draw(const std::vector<float>& line, const SkyLight& skyLight, TrackModel& model) const {
  std::vector<Run> runs;
  for (size_t i = 0; i < rows_.size(); ++i) {
    if (runs.empty() || Along(rows_[i]) - Along(runs.back().rows[0]) >= kPiece) {
      if (!runs.empty()) runs.back().rows.push_back(rows_[i]);
      runs.push_back({"Lap " + std::to_string(100 + runs.size()), {}});
    }
    runs.back().rows.push_back(rows_[i]);
  }
  runs.back().rows.push_back(rows_[0] + lap_.Count());  // places along the lap go on growing
  for (const Run& run : runs) {
    DrawRoad(run, line, skyLight, model);
    DrawBridge(run, model);
    DrawLining(run, model);
    for (const int side : {kLeft, kRight}) {
      DrawVerge(run, side, skyLight, model);
      DrawBarriers(run, side, model);
    }
  }
}

void Corridor::DrawRoad(const Run& run, const std::vector<float>& line, const SkyLight& skyLight,
                        TrackModel& model) const {
  constexpr int kColumns = 12;
  const float tiles = std::max(1.0f, std::round(lap_.Length() / surroundings_.roadTile));
  Lay(
      run, kRight, true,
      [&](size_t station) {
        const Lap::Station& at = lap_.At(station);
        const float driven = line[station % line.size()], light = LightAt(station);
        const float rubber = 0.10f + 0.25f * std::max(sides_.Braking(station), Clamp01(std::abs(at.bend) * 90));
        std::vector<Point> points;
        for (int i = 0; i <= kColumns; ++i) {
          const float share = static_cast<float>(i) / kColumns, aside = (share * 2 - 1) * at.half;
          const Vec3 place = Lap::Aside(at, aside);
          const float worn = std::exp(-Square((aside - driven) / 1.7f));
          const float patchy = 0.90f + 0.10f * Fractal(place.x / 19, place.z / 19, 3, 2);
          points.push_back({place,
                            {share, Along(station) / lap_.Length() * tiles},
                            Vec3::kOne * (light * patchy * (1 - rubber * worn) * (0.5f + 0.5f * skyLight(place)))});
        }
        return points;
      },
      model.ground, surroundings_.road);
  Lay(
      {"Road", run.rows}, kRight, true,
      [&](size_t station) {
        const Lap::Station& at = lap_.At(station);
        std::vector<Point> points;
        for (const float share : {-1.0f, 0.0f, 1.0f}) points.push_back({Lap::Aside(at, share * at.half), {}});
        return points;
      },
      model.solid, "");
}

void Corridor::DrawGround(const Run& run, int side, const Ground* Verge::*ground, float Verge::*from, float Verge::*to,
                          const SkyLight& skyLight, TrackModel& model) const {
  for (size_t begin = 0; begin + 1 < run.rows.size();) {
    const Ground* here = sides_.At(side, run.rows[begin]).*ground;
    size_t end = begin + 1;
    while (end + 1 < run.rows.size() && sides_.At(side, run.rows[end]).*ground == here) ++end;
    const Run part{run.name,
                   {run.rows.begin() + static_cast<std::ptrdiff_t>(begin),
                    run.rows.begin() + static_cast<std::ptrdiff_t>(end) + 1}};
    begin = end;
    if (!here) continue;
    const auto section = [&](int columns, size_t station) {
      const Verge& verge = sides_.At(side, station);
      std::vector<Point> points;
      for (int i = 0; i <= columns; ++i) {
        const float out = Lerp(verge.*from, verge.*to, static_cast<float>(i) / static_cast<float>(columns));
        const Vec3 place = Place(side, station, out);
        // Less light gets to the foot of a barrier.
        const float shade = 1 - 0.3f * std::exp(-Square((out - verge.barrier) / 0.5f));
        points.push_back({place, Vec2{place.x, place.z} / here->tile,
                          ColorAt(*here, place) * (shade * skyLight(place) * LightAt(station))});
      }
      return points;
    };
    Lay(
        part, side, true, [&](size_t station) { return section(4, station); }, model.ground, here->material);
    Lay(
        {here->physics, part.rows}, side, true, [&](size_t station) { return section(1, station); }, model.solid, "");
  }
}

void Corridor::DrawProfile(const Run& run, int side, const Profile& profile, float Verge::*from, float scale,
                           TrackMesh& mesh) const {
  float whole = 0;
  for (size_t i = 1; i < profile.points.size(); ++i) whole += Distance(profile.points[i], profile.points[i - 1]);
  Lay(
      run, side, profile.smooth,
      [&](size_t station) {
        const Verge& verge = sides_.At(side, station);
        const float wide = scale > 0 ? verge.kerb / scale : 1, start = from ? verge.*from : 0;
        const Vec3 color = engine::SrgbToLinear(profile.color) * LightAt(station);
        std::vector<Point> points;
        float across = 0;
        for (size_t i = 0; i < profile.points.size(); ++i) {
          if (i) across += Distance(profile.points[i], profile.points[i - 1]) / whole;
          const Vec2& point = profile.points[i];
          points.push_back({Place(side, station, start + point.x * wide) + Vec3::kUp * (point.y * std::min(1.0f, wide)),
                            {across, Along(station) / profile.tile},
                            color});
        }
        return points;
      },
      mesh, profile.material);
}

void Corridor::DrawVerge(const Run& run, int side, const SkyLight& skyLight, TrackModel& model) const {
  for (const Profile& profile : surroundings_.kerb) {
    const float width = profile.points.back().x;
    DrawProfile(run, side, profile, nullptr, width, model.ground);
  }
  Lay(
      {"Curb", run.rows}, side, true,
      [&](size_t station) {
        const float kerb = sides_.At(side, station).kerb;
        return std::vector<Point>{{Place(side, station, 0), {}},
                                  {Place(side, station, kerb * 0.5f) + Vec3::kUp * (0.04f * std::min(1.0f, kerb)), {}},
                                  {Place(side, station, kerb), {}}};
      },
      model.solid, "");
  DrawGround(run, side, &Verge::ground, &Verge::kerb, &Verge::soft, skyLight, model);
  DrawGround(run, side, &Verge::runOff, &Verge::soft, &Verge::barrier, skyLight, model);
  DrawGround(run, side, &Verge::apron, &Verge::barrier, &Verge::outer, skyLight, model);
}

void Corridor::DrawBarriers(const Run& run, int side, TrackModel& model) const {
  for (size_t begin = 0; begin + 1 < run.rows.size();) {
    const Barrier* kind = sides_.At(side, run.rows[begin]).kind;
    size_t end = begin + 1;
    while (end + 1 < run.rows.size() && sides_.At(side, run.rows[end]).kind == kind) ++end;
    const Run part{run.name,
                   {run.rows.begin() + static_cast<std::ptrdiff_t>(begin),
                    run.rows.begin() + static_cast<std::ptrdiff_t>(end) + 1}};
    begin = end;
    if (!kind) continue;
    for (const Profile& profile : kind->profiles) DrawProfile(part, side, profile, &Verge::barrier, 0, model.fixtures);
    Lay(
        {"Barrier", part.rows}, side, true,
        [&](size_t station) {
          const Vec3 foot = Place(side, station, sides_.At(side, station).barrier);
          return std::vector<Point>{{foot - Vec3::kUp * 0.3f, {}}, {foot + Vec3::kUp * kind->height, {}}};
        },
        model.solid, "");
  }
}

void Corridor::DrawBridge(const Run& run, TrackModel& model) const {
  for (size_t i = 0; i + 1 < run.rows.size(); ++i) {
    if (!sides_.At(kLeft, run.rows[i]).bridge) continue;
    const Run part{run.name, {run.rows[i], run.rows[i + 1]}};
    for (const Profile& profile : surroundings_.bridge) {
      for (const int side : {kLeft, kRight}) DrawProfile(part, side, profile, &Verge::outer, 0, model.fixtures);
      // The underside, between the lowest points of both sides.
      Lay(
          part, kLeft, false,
          [&](size_t station) {
            std::vector<Point> points;
            for (const int side : {kLeft, kRight}) {
              const Vec2& low = profile.points.back();
              points.push_back({Place(side, station, sides_.At(side, station).outer + low.x) + Vec3::kUp * low.y,
                                {static_cast<float>(side) * 4, Along(station) / profile.tile},
                                engine::SrgbToLinear(profile.color) * 0.6f});
            }
            return points;
          },
          model.fixtures, profile.material);
    }
  }
}

/// A place of a tunnel's cross-section: across from the left barrier to the right one.
Vec3 Corridor::Inside(size_t station, Vec2 point) const {
  const Vec3 left = Place(kLeft, station, sides_.At(kLeft, station).barrier),
             right = Place(kRight, station, sides_.At(kRight, station).barrier);
  return left + (right - left) * point.x + Vec3::kUp * point.y;
}

void Corridor::DrawLining(const Run& run, TrackModel& model) const {
  for (size_t i = 0; i + 1 < run.rows.size(); ++i) {
    const size_t here = run.rows[i], next = run.rows[i + 1];
    const Lining *lining = sides_.At(kRight, here).lining, *later = sides_.At(kRight, next).lining;
    if (lining != later) DrawFront(run, lining ? lining : later, next, !lining, model);
    if (!lining) continue;
    for (const Profile& profile : lining->profiles)
      Lay(
          {run.name, {here, next}}, kRight, profile.smooth,
          [&](size_t station) {
            std::vector<Point> points;
            float across = 0;
            for (size_t k = 0; k < profile.points.size(); ++k) {
              if (k) across += Distance(profile.points[k], profile.points[k - 1]) / 4;
              points.push_back({Inside(station, profile.points[k]),
                                {across, Along(station) / profile.tile},
                                engine::SrgbToLinear(profile.color) * LightAt(station)});
            }
            return points;
          },
          model.fixtures, profile.material);
  }
}

/// The wall around a tunnel's entrance or exit.
void Corridor::DrawFront(const Run& run, const Lining* lining, size_t station, bool isEntrance,
                         TrackModel& model) const {
  const std::vector<Vec2>&outer = lining->front.points, &inner = lining->profiles.at(0).points;
  if (outer.size() != inner.size()) return;
  const Vec3 facing = lap_.At(station).ahead * (isEntrance ? -1.0f : 1.0f);
  std::vector<TrackMesh::Row> rows;
  for (const std::vector<Vec2>* line : {&inner, &outer}) {
    TrackMesh::Row row;
    for (const Vec2& point : *line) {
      const Vec3 place = Inside(station, point);
      const float across = Dot(place, lap_.At(station).right);
      row.push_back({place, facing, Vec2{place.y, across} / lining->front.tile,
                     ToPixel(engine::SrgbToLinear(lining->front.color))});
    }
    if (isEntrance) std::reverse(row.begin(), row.end());
    rows.push_back(std::move(row));
  }
  model.fixtures.AddSheet(run.name, lining->front.material, rows);
}

}  // namespace tracks
