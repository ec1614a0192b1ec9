#pragma once
#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace framework {

/// Screen transitions: a fade through black, or the loading screen. Durations are real-time seconds.
class UITransitionManager : public ManagerSingleton<UITransitionManager> {
 public:
  // The game doesn't use these yet.
  void ShowBlackTransition(Callback inBlack, Callback atEnd, bool blockInput = false, float fadeIn = 0.1f,
                           float gap = 0.2f, float fadeOut = 0.2f);
  void ShowLoadingTransition(Callback covered, Callback closed);  ///< that screen animates and blocks input
  void CloseLoadingTransition();

 private:
  Callback loadingClosed_;
};

enum class UIElementEffectType { FadeScaleOut = 0, FloatingUp };

/// Fades an element out while it scales up or floats upwards.
class UIElementEffectManager : public ManagerSingleton<UIElementEffectManager> {
 public:
  // The game doesn't use this yet.
  void ShowUIElementEffect(UIElementEffectType type, engine::Object& target, float duration = 1);
};

}  // namespace framework
