#pragma once
#include <memory>
#include <span>
#include <vector>

#include "engine/objects/World.hpp"
#include "engine/physics/PhysicsRules.hpp"
#include "engine/physics/Ray.hpp"

namespace engine {

/// Moves the bodies of a world, tells what touches, and answers rays. The library moves the bodies; all rays are
/// answered by our own code: exact, and from several threads at once as long as nothing else happens in the world.
///
/// The same steps give the same result, bit for bit, on the same machine. The world of the library is made anew
/// whenever the last collider has gone, so what was there before a scene doesn't matter.
class Physics : public System {
 public:
  static void AddTypes(ComponentTypes& types);        ///< bodies, colliders, joints, the suspension wheel
  static void RegisterLoaders(Resources& resources);  ///< to load collision meshes, terrains and the rules

  Physics(World& world, Asset<PhysicsRules> rules);  ///< without rules all layers meet
  ~Physics() override;

  const PhysicsRules& Rules() const { return *rules_; }
  Vec3 gravity{0, -9.81f, 0};  ///< m/s²

  /// The nearest hit.
  RayHit Cast(const Ray& ray, const RayFilter& filter = {});
  /// All hits, one for each collider, the nearest first.
  std::vector<RayHit> CastAll(const Ray& ray, const RayFilter& filter = {});
  /// The nearest hit of each ray; made for rays that lie close together, such as those of one wheel.
  void CastBundle(std::span<const Ray> rays, const RayFilter& filter, RayHit* hits);

  void BeginFrame() override;
  void Simulate(float step) override;
  void AfterSteps() override;

  struct Impl;                                  ///< for this part's own sources
  static Impl* Of(const Component& component);  ///< none in a world without physics

 private:
  World& world_;
  const Asset<PhysicsRules> rules_;
  const std::unique_ptr<Impl> impl_;
};

}  // namespace engine
