#pragma once
#include "framework/registry/Members.hpp"
#include "framework/registry/Registry.hpp"
#include "framework/screens/UIModuleBase.hpp"

#define ANNOUNCE(Space, Screen, accessor, answers) \
  namespace Space {                                \
  class Screen##Module;                            \
  }
FRAMEWORK_SCREENS(ANNOUNCE)
#undef ANNOUNCE

namespace framework {

/// Makes the module of every screen, in the order of their list, and passes on the steps of the main loop.
class UIModuleManager : public ManagerSingleton<UIModuleManager> {
#define PLACE(Space, Screen, accessor, answers) k##Screen,
  enum Place { FRAMEWORK_SCREENS(PLACE) };
#undef PLACE

 public:
  UIModuleManager();
  void Init() override {
    members.Start();
  }
  void Dispose() override;

  /// Says which class a screen of the list has: `Provide<StoreModule>("Store")`.
  template <class T>
  void Provide(std::string_view name) {
    members.Provide<T>(std::string(name) + "Module", [this, name = std::string(name)]() -> T& {
      auto made = std::make_unique<T>();
      T& module = *made;
      Prepare(module, name);
      owned_.push_back(std::move(made));
      return module;
    });
  }

  template <class T>
  T* GetUIModule() const {
    return members.Get<T>();
  }
  template <class T>
  bool IsUIModuleOpened() const {
    const T* module = GetUIModule<T>();
    return module && module->IsPanelOpen();
  }
  bool IsOpen(std::string_view name);  ///< "Friend"; for those who may not know the module's class

  void Update(float deltaTime);
  void FixedUpdate(float step);
  void LateUpdate(float deltaTime);
  void UpdatePerSecond();

#define ACCESSOR(Space, Screen, accessor, answers)                       \
  ::Space::Screen##Module* accessor() const {                            \
    return static_cast<::Space::Screen##Module*>(members.At(k##Screen)); \
  }
  FRAMEWORK_SCREENS(ACCESSOR)
#undef ACCESSOR

  Registry<UIModuleBase> members;

 private:
  void Prepare(UIModuleBase& module, const std::string& name);

  std::vector<std::unique_ptr<UIModuleBase>> owned_;
};

}  // namespace framework
