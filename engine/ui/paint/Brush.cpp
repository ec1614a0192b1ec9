#include "engine/ui/paint/Brush.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"

namespace engine {

Brush::GradientLine Brush::LineIn(Vec2 size) const {
  const Vec2 direction{std::sin(degrees * kDegrees), -std::cos(degrees * kDegrees)};
  return {direction,
          std::abs(size.x * direction.x) + std::abs(size.y * direction.y)};  // the box's extent in that direction
}

Color Brush::At(Vec2 fraction, Vec2 size) const {
  if (stops.empty()) return {};
  if (IsPlain()) return Premultiplied(stops[0].color);
  float offset = fraction.y;
  if (degrees != 180) {
    const auto [direction, length] = LineIn(size);
    offset = Dot((fraction - Vec2{0.5f, 0.5f}) * size, direction) / length + 0.5f;
  }
  const auto next = std::find_if(stops.begin(), stops.end(), [&](const Stop& stop) { return offset <= stop.position; });
  if (next == stops.begin()) return Premultiplied(next->color);
  if (next == stops.end()) return Premultiplied(stops.back().color);
  const Stop& before = next[-1];
  return Lerp(Premultiplied(before.color), Premultiplied(next->color),
              InverseLerp(before.position, next->position, offset));
}

namespace {

/// Splits at each `separator` and trims the pieces.
std::vector<Value> Split(const Value& from, char separator) {
  std::vector<Value> parts;
  for (size_t offset = 0; offset <= from.text.size();) {
    const size_t end = std::min(from.text.find(separator, offset), from.text.size());
    Value& part = parts.emplace_back(from);
    part.text = from.text.substr(offset, end - offset);
    part.text.erase(0, part.text.find_first_not_of(' '));
    part.text.erase(part.text.find_last_not_of(' ') + 1);
    offset = end + 1;
  }
  return parts;
}

}  // namespace

bool Codec<Brush>::Read(const Value& from, Brush& to, Loader& loader) {
  if (from.kind != Value::kText) return false;
  if (const Value* constant = loader.Constant(from)) return Read(*constant, to, loader);
  to = {};
  if (from.text == "inherit") {
    to.stops.push_back({0, {0, 0, 0, -1}});
    return true;
  }
  Value rest = from;
  if (const size_t suffix = from.text.find("deg "); suffix != std::string::npos) {
    rest.text = from.text.substr(0, suffix);
    if (!Codec<float>::Read(rest, to.degrees, loader)) return false;
    rest.text = from.text.substr(suffix + 4);
  }
  const std::vector<Value> blocks = Split(rest, '|');
  if (blocks.size() > 1) {
    const float length = 1 / static_cast<float>(blocks.size());
    for (size_t i = 0; i < blocks.size(); ++i) {
      Color color;
      if (!Codec<Color>::Read(blocks[i], color, loader)) return false;
      to.stops.push_back({static_cast<float>(i) * length, color});
      to.stops.push_back({static_cast<float>(i + 1) * length, color});
    }
    return true;
  }
  std::vector<Value> parts = Split(rest, '>');
  for (size_t i = 0; i < parts.size(); ++i) {
    Brush::Stop stop{parts.size() > 1 ? static_cast<float>(i) / static_cast<float>(parts.size() - 1) : 0, {}};
    if (const size_t blank = parts[i].text.find(' '); blank != std::string::npos && parts[i].text.back() == '%') {
      Value percent = parts[i];
      percent.text = parts[i].text.substr(blank + 1, parts[i].text.size() - blank - 2);
      if (!Codec<float>::Read(percent, stop.position, loader)) return false;
      stop.position /= 100;
      parts[i].text.resize(blank);
    }
    if (!Codec<Color>::Read(parts[i], stop.color, loader)) return false;
    to.stops.push_back(stop);
  }
  return true;
}

void Codec<Brush>::Write(const Brush& from, Value& to) {
  to.kind = Value::kText;
  Value part;
  if (from.degrees != 180) {
    Codec<float>::Write(from.degrees, part);
    to.text = part.text + "deg ";
  }
  for (const Brush::Stop& stop : from.stops) {
    if (&stop != &from.stops.front()) to.text += " > ";
    to.text += stop.color.ToHex();
    if (from.IsPlain()) break;
    Codec<float>::Write(stop.position * 100, part);
    to.text += " " + part.text + "%";
  }
}

}  // namespace engine
