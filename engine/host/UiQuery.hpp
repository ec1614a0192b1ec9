#pragma once
#include <optional>
#include <string>

#include "engine/objects/World.hpp"

/// How script steps find things on the screen. On failure, `actual` describes what is there instead.
namespace engine::UiQuery {

/// Active, and not faded out by a canvas group, as hidden panels are.
bool IsVisible(const Object& object);

/// The visible object at a path. The path may start anywhere and skip levels: "SpinPanel/Start_Button" also finds
/// "Canvas/SpinPanel/Window/Start_Button". At each level, children are preferred to deeper descendants.
const Object* Find(const World& world, const std::string& path, std::string& actual);

/// The same, for a component of that object.
template <class T>
const T* Find(const World& world, const std::string& path, std::string& actual) {
  const Object* object = Find(world, path, actual);
  if (!object) return nullptr;
  actual = "the object, but without the component that this step needs";
  return object->Get<T>();
}

/// The text of a label or an input field.
std::optional<std::string> TextOf(const World& world, const std::string& path, std::string& actual);

/// The screen position of a point of a UI element, given in fractions of its rectangle.
Vec2 ScreenPoint(const Object& element, Vec2 fraction = {0.5f, 0.5f});

/// Hit test: whether a pointer at that screen position would reach the element.
bool IsReachable(const World& world, const Object& element, Vec2 position, std::string& actual);

/// The centre of the element at a path, if a pointer can reach it there.
std::optional<Vec2> ReachableCentre(const World& world, const std::string& path, std::string& actual);

}  // namespace engine::UiQuery
