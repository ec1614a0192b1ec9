#pragma once
#include <algorithm>
#include <memory>
#include <string_view>
#include <vector>

#include "framework/Starters.hpp"

namespace framework {

/// A class's name without its namespace, as the lists of Members.hpp have it. A forward declaration is enough.
template <class T>
constexpr std::string_view ClassName() {
  constexpr std::string_view kStart = "T = ";
  std::string_view name = __PRETTY_FUNCTION__;  // "... [with T = gameplay::MailModel; ...]"
  name.remove_prefix(name.find(kStart) + kStart.size());
  name = name.substr(0, name.find_first_of(";]"));
  return name.substr(name.rfind(':') + 1);
}
template <class T>
inline constexpr std::string_view kMemberName = ClassName<T>();

/// Forward-declares a listed class, so that it can be looked up without its header.
#define ANNOUNCE_MEMBER(Space, Class, ...) \
  namespace Space {                        \
  class Class;                             \
  }

/// The members of one kind (models, proxies, screens or systems) in list order. The program registers a class for each
/// name before start-up, and any others.
template <class Base>
class Registry {
 public:
  /// `prepare` runs on each member that the registry constructs, before its AddListener.
  explicit Registry(std::initializer_list<std::string_view> names,
                    void (*prepare)(Base& member, std::string_view name) = nullptr)
      : prepare_(prepare) {
    for (const std::string_view name : names) members_.push_back({name});
  }

  /// A class that isn't listed starts after the listed ones.
  template <class T>
  void Provide() {
    const auto listed = std::ranges::find(members_, kMemberName<T>, &Member::name);
    if (listed == members_.end())
      members_.push_back({kMemberName<T>, Create<T>});
    else
      listed->create = Create<T>;
  }

  /// Each member is constructed and initialised before the next is constructed.
  void Start() {
    for (Member& member : members_) {
      if (!member.create) {
        if (Starters::onMissing) Starters::onMissing(member.name);
        continue;
      }
      member.create(*this, member);
      Starters::Start(member.name, [&] { member.instance->Init(); });
    }
  }
  /// `call` is a member function pointer, or a callable that takes a member.
  template <class F, class... A>
  void ForEach(const F& call, A... arguments) {
    for (const Member& member : members_)
      if (member.instance) std::invoke(call, *member.instance, arguments...);
  }
  void DisposeAll() {
    ForEach(&Base::Dispose);
    for (Member& member : members_) member.instance = nullptr;
  }

  /// The started member whose class is exactly T, or null. A forward declaration of T is enough.
  template <class T>
  T* Get() const {
    return static_cast<T*>(Find(kMemberName<T>).exact);
  }
  template <class T>
  Base* GetAsBase() const {
    return Find(kMemberName<T>).base;
  }

 private:
  struct Member {
    std::string_view name;
    void (*create)(Registry& registry, Member& member) = nullptr;
    Base* instance = nullptr;
    void* exact = nullptr;             ///< the same object, as its most derived type
    std::unique_ptr<Base> owned = {};  ///< null for singletons
  };
  struct Found {
    Base* base = nullptr;
    void* exact = nullptr;
  };

  template <class T>
  static void Create(Registry& registry, Member& member) {
    T* instance = nullptr;
    if constexpr (requires { T::Instance(); }) {
      instance = &T::Instance();
    } else {
      member.owned.reset(instance = new T());
      if (registry.prepare_) registry.prepare_(*instance, member.name);
      member.owned->AddListener();
    }
    member.instance = instance;
    member.exact = instance;
  }
  Found Find(std::string_view name) const {
    for (const Member& member : members_)
      if (member.instance && member.name == name) return {member.instance, member.exact};
    return {};
  }

  std::vector<Member> members_;
  void (*prepare_)(Base& member, std::string_view name);
};

}  // namespace framework
