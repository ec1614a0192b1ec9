#include "engine/tween/Tween.hpp"

#include <algorithm>

#include "engine/core/Log.hpp"
#include "engine/math/Numbers.hpp"

namespace engine {
namespace {

/// A Catmull-Rom spline, parameterised by arc length.
class Path {
 public:
  explicit Path(std::span<const Vec3> points) {
    for (size_t i = 0; i + 1 < points.size(); ++i)
      for (int k = 0; k < kStepsPerPoint; ++k) Add(CatmullRom(points, i, static_cast<float>(k) / kStepsPerPoint));
    Add(points.back());
  }

  Vec3 At(float fraction) const {
    const float distance = fraction * arcLengths_.back();
    const auto found = std::upper_bound(arcLengths_.begin() + 1, arcLengths_.end() - 1, distance);
    const auto next = static_cast<size_t>(found - arcLengths_.begin());
    return Lerp(line_[next - 1], line_[next], InverseLerp(arcLengths_[next - 1], arcLengths_[next], distance));
  }

 private:
  static constexpr int kStepsPerPoint = 10;

  /// The end tangents are extrapolated linearly.
  static Vec3 CatmullRom(std::span<const Vec3> points, size_t i, float t) {
    const Vec3 b = points[i], c = points[i + 1];
    const Vec3 a = i > 0 ? points[i - 1] : b * 2 - c;
    const Vec3 d = i + 2 < points.size() ? points[i + 2] : c * 2 - b;
    return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f;
  }
  void Add(const Vec3& point) {
    arcLengths_.push_back(line_.empty() ? 0 : arcLengths_.back() + Distance(line_.back(), point));
    line_.push_back(point);
  }

  std::vector<Vec3> line_;
  std::vector<float> arcLengths_;  ///< from the start to each point of the line
};

}  // namespace

Tween::Tween(AnyRef target, float seconds, Ease ease, Step step)
    : segments_{{0, seconds, ease, target, std::move(step)}}, seconds_(seconds) {}

void Tween::Add(const Tween& other, float begin) {
  ENGINE_ASSERT(other.loopCount_ == 1 && "only the outermost plan can repeat");
  for (Segment segment : other.segments_) {
    segment.begin += begin;
    const auto later = [](float time, const Segment& with) { return time < with.begin; };
    segments_.insert(std::upper_bound(segments_.begin(), segments_.end(), segment.begin, later), std::move(segment));
  }
  seconds_ = std::max(seconds_, begin + other.seconds_);
}

Tween& Tween::Then(const Tween& next) {
  lastBegin_ = seconds_;
  Add(next, lastBegin_);
  return *this;
}

Tween& Tween::Then(std::function<void()> call) {
  return Then(Tween({}, 0, Ease::Linear, [call = std::move(call)](float) { call(); }));
}

Tween& Tween::With(const Tween& other) {
  Add(other, lastBegin_);
  return *this;
}

Tween& Tween::Wait(float seconds) {
  seconds_ += seconds;
  return *this;
}

Tween& Tween::Delay(float seconds) {
  for (Segment& segment : segments_) segment.begin += seconds;
  lastBegin_ += seconds;
  seconds_ += seconds;
  return *this;
}

Tween& Tween::Loop(int times) {
  loopCount_ = times;
  return *this;
}

Tween& Tween::InGameTime() {
  gameTime_ = true;
  return *this;
}

Tween Move(Object& object, const Vec3& localPosition, float seconds, Ease ease) {
  return Change<&Object::LocalPosition, &Object::SetLocalPosition>(object, localPosition, seconds, ease);
}

Tween Scale(Object& object, const Vec3& scale, float seconds, Ease ease) {
  return Change<&Object::LocalScale, &Object::SetLocalScale>(object, scale, seconds, ease);
}

Tween Turn(Object& object, const Quat& localRotation, float seconds, Ease ease) {
  return Change<&Object::LocalRotation, &Object::SetLocalRotation>(object, localRotation, seconds, ease);
}

Tween MoveAlong(Object& object, std::span<const Vec3> points, float seconds, Ease ease) {
  const Ref<Object> ref(object);
  return Tween(ref, seconds, ease, [ref, path = Path(points)](float fraction) { ref->SetPosition(path.At(fraction)); });
}

}  // namespace engine
