#pragma once
#include <memory>
#include <span>
#include <vector>

#include "engine/objects/World.hpp"
#include "engine/physics/PhysicsRules.hpp"
#include "engine/physics/Ray.hpp"

namespace engine {

/// The physics system of a World: rigid-body simulation, contact callbacks and raycasts. Bullet simulates the bodies.
/// Raycasts use our own exact code, and may run on several threads as long as nothing else changes the world.
///
/// The simulation is deterministic, bit for bit, on the same machine. Bullet's world is recreated whenever the last
/// collider is removed, so earlier scenes can't affect the result.
class Physics : public System {
 public:
  static void AddTypes(ComponentTypes& types);        ///< bodies, colliders, joints, the suspension wheel
  static void RegisterLoaders(Resources& resources);  ///< collision meshes, terrains and PhysicsRules

  Physics(World& world, Asset<PhysicsRules> rules);  ///< without rules, all layers collide
  ~Physics() override;

  const PhysicsRules& Rules() const { return *rules_; }
  Vec3 gravity{0, -9.81f, 0};  ///< m/s²

  /// The nearest hit.
  RayHit Cast(const Ray& ray, const RayFilter& filter = {});
  /// The nearest hit on each collider, sorted by distance.
  std::vector<RayHit> CastAll(const Ray& ray, const RayFilter& filter = {});
  /// The nearest hit of each ray, using packet traversal. For coherent rays, such as those of one wheel.
  void CastBundle(std::span<const Ray> rays, const RayFilter& filter, RayHit* hits);

  void BeginFrame() override;
  void Simulate(float step) override;
  void AfterSteps() override;

  struct Impl;                                  ///< internal to engine/physics
  static Impl* Of(const Component& component);  ///< null in a world without physics

 private:
  World& world_;
  const Asset<PhysicsRules> rules_;
  const std::unique_ptr<Impl> impl_;
};

}  // namespace engine
