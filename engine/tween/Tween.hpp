#pragma once
#include <functional>
#include <span>
#include <vector>

#include "engine/math/Quat.hpp"
#include "engine/objects/Object.hpp"
#include "engine/tween/Ease.hpp"

namespace engine {

/// A plan of what changes over time: one value, or several one after another and side by side. Tweens::Play runs it.
///
///   tweens.Play(Scale(window, Vec3::kOne, 0.3f, Ease::OutBack)
///                   .With(Change<&CanvasGroup::alpha>(group, 1, 0.3f))  // side by side
///                   .Wait(2)
///                   .Then(Change<&CanvasGroup::alpha>(group, 0, 0.3f))  // from what the value is by then
///                   .Then([this] { Close(); }));
class Tween {
 public:
  /// Called with the share of the way, 0 to 1, while it runs; a little beyond with Ease::Back.
  using Step = std::function<void(float share)>;

  Tween() = default;
  /// `target` may be none; when it is gone, the step is no longer called.
  Tween(AnyRef target, float seconds, Ease ease, Step step);

  Tween& Then(const Tween& next);  ///< when all that was added before has ended
  Tween& Then(std::function<void()> call);
  Tween& With(const Tween& other);    ///< together with what Then added last
  Tween& Wait(float seconds);         ///< at the end
  Tween& Delay(float seconds);        ///< before the beginning
  Tween& Loop(int times = kForEver);  ///< of the whole; only the outermost plan can repeat
  Tween& InGameTime();                ///< follows the time scale; else the whole runs in real time

  static constexpr int kForEver = -1;

 private:
  friend class Tweens;
  struct Part {
    float begin, seconds;
    Ease ease;
    AnyRef target;
    Step step;
    bool over = false, stopped = false;
  };
  void Add(const Tween& other, float begin);

  std::vector<Part> parts_;  ///< by rising begin
  float seconds_ = 0;
  float lastBegin_ = 0;  ///< of what Then added last
  int times_ = 1;
  bool gameTime_ = false;
};

template <class T>
T Between(const T& from, const T& to, float share) {
  return from + (to - from) * share;
}
inline Quat Between(const Quat& from, const Quat& to, float share) {
  return Slerp(from, to, share);
}
inline int64_t Between(int64_t from, int64_t to, float share) {
  return share == 1 ? to : from + static_cast<int64_t>(static_cast<double>(to - from) * share);
}

template <auto Get, class Target>
using ValueOf = std::remove_cvref_t<std::invoke_result_t<decltype(Get), Target&>>;

/// Leads a value of an object or component to `to` from what it is when this begins. Get and Set are its functions, or
/// lambdas without captures; Get alone is a plain member: Change<&AudioSource::volume>(music, 0, 2).
template <auto Get, auto Set = nullptr, class Target>
Tween Change(Target& target, ValueOf<Get, Target> to, float seconds, Ease ease = Ease::Linear) {
  const Ref<Target> ref(target);
  return Tween(ref, seconds, ease, [ref, to, from = to, begun = false](float share) mutable {
    if (!std::exchange(begun, true)) from = std::invoke(Get, *ref);
    const auto value = share == 1 ? to : Between(from, to, share);
    if constexpr (std::is_null_pointer_v<decltype(Set)>)
      std::invoke(Get, *ref) = value;
    else
      std::invoke(Set, *ref, value);
  });
}

/// Hands the values between two to a function, for what isn't a value of one object: amounts that count up.
template <class T>
Tween Count(T from, T to, float seconds, std::type_identity_t<std::function<void(T)>> show, Ease ease = Ease::Linear) {
  return Tween({}, seconds, ease, [=](float share) { show(share == 1 ? to : Between(from, to, share)); });
}

Tween Move(Object& object, const Vec3& localPosition, float seconds, Ease ease = Ease::Linear);
Tween Scale(Object& object, const Vec3& scale, float seconds, Ease ease = Ease::Linear);
Tween Turn(Object& object, const Quat& localRotation, float seconds, Ease ease = Ease::Linear);
/// Through points in the world at even speed, on a smooth line; begins at the first.
Tween MoveAlong(Object& object, std::span<const Vec3> points, float seconds, Ease ease = Ease::Linear);

}  // namespace engine
