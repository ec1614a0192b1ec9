/*
 * Converts lap positions between text and a corner with a distance: "Quarry +40" becomes "Quarry"
 * and 40, while "40" has no corner.
 */
#include "tracks/TrackDrawing.hpp"

#include <charconv>

namespace engine {

bool Codec<tracks::LapPosition>::Read(const Value& from, tracks::LapPosition& to, Loader&) {
  if (from.kind != Value::kText) return false;
  // The last word may be a distance.
  const size_t space = from.text.rfind(' ');
  const size_t start = space == std::string::npos ? 0 : space + 1;
  std::string_view number = std::string_view(from.text).substr(start);
  // std::from_chars accepts a minus sign but no plus.
  if (number.starts_with('+')) number.remove_prefix(1);
  float after = 0;
  const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), after);
  // The whole word must be a number; with "40m" the full text is taken as the corner.
  const bool isNumber = error == std::errc() && end == number.data() + number.size();
  if (isNumber)
    to = {space == std::string::npos ? "" : from.text.substr(0, space), after};
  else
    to = {from.text, 0};
  return !from.text.empty();
}

void Codec<tracks::LapPosition>::Write(const tracks::LapPosition& from, Value& to) {
  to.kind = Value::kText;
  Value number;
  Codec<float>::Write(from.after, number);
  // Negative numbers bring their own sign.
  to.text = from.corner.empty() ? number.text : from.corner + (from.after < 0 ? " " : " +") + number.text;
}

}  // namespace engine
