#pragma once
#include <cstdint>
#include <functional>

#include "engine/core/Log.hpp"
#include "engine/core/Random.hpp"
#include "engine/objects/Object.hpp"
#include "engine/objects/SceneLoad.hpp"

namespace engine {

/// A service of one world that gets its turn at fixed places of each frame: physics, sound, drawing.
class System {
 public:
  virtual ~System() = default;
  virtual void BeginFrame() {}              ///< input, and answers of other threads
  virtual void Simulate(float /*step*/) {}  ///< after the components' physics steps, each time
  virtual void AfterSteps() {}              ///< once, after the last physics step of the frame
  virtual void Animate() {}                 ///< after the due tasks: tweens and delayed calls
  virtual void Layout() {}
  virtual void Draw() {}
};

/// One running game: its objects, clocks, tasks and services. Several can live beside each other.
///
/// A frame: begin; physics steps (components in the order of their types, then the systems, then tasks that wait for
/// one); frame steps of components; due tasks; animation; after-frame steps; layout; drawing; end-of-frame tasks;
/// burial of what was destroyed.
class World {
 public:
  explicit World(const ComponentTypes& types);
  ~World();
  World(const World&) = delete;

  // ---- objects ----
  Object& Create(std::string name, Object* parent = nullptr);
  Object& Copy(const Object& original, Object* parent = nullptr);  ///< of a template or a living object
  /// Handles to the object, its components and children read as absent from here on, and its tasks end. The disable and
  /// destroy hooks run at the end of the frame, or inside the call when `atOnce`. Until then it can still be read; what
  /// is added to it or put below it is destroyed with it.
  void Destroy(Object& object, bool atOnce = false);
  const std::vector<std::unique_ptr<Object>>& Roots() const { return roots_; }
  Object* Find(std::string_view path) const;  ///< from the top of the scene; inactive ones too
  template <class T>
  T* Find(bool inactiveToo = false) const {
    for (size_t i = 0; i < roots_.size(); ++i)
      if (T* found = roots_[i]->Find<T>(Search::Children, inactiveToo)) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> FindAll(bool inactiveToo = false) const {
    std::vector<T*> all;
    for (const auto& root : roots_)
      for (T* found : root->FindAll<T>(Search::Children, inactiveToo)) all.push_back(found);
    return all;
  }

  // ---- scenes ----
  /// Loads a scene in the background. When it is ready it takes the place of the old one at the start of a frame.
  std::shared_ptr<SceneLoad> LoadScene(const std::string& path, bool hold = false);
  bool IsReadingScene() const;  ///< one that may stand soon
  /// Replaces the scene at once: all objects end but those that survive scenes; the children of `scene` come in.
  void EnterScene(const Object& scene);

  // ---- services ----
  template <class T, class... A>
  T& AddSystem(A&&... arguments) {
    auto system = std::make_unique<T>(std::forward<A>(arguments)...);
    T& made = *system;
    systems_.push_back(std::move(system));
    Provide(made);
    return made;
  }
  /// Lets components reach something that lives at least as long as this world.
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

  float timeScale = 1;                            ///< 0: no physics steps, frame steps go on
  float physicsStep = 0.02f;                      ///< s
  float maxFrameDelta = 0.15f;                    ///< s of a frame at most, scaled: a slower one slows the game down
  double Time() const { return time_; }           ///< s, scaled; inside a physics step that step's time
  double RealTime() const { return realTime_; }   ///< s
  float Delta() const { return delta_; }          ///< s, scaled, of the running step
  float RealDelta() const { return realDelta_; }  ///< s, of the frame
  uint32_t FrameCount() const { return frame_; }

  Random raceRandom{1};  ///< for what changes a race, and nothing else
  Random random{2};      ///< for all that only looks or sounds

  std::function<void(const std::string& text)> onError;  ///< instead of the log
  void Error(const std::string& place);                  ///< reports the exception that is being handled
  void Error(const Object& object, const char* place) { Error(object.PathFrom(nullptr) + ": " + place); }
  /// Calls something that belongs to an object; an error in it is reported and ends that call only.
  template <class F>
  void Guard(const Object& object, const char* place, const F& call) {
    try {
      call();
    } catch (...) {
      Error(object, place);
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
  std::vector<std::unique_ptr<Object>>& FamilyOf(const Object& object);
  void SetWorld(Object& object);
  void Refresh(Object& object);  ///< after a change of an active flag above or in it
  static void MarkActive(Object& object);
  void SwitchHooks(Object& object);
  void Refresh(Component& component);
  void Forget(Object& object);
  void Forget(Component& component);
  void Bury(std::unique_ptr<Component> component);
  void EndHooks(Object& object);
  void EndHooks(Component& component);
  void LeaveSteps(Component& component);
  void JoinSteps();
  void FollowSceneLoads();
  template <class F>
  void Call(Component& component, const char* name, const F& call);
  template <void (Component::*Hook)(), bool ComponentType::*Has>
  void Pass(const char* name);
  template <class F>
  void TellAll(const char* name, const F& call);

  void RunDue(TaskLink& list, uint32_t now);
  void Resume(TaskNode& task);
  void End(TaskNode& task, bool stopped);

  const ComponentTypes& types_;
  std::vector<std::vector<Component*>> steppers_;  ///< by order of type; holes are closed at the end of the frame
  std::vector<Ref<Component>> joining_;            ///< switched on since the last pass
  std::vector<std::unique_ptr<Object>> roots_, dead_;
  std::vector<std::unique_ptr<Component>> deadComponents_;
  std::vector<std::shared_ptr<SceneLoad>> sceneLoads_;
  std::vector<std::unique_ptr<System>> systems_;
  std::vector<void*> services_;
  TaskLink waiting_[3];  ///< by Wait::List
  double time_ = 0, realTime_ = 0, physicsTime_ = 0;
  float delta_ = 0, realDelta_ = 0;
  uint32_t frame_ = 0, step_ = 0;
  bool holes_ = false;
};

}  // namespace engine
