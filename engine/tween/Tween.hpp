#pragma once
#include <functional>
#include <span>
#include <vector>

#include "engine/math/Quat.hpp"
#include "engine/objects/Object.hpp"
#include "engine/tween/Ease.hpp"

namespace engine {

/// Describes an animation: one interpolated value, or several in sequence and in parallel. Tweens::Play runs it.
///
///   tweens.Play(Scale(window, Vec3::kOne, 0.3f, Ease::OutBack)
///                   .With(Change<&CanvasGroup::alpha>(group, 1, 0.3f))  // side by side
///                   .Wait(2)
///                   .Then(Change<&CanvasGroup::alpha>(group, 0, 0.3f))  // from what the value is by then
///                   .Then([this] { Close(); }));
class Tween {
 public:
  /// Called each frame with the eased progress, 0 to 1; Back easing overshoots.
  using Step = std::function<void(float fraction)>;

  Tween() = default;
  /// `target` is optional; once it is destroyed, the step is no longer called.
  Tween(AnyRef target, float seconds, Ease ease, Step step);

  Tween& Then(const Tween& next);  ///< appends in sequence
  Tween& Then(std::function<void()> call);
  Tween& With(const Tween& other);    ///< in parallel with the last Then
  Tween& Wait(float seconds);         ///< at the end
  Tween& Delay(float seconds);        ///< before the beginning
  Tween& Loop(int times = kForEver);  ///< repeats everything; not allowed in a nested tween
  Tween& InGameTime();                ///< follows the time scale; the default is real time

  static constexpr int kForEver = -1;

 private:
  friend class Tweens;
  struct Segment {
    float begin;
    float seconds;
    Ease ease;
    AnyRef target;
    Step step;
    bool finished = false;
    bool stopped = false;
  };
  void Add(const Tween& other, float begin);

  std::vector<Segment> segments_;  ///< sorted by start time
  float seconds_ = 0;
  float lastBegin_ = 0;  ///< of what Then added last
  int loopCount_ = 1;
  bool gameTime_ = false;
};

template <class T>
T Between(const T& from, const T& to, float fraction) {
  return from + (to - from) * fraction;
}
inline Quat Between(const Quat& from, const Quat& to, float fraction) {
  return Slerp(from, to, fraction);
}
inline int64_t Between(int64_t from, int64_t to, float fraction) {
  return fraction == 1 ? to : from + static_cast<int64_t>(static_cast<double>(to - from) * fraction);
}

template <auto Get, class Target>
using ValueOf = std::remove_cvref_t<std::invoke_result_t<decltype(Get), Target&>>;

/// Interpolates a property from its value at the start to `to`. Get and Set are member functions or captureless
/// lambdas; Get alone is a data member: Change<&AudioSource::volume>(music, 0, 2).
template <auto Get, auto Set = nullptr, class Target>
Tween Change(Target& target, ValueOf<Get, Target> to, float seconds, Ease ease = Ease::Linear) {
  const Ref<Target> ref(target);
  return Tween(ref, seconds, ease, [ref, to, from = to, begun = false](float fraction) mutable {
    if (!std::exchange(begun, true)) from = std::invoke(Get, *ref);
    const auto value = fraction == 1 ? to : Between(from, to, fraction);
    if constexpr (std::is_null_pointer_v<decltype(Set)>)
      std::invoke(Get, *ref) = value;
    else
      std::invoke(Set, *ref, value);
  });
}

/// Passes interpolated values to a callback, for example to count up an amount.
template <class T>
Tween Count(T from, T to, float seconds, std::type_identity_t<std::function<void(T)>> show, Ease ease = Ease::Linear) {
  return Tween({}, seconds, ease, [=](float fraction) { show(fraction == 1 ? to : Between(from, to, fraction)); });
}

Tween Move(Object& object, const Vec3& localPosition, float seconds, Ease ease = Ease::Linear);
Tween Scale(Object& object, const Vec3& scale, float seconds, Ease ease = Ease::Linear);
Tween Turn(Object& object, const Quat& localRotation, float seconds, Ease ease = Ease::Linear);
/// Moves at constant speed along a Catmull-Rom spline through world positions.
Tween MoveAlong(Object& object, std::span<const Vec3> points, float seconds, Ease ease = Ease::Linear);

}  // namespace engine
