#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "engine/core/Fields.hpp"
#include "engine/objects/Handle.hpp"
#include "engine/objects/Task.hpp"

namespace engine {

class Object;
class World;
struct ComponentType;

/// Behaviour on an object. Override the calls you need; a type without a step costs nothing per frame. An error thrown
/// in a call is logged with its place and ends that call only.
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
  virtual void Focus(bool /*focused*/) {}  ///< the program comes to the front or goes to the back
  virtual void Quit() {}                   ///< the program is about to end

  /// In a template: its fields have been read from a file. May run again when a user of the template sets more; runs
  /// in no world.
  virtual void Loaded() {}

  Object& GetObject() const { return *object_; }
  World& GetWorld() const;
  const ComponentType& GetType() const { return *type_; }
  bool IsEnabled() const { return enabled_; }  ///< its own switch
  void SetEnabled(bool enabled);
  bool IsOn() const { return on_; }  ///< enabled, and its object active

  /// Starts a task of this component. Its first part runs in here; on an inactive object it never starts.
  Running Run(Task task);
  void Stop(const Running& task);  ///< one that it started; from inside, the task ends at its next wait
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
  bool inheritedByChildren = false;                         ///< templates give it to children of its object as well
  int order = -1;                                           ///< steps run in this order of types
  int role = 0;                                             ///< T::kRole, by which a system tells kinds apart quickly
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
    type.inheritedByChildren = requires {
      T::kInheritedByChildren;
    };
    if constexpr (requires { T::kRole; }) type.role = T::kRole;
    type.order = static_cast<int>(all_.size());
    all_.push_back(&type);
  }
  std::vector<ComponentType*> all_;
};

}  // namespace engine
