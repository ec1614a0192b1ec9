#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/core/Log.hpp"

namespace framework {

/// The members of one kind (models, proxies, screens, systems) in the order of their list. The program gives each name
/// its class before start-up; a name without one isn't built yet and is passed over.
template <class Base>
class Registry {
 public:
  explicit Registry(std::vector<std::string_view> names) {
    for (const std::string_view name : names) members_.push_back({name});
  }

  /// `get` gives the member, made on the first call.
  template <class T>
  void Provide(std::string_view name, std::function<T&()> get) {
    for (Member& member : members_)
      if (member.name == name) {
        member.get = [get, &member]() -> Base& {
          T& made = get();
          member.exact = &made;
          return made;
        };
        member.type = typeid(T);
        return;
      }
    ENGINE_ASSERT(!"a name that its list doesn't hold");
  }

  /// Each member is made and started before the next one is made.
  void Start() {
    for (Member& member : members_) {
      if (!member.get) continue;
      member.made = &member.get();
      if (onStart) onStart(member.name);
      member.made->Init();
    }
  }
  template <class F>
  void ForEach(const F& call) {
    for (size_t i = 0; i < members_.size(); ++i)
      if (members_[i].made) call(*members_[i].made);
  }
  /// The started member whose class is exactly T, or none.
  template <class T>
  T* Get() const {
    for (const Member& member : members_)
      if (member.made && member.type == typeid(T)) return static_cast<T*>(member.exact);
    return nullptr;
  }
  /// By its place in the list; for the accessors.
  void* At(size_t place) const { return members_[place].made ? members_[place].exact : nullptr; }
  void DisposeAll() {
    ForEach([](Base& member) { member.Dispose(); });
    for (Member& member : members_) member.made = nullptr;
  }
  std::vector<std::string_view> Missing() const {
    std::vector<std::string_view> names;
    for (const Member& member : members_)
      if (!member.get) names.push_back(member.name);
    return names;
  }

  std::function<void(std::string_view name)> onStart;  ///< for traces

 private:
  struct Member {
    std::string_view name;
    std::function<Base&()> get = {};
    std::type_index type = typeid(void);
    Base* made = nullptr;
    void* exact = nullptr;  ///< the same object as its own class sees it
  };
  std::vector<Member> members_;
};

}  // namespace framework
