#include "engine/ui/paint/Brush.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"

namespace engine {

Brush::Way Brush::Line(Vec2 size) const {
  const Vec2 way{std::sin(degrees * kDegrees), -std::cos(degrees * kDegrees)};
  return {way, std::abs(size.x * way.x) + std::abs(size.y * way.y)};  // as long as the box is in its direction
}

Color Brush::At(Vec2 share, Vec2 size) const {
  if (stops.empty()) return {};
  if (IsPlain()) return Premultiplied(stops[0].color);
  float at = share.y;
  if (degrees != 180) {
    const auto [way, length] = Line(size);
    at = Dot((share - Vec2{0.5f, 0.5f}) * size, way) / length + 0.5f;
  }
  const auto next = std::find_if(stops.begin(), stops.end(), [&](const Stop& stop) { return at <= stop.at; });
  if (next == stops.begin()) return Premultiplied(next->color);
  if (next == stops.end()) return Premultiplied(stops.back().color);
  const Stop& before = next[-1];
  return Lerp(Premultiplied(before.color), Premultiplied(next->color), InverseLerp(before.at, next->at, at));
}

namespace {

/// The text cut at each `mark`, without blanks around.
std::vector<Value> Split(const Value& from, char mark) {
  std::vector<Value> parts;
  for (size_t at = 0; at <= from.text.size();) {
    const size_t end = std::min(from.text.find(mark, at), from.text.size());
    Value& part = parts.emplace_back(from);
    part.text = from.text.substr(at, end - at);
    part.text.erase(0, part.text.find_first_not_of(' '));
    part.text.erase(part.text.find_last_not_of(' ') + 1);
    at = end + 1;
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
  if (const size_t turn = from.text.find("deg "); turn != std::string::npos) {
    rest.text = from.text.substr(0, turn);
    if (!Codec<float>::Read(rest, to.degrees, loader)) return false;
    rest.text = from.text.substr(turn + 4);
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
      Value place = parts[i];
      place.text = parts[i].text.substr(blank + 1, parts[i].text.size() - blank - 2);
      if (!Codec<float>::Read(place, stop.at, loader)) return false;
      stop.at /= 100;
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
    Codec<float>::Write(stop.at * 100, part);
    to.text += " " + part.text + "%";
  }
}

}  // namespace engine
