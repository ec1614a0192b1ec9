#pragma once
#include <memory>

#include "engine/objects/World.hpp"
#include "engine/tween/Tween.hpp"

namespace engine {

struct TweenNode;
using Playing = Ref<TweenNode>;  ///< reads as absent when the tween has ended

/// Runs the tweens and delayed calls of one world, each frame after the due tasks. A tween whose target is gone ends
/// silently; one of several parts goes on with what still lives.
class Tweens : public System {
 public:
  explicit Tweens(World& world);
  ~Tweens() override;

  /// Starts now. It also ends, silently, when its owner is gone.
  Playing Play(const Tween& plan, AnyRef owner = {});
  /// Calls a function later, in real time.
  Playing Call(float seconds, std::function<void()> call, AnyRef owner = {});
  void Stop(Playing tween);     ///< leaves all values where they are; its calls don't come any more
  void StopAll(AnyRef target);  ///< whatever changes this object or component

  void Animate() override;

 private:
  void Run(TweenNode& tween);
  void Step(TweenNode& tween, double elapsed);
  double Now(const TweenNode& tween) const;

  World& world_;
  std::vector<std::unique_ptr<TweenNode>> running_;
};

}  // namespace engine
