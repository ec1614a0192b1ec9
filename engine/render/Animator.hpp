#pragma once
#include "engine/math/Curve.hpp"
#include "engine/objects/Object.hpp"

namespace engine {

/// One number of an object or of a component on it, as it changes over time.
struct AnimationTrack {
  FIELDS(AnimationTrack)
  FIELD(Ref<Object>, target);  ///< none: the animator's own object
  FIELD(std::string, field);   ///< "position.x", "rotation.z" (degrees), "alpha", "color.r"
  FIELD(Curve, curve);         ///< seconds to value
};

/// A movement that a trigger starts.
struct Animation {
  FIELDS(Animation)
  FIELD(std::string, trigger);
  FIELD(float, seconds, 1);
  FIELD(bool, loop, false);
  FIELD(std::vector<AnimationTrack>, tracks);
};

/// Moves objects as its animations say. Several may run at once; one that is triggered again begins anew.
class Animator : public Component {
 public:
  FIELDS(Animator)
  FIELD(std::vector<Animation>, animations);
  FIELD(std::string, playOnWake);  ///< a trigger

  void SetTrigger(std::string_view trigger);
  void Stop(std::string_view trigger);  ///< where it stands
  bool IsPlaying(std::string_view trigger) const;

  void Enable() override {
    if (!playOnWake.empty()) SetTrigger(playOnWake);
  }
  void Frame() override;

 private:
  struct Playing {
    size_t animation;
    float time;
  };
  void Show(const Animation& animation, float time);
  std::vector<Playing> playing_;
};

}  // namespace engine
