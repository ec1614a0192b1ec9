#include "framework/screens/UIModuleManager.hpp"

namespace framework {

static void IntroduceModule(UIModuleBase& module, std::string_view className) {
  constexpr struct {
    std::string_view className, screen;
    unsigned answers;
  } kScreens[] = {
#define ROW(Space, Screen, accessor, answers) {#Screen "Module", #Screen, answers},
      FRAMEWORK_SCREENS(ROW)
#undef ROW
  };
  for (const auto& row : kScreens)
    if (row.className == className) module.Introduce(row.screen, row.answers);
}

#define NAME(Space, Screen, accessor, answers) #Screen "Module",
UIModuleManager::UIModuleManager() : members({FRAMEWORK_SCREENS(NAME)}, IntroduceModule) {}
#undef NAME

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
