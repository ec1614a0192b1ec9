#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/render/Camera.hpp"
#include "engine/render/Mesh.hpp"
#include "engine/render/Renderer.hpp"

namespace workshop {

/// Takes pictures of one car of content/cars at a time, with the game's renderer.
class CarStudio {
 public:
  enum class Lighting { Hall, Day };  ///< a dark hall with lamps above and beside the car; a road under the sun
  enum class Detail { Full, Opponent };
  struct Side {
    float around, above;  ///< degrees from the nose, and from the ground
  };

  CarStudio(int width, int height);
  void Show(const std::string& name, Detail detail, Lighting lighting);

  /// The whole car, as large as fits, before a plain colour.
  engine::Asset<engine::Picture> Shoot(const Side& side, const engine::Color& behind);
  /// Along the car from a place near or in it; `down` in degrees.
  engine::Asset<engine::Picture> ShootFrom(const engine::Vec3& place, float down);
  /// As the menus show it: without a background, at half the studio's size.
  engine::Picture MenuPicture();

 private:
  void BuildHall();
  void BuildDay();
  void AddShadow();
  engine::Vec3 PlaceFor(const engine::Quat& toCamera) const;
  engine::Asset<engine::Picture> Capture();

  std::unique_ptr<engine::Display> display_;
  engine::Resources resources_;
  engine::World world_;
  engine::Camera* camera_ = nullptr;
  engine::Object* stage_ = nullptr;   ///< holds car and lighting
  std::vector<engine::Vec3> points_;  ///< of the car's surface
  engine::Mesh::Bounds bounds_;
};

}  // namespace workshop
