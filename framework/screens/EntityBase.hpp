#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/elements/Element.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/registry/Registry.hpp"
#include "framework/screens/ViewBase.hpp"

namespace framework {

/// The code behind an instance of a template that isn't a screen: a list cell, a widget, a track object. The template
/// of a cell or widget is named like its class and lies beside it; others name theirs in the constructor.
///
///     class MailItem : public framework::EntityBase {
///      public:
///       void Init(const Mail& mail) { OnClick(open, [id = mail.id] { ... }); }
///
///      private:
///       Bound<engine::Button> open{this, "Open_Button"};
///     };
///     framework::MakeEntity<MailItem>(*content)->Init(mail);
///
/// An entity lives exactly as long as its object; everybody else holds an EntityRef.
class EntityBase : public ViewBase {
 public:
  explicit EntityBase(std::string templatePath = {}) : prefabPath(std::move(templatePath)) {}

  std::string Name;                    ///< free for the entity's own use
  std::string prefabPath;              ///< from the class's name, the constructor or InitGameObjectInfo
  engine::Ref<engine::Object> parent;  ///< where it is instantiated; null: the scene root
  engine::Element* rectTransform() const { return gameObject ? gameObject->Get<engine::Element>() : nullptr; }

  // MakeEntity calls these in this order.
  virtual void InitGameObjectInfo() {}
  virtual void CreateGameObject();
  virtual void BindComponent() {}  ///< for what can't be declared with Bound
  virtual void Awake() {}
  virtual void Start() {}
  virtual void RegisterListener() {}

  virtual void Update(float /*deltaTime*/) {}  ///< for owners that tick their entities
  virtual void OnDestroy() {}                  ///< by Destroy only, while the object still exists
  void Destroy();
  void UnRegisterListener() { UnlistenAll(*this); }

  // For object pools.
  void OnGetByPool();
  void OnRecycleByPool();
  virtual void OnGet() {}
  virtual void OnRecycle() {}

  /// For MakeEntity: creates the object, hands the entity over to it and runs the hooks.
  static void Instantiate(std::unique_ptr<EntityBase> entity, engine::Object* parent);

 private:
  bool isDestroyed_ = false;
};

/// Owns an entity on behalf of its object.
class EntityRoot : public engine::Component {
 public:
  FIELDS(EntityRoot)
  std::unique_ptr<EntityBase> entity;
};

/// A weak handle to an entity, null once its object is destroyed. Dropping it leaves the entity alone.
template <class T>
class EntityRef {
 public:
  EntityRef() = default;
  EntityRef(std::nullptr_t) {}
  EntityRef(T* entity) : alive_(entity ? engine::AnyRef(*entity) : engine::AnyRef()), entity_(entity) {}
  template <std::derived_from<T> Derived>
  EntityRef(const EntityRef<Derived>& other) : EntityRef(other.Get()) {}

  explicit operator bool() const { return static_cast<bool>(alive_); }
  bool operator==(const EntityRef&) const = default;
  T* Get() const { return alive_ ? entity_ : nullptr; }
  T* operator->() const { return Get(); }
  T& operator*() const { return *Get(); }

  /// Destroys the entity if it still exists.
  void Destroy() const {
    if (T* entity = Get()) entity->Destroy();
  }

 private:
  engine::AnyRef alive_;
  T* entity_ = nullptr;
};

/// A factory for each entity class that the program passes to MakeEntity anywhere. A test checks their bound paths.
using EntityFactory = std::unique_ptr<EntityBase> (*)();
std::vector<EntityFactory>& EntityFactories();

/// Using this variable template adds T to the factories during static initialisation.
template <class T>
inline const EntityFactory kEntityFactory = EntityFactories().emplace_back([]() -> std::unique_ptr<EntityBase> {
  std::unique_ptr<EntityBase> entity = std::make_unique<T>();
  if (entity->prefabPath.empty()) entity->prefabPath = PrefabPathConst::OfView(ClassName<T>());
  return entity;
});

/// Creates an entity under a parent; all its creation hooks have run on return. Entities are default-constructed: pass
/// data to a method of your own afterwards. Throws when the template is missing or lacks a bound element.
template <class T>
EntityRef<T> MakeEntity(engine::Object* parent = nullptr) {
  std::unique_ptr<EntityBase> entity = kEntityFactory<T>();
  T* created = static_cast<T*>(entity.get());
  EntityBase::Instantiate(std::move(entity), parent);
  return created;
}
template <class T>
EntityRef<T> MakeEntity(engine::Object& parent) {
  return MakeEntity<T>(&parent);
}

/// The entity behind an object, such as a cell that a list hands back.
template <class T>
EntityRef<T> EntityOf(const engine::Object& object) {
  const EntityRoot* root = object.Get<EntityRoot>();
  return root ? dynamic_cast<T*>(root->entity.get()) : nullptr;
}

/// Destroys those that still exist and empties the list.
template <class T>
void DestroyAll(std::vector<EntityRef<T>>& entities) {
  for (const EntityRef<T>& entity : std::exchange(entities, {})) entity.Destroy();
}

}  // namespace framework
