#pragma once
#include <cstdint>

#include "engine/objects/Object.hpp"

namespace engine {

/// One running scene: its objects, clocks and tasks. Several can live beside each other.
///
/// A frame: physics steps (steps of components, then tasks that wait for one); frame steps; due tasks; after-frame
/// steps; end-of-frame tasks; burial of what was destroyed.
class World {
 public:
  explicit World(const ComponentTypes& types);
  ~World();
  World(const World&) = delete;

  Object& Create(std::string name, Object* parent = nullptr);
  Object& Copy(const Object& original, Object* parent = nullptr);  ///< of a template or a living object
  /// Handles to the object, its components and children read as absent from here on, and its tasks end. The disable and
  /// destroy hooks run at the end of the frame, or inside the call when `atOnce`.
  void Destroy(Object& object, bool atOnce = false);
  void Frame(float realSeconds);

  float timeScale = 1;
  float physicsStep = 0.02f;                     ///< s
  float maxPhysics = 0.15f;                      ///< s of physics in one frame at most
  double Time() const { return time_; }          ///< s, scaled; inside a physics step that step's time
  double RealTime() const { return realTime_; }  ///< s
  float Delta() const { return delta_; }         ///< s, of the running step

  void (*onError)(const std::string& text) = nullptr;
  void Error(const Object& object, const char* place);  ///< reports the exception that is being handled

 private:
  friend class Component;
  friend class Object;
  friend struct Wait;

  Object& Adopt(std::unique_ptr<Object> object, Object* parent);
  void SetWorld(Object& object);
  void Refresh(Object& object);  ///< after a change of an active flag above or in it
  void Refresh(Component& component);
  void Forget(Object& object);
  void EndHooks(Object& object);
  void LeaveSteps(Component& component);
  void JoinSteps();
  template <void (Component::*Hook)()>
  void Call(Component& component, const char* name);
  template <void (Component::*Hook)(), bool ComponentType::*Has>
  void Pass(const char* name);

  void RunDue(TaskLink& list, uint32_t now);
  void Resume(TaskNode& task);
  void End(TaskNode& task, bool stopped);

  const ComponentTypes& types_;
  std::vector<std::vector<Component*>> steppers_;  ///< by order of type; holes are closed at the end of the frame
  std::vector<Ref<Component>> joining_;            ///< switched on since the last pass
  std::vector<std::unique_ptr<Object>> roots_, dead_;
  TaskLink waiting_[3];  ///< by Wait::List
  double time_ = 0, realTime_ = 0, physicsTime_ = 0;
  float delta_ = 0;
  uint32_t frame_ = 0, step_ = 0;
  bool holes_ = false;
};

}  // namespace engine
