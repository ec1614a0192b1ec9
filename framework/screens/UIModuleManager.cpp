#include "framework/screens/UIModuleManager.hpp"

namespace framework {

UIModuleManager::UIModuleManager()
    : members({
#define NAME(Space, Screen, accessor, answers) #Screen "Module",
          FRAMEWORK_SCREENS(NAME)
#undef NAME
      }) {
}

void UIModuleManager::Prepare(UIModuleBase& module, const std::string& name) {
  module.name = name;
#define ANSWERS(Space, Screen, accessor, messages) \
  if (name == #Screen) module.answers = messages;
  FRAMEWORK_SCREENS(ANSWERS)
#undef ANSWERS
  module.AddListener();
}

void UIModuleManager::Dispose() {
  members.DisposeAll();
  owned_.clear();
}

bool UIModuleManager::IsOpen(std::string_view name) {
  bool open = false;
  members.ForEach([&](const UIModuleBase& module) { open = open || (module.name == name && module.IsPanelOpen()); });
  return open;
}

void UIModuleManager::Update(float deltaTime) {
  members.ForEach([&](UIModuleBase& module) { module.Update(deltaTime); });
}
void UIModuleManager::FixedUpdate(float step) {
  members.ForEach([&](UIModuleBase& module) { module.FixedUpdate(step); });
}
void UIModuleManager::LateUpdate(float deltaTime) {
  members.ForEach([&](UIModuleBase& module) { module.LateUpdate(deltaTime); });
}
void UIModuleManager::UpdatePerSecond() {
  members.ForEach([](UIModuleBase& module) { module.UpdatePerSecond(); });
}

}  // namespace framework
