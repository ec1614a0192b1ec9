#pragma once
#include <string>

#include "engine/math/Fields.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// Which objects a component search covers besides its starting object.
enum class Search { Self, Children, Parents };

/// Which transform SetParent preserves.
enum class Keep {
  World,  ///< the world transform
  Local,  ///< the local transform
  None    ///< resets the local transform to the identity
};

/// A node of the scene graph: a name, a transform, components and children. Belongs to a World or to a Template.
class Object {
 public:
  FIELDS(Object)
  std::string name;
  std::string tag;
  int layer = 0;                ///< 0 to 31; not inherited by children
  bool survivesScenes = false;  ///< root objects only: kept when the scene changes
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
  void Remove(Component& component);  ///< runs its Disable and Destroy hooks now and invalidates its handles
  template <class T>
  T* Get() const {  ///< the first component of type T, or null; T may be an interface
    if constexpr (std::is_base_of_v<Component, T>)
      for (const auto& component : components_)
        if (component->type_ == &TypeInfo<T>()) return static_cast<T*>(component.get());
    for (const auto& component : components_)
      if (T* found = ComponentCast<T>(*component)) return found;
    return nullptr;
  }
  template <class T>
  T& GetOrAdd() {
    T* existing = Get<T>();
    return existing ? *existing : Add<T>();
  }
  /// Depth-first search for a component of type T.
  template <class T>
  T* Find(Search search, bool includeInactive = false) const {
    T* found = nullptr;
    Visit(search, includeInactive, [&](const Object& object) { return (found = object.Get<T>()) != nullptr; });
    return found;
  }
  template <class T>
  std::vector<T*> FindAll(Search search, bool includeInactive = false) const {
    std::vector<T*> found;
    Visit(search, includeInactive, [&](const Object& object) {
      for (const auto& component : object.components_)
        if (T* match = ComponentCast<T>(*component)) found.push_back(match);
      return false;
    });
    return found;
  }
  const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }

  // ---- hierarchy ----
  Object& AddChild(std::string name);
  Object& AddCopy(const Object& original, std::string name);
  void RemoveChild(Object& child);            ///< templates only; in a world use World::Destroy
  Object* Find(std::string_view path) const;  ///< "Body/Front left"; includes inactive objects
  std::string PathFrom(const Object* root) const;
  Object* Parent() const { return parent_; }
  const std::vector<std::unique_ptr<Object>>& Children() const { return children_; }
  void SetParent(Object* parent, Keep keep = Keep::World);  ///< appends as last child; null makes it a root
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  ///< later siblings are drawn later
  bool IsDescendantOf(const Object& other) const;

  bool IsActive() const { return on_; }          ///< true if it and all its ancestors are active
  bool IsActiveSelf() const { return active_; }  ///< regardless of its ancestors
  void SetActive(bool active);

  // ---- transform ----
  const Vec3& LocalPosition() const { return localPosition_; }
  const Quat& LocalRotation() const { return localRotation_; }
  const Vec3& LocalScale() const { return localScale_; }
  void SetLocalPosition(const Vec3& position);
  void SetLocalRotation(const Quat& rotation);
  void SetLocalScale(const Vec3& scale);
  const Pose& GetPose() const {  ///< the world transform, cached
    if (!poseCached_) CachePose();
    return pose_;
  }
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
  /// For cheap change detection: changes when the world transform has changed since it was last read.
  uint32_t PoseVersion() const { return poseVersion_; }

  World* GetWorld() const { return world_; }  ///< null in a template, where no hooks run
  Slot* GetSlot() const { return slot_; }

 private:
  friend class Component;
  friend class World;
  friend struct CopyMap;
  friend std::unique_ptr<Object> CopyTree(const Object& original);

  /// Calls `visit` on each object until it returns true.
  template <class F>
  bool Visit(Search search, bool includeInactive, const F& visit) const {
    const bool isIncluded = includeInactive || on_ || !world_;
    if (isIncluded && visit(*this)) return true;
    if (search == Search::Parents) return parent_ && parent_->Visit(search, includeInactive, visit);
    if (isIncluded && search == Search::Children)
      for (size_t i = 0; i < children_.size(); ++i)
        if (children_[i]->Visit(search, includeInactive, visit)) return true;
    return false;
  }
  void CachePose() const;
  void InvalidatePose() const;
  void UnlinkFromParent();  ///< before it leaves its parent

  bool active_ = true;
  bool on_ = false;
  bool destroyed_ = false;
  mutable bool poseCached_ = false;
  mutable bool isLinked_ = false;  ///< in its parent's list of children with a cached pose
  mutable uint32_t poseVersion_ = 1;
  // An intrusive list, so that moving an object touches only the descendants whose pose has been read since.
  mutable const Object* firstCachedChild_ = nullptr;
  mutable const Object* nextCachedSibling_ = nullptr;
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

inline World& Component::GetWorld() const {
  return *object_->world_;
}

/// Deep-copies a subtree without adding it to a world. Assets stay shared; references within the subtree are remapped
/// to the copy.
std::unique_ptr<Object> CopyTree(const Object& original);

/// Maps the objects and components of a subtree to their copies. References to anything outside are left unchanged.
struct CopyMap {
  std::vector<std::pair<const void*, void*>> pairs;

  template <class T>
  void Add(const T& original, T& copy) {
    original.copyIndex_ = static_cast<uint32_t>(pairs.size());
    pairs.emplace_back(&original, &copy);
  }
  template <class T>
  T* CopyOf(const T* original) const {
    const uint32_t i = original->copyIndex_;
    return i < pairs.size() && pairs[i].first == original ? static_cast<T*>(pairs[i].second) : nullptr;
  }
};

/// A reference is serialized as a path from the file's root object ("." is the root). The field's type selects the
/// component on that object.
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
