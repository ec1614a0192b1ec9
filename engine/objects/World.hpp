#pragma once
#include <cstdint>
#include <functional>

#include "engine/core/Log.hpp"
#include "engine/core/Random.hpp"
#include "engine/objects/Object.hpp"
#include "engine/objects/SceneLoad.hpp"

namespace engine {

/// A subsystem of a World (physics, audio, rendering) that is called at fixed points of each frame.
class System {
 public:
  virtual ~System() = default;
  virtual void BeginFrame() {}              ///< input and callbacks from other threads
  virtual void Simulate(float /*step*/) {}  ///< every fixed step, after the components' Physics hooks
  virtual void AfterSteps() {}              ///< once per frame, after the last fixed step
  virtual void Animate() {}                 ///< after due tasks: tweens and delayed calls
  virtual void Layout() {}
  virtual void PrepareDraw() {}  ///< uploads that would interrupt the driver once drawing has begun
  virtual void Draw() {}
};

/// One running game: scene graph, game loop, clocks, coroutines and services. Several worlds can coexist.
///
/// Order of a frame: BeginFrame; fixed time steps (components in type order, then systems, then tasks waiting for a
/// step); Frame hooks; due tasks; animation; AfterFrame hooks; layout; uploads; drawing; end-of-frame tasks; deferred
/// destruction.
class World {
 public:
  explicit World(const ComponentTypes& types);
  ~World();
  World(const World&) = delete;

  // ---- objects ----
  Object& Create(std::string name, Object* parent = nullptr);
  Object& Copy(const Object& original, Object* parent = nullptr);  ///< instantiates a template or clones an object
  /// Invalidates all handles to the object, its components and its descendants, and cancels their tasks. The Disable
  /// and Destroy hooks are deferred to the end of the frame unless `immediate`. The memory stays valid until the end of
  /// the frame; components and children added meanwhile are destroyed too.
  void Destroy(Object& object, bool immediate = false);
  const std::vector<std::unique_ptr<Object>>& Roots() const { return roots_; }
  Object* Find(std::string_view path) const;  ///< absolute path; includes inactive objects
  template <class T>
  T* Find(bool includeInactive = false) const {
    for (size_t i = 0; i < roots_.size(); ++i)
      if (T* found = roots_[i]->Find<T>(Search::Children, includeInactive)) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> FindAll(bool includeInactive = false) const {
    std::vector<T*> all;
    for (const auto& root : roots_)
      for (T* found : root->FindAll<T>(Search::Children, includeInactive)) all.push_back(found);
    return all;
  }

  // ---- scenes ----
  /// Loads a scene asynchronously. Once ready, it replaces the current scene at the start of a frame.
  std::shared_ptr<SceneLoad> LoadScene(const std::string& path, bool hold = false);
  bool IsReadingScene() const;  ///< a scene's files are being loaded
  /// Replaces the scene now: destroys all roots except those with `survivesScenes`, and copies in the children of
  /// `scene`.
  void EnterScene(const Object& scene);

  // ---- services ----
  template <class T, class... A>
  T& AddSystem(A&&... arguments) {
    auto system = std::make_unique<T>(std::forward<A>(arguments)...);
    T& added = *system;
    systems_.push_back(std::move(system));
    Provide(added);
    return added;
  }
  /// Registers a service for Get and FindService (service locator). It must outlive this world.
  template <class T>
  void Provide(T& service) {
    const size_t index = ServiceIndex<T>();
    if (services_.size() <= index) services_.resize(index + 1);
    services_[index] = &service;
  }
  template <class T>
  T* FindService() const {
    const size_t index = ServiceIndex<T>();
    return index < services_.size() ? static_cast<T*>(services_[index]) : nullptr;
  }
  template <class T>
  T& Get() const {
    T* service = FindService<T>();
    ENGINE_ASSERT(service);
    return *service;
  }

  // ---- time ----
  void Frame(float realSeconds);
  void NotifyFocus(bool focused);
  void NotifyQuit();

  float timeScale = 1;                            ///< at 0, fixed steps stop but frame updates continue
  float physicsStep = 0.02f;                      ///< s
  float maxFrameDelta = 0.15f;                    ///< s, scaled; longer frames slow the game down
  double Time() const { return time_; }           ///< s, scaled; during a fixed step, that step's time
  double RealTime() const { return realTime_; }   ///< s
  float Delta() const { return delta_; }          ///< s, scaled, of the current frame or fixed step
  float RealDelta() const { return realDelta_; }  ///< s, of the frame
  uint32_t FrameCount() const { return frame_; }

  Random raceRandom{1};  ///< only for what affects the race simulation
  Random random{2};      ///< for everything else, such as visual and audio effects

  std::function<void(const std::string& text)> onError;  ///< if set, receives errors instead of the log
  void Error(const std::string& context);                ///< reports the current exception; call it from a catch block
  void Error(const Object& object, const char* context) { Error(object.PathFrom(nullptr) + ": " + context); }
  /// Runs a callback on behalf of an object, catching and reporting any exception.
  template <class F>
  void Guard(const Object& object, const char* context, const F& call) {
    try {
      call();
    } catch (...) {
      Error(object, context);
    }
  }

 private:
  friend class Component;
  friend class Object;
  friend struct Wait;

  static size_t NextServiceIndex();
  template <class T>
  static size_t ServiceIndex() {
    static const size_t index = NextServiceIndex();
    return index;
  }

  Object& Adopt(std::unique_ptr<Object> object, Object* parent);
  std::vector<std::unique_ptr<Object>>& SiblingsOf(const Object& object);
  void SetWorld(Object& object);
  void Refresh(Object& object);  ///< after its own or an ancestor's active flag changed
  static void UpdateActiveFlags(Object& object);
  void RunActivationHooks(Object& object);
  void Refresh(Component& component);
  void Invalidate(Object& object);
  void Invalidate(Component& component);
  void DestroyComponent(std::unique_ptr<Component> component);
  void RunDestroyHooks(Object& object);
  void RunDestroyHooks(Component& component);
  void RemoveFromUpdates(Component& component);
  void StartNewComponents();
  void ActivateLoadedScenes();
  template <class F>
  void CallHook(Component& component, const char* name, const F& call);
  template <void (Component::*Hook)(), bool ComponentType::*Has>
  void RunUpdatePass(const char* name);
  template <class F>
  void NotifyAll(const char* name, const F& call);

  void ResumeDueTasks(TaskLink& list, uint32_t now);
  void Resume(TaskNode& task);
  void EndTask(TaskNode& task, bool stopped);

  const ComponentTypes& types_;
  std::vector<std::vector<Component*>> updateLists_;  ///< per type; null entries are compacted at the end of the frame
  std::vector<Ref<Component>> newlyEnabled_;          ///< enabled since the last update pass
  std::vector<std::unique_ptr<Object>> roots_;
  std::vector<std::unique_ptr<Object>> destroyedObjects_;
  std::vector<std::unique_ptr<Component>> destroyedComponents_;
  std::vector<std::shared_ptr<SceneLoad>> sceneLoads_;
  std::vector<std::unique_ptr<System>> systems_;
  std::vector<void*> services_;
  TaskLink waiting_[3];  ///< indexed by Wait::List
  double time_ = 0;
  double realTime_ = 0;
  double physicsTime_ = 0;
  float delta_ = 0;
  float realDelta_ = 0;
  uint32_t frame_ = 0;
  uint32_t step_ = 0;
  bool needsCompaction_ = false;
};

}  // namespace engine
