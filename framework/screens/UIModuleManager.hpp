#pragma once
#include "framework/registry/Members.hpp"
#include "framework/registry/Registry.hpp"
#include "framework/screens/UIModuleBase.hpp"

#define ANNOUNCE_MODULE(Space, Screen, ...) ANNOUNCE_MEMBER(Space, Screen##Module, )
FRAMEWORK_SCREENS(ANNOUNCE_MODULE)
#undef ANNOUNCE_MODULE

namespace framework {

/// Creates every screen's module in list order and forwards the main loop's ticks to them.
class UIModuleManager : public ManagerSingleton<UIModuleManager> {
 public:
  UIModuleManager();
  void Init() override;
  void Dispose() override;

  /// Needs no header of that screen: `IsUIModuleOpened<gameplay::StoreModule>()`.
  template <class T>
  bool IsUIModuleOpened() const {
    const UIModuleBase* module = members.GetAsBase<T>();
    return module && module->IsPanelOpen();
  }

  void Update(float deltaTime);
  void FixedUpdate(float step);
  void LateUpdate(float deltaTime);
  void UpdatePerSecond();

#define ACCESSOR(Space, Screen, accessor, answers) \
  ::Space::Screen##Module* accessor() const {      \
    return members.Get<::Space::Screen##Module>(); \
  }
  FRAMEWORK_SCREENS(ACCESSOR)
#undef ACCESSOR

  Registry<UIModuleBase> members;

  // The game doesn't use this yet.
  template <class T>
  T* GetUIModule() const {
    return members.Get<T>();
  }
};

}  // namespace framework
