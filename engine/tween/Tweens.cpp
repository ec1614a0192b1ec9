#include "engine/tween/Tweens.hpp"

#include <algorithm>

namespace engine {

struct TweenNode {
  Tween plan;
  AnyRef owner;
  double begin = 0;
  int completedLoops = 0;
  Slot* slot = TakeSlot(this);

  ~TweenNode() { End(); }
  void End() {
    if (slot) FreeSlot(slot);
  }
  bool HasEnded() const { return !slot; }
  Slot* GetSlot() const { return slot; }
};

Tweens::Tweens(World& world) : world_(world) {}

Tweens::~Tweens() = default;

Playing Tweens::Play(const Tween& plan, AnyRef owner) {
  auto tween = std::make_unique<TweenNode>();
  tween->plan = plan;
  tween->owner = owner;
  tween->begin = Now(*tween);
  running_.push_back(std::move(tween));
  return *running_.back();
}

Playing Tweens::Call(float seconds, std::function<void()> call, AnyRef owner) {
  return Play(Tween().Wait(seconds).Then(std::move(call)), owner);
}

void Tweens::Stop(Playing tween) {
  if (tween) tween->End();
}

void Tweens::StopAll(AnyRef target) {
  for (const auto& tween : running_) {
    bool others = false;
    bool found = false;
    for (Tween::Segment& segment : tween->plan.segments_) {
      if (segment.finished) continue;
      if (segment.target == target)
        segment.finished = segment.stopped = found = true;
      else
        others = others || segment.target;
    }
    if (found && !others) tween->End();
  }
}

double Tweens::Now(const TweenNode& tween) const {
  return tween.plan.gameTime_ ? world_.Time() : world_.RealTime();
}

void Tweens::Animate() {
  const size_t count = running_.size();  // tweens started by callbacks first update in the next frame
  for (size_t i = 0; i < count; ++i) Run(*running_[i]);
  std::erase_if(running_, [](const auto& tween) { return tween->HasEnded(); });
}

void Tweens::Run(TweenNode& tween) {
  constexpr double kRounding = 1e-6;  // s; absorbs rounding in accumulated frame times
  const float length = tween.plan.seconds_;
  if (tween.owner.IsSet() && !tween.owner) tween.End();
  try {
    while (!tween.HasEnded()) {
      const double elapsed = Now(tween) - tween.begin + kRounding;
      Step(tween, elapsed);
      if (tween.HasEnded() || elapsed < length) return;
      if (++tween.completedLoops == tween.plan.loopCount_) return tween.End();
      for (Tween::Segment& segment : tween.plan.segments_) segment.finished = segment.stopped;
      tween.begin += length;
      if (length <= 0) return;
    }
  } catch (...) {
    world_.Error("tween");
    tween.End();
  }
}

void Tweens::Step(TweenNode& tween, double elapsed) {
  const bool last = elapsed >= tween.plan.seconds_;
  for (Tween::Segment& segment : tween.plan.segments_) {
    if (segment.begin > elapsed) return;
    if (segment.finished) continue;
    if (segment.target.IsSet() && !segment.target) {
      StopAll(segment.target);
    } else {
      const float fraction =
          last || segment.seconds <= 0 ? 1 : static_cast<float>((elapsed - segment.begin) / segment.seconds);
      segment.finished = fraction >= 1;
      segment.step(Eased(segment.ease, fraction));
    }
    if (tween.HasEnded()) return;
  }
}

}  // namespace engine
