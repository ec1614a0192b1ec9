#pragma once
#include <vector>

#include "engine/tween/Tweens.hpp"
#include "engine/ui/controls/Button.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/screens/Bound.hpp"

namespace framework {

/// What panels and entities share: an instantiated template, bound elements, and callbacks that end with the view.
///
/// A view ends when its object is destroyed, a panel already when it closes. From then on nothing calls it that was set
/// up with OnClick, Connect, DelayCall, Play, Run, Listen or WhileAlive. Its memory belongs to its object and is freed
/// with it at the end of the frame, so a view may end itself in the middle of any of its own methods.
class ViewBase : public MessageTarget, public Binder {
 public:
  // So that screens can write these without their namespace.
  template <class T>
  using Bound = framework::Bound<T>;
  using MessageParams = framework::MessageParams;
  using Callback = framework::Callback;

  virtual ~ViewBase() = default;

  /// Sets this view's listener of a signal. A second call replaces the first, so a recycled cell can simply rebind.
  template <class F, class... Values>
  void Connect(engine::Signal<Values...>& signal, F listener) {
    signal.Set(std::move(listener), *this);
  }
  void OnClick(engine::Button& button, Callback handler) { Connect(button.onClick, std::move(handler)); }
  void OnClick(const Bound<engine::Button>& button, Callback handler) { OnClick(*button, std::move(handler)); }

  engine::Playing DelayCall(float seconds, Callback call, bool ignoreTimeScale = true);
  engine::Playing Play(const engine::Tween& tween);
  void CacheTween(engine::Playing tween);  ///< adopts one that was started elsewhere
  void KillAllTweens();                    ///< also the delayed calls
  engine::Running Run(engine::Task task);  ///< a coroutine; it also stops when the object is deactivated

  engine::Ref<engine::Object> gameObject;

 private:
  std::vector<engine::Playing> tweenList_;
};

}  // namespace framework

/// A view's own methods may be coroutines, like those of a component: Run stops them before the view is freed.
template <std::derived_from<framework::ViewBase> View>
inline constexpr bool engine::kIsComponentThis<View&> = true;
