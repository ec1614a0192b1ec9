#include "engine/tween/Tweens.hpp"

#include <algorithm>

namespace engine {

struct TweenNode {
  Tween plan;
  AnyRef owner;
  double begin = 0;
  int turns = 0;  ///< that are behind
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
    bool others = false, found = false;
    for (Tween::Part& part : tween->plan.parts_) {
      if (part.over) continue;
      if (part.target == target)
        part.over = part.stopped = found = true;
      else
        others = others || part.target;
    }
    if (found && !others) tween->End();
  }
}

double Tweens::Now(const TweenNode& tween) const {
  return tween.plan.gameTime_ ? world_.Time() : world_.RealTime();
}

void Tweens::Animate() {
  const size_t count = running_.size();  // what is started from here on has its first turn in the next frame
  for (size_t i = 0; i < count; ++i) Run(*running_[i]);
  std::erase_if(running_, [](const auto& tween) { return tween->HasEnded(); });
}

void Tweens::Run(TweenNode& tween) {
  constexpr double kRounding = 1e-6;  // s; sums of frame times fall a little short
  const float length = tween.plan.seconds_;
  if (tween.owner.IsSet() && !tween.owner) tween.End();
  try {
    while (!tween.HasEnded()) {
      const double elapsed = Now(tween) - tween.begin + kRounding;
      Step(tween, elapsed);
      if (tween.HasEnded() || elapsed < length) return;
      if (++tween.turns == tween.plan.times_) return tween.End();
      for (Tween::Part& part : tween.plan.parts_) part.over = part.stopped;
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
  for (Tween::Part& part : tween.plan.parts_) {
    if (part.begin > elapsed) return;
    if (part.over) continue;
    if (part.target.IsSet() && !part.target) {
      StopAll(part.target);
    } else {
      const float share = last || part.seconds <= 0 ? 1 : static_cast<float>((elapsed - part.begin) / part.seconds);
      part.over = share >= 1;
      part.step(Eased(part.ease, share));
    }
    if (tween.HasEnded()) return;
  }
}

}  // namespace engine
