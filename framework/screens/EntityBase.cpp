#include "framework/screens/EntityBase.hpp"

#include <stdexcept>

#include "engine/objects/Templates.hpp"
#include "framework/GameWorld.hpp"

namespace framework {

void EntityBase::CreateGameObject() {
  const engine::Asset<engine::Template> original =
      GameWorld().Get<engine::Resources>().Load<engine::Template>(prefabPath);
  if (!original) throw std::runtime_error("an entity needs a template, not '" + prefabPath + "'");
  gameObject = GameWorld().Copy(original->Root(), parent.Get());
}

void EntityBase::Destroy() {
  OnDestroy();
  if (gameObject) GameWorld().Destroy(*gameObject);
}

}  // namespace framework
