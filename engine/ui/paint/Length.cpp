#include "engine/ui/paint/Length.hpp"

namespace engine {

bool Codec<Length>::Read(const Value& from, Length& to, Loader& loader) {
  if (from.kind != Value::kText && from.kind != Value::kNone) return false;
  to = {};
  if (from.text.empty()) return true;
  to.given = true;
  if (from.text.back() != '%') return Codec<float>::Read(from, to.units, loader);
  Value percent = from;
  percent.text.pop_back();
  if (!Codec<float>::Read(percent, to.fraction, loader)) return false;
  to.fraction /= 100;
  return true;
}
void Codec<Length>::Write(const Length& from, Value& to) {
  to.kind = Value::kText;
  if (!from.given) return;
  Codec<float>::Write(from.fraction == 0 ? from.units : from.fraction * 100, to);
  if (from.fraction != 0) to.text += '%';
}

bool Codec<Lengths>::Read(const Value& from, Lengths& to, Loader& loader) {
  if (from.kind != Value::kList) {
    if (!Codec<Length>::Read(from, to.width, loader)) return false;
    to.height = to.width;
    return true;
  }
  return from.items.size() == 2 && Codec<Length>::Read(from.items[0], to.width, loader) &&
         Codec<Length>::Read(from.items[1], to.height, loader);
}
void Codec<Lengths>::Write(const Lengths& from, Value& to) {
  to.kind = Value::kList;
  Codec<Length>::Write(from.width, to.items.emplace_back());
  Codec<Length>::Write(from.height, to.items.emplace_back());
}

bool Codec<Margins>::Read(const Value& from, Margins& to, Loader& loader) {
  float numbers[4] = {};
  size_t count = from.items.size();
  if (from.kind == Value::kList) {
    for (size_t i = 0; i < count && i < 4; ++i)
      if (!Codec<float>::Read(from.items[i], numbers[i], loader)) return false;
  } else {
    count = 1;
    if (!Codec<float>::Read(from, numbers[0], loader)) return false;
  }
  if (count == 1)
    to = {numbers[0], numbers[0], numbers[0], numbers[0]};
  else if (count == 2)
    to = {numbers[0], numbers[1], numbers[0], numbers[1]};
  else
    to = {numbers[0], numbers[1], numbers[2], numbers[3]};
  return count == 1 || count == 2 || count == 4;
}
void Codec<Margins>::Write(const Margins& from, Value& to) {
  to.kind = Value::kList;
  for (const float side : {from.left, from.top, from.right, from.bottom})
    Codec<float>::Write(side, to.items.emplace_back());
}

}  // namespace engine
