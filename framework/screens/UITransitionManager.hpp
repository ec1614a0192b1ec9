#pragma once
#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace framework {

/// Hides a change from the player: behind black, or behind the loading screen. Times are real seconds.
class UITransitionManager : public ManagerSingleton<UITransitionManager> {
 public:
  void ShowBlackTransition(Callback inBlack, Callback atEnd, bool blockInput = false, float fadeIn = 0.1f,
                           float gap = 0.2f, float fadeOut = 0.2f);
  void ShowLoadingTransition(Callback covered, Callback closed);  ///< that screen moves and blocks by itself
  void CloseLoadingTransition();

 private:
  Callback loadingClosed_;
};

enum class UIElementEffectType { FadeScaleOut = 0, FloatingUp };

/// Lets an element fade away while it grows or rises.
class UIElementEffectManager : public ManagerSingleton<UIElementEffectManager> {
 public:
  void ShowUIElementEffect(UIElementEffectType type, engine::Object& target, float duration = 1);
};

}  // namespace framework
