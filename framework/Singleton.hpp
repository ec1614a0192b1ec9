#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

#include "engine/objects/World.hpp"
#include "framework/GameWorld.hpp"
#include "framework/MessageTarget.hpp"

namespace framework {

/// Ends every single instance, the youngest first, so that the next game of this process begins afresh. For tests: in
/// the running game they live as long as the process.
void EndSingletons();
void AtSingletonsEnd(std::function<void()> end);

/// The one object of its class, made at first use from any thread. Its `AddListener` runs before
/// anybody else sees it, so that must not ask for its own Instance.
template <class T>
class Singleton {
 public:
  static T& Instance() {
    if (T* made = instance_.load(std::memory_order_acquire)) return *made;
    const std::lock_guard lock(mutex_);
    if (T* made = instance_.load(std::memory_order_relaxed)) return *made;
    auto fresh = std::make_unique<T>();
    static_cast<Singleton&>(*fresh).AddListener();
    AtSingletonsEnd([] { delete instance_.exchange(nullptr); });
    instance_.store(fresh.get(), std::memory_order_release);
    return *fresh.release();
  }
  static bool Exists() { return instance_.load() != nullptr; }

  virtual ~Singleton() = default;
  virtual void AddListener() {}  ///< virtual, so that a private or protected override runs too

 private:
  static inline std::atomic<T*> instance_ = nullptr;
  static inline std::mutex mutex_;
};

/// Base of every service manager.
class ManagerBase : public MessageTarget {
 public:
  virtual ~ManagerBase() = default;
  virtual void Init() {}  ///< called by whoever starts the manager
  virtual void Dispose() {}
};

template <class T>
class ManagerSingleton : public ManagerBase, public Singleton<T> {};

/// A manager that is a component, because it takes steps or runs tasks. It lives on an object of its own that survives
/// scenes, unless one was placed in a scene. Main thread only.
template <class T>
class ComponentSingleton : public engine::Component {
 public:
  static T& Instance() {
    if (!instance_) {
      engine::Object& object =
          GameWorld().Create(std::string("[ComponentSingleton]  [") + T::kTypeName + "]");  // two blanks
      object.survivesScenes = true;
      instance_ = object.Add<T>();
    }
    return *instance_;
  }
  void Wake() override { instance_ = static_cast<T*>(this); }

 private:
  static inline engine::Ref<T> instance_;
};

}  // namespace framework
