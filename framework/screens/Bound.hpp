#pragma once
#include <string>
#include <vector>

#include "engine/objects/Object.hpp"

namespace framework {

/// Whoever uses elements of a template by name. They are declared where they are kept:
///
///   Bound<engine::Button> start{this, "BottomWindow/Start_Button"};
///
/// and found when the template's copy is there: start->onClick.Add(...).
class Binder {
 public:
  /// One line for each that isn't there, with its path and kind.
  std::vector<std::string> FindMissing(const engine::Object& root) const;
  void Bind(engine::Object& root);  ///< throws when any is missing, and names them all

 protected:
  Binder() = default;
  Binder(const Binder&) = delete;

 private:
  template <class T>
  friend class Bound;
  struct Wanted {
    const char* path;  ///< "." is the root
    const char* kind;
    bool (*find)(engine::Object& object, void* bound);  ///< keeps it where `bound` is set
    void* bound;
  };
  std::vector<Wanted> wanted_;
};

template <class T>
class Bound {
 public:
  Bound(Binder* owner, const char* path) {
    const char* kind = "Object";
    if constexpr (!std::is_same_v<T, engine::Object>) kind = T::kTypeName;
    owner->wanted_.push_back({path, kind, Find, this});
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
