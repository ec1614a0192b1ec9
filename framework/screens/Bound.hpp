#pragma once
#include <string>
#include <vector>

#include "engine/objects/Object.hpp"

namespace framework {

/// Declarative view binding. A view declares the elements of its template that it uses as members,
///
///   Bound<engine::Button> start{this, "BottomWindow/Start_Button"};
///
/// and Bind resolves them once the template is instantiated. Unlike other private members, they have no underscore at
/// their end.
class Binder {
 public:
  /// One message per unresolved binding, with its path and component type.
  std::vector<std::string> FindMissing(const engine::Object& root) const;
  void Bind(engine::Object& root);  ///< throws if any is missing, naming them all

 protected:
  Binder() = default;
  Binder(const Binder&) = delete;

 private:
  template <class T>
  friend class Bound;
  struct Binding {
    const char* path;  ///< "." is the root
    const char* typeName;
    bool (*find)(engine::Object& object, void* bound);  ///< stores the result if `bound` is set
    void* bound;
  };
  std::vector<Binding> bindings_;
};

template <class T>
class Bound {
 public:
  Bound(Binder* owner, const char* path) {
    const char* typeName = "Object";
    if constexpr (!std::is_same_v<T, engine::Object>) typeName = T::kTypeName;
    owner->bindings_.push_back({path, typeName, Find, this});
  }
  Bound(const Bound&) = delete;

  T* operator->() const { return target_.Get(); }
  T& operator*() const { return *target_; }
  T* Get() const { return target_.Get(); }
  explicit operator bool() const { return static_cast<bool>(target_); }

 private:
  static bool Find(engine::Object& object, void* bound) {
    T* found = nullptr;
    if constexpr (std::is_same_v<T, engine::Object>)
      found = &object;
    else
      found = object.Get<T>();
    if (bound && found) static_cast<Bound*>(bound)->target_ = *found;
    return found;
  }
  engine::Ref<T> target_;
};

}  // namespace framework
