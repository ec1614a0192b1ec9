#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/render/Camera.hpp"
#include "engine/render/Mesh.hpp"
#include "engine/render/Renderer.hpp"

namespace workshop {

/// Renders studio shots of one car from content/cars at a time, with the game's renderer.
class CarStudio {
 public:
  enum class Lighting { Hall, Day };  ///< a dark hall with softboxes, or asphalt in sunlight
  enum class Detail { Full, Opponent };
  struct Side {
    float azimuth;    ///< degrees from the nose
    float elevation;  ///< degrees above the ground
  };

  CarStudio(int width, int height);
  void Show(const std::string& name, Detail detail, Lighting lighting);

  /// The whole car, framed tightly, on a plain background.
  engine::Asset<engine::Picture> Shoot(const Side& side, const engine::Color& background);
  /// Looks forward from a position near or in the car; `pitch` in degrees.
  engine::Asset<engine::Picture> ShootFrom(const engine::Vec3& position, float pitch);
  /// The menu thumbnail: transparent background, half the resolution.
  engine::Picture MenuPicture();

 private:
  void BuildHall();
  void BuildDay();
  void AddBlobShadow();
  engine::Vec3 FramingPosition(const engine::Quat& toCamera) const;
  engine::Asset<engine::Picture> Capture();

  std::unique_ptr<engine::Display> display_;
  engine::Resources resources_;
  engine::World world_;
  engine::Camera* camera_ = nullptr;
  engine::Object* stage_ = nullptr;   ///< holds car and lighting
  std::vector<engine::Vec3> points_;  ///< the car's vertices in world space
  engine::Box bounds_;
};

}  // namespace workshop
