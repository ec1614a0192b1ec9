#pragma once
#include "framework/registry/Feature.hpp"
#include "framework/registry/Members.hpp"
#include "framework/registry/Registry.hpp"

FRAMEWORK_MODELS(ANNOUNCE_MEMBER)
FRAMEWORK_PROXIES(ANNOUNCE_MEMBER)
FRAMEWORK_SYSTEMS(ANNOUNCE_MEMBER)

namespace framework {

// `ModelManager::Instance().storeModel()`: none while the member isn't built.
#define ACCESSOR(Space, Class, accessor)  \
  ::Space::Class* accessor() const {      \
    return members.Get<::Space::Class>(); \
  }

/// Starts the models, and tells them when the tables are in.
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
  FRAMEWORK_MODELS(ACCESSOR)

  Registry<ModelBase> members;
};

/// Starts the proxies, and has them listen again on a new connection.
class ProxyManager : public ManagerSingleton<ProxyManager> {
 public:
  ProxyManager();
  void Init() override { members.Start(); }
  void Dispose() override { members.DisposeAll(); }
  void ReInitAllProxy();  ///< the connection was built anew
  FRAMEWORK_PROXIES(ACCESSOR)

  Registry<ProxyBase> members;
};

/// Makes the systems and passes on the steps of the main loop.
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
  FRAMEWORK_SYSTEMS(ACCESSOR)

  Registry<GameSystemBase> members;
};

#undef ACCESSOR

}  // namespace framework
