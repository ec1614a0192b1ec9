/*
 * Gives each module its message subscriptions and drives the modules through start, ticks and
 * disposal. The constructor hands the registry the class names from FRAMEWORK_SCREENS together
 * with SubscribeModule; Init then starts the members. The same screen list feeds the table of
 * names and message flags, so the two can't drift apart.
 */
#include "framework/screens/UIModuleManager.hpp"

namespace framework {

static void SubscribeModule(UIModuleBase& module, std::string_view className) {
  constexpr struct {
    std::string_view className;
    std::string_view screen;
    unsigned messages;
  } kScreens[] = {
#define ROW(Space, Screen, accessor, messages) {#Screen "Module", #Screen, messages},
      FRAMEWORK_SCREENS(ROW)
#undef ROW
  };
  for (const auto& row : kScreens)
    if (row.className == className) return module.Subscribe(row.screen, row.messages);
  constexpr std::string_view kSuffix = "Module";
  // A module outside the table gets its screen name from its class: "FooModule" becomes "Foo" and
  // subscribes to all six messages. A name without the suffix is used whole.
  if (className.ends_with(kSuffix)) className.remove_suffix(kSuffix.size());
  module.Subscribe(className, kAll);
}

#define NAME(Space, Screen, accessor, messages) #Screen "Module",
UIModuleManager::UIModuleManager() : members({FRAMEWORK_SCREENS(NAME)}, SubscribeModule) {}
#undef NAME

void UIModuleManager::Init() {
  members.Start();
}

void UIModuleManager::Dispose() {
  members.DisposeAll();
}

void UIModuleManager::Update(float deltaTime) {
  members.ForEach(&UIModuleBase::Update, deltaTime);
}
void UIModuleManager::FixedUpdate(float step) {
  members.ForEach(&UIModuleBase::FixedUpdate, step);
}
void UIModuleManager::LateUpdate(float deltaTime) {
  members.ForEach(&UIModuleBase::LateUpdate, deltaTime);
}
void UIModuleManager::UpdatePerSecond() {
  members.ForEach(&UIModuleBase::UpdatePerSecond);
}

}  // namespace framework
