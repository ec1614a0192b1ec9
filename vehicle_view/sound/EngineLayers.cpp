#include "vehicle_view/sound/EngineLayers.hpp"

#include "vehicle_view/sound/LayeredEngineSound.hpp"

namespace vehicle_view {

using engine::Curve;
using engine::CurveKey;

namespace {

Curve PiecewiseLinear(const std::vector<Vec2>& points) {
  Curve curve;
  curve.keys.clear();
  for (const Vec2& point : points) curve.keys.push_back({point.x, point.y, 0, 0});
  for (size_t i = 1; i < points.size(); ++i) {
    CurveKey& a = curve.keys[i - 1];
    CurveKey& b = curve.keys[i];
    a.out = b.in = (b.value - a.value) / (b.time - a.time);
  }
  return curve;
}

}  // namespace

Asset<EngineLayers> EngineLayers::Read(const std::string& bytes, Report& report, Resources& resources) {
  auto layers = std::make_shared<EngineLayers>();
  Loader loader{.report = report, .resources = &resources};
  FieldsOf<EngineLayers>().Read(layers.get(), engine::ParseYaml(bytes, report), loader);
  const auto isAscending = [](const auto& list, const auto& less) {
    return std::adjacent_find(list.begin(), list.end(), [&](const auto& a, const auto& b) { return !less(a, b); }) ==
           list.end();
  };
  const auto byRevs = [](const Vec3& a, const Vec3& b) { return a.x < b.x; };
  if (layers->clips.size() != 4 || layers->clips[0] <= 0 || !isAscending(layers->clips, std::less<>()))
    report.Add(0, "'clips' takes four rising revs");
  if (layers->levels.empty() || layers->levels[0].x <= 0 || !isAscending(layers->levels, byRevs))
    report.Add(0, "'levels' takes rising revs");
  if (layers->base <= 0) report.Add(0, "'base' must be above 0");
  return report.Ok() ? layers : nullptr;
}

void EngineLayers::Tune(LayeredEngineSound& sound) const {
  const float limit = sound.maxRPMLimit;
  sound.pitchMultiplier = limit / base;

  EngineBand* const bands[] = {&sound.idle, &sound.low, &sound.med, &sound.very_high};
  for (size_t i = 0; i < clips.size(); ++i) {
    // Crossfades are linear in octaves; Hermite keys with the logarithm's end slopes approximate that.
    std::vector<CurveKey>& keys = bands[i]->volCurve.keys;
    keys.clear();
    const auto slope = [&](size_t from, size_t at) {
      return limit / (clips[at] * std::log(clips[from + 1] / clips[from]));
    };
    if (i > 0) keys.push_back({clips[i - 1] / limit, 0, 0, slope(i - 1, i - 1)});
    keys.push_back({clips[i] / limit, 1, i > 0 ? slope(i - 1, i) : 0, i < 3 ? -slope(i, i) : 0});
    if (i < 3) keys.push_back({clips[i + 1] / limit, 0, -slope(i, i + 1), 0});
  }

  std::vector<Vec2> open{{0, 0}};  // an engine that stands still is silent
  std::vector<Vec2> closed{{0, 0}};
  for (const Vec3& level : levels) {
    open.emplace_back(level.x / limit, level.y);
    closed.emplace_back(level.x / limit, level.z);
  }
  sound.onLoadVolumeByRPM = PiecewiseLinear(open);
  sound.offLoadVolumeByRPM = PiecewiseLinear(closed);
  const float redline = limit - LayeredEngineSound::kOverRevs;
  sound.maxRPM.volCurve = PiecewiseLinear({{(redline - 60) / limit, 0}, {redline / limit, 1}});
}

}  // namespace vehicle_view
