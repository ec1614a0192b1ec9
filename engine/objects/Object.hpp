#pragma once
#include <string>

#include "engine/math/Fields.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// Which objects a search looks at, besides the one it starts from.
enum class Search { Self, Children, Parents };

/// What a new parent does to an object's pose.
enum class Keep {
  World,  ///< it stays where it is
  Local,  ///< it keeps its pose, now seen from the new parent
  None    ///< it lies exactly on the new parent
};

/// A named place in the tree, with its components. Made by a world, or by a template outside every world.
class Object {
 public:
  FIELDS(Object)
  std::string name;
  std::string tag;
  int layer = 0;                ///< 0 to 31; children have their own
  bool survivesScenes = false;  ///< of an object without parent: a new scene leaves it
  template <class List>
  static void DeclareAll(List& list) {
    list.Add("name", &Object::name);
    list.Add("tag", &Object::tag);
    list.Add("layer", &Object::layer);
    list.Add("survivesScenes", &Object::survivesScenes);
    list.Add("active", &Object::active_);
    list.Add("position", &Object::localPosition_);
    list.Add("rotation", &Object::localRotation_);
    list.Add("scale", &Object::localScale_);
  }

  Object() = default;
  Object(const Object&) = delete;
  ~Object();

  // ---- components ----
  template <class T>
  T& Add() {
    return static_cast<T&>(Add(TypeInfo<T>()));
  }
  Component& Add(const ComponentType& type);
  void Remove(Component& component);  ///< its disable and destroy hooks run in here; handles to it read as absent
  template <class T>
  T* Get() const {  ///< the first that is a T, or none; T may be an interface
    if constexpr (std::is_base_of_v<Component, T>)
      for (const auto& component : components_)
        if (component->type_ == &TypeInfo<T>()) return static_cast<T*>(component.get());
    for (const auto& component : components_)
      if (T* found = dynamic_cast<T*>(component.get())) return found;
    return nullptr;
  }
  template <class T>
  T& GetOrAdd() {
    T* present = Get<T>();
    return present ? *present : Add<T>();
  }
  /// The first T on this object and where `search` leads, depth first; inactive objects only when asked for.
  template <class T>
  T* Find(Search search, bool inactiveToo = false) const {
    T* found = nullptr;
    Visit(search, inactiveToo, [&](const Object& object) { return (found = object.Get<T>()) != nullptr; });
    return found;
  }
  template <class T>
  std::vector<T*> FindAll(Search search, bool inactiveToo = false) const {
    std::vector<T*> found;
    Visit(search, inactiveToo, [&](const Object& object) {
      for (const auto& component : object.components_)
        if (T* fitting = dynamic_cast<T*>(component.get())) found.push_back(fitting);
      return false;
    });
    return found;
  }
  const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }

  // ---- the tree ----
  Object& AddChild(std::string name);
  Object& AddCopy(const Object& original, std::string name);
  void RemoveChild(Object& child);            ///< from a template; in a world use World::Destroy
  Object* Find(std::string_view path) const;  ///< "Body/Front left"; inactive ones too
  std::string PathFrom(const Object* root) const;
  Object* Parent() const { return parent_; }
  const std::vector<std::unique_ptr<Object>>& Children() const { return children_; }
  void SetParent(Object* parent, Keep keep = Keep::World);  ///< as its last child; none for the top of the scene
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  ///< what lies further back is drawn later
  bool IsDescendantOf(const Object& other) const;

  bool IsActive() const { return on_; }          ///< it and all its parents are
  bool IsActiveSelf() const { return active_; }  ///< its own switch
  void SetActive(bool active);

  // ---- where it is ----
  const Vec3& LocalPosition() const { return localPosition_; }
  const Quat& LocalRotation() const { return localRotation_; }
  const Vec3& LocalScale() const { return localScale_; }
  void SetLocalPosition(const Vec3& position);
  void SetLocalRotation(const Quat& rotation);
  void SetLocalScale(const Vec3& scale);
  const Pose& GetPose() const;  ///< in the world
  const Vec3& Position() const { return GetPose().position; }
  const Quat& Rotation() const { return GetPose().rotation; }
  void SetPosition(const Vec3& position);
  void SetRotation(const Quat& rotation);
  void SetPositionAndRotation(const Vec3& position, const Quat& rotation);
  Vec3 Right() const { return Rotation() * Vec3::kRight; }
  Vec3 Up() const { return Rotation() * Vec3::kUp; }
  Vec3 Forward() const { return Rotation() * Vec3::kForward; }
  Vec3 ToWorld(const Vec3& point) const { return GetPose().ToWorld(point); }
  Vec3 ToLocal(const Vec3& point) const { return GetPose().ToLocal(point); }
  void LookAt(const Vec3& point, const Vec3& up = Vec3::kUp) { SetRotation(Quat::Look(point - Position(), up)); }
  /// Another number after each change of its pose in the world, to see cheaply whether something moved.
  uint32_t PoseVersion() const { return poseVersion_; }

  World* GetWorld() const { return world_; }  ///< none in a template: nothing in it ever runs
  Slot* GetSlot() const { return slot_; }

 private:
  friend class Component;
  friend class World;
  friend struct CopyMap;
  friend std::unique_ptr<Object> CopyTree(const Object& original);

  /// Calls `stop` on each object until it says true.
  template <class F>
  bool Visit(Search search, bool inactiveToo, const F& stop) const {
    const bool counts = inactiveToo || on_ || !world_;
    if (counts && stop(*this)) return true;
    if (search == Search::Parents) return parent_ && parent_->Visit(search, inactiveToo, stop);
    if (counts && search == Search::Children)
      for (size_t i = 0; i < children_.size(); ++i)
        if (children_[i]->Visit(search, inactiveToo, stop)) return true;
    return false;
  }
  void Moved();

  bool active_ = true;
  bool on_ = false, dying_ = false;
  mutable bool poseKnown_ = false;
  uint32_t poseVersion_ = 1;
  Vec3 localPosition_;
  Quat localRotation_;
  Vec3 localScale_ = Vec3::kOne;
  mutable Pose pose_;

  World* world_ = nullptr;
  Object* parent_ = nullptr;
  Slot* slot_ = TakeSlot(this);
  mutable uint32_t copyIndex_ = 0;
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
    const auto bind = [](void* field, Object& object) {
      if constexpr (std::is_same_v<T, Object>)
        *static_cast<Ref<T>*>(field) = object;
      else
        *static_cast<Ref<T>*>(field) = object.Get<T>();
      return static_cast<bool>(*static_cast<Ref<T>*>(field));
    };
    loader.references.push_back({&to, from.text, from.line, bind, loader.root, loader.report.file});
    return true;
  }
  static void Write(const Ref<T>& from, Value& to) {
    to.kind = Value::kText;
    if (!from) return;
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
