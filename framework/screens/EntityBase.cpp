#include "framework/screens/EntityBase.hpp"

#include <stdexcept>

#include "engine/objects/Templates.hpp"
#include "framework/GameWorld.hpp"
#include "framework/effects/ButtonEffects.hpp"

namespace framework {

void EntityBase::CreateGameObject() {
  if (prefabPath.empty()) engine::LogError("请重写Awake方法,并对prefabPath赋值");
  const engine::Asset<engine::Template> original =
      GameWorld().Get<engine::Resources>().Load<engine::Template>(prefabPath);
  if (!original) throw std::runtime_error("an entity needs a template, not '" + prefabPath + "'");
  gameObject = GameWorld().Copy(original->Root(), parent.Get());
  if (rectTransform()) AddButtonEffects(*gameObject);
}

void EntityBase::Destroy() {
  OnDestroy();
  UnRegisterListener();
  if (gameObject) GameWorld().Destroy(*gameObject);
}

void EntityBase::OnGetByPool() {
  RegisterListener();
  gameObject->SetActive(true);
  OnGet();
}

void EntityBase::OnRecycleByPool() {
  gameObject->SetActive(false);
  OnRecycle();
}

}  // namespace framework
