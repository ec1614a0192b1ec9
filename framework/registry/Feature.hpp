#pragma once
#include "framework/bus/MessageCenter.hpp"

namespace framework {

/// Base of models, proxies, systems and screen modules. AddListener runs right after construction, before Init.
class Feature : public MessageTarget {
 public:
  virtual ~Feature() = default;
  virtual void Init() {}
  virtual void AddListener() {}
  virtual void RemoveListener() { UnlistenAll(*this); }
  virtual void OnDispose() {}
  virtual void Dispose() {
    RemoveListener();
    OnDispose();
  }
};

/// The client-side state of one feature: combines the tables with the player's record.
class ModelBase : public Feature {
 public:
  virtual void OnConfigLoaded() {}  ///< all tables are in memory
};

template <class T>
class ModelSingleton : public ModelBase, public Singleton<T> {
 public:
  void AddListener() override {}  ///< of both bases
};

/// Sends one feature's requests to the server and applies the responses.
class ProxyBase : public Feature {
 public:
  virtual void ReInit() { AddListener(); }  ///< after RemoveListener; a reconnect drops none
};

template <class T>
class ProxySingleton : public ProxyBase, public Singleton<T> {
 public:
  void AddListener() override {}  ///< of both bases
};

/// Runs one kind of scene. Lives for the whole process.
class GameSystemBase : public Feature {
 public:
  virtual void Update(float /*deltaTime*/) {}
  virtual void FixedUpdate(float /*step*/) {}
  virtual void LateUpdate(float /*deltaTime*/) {}
  virtual void UpdatePerSecond() {}
};

}  // namespace framework
