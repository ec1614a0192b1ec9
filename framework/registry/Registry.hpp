#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "framework/Starters.hpp"

namespace framework {

/// The name under which a class stands in one of the lists of Members.hpp; empty for all others.
template <class T>
inline constexpr std::string_view kMemberName;

/// Announces a class of a list, so that it can be asked for without its header.
#define ANNOUNCE_MEMBER(Space, Class, ...) \
  namespace Space {                        \
  class Class;                             \
  }                                        \
  template <>                              \
  inline constexpr std::string_view framework::kMemberName<Space::Class> = #Class;

/// The members of one kind (models, proxies, screens, systems) in the order of their list. The program gives each name
/// its class before start-up; a name without one isn't built yet and is passed over.
template <class Base>
class Registry {
 public:
  /// `prepare` sees each member that the registry makes itself, before that listens.
  explicit Registry(std::initializer_list<std::string_view> names,
                    void (*prepare)(Base& member, std::string_view name) = nullptr)
      : prepare_(prepare) {
    for (const std::string_view name : names) members_.push_back({name});
  }

  template <class T>
  void Provide() {
    static_assert(!kMemberName<T>.empty(), "this class needs its line in framework/registry/Members.hpp");
    for (Member& member : members_)
      if (member.name == kMemberName<T>) member.make = Make<T>;
  }

  /// Each member is made and started before the next one is made.
  void Start() {
    for (Member& member : members_) {
      if (!member.make) continue;
      member.make(*this, member);
      Starters::Start(member.name, [&] { member.made->Init(); });
    }
  }
  /// `call` is a function of the members, or one that takes a member.
  template <class F, class... A>
  void ForEach(const F& call, A... arguments) {
    for (const Member& member : members_)
      if (member.made) std::invoke(call, *member.made, arguments...);
  }
  void DisposeAll() {
    ForEach(&Base::Dispose);
    for (Member& member : members_) member.made = nullptr;
  }

  /// The started member whose class is exactly T, or none. The class need only be announced.
  template <class T>
  T* Get() const {
    return static_cast<T*>(Find(kMemberName<T>).exact);
  }
  template <class T>
  Base* GetAsBase() const {
    return Find(kMemberName<T>).base;
  }

  std::vector<std::string_view> Missing() const {
    std::vector<std::string_view> names;
    for (const Member& member : members_)
      if (!member.make) names.push_back(member.name);
    return names;
  }

 private:
  struct Member {
    std::string_view name;
    void (*make)(Registry& registry, Member& member) = nullptr;
    Base* made = nullptr;
    void* exact = nullptr;             ///< the same object as its own class sees it
    std::unique_ptr<Base> owned = {};  ///< unless it is the single instance of its class
  };
  struct Found {
    Base* base = nullptr;
    void* exact = nullptr;
  };

  template <class T>
  static void Make(Registry& registry, Member& member) {
    T* made = nullptr;
    if constexpr (requires { T::Instance(); }) {
      made = &T::Instance();
    } else {
      member.owned.reset(made = new T());
      if (registry.prepare_) registry.prepare_(*made, member.name);
      member.owned->AddListener();
    }
    member.made = made;
    member.exact = made;
  }
  Found Find(std::string_view name) const {
    for (const Member& member : members_)
      if (member.made && member.name == name) return {member.made, member.exact};
    return {};
  }

  std::vector<Member> members_;
  void (*prepare_)(Base& member, std::string_view name);
};

}  // namespace framework
