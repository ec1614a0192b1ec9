#pragma once
#include <memory>
#include <string>

#include "engine/ui/Element.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/screens/Bound.hpp"

namespace framework {

/// Code around a copy of a template: list cells, reward items, track objects. Make one with MakeEntity; it lives until
/// its owner lets go of it or calls Destroy.
class EntityBase : public MessageTarget, public Binder {
 public:
  virtual ~EntityBase() = default;

  std::string Name;                    ///< free for the entity's own use
  std::string prefabPath;              ///< of the template; set in InitGameObjectInfo
  engine::Ref<engine::Object> parent;  ///< where the copy hangs; none: the top of the scene
  engine::Ref<engine::Object> gameObject;
  engine::Element* rectTransform() const { return gameObject ? gameObject->Get<engine::Element>() : nullptr; }

  // In the order in which they run while it is made.
  virtual void InitGameObjectInfo() {}
  virtual void CreateGameObject();
  virtual void BindComponent() {}  ///< for what can't be declared with Bound
  virtual void Awake() {}
  virtual void Start() {}
  virtual void RegisterListener() {}

  virtual void Update(float /*deltaTime*/) {}  ///< for owners that step their entities
  virtual void OnDestroy() {}
  void Destroy();
  void UnRegisterListener() { UnlistenAll(*this); }

  // For owners that put entities aside to use them again.
  void OnGetByPool();
  void OnRecycleByPool();
  virtual void OnGet() {}
  virtual void OnRecycle() {}
};

/// Makes an entity: its hooks have run before anybody sees it.
template <class T, class... A>
std::unique_ptr<T> MakeEntity(A&&... arguments) {
  auto entity = std::make_unique<T>(std::forward<A>(arguments)...);
  entity->InitGameObjectInfo();
  entity->CreateGameObject();
  entity->Bind(*entity->gameObject);
  entity->BindComponent();
  entity->Awake();
  entity->Start();
  entity->RegisterListener();
  return entity;
}

}  // namespace framework
