#pragma once
#include <memory>
#include <string>

#include "engine/objects/Templates.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Renderer.hpp"

namespace workshop {

/// A headless world with a renderer and a camera, for offscreen shots.
struct SceneStage {
  SceneStage(int width, int height, const engine::DrawQuality& quality);

  /// A car as the game shows it: paint, number plate and blob shadow. Null when there is no such model.
  engine::Object* AddCar(const std::string& name, bool lowDetail, const char* paint);
  void LookFrom(const engine::Vec3& eye, const engine::Vec3& at);

  std::unique_ptr<engine::Display> display;
  engine::Resources resources;
  engine::ComponentTypes types;
  engine::Templates templates;
  engine::World world;
  engine::Renderer& renderer;
  engine::Camera& camera;
};

/// The names of all cars, sorted.
std::vector<std::string> CarNames(const engine::Resources& resources);

}  // namespace workshop
