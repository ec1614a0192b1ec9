#pragma once
#include "engine/math/Curve.hpp"
#include "engine/objects/Object.hpp"

namespace engine {

/// A curve that drives one float of an object's transform or of a component's field.
struct AnimationTrack {
  FIELDS(AnimationTrack)
  FIELD(Ref<Object>, target);  ///< null: the animator's own object
  FIELD(std::string, field);   ///< "position.x", "rotation.z" (degrees), "alpha", "color.r"
  FIELD(Curve, curve);         ///< maps seconds to the value
};

/// A keyframe animation clip, started by a trigger name.
struct Animation {
  FIELDS(Animation)
  FIELD(std::string, trigger);
  FIELD(float, seconds, 1);
  FIELD(bool, loop, false);
  FIELD(std::vector<AnimationTrack>, tracks);
};

/// Plays keyframe animations. Several can run at once; triggering a running one restarts it.
class Animator : public Component {
 public:
  FIELDS(Animator)
  FIELD(std::vector<Animation>, animations);
  FIELD(std::string, playOnWake);  ///< trigger that fires when the component is enabled

  void SetTrigger(std::string_view trigger);
  void Stop(std::string_view trigger);  ///< leaves the values as they are
  bool IsPlaying(std::string_view trigger) const;

  void Enable() override {
    if (!playOnWake.empty()) SetTrigger(playOnWake);
  }
  void Frame() override;

 private:
  struct Playback {
    size_t animation;
    float time;
  };
  void Apply(const Animation& animation, float time);
  std::vector<Playback> playing_;
};

}  // namespace engine
