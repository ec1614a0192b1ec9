/*
 * Reads a theme constant by passing its name, as a text value, to the codec of the requested type,
 * with the theme's constants available to the loader.
 */
#pragma once
#include "engine/objects/Templates.hpp"
#include "framework/GameWorld.hpp"

namespace gameplay {

/// A constant of content/ui/Theme.yaml, for code that restyles an element: `ThemeValue<engine::Color>("goDark")`.
template <class T>
T ThemeValue(const std::string& name) {
  engine::World& world = framework::GameWorld();
  engine::Report report;
  engine::Loader loader{.report = report,
                        .resources = &world.Get<engine::Resources>(),
                        .constants = &world.Get<engine::Templates>().Theme()};
  T value{};
  // A failed read is only logged; the caller still gets a value, which started as T{}.
  if (!engine::Codec<T>::Read({engine::Value::kText, 0, {}, name, {}}, value, loader))
    engine::LogError("the theme has no suitable constant " + name);
  return value;
}

}  // namespace gameplay
