#pragma once
#include "framework/registry/Feature.hpp"
#include "framework/registry/Members.hpp"
#include "framework/registry/Registry.hpp"

FRAMEWORK_MODELS(ANNOUNCE_MEMBER)
FRAMEWORK_PROXIES(ANNOUNCE_MEMBER)
FRAMEWORK_SYSTEMS(ANNOUNCE_MEMBER)

namespace framework {

// `ModelManager::Instance().storeModel()`: null if no class is registered for it.
#define ACCESSOR(Space, Class, accessor)  \
  ::Space::Class* accessor() const {      \
    return members.Get<::Space::Class>(); \
  }

/// Starts the models and notifies them when the tables are loaded.
class ModelManager : public ManagerSingleton<ModelManager> {
 public:
  ModelManager();
  void Init() override;
  void Dispose() override;
  void OnAllConfigLoadFinish();
  FRAMEWORK_MODELS(ACCESSOR)

  Registry<ModelBase> members;

  // The game doesn't use this yet.
  template <class T>
  T* GetModel() const {
    return members.Get<T>();
  }
};

/// Starts the proxies. Their listeners stay when the link is lost.
class ProxyManager : public ManagerSingleton<ProxyManager> {
 public:
  ProxyManager();
  void Init() override;
  void Dispose() override;
  FRAMEWORK_PROXIES(ACCESSOR)

  Registry<ProxyBase> members;

  // The game doesn't use this yet.
  void ReInitAllProxy();  ///< registers the listeners of all that have none
};

/// Creates the systems and forwards the main loop's ticks to them.
class GameSystemManager : public ManagerSingleton<GameSystemManager> {
 public:
  GameSystemManager();
  void Init() override;
  void Dispose() override;
  void Update(float deltaTime);
  void FixedUpdate(float step);
  void LateUpdate(float deltaTime);
  void UpdatePerSecond();
  FRAMEWORK_SYSTEMS(ACCESSOR)

  Registry<GameSystemBase> members;

  // The game doesn't use this yet.
  template <class T>
  T* GetGameSystem() const {
    return members.Get<T>();
  }
};

#undef ACCESSOR

}  // namespace framework
