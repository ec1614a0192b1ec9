/*
 * Takes an entity from creation to destruction. Instantiate copies the template, gives the copy
 * ownership of the entity and then runs the hooks, while Destroy runs the teardown once and
 * removes the object. The pool methods reuse a living entity by showing and hiding its object.
 */
#include "framework/screens/EntityBase.hpp"

#include <stdexcept>

#include "engine/objects/Templates.hpp"
#include "framework/GameWorld.hpp"
#include "framework/effects/ButtonEffects.hpp"

namespace framework {

std::vector<EntityFactory>& EntityFactories() {
  // A function-local static exists from the first call on, so factories can register during static
  // initialisation in whatever order the source files run.
  static std::vector<EntityFactory> factories;
  return factories;
}

void EntityBase::Instantiate(std::unique_ptr<EntityBase> owned, engine::Object* parent) {
  EntityBase& entity = *owned;
  entity.parent = parent;
  entity.InitGameObjectInfo();
  entity.CreateGameObject();
  if (!entity.gameObject) throw std::runtime_error("the parent of a new '" + entity.prefabPath + "' is destroyed");
  engine::Object& object = *entity.gameObject;
  EntityRoot& root = object.Add<EntityRoot>();
  // The object owns the entity from here on; `entity` stays a valid reference although `owned` is
  // now empty.
  root.entity = std::move(owned);
  entity.TieLifetimeTo(root);
  try {
    entity.Bind(object);
    entity.BindComponent();
    entity.Awake();
    entity.Start();
    entity.RegisterListener();
  } catch (...) {
    GameWorld().Destroy(object);  // no half-built entity stays on screen
    throw;
  }
}

void EntityBase::CreateGameObject() {
  if (prefabPath.empty()) engine::LogError("请重写Awake方法,并对prefabPath赋值");
  const engine::Asset<engine::Template> original =
      GameWorld().Get<engine::Resources>().Load<engine::Template>(prefabPath);
  if (!original) throw std::runtime_error("an entity needs a template, not '" + prefabPath + "'");
  gameObject = GameWorld().Copy(original->Root(), parent.Get());
  if (rectTransform()) AddButtonEffects(*gameObject);
}

void EntityBase::Destroy() {
  // The flag is set before the hook runs, so an OnDestroy that calls Destroy again returns at
  // once.
  if (std::exchange(isDestroyed_, true) || !gameObject) return;
  OnDestroy();
  KillAllTweens();
  UnRegisterListener();
  // Tested again because OnDestroy may already have destroyed the object.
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
