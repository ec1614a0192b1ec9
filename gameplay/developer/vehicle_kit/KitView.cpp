/*
 * Looks up what the kit's screens work on and formats their numbers. A missing child or template
 * throws at once, with its name in the message, while a missing camera or car comes back as null
 * for the caller to check.
 */
#include "gameplay/developer/vehicle_kit/KitView.hpp"

#include <charconv>

namespace gameplay::kit {

engine::Object& Child(const engine::Object& root, std::string_view path) {
  engine::Object* found = root.Find(path);
  if (!found) throw std::runtime_error(root.name + " has no child " + std::string(path));
  return *found;
}

engine::Object& Instantiate(engine::World& world, const std::string& path, engine::Object* parent) {
  const auto prefab = world.Get<engine::Resources>().Load<engine::Template>(path);
  if (!prefab) throw std::runtime_error("There is no template " + path);
  return world.Copy(prefab->Root(), parent);
}

// Destroying a child may change the list that Children() returns, so the pointers are gathered
// before the first one goes.
void DestroyChildren(engine::World& world, const engine::Object& parent) {
  std::vector<engine::Object*> children;
  for (const auto& child : parent.Children()) children.push_back(child.get());
  for (engine::Object* child : children) world.Destroy(*child, true);
}

QVS_Camera* SceneCamera(const engine::World& world) {
  return world.Find<QVS_Camera>();
}

vehicle_sim::QVC_Main* FollowedCar(const engine::World& world) {
  const QVS_Camera* camera = SceneCamera(world);
  return camera ? camera->qvcMainPlayer.Get() : nullptr;
}

// Fixed notation rules out exponents, and 64 characters hold even the longest such float.
std::string Shortest(float value) {
  char text[64];
  return {text, std::to_chars(std::begin(text), std::end(text), value, std::chars_format::fixed).ptr};
}

// Divides whole steps by the rounded reciprocal, because 0.01f is itself inexact: 0.256 gives 26
// steps, and 26 / 100 prints as 0.26. The precision has to be one over a whole number.
std::string Rounded(float value, float precision) {
  const auto steps = static_cast<double>(std::lrint(value / precision));
  return Shortest(static_cast<float>(steps / std::round(1.0 / static_cast<double>(precision))));
}

}  // namespace gameplay::kit
