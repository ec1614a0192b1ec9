#pragma once
#include <memory>

#include "engine/core/Fields.hpp"
#include "engine/objects/Handle.hpp"
#include "engine/objects/Task.hpp"

namespace engine {

class Object;
class World;
struct ComponentType;

struct Vec3 {
  float x = 0, y = 0, z = 0;
  bool operator==(const Vec3&) const = default;
};
ENGINE_CODEC(Vec3, "three numbers: [x, y, z]");

/// Behaviour on an object. Override the calls you need; a type without a step costs nothing per frame.
class Component {
 public:
  Component() = default;
  Component(const Component&) = delete;
  virtual ~Component();

  virtual void Wake() {}  ///< once, at the first activation, inside the creating call
  virtual void Enable() {}
  virtual void Start() {}    ///< once, before the first step, after the creator's own code
  virtual void Physics() {}  ///< every physics step
  virtual void Frame() {}
  virtual void AfterFrame() {}
  virtual void Disable() {}
  virtual void Destroy() {}

  Object& GetObject() const { return *object_; }
  World& GetWorld() const;
  const ComponentType& GetType() const { return *type_; }
  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool enabled);

  /// Starts a task of this component. Its first part runs in here; on an inactive object it never starts.
  Running Run(Task task);
  void StopTasks();

  Slot* GetSlot() const { return slot_; }

 private:
  friend class Object;
  friend class World;
  friend struct CopyMap;
  friend std::unique_ptr<Object> CopyTree(const Object& original);
  Object* object_ = nullptr;
  const ComponentType* type_ = nullptr;
  Slot* slot_ = TakeSlot(this);
  TaskNode* tasks_ = nullptr;
  mutable uint32_t copyIndex_ = 0;
  uint32_t place_ = 0;  ///< in its type's list, from 1; 0 while it takes no steps
  bool enabled_ = true, awake_ = false, on_ = false, started_ = false;
};

/// What the engine knows about a component class. Filled once at start-up.
struct ComponentType {
  const char* name = nullptr;
  const FieldList* fields = nullptr;
  std::unique_ptr<Component> (*make)() = nullptr;
  bool physics = false, frame = false, afterFrame = false;  ///< which steps it overrides
  bool forChildrenToo = false;                              ///< templates give it to children of its object as well
  int order = -1;                                           ///< steps run in this order of types
};

template <class T>
ComponentType& TypeInfo() {
  static ComponentType type;
  return type;
}

/// All component types of the program, in the order in which their steps run.
class ComponentTypes {
 public:
  template <class... T>
  void Add() {
    (AddOne<T>(), ...);
  }
  const ComponentType* Find(std::string_view name) const;
  const std::vector<ComponentType*>& All() const { return all_; }

 private:
  template <class T>
  void AddOne() {
    ComponentType& type = TypeInfo<T>();
    type.name = T::kTypeName;
    type.fields = &FieldsOf<T>();
    type.make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
    type.physics = !std::is_same_v<decltype(&T::Physics), decltype(&Component::Physics)>;
    type.frame = !std::is_same_v<decltype(&T::Frame), decltype(&Component::Frame)>;
    type.afterFrame = !std::is_same_v<decltype(&T::AfterFrame), decltype(&Component::AfterFrame)>;
    type.forChildrenToo = requires {
      T::kForChildrenToo;
    };
    type.order = static_cast<int>(all_.size());
    all_.push_back(&type);
  }
  std::vector<ComponentType*> all_;
};

/// A named place in the tree, with its components. Made by a world, or by a template outside every world.
class Object {
 public:
  FIELDS(Object)
  FIELD(std::string, name);
  FIELD(std::string, tag);
  FIELD(int, layer, 0);
  FIELD(bool, active, true);  ///< its own switch; change it with SetActive
  FIELD(Vec3, position);      ///< metres, from its parent

  ~Object();

  template <class T>
  T& Add() {
    return static_cast<T&>(Add(TypeInfo<T>()));
  }
  Component& Add(const ComponentType& type);
  Object& AddChild(std::string name);
  Object& AddCopy(const Object& original, std::string name);
  template <class T>
  T* Get() const {  ///< the first of its type, or none
    for (const auto& component : components_)
      if (component->type_ == &TypeInfo<T>()) return static_cast<T*>(component.get());
    for (const auto& component : components_)
      if (T* found = dynamic_cast<T*>(component.get())) return found;
    return nullptr;
  }
  Object* Find(std::string_view path) const;  ///< "Body/Front left"; inactive ones too
  std::string PathFrom(const Object* root) const;

  Object* Parent() const { return parent_; }
  const std::vector<std::unique_ptr<Object>>& Children() const { return children_; }
  const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }
  bool IsActive() const { return on_; }  ///< it and all its parents are
  void SetActive(bool active);
  World* GetWorld() const { return world_; }
  Slot* GetSlot() const { return slot_; }

 private:
  friend class Component;
  friend class World;
  friend struct CopyMap;
  friend std::unique_ptr<Object> CopyTree(const Object& original);
  World* world_ = nullptr;  ///< none in a template: nothing in it ever runs
  Object* parent_ = nullptr;
  Slot* slot_ = TakeSlot(this);
  mutable uint32_t copyIndex_ = 0;
  bool on_ = false, dying_ = false;
  std::vector<std::unique_ptr<Object>> children_;
  std::vector<std::unique_ptr<Component>> components_;
};

/// A deep copy outside every world: components and records are its own, assets stay shared, references inside lead
/// into the copy.
std::unique_ptr<Object> CopyTree(const Object& original);

/// Leads references from an original tree to its copy. References that lead outside stay as they are.
struct CopyMap {
  std::vector<std::pair<const void*, void*>> pairs;

  template <class T>
  void Note(const T& original, T& copy) {
    original.copyIndex_ = static_cast<uint32_t>(pairs.size());
    pairs.emplace_back(&original, &copy);
  }
  template <class T>
  T* CopyOf(const T* original) const {
    const uint32_t i = original->copyIndex_;
    return i < pairs.size() && pairs[i].first == original ? static_cast<T*>(pairs[i].second) : nullptr;
  }
};

/// In a file a reference is a path from the file's root, "." being the root itself; the field's type picks the
/// component there.
template <class T>
struct Codec<Ref<T>> {
  static constexpr const char* kName = "a path to an object";
  static bool Read(const Value& from, Ref<T>& to, Loader& loader) {
    if (from.kind != Value::kText) return false;
    loader.references.push_back({&to, from.text, from.line, [](void* field, Object& object) {
                                   if constexpr (std::is_same_v<T, Object>)
                                     *static_cast<Ref<T>*>(field) = object;
                                   else
                                     *static_cast<Ref<T>*>(field) = object.Get<T>();
                                   return static_cast<bool>(*static_cast<Ref<T>*>(field));
                                 }});
    return true;
  }
  static void Write(const Ref<T>& from, Value& to) {
    if (!from) return;
    to.kind = Value::kText;
    if constexpr (std::is_same_v<T, Object>)
      to.text = from->PathFrom(nullptr);
    else
      to.text = from->GetObject().PathFrom(nullptr);
  }
  static void Remap(Ref<T>& ref, const CopyMap& copies) {
    using Base = std::conditional_t<std::is_same_v<T, Object>, Object, Component>;
    if (!ref) return;
    if (Base* copy = copies.CopyOf(static_cast<const Base*>(ref.Get()))) ref = static_cast<T*>(copy);
  }
};

}  // namespace engine
