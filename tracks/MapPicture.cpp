#include "tracks/MapPicture.hpp"

#include "engine/math/Box.hpp"
#include "engine/math/Numbers.hpp"

namespace tracks {

Asset<engine::Picture> DrawMap(const Lap& lap, int size) {
  engine::Box bounds;
  for (size_t i = 0; i < lap.Count(); ++i) bounds.Include(lap.At(i).position);
  const float line = static_cast<float>(size) / 46;  // half the road's width
  const float edge = line * 0.55f;                   // width of its dark border
  const float scale = (static_cast<float>(size) - 2 * (line + edge) - 2) / std::max(bounds.Size().x, bounds.Size().z);
  const auto toMap = [&](const Vec3& position) {
    return (ToXZ(position) - ToXZ(bounds.Centre())) * scale + Vec2{1, 1} * (static_cast<float>(size) / 2);
  };
  const auto covers = [](float away, float reach) { return Clamp01(reach - away + 0.5f); };

  // Distance fields of the road and the start line, for antialiasing.
  const auto at = [&](int x, int y) { return static_cast<size_t>(y * size + x); };
  std::vector<float> road(static_cast<size_t>(size * size), 1e9f);
  std::vector<float> start = road;
  const auto draw = [&](std::vector<float>& to, Vec2 from, Vec2 until) {
    const Vec2 way = until - from;
    const float around = line + edge + 2;
    const auto first = [&](float a, float b) { return std::max(0, TruncateToInt(std::min(a, b) - around)); };
    const auto last = [&](float a, float b) { return std::min(size - 1, TruncateToInt(std::max(a, b) + around)); };
    for (int y = first(from.y, until.y); y <= last(from.y, until.y); ++y)
      for (int x = first(from.x, until.x); x <= last(from.x, until.x); ++x) {
        const Vec2 pixel{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
        const float t = Clamp01(Dot(pixel - from, way) / std::max(1e-6f, way.SquaredLength()));
        to[at(x, y)] = std::min(to[at(x, y)], Distance(pixel, from + way * t));
      }
  };
  constexpr size_t kStep = 4;
  for (size_t i = 0; i < lap.Count(); i += kStep)
    draw(road, toMap(lap.At(i).position), toMap(lap.At(i + kStep).position));
  const Vec2 middle = toMap(lap.At(0).position);
  const Vec2 across = ToXZ(lap.At(0).right) * (line * 1.9f);
  draw(start, middle - across, middle + across);

  auto map = std::make_shared<engine::Picture>(size, size, engine::Pixel{0, 0, 0, 0});
  std::vector<engine::Pixel>& pixels = map->MutablePixels();
  const Vec3 dark{18, 20, 26};
  const Vec3 light{245, 243, 238};
  const Vec3 red{225, 32, 38};
  for (size_t i = 0; i < pixels.size(); ++i) {
    const float mark = covers(start[i], line * 0.45f);
    const float inside = covers(road[i], line);
    const float alpha = std::max(covers(road[i], line + edge), covers(start[i], line * 0.45f + edge * 0.7f));
    const Vec3 color = Lerp(Lerp(dark, light, inside), red, mark);
    const auto byte = [](float f) { return static_cast<uint8_t>(f + 0.5f); };
    pixels[i] = {byte(color.x), byte(color.y), byte(color.z), byte(alpha * 255)};
  }
  return map;
}

}  // namespace tracks
