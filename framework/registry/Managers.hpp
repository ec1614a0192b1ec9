#pragma once
#include "framework/registry/Feature.hpp"
#include "framework/registry/Members.hpp"
#include "framework/registry/Registry.hpp"

// One class for each line of the lists, announced so that the accessors can name it.
#define ANNOUNCE(Space, Class, accessor) \
  namespace Space {                      \
  class Class;                           \
  }
FRAMEWORK_MODELS(ANNOUNCE)
FRAMEWORK_PROXIES(ANNOUNCE)
FRAMEWORK_SYSTEMS(ANNOUNCE)
#undef ANNOUNCE

namespace framework {

/// The accessors of a list: `ModelManager::Instance().storeModel()`. None while the member isn't built.
#define MEMBER_PLACE(Space, Class, accessor) k##Class,
#define MEMBER_ACCESSOR(Space, Class, accessor)                \
  ::Space::Class* accessor() const {                           \
    return static_cast<::Space::Class*>(members.At(k##Class)); \
  }
#define MEMBER_ACCESSORS(LIST)       \
 private:                            \
  enum Place { LIST(MEMBER_PLACE) }; \
                                     \
 public:                             \
  LIST(MEMBER_ACCESSOR)

class ModelManager : public ManagerSingleton<ModelManager> {
 public:
  ModelManager();
  void Init() override;
  void Dispose() override;
  template <class T>
  T* GetModel() const {
    return members.Get<T>();
  }
  void OnAllConfigLoadFinish();
  MEMBER_ACCESSORS(FRAMEWORK_MODELS)

  Registry<ModelBase> members;
};

class ProxyManager : public ManagerSingleton<ProxyManager> {
 public:
  ProxyManager();
  void Init() override { members.Start(); }
  void Dispose() override { members.DisposeAll(); }
  void ReInitAllProxy();  ///< the connection was built anew
  MEMBER_ACCESSORS(FRAMEWORK_PROXIES)

  Registry<ProxyBase> members;
};

class GameSystemManager : public ManagerSingleton<GameSystemManager> {
 public:
  GameSystemManager();
  void Init() override { members.Start(); }
  void Dispose() override { members.DisposeAll(); }
  template <class T>
  T* GetGameSystem() const {
    return members.Get<T>();
  }
  void Update(float deltaTime);
  void FixedUpdate(float step);
  void LateUpdate(float deltaTime);
  void UpdatePerSecond();
  MEMBER_ACCESSORS(FRAMEWORK_SYSTEMS)

  Registry<GameSystemBase> members;
};

#undef MEMBER_ACCESSORS
#undef MEMBER_ACCESSOR
#undef MEMBER_PLACE

}  // namespace framework
