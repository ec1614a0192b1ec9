#pragma once
#include <cmath>
#include <vector>

#include "engine/math/Quat.hpp"
#include "engine/objects/World.hpp"
#include "engine/physics/MeshCollider.hpp"

/// A closed track of 150,000 triangles, 4 km long: road with hills, and a wall on each side.
class TestTrack {
 public:
  static constexpr int kSegments = 4687;
  static constexpr int kStrips = 14;
  static constexpr float kHalfWidth = 10;  ///< m

  explicit TestTrack(engine::World& world) {
    using engine::Vec3;
    const auto addQuad = [](std::vector<Vec3>& to, const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d) {
      to.insert(to.end(), {a, b, c, c, b, d});
    };
    std::vector<Vec3> road, walls;
    const Vec3 wallHeight{0, 1.5f, 0};
    for (int i = 0; i < kSegments; ++i) {
      for (int k = 0; k < kStrips; ++k) {
        const float left = kHalfWidth * (2.0f * static_cast<float>(k) / kStrips - 1);
        const float right = kHalfWidth * (2.0f * static_cast<float>(k + 1) / kStrips - 1);
        addQuad(road, Position(i, left), Position(i + 1, left), Position(i, right), Position(i + 1, right));
      }
      for (float side : {-kHalfWidth, kHalfWidth})
        addQuad(walls, Position(i, side), Position(i + 1, side), Position(i, side) + wallHeight,
                Position(i + 1, side) + wallHeight);
    }
    for (auto* triangles : {&road, &walls})
      world.Create("Track").Add<engine::MeshCollider>().mesh = engine::CollisionMesh::Make(std::move(*triangles));
  }

  static engine::Vec3 Position(int segment, float lateralOffset) {
    const engine::Vec3 forward =
        CentreLine(static_cast<float>(segment) + 0.5f) - CentreLine(static_cast<float>(segment) - 0.5f);
    return CentreLine(static_cast<float>(segment % kSegments)) +
           engine::Vec3{forward.z, 0, -forward.x}.Normalized() * lateralOffset;
  }
  static engine::Quat Rotation(int segment) {
    return engine::Quat::Look(Position(segment + 1, 0) - Position(segment, 0));
  }

 private:
  static engine::Vec3 CentreLine(float segment) {
    const float a = segment / kSegments * 6.2831853f;
    const float radius = 590 + 60 * std::sin(3 * a) + 25 * std::sin(5 * a + 1);
    return {radius * std::cos(-a), 8 * std::sin(2 * a) + 2 * std::sin(7 * a), radius * std::sin(-a)};
  }
};
