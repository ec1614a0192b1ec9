#pragma once
#include <memory>
#include <string>

#include "engine/objects/Templates.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Renderer.hpp"

namespace workshop {

/// A world with a camera and no window, to draw cars in.
struct SceneStage {
  SceneStage(int width, int height, const engine::DrawQuality& quality);

  /// A car as the game shows it: painted, with its number plate and the darkness under it. None when it isn't there.
  engine::Object* AddCar(const std::string& name, bool light, const char* paint);
  void LookFrom(const engine::Vec3& eye, const engine::Vec3& at);

  std::unique_ptr<engine::Display> display;
  engine::Resources resources;
  engine::ComponentTypes types;
  engine::Templates templates;
  engine::World world;
  engine::Renderer& renderer;
  engine::Camera& camera;
};

/// Names of all cars, in order.
std::vector<std::string> CarNames(const engine::Resources& resources);

}  // namespace workshop
