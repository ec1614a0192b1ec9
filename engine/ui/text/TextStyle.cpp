/*
 * Reads a text style from an inline map or a named constant, starting from the defaults, and
 * writes it back as a map.
 */
#include "engine/ui/text/TextStyle.hpp"

#include <utility>

namespace engine {

bool Codec<TextStyle>::Read(const Value& from, TextStyle& to, Loader& loader) {
  const Value* map = from.kind == Value::kMap ? &from : loader.Constant(from);
  if (!map || map->kind != Value::kMap) return false;
  to = {};
  // Errors within a named style are reported against the theme's file; the previous name returns
  // afterwards.
  const std::string file = std::exchange(loader.report.file, map == &from ? loader.report.file : "Theme.yaml");
  FieldsOf<TextStyle>().Read(&to, *map, loader);
  loader.report.file = file;
  return true;
}

void Codec<TextStyle>::Write(const TextStyle& from, Value& to) {
  static const TextStyle defaults;
  to.kind = Value::kMap;
  FieldsOf<TextStyle>().Write(&from, &defaults, to);
}

}  // namespace engine
