#include "tracks/TrackDrawing.hpp"

#include <charconv>

namespace engine {

bool Codec<tracks::LapPlace>::Read(const Value& from, tracks::LapPlace& to, Loader&) {
  if (from.kind != Value::kText) return false;
  // What comes after the last space, or all of it, may be a number.
  const size_t space = from.text.rfind(' ');
  const size_t start = space == std::string::npos ? 0 : space + 1;
  std::string_view number = std::string_view(from.text).substr(start);
  if (number.starts_with('+')) number.remove_prefix(1);
  float after = 0;
  const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), after);
  const bool isNumber = error == std::errc() && end == number.data() + number.size();
  if (isNumber)
    to = {space == std::string::npos ? "" : from.text.substr(0, space), after};
  else
    to = {from.text, 0};
  return !from.text.empty();
}

void Codec<tracks::LapPlace>::Write(const tracks::LapPlace& from, Value& to) {
  to.kind = Value::kText;
  Value number;
  Codec<float>::Write(from.after, number);
  to.text = from.corner.empty() ? number.text : from.corner + (from.after < 0 ? " " : " +") + number.text;
}

}  // namespace engine
