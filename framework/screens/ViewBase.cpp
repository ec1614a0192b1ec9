/*
 * Starts tweens, delayed calls and coroutines for a view and ties them to its lifetime. DelayCall
 * goes through Play, which records each handle, so KillAllTweens reaches both; coroutines aren't
 * in that list.
 */
#include "framework/screens/ViewBase.hpp"

namespace framework {

engine::Playing ViewBase::DelayCall(float seconds, Callback call, bool ignoreTimeScale) {
  engine::Tween delayed = engine::Tween().Wait(seconds).Then(std::move(call));
  return Play(ignoreTimeScale ? delayed : delayed.InGameTime());
}

engine::Playing ViewBase::Play(const engine::Tween& tween) {
  const engine::Playing playing = GameWorld().Get<engine::Tweens>().Play(tween, *this);
  CacheTween(playing);
  return playing;
}

void ViewBase::CacheTween(engine::Playing tween) {
  // Drops the handles of ended tweens, so the list doesn't grow with every call.
  std::erase_if(tweenList_, [](const engine::Playing& cached) { return !cached; });
  if (tween) tweenList_.push_back(tween);
}

void ViewBase::KillAllTweens() {
  for (const engine::Playing& tween : tweenList_) GameWorld().Get<engine::Tweens>().Stop(tween);
  tweenList_.clear();
}

engine::Running ViewBase::Run(engine::Task task) {
  engine::Component* host = LifetimeComponent();
  // Without a host the task isn't started and the caller gets an empty handle.
  return host ? host->Run(std::move(task)) : engine::Running();
}

}  // namespace framework
