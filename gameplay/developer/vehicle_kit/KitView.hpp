#pragma once
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/elements/Text.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"

/// Helpers shared by the vehicle kit's screens.
namespace gameplay::kit {

/// Throws when the template lacks that child.
engine::Object& Child(const engine::Object& root, std::string_view path);

template <class T>
T& Control(const engine::Object& root, std::string_view path) {
  T* found = Child(root, path).Get<T>();
  if (!found) throw std::runtime_error(root.name + "/" + std::string(path) + " lacks its component");
  return *found;
}

inline void SetText(const engine::Object& root, std::string_view path, std::string text) {
  Control<engine::Text>(root, path).text = std::move(text);
}

/// Connects a button below the owner's object, for as long as the owner exists.
inline void OnClick(engine::Component& owner, std::string_view path, std::function<void()> action) {
  Control<engine::Button>(owner.GetObject(), path).onClick.Add(std::move(action), owner);
}

/// Instantiates a template; throws when it doesn't exist.
engine::Object& Instantiate(engine::World& world, const std::string& path, engine::Object* parent);
void DestroyChildren(engine::World& world, const engine::Object& parent);

/// The rig that carries the main camera, and the car that it follows. Null when there is none.
QVS_Camera* SceneCamera(const engine::World& world);
vehicle_sim::QVC_Main* FollowedCar(const engine::World& world);

std::string Shortest(float value);                  ///< the shortest decimal form that reads back as the same float
std::string Rounded(float value, float precision);  ///< to a multiple of `precision`, ties to even; no trailing zeros

}  // namespace gameplay::kit
