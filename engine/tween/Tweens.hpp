#pragma once
#include <memory>

#include "engine/objects/World.hpp"
#include "engine/tween/Tween.hpp"

namespace engine {

struct TweenNode;
using Playing = Ref<TweenNode>;  ///< a weak handle: null once the tween has ended

/// Updates a world's tweens and delayed calls each frame, after the due tasks. A segment whose target is destroyed is
/// dropped silently; the tween's other segments continue.
class Tweens : public System {
 public:
  explicit Tweens(World& world);
  ~Tweens() override;

  /// Starts the tween. It is cancelled when `owner` is destroyed.
  Playing Play(const Tween& plan, AnyRef owner = {});
  /// Calls a function later, in real time.
  Playing Call(float seconds, std::function<void()> call, AnyRef owner = {});
  void Stop(Playing tween);     ///< keeps the current values and drops pending callbacks
  void StopAll(AnyRef target);  ///< every tween of this object or component

  void Animate() override;

 private:
  void Run(TweenNode& tween);
  void Step(TweenNode& tween, double elapsed);
  double Now(const TweenNode& tween) const;

  World& world_;
  std::vector<std::unique_ptr<TweenNode>> running_;
};

}  // namespace engine
