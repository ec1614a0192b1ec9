#pragma once
#include <array>
#include <atomic>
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

/// A behaviour attached to an Object. Override the lifecycle hooks you need; a type without update hooks (Physics,
/// Frame, AfterFrame) costs nothing per frame. An exception in a hook is logged with the object's path and aborts only
/// that call.
class Component {
 public:
  Component() = default;
  Component(const Component&) = delete;
  virtual ~Component();

  virtual void Wake() {}  ///< once, on first activation, before the creating call returns
  virtual void Enable() {}
  virtual void Start() {}    ///< once, before the first update
  virtual void Physics() {}  ///< every fixed time step
  virtual void Frame() {}
  virtual void AfterFrame() {}
  virtual void Disable() {}
  virtual void Destroy() {}
  virtual void Focus(bool /*focused*/) {}  ///< the application gained or lost focus
  virtual void Quit() {}                   ///< the application is about to exit

  /// Called on a template's component, outside any world, after its fields are deserialized. Runs again whenever
  /// another template overrides fields.
  virtual void Loaded() {}

  Object& GetObject() const { return *object_; }
  inline World& GetWorld() const;  ///< defined in Object.hpp
  const ComponentType& GetType() const { return *type_; }
  bool IsEnabled() const { return enabled_; }  ///< regardless of the object's state
  void SetEnabled(bool enabled);
  bool IsOn() const { return on_; }  ///< enabled and on an active object

  /// Starts a coroutine owned by this component and runs it to its first co_await. Does nothing on an inactive object.
  Running Run(Task task);
  void Stop(const Running& task);  ///< a task that stops itself runs on to its next co_await
  void StopTasks();

  Slot* GetSlot() const { return slot_; }

 protected:
  /// For numerous components that are mostly idle: no update hook is called until they resume or are enabled again.
  void SuspendUpdates();
  void ResumeUpdates();  ///< from the next update pass on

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
  uint32_t updateIndex_ = 0;  ///< 1-based index in its type's update list; 0 if not listed
  bool enabled_ = true;
  bool awake_ = false;
  bool on_ = false;
  bool started_ = false;
};

/// Run-time type information of a component class, filled in at start-up.
struct ComponentType {
  const char* name = nullptr;
  const FieldList* fields = nullptr;
  std::unique_ptr<Component> (*make)() = nullptr;
  bool physics = false;  ///< whether it overrides this hook; likewise the next two
  bool frame = false;
  bool afterFrame = false;
  bool inheritedByChildren = false;  ///< new children of its object get this component too
  int order = -1;                    ///< update order among types
  int role = 0;                      ///< T::kRole: a tag that lets systems avoid dynamic_cast
  const size_t id = NextId();        ///< dense, and unique in the process

 private:
  static size_t NextId();
};

/// A memoized dynamic_cast: where T lies in a component depends only on the component's type.
template <class T>
T* ComponentCast(Component& component) {
  constexpr size_t kMaxCachedTypes = 512;
  enum : int { kUnknown, kNoMatch };  // other entries are offsets plus kBias, which is larger than any component
  constexpr int kBias = 1 << 24;
  static std::array<std::atomic<int>, kMaxCachedTypes> cache;
  const size_t id = component.GetType().id;
  if (id >= kMaxCachedTypes) return dynamic_cast<T*>(&component);
  char* const base = reinterpret_cast<char*>(&component);
  const int entry = cache[id].load(std::memory_order_relaxed);
  if (entry == kNoMatch) return nullptr;
  if (entry != kUnknown) return reinterpret_cast<T*>(base + (entry - kBias));
  T* const match = dynamic_cast<T*>(&component);
  cache[id].store(match ? static_cast<int>(reinterpret_cast<const char*>(match) - base) + kBias : kNoMatch,
                  std::memory_order_relaxed);
  return match;
}

template <class T>
ComponentType& TypeInfo() {
  static ComponentType type;
  return type;
}

/// The registry of component types. Registration order is update order.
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
