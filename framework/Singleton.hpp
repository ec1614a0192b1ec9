#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

#include "engine/objects/World.hpp"
#include "framework/GameWorld.hpp"
#include "framework/MessageTarget.hpp"

namespace framework {

/// Destroys all singletons in reverse order of creation, so that the next game of this process starts clean. For tests
/// and restarts.
void EndSingletons();
void AtSingletonsEnd(std::function<void()> end);

/// A thread-safe lazy singleton (double-checked locking). `AddListener` runs before the instance is published, so it
/// must not call its own Instance().
template <class T>
class Singleton {
 public:
  static T& Instance() {
    if (T* existing = instance_.load(std::memory_order_acquire)) return *existing;
    const std::lock_guard lock(mutex_);
    if (T* existing = instance_.load(std::memory_order_relaxed)) return *existing;
    auto created = std::make_unique<T>();
    static_cast<Singleton&>(*created).AddListener();
    AtSingletonsEnd([] { delete instance_.exchange(nullptr); });
    instance_.store(created.get(), std::memory_order_release);
    return *created.release();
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

/// A singleton that is a component, because it needs per-frame updates or coroutines. Unless a scene contains one, it
/// is created on an object of its own that survives scene changes. Main thread only.
template <class T>
class ComponentSingleton : public engine::Component {
 public:
  static T& Instance() {
    if (!instance_) {
      engine::Object& object =
          GameWorld().Create(std::string("[ComponentSingleton]  [") + T::kTypeName + "]");  // two spaces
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
