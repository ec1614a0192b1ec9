#pragma once
#include <functional>
#include <memory>
#include <typeinfo>
#include <vector>

#include "framework/bus/MessageIds.hpp"
#include "framework/registry/Feature.hpp"

namespace gameplay {

/// One concern of a scene (its camera, its cars, its minimap), owned by the scene's system. Each system has an
/// interface of its own that adds its events to these hooks.
class SceneComponent : public framework::MessageTarget {
 public:
  virtual ~SceneComponent() = default;
  virtual void OnSceneLoadFinish() {}
  virtual void InitEntity() {}  ///< after OnSceneLoadFinish of all components
  virtual void Update(float /*deltaTime*/) {}
  virtual void FixedUpdate(float /*step*/) {}
  virtual void LateUpdate(float /*deltaTime*/) {}
};

/// A game system that hosts the components of one kind of scene. They are made when the scene has loaded, get every
/// hook in the order of their creation, and are dropped at its "SceneExit"; calls to them then do nothing.
template <class Interface>
class SceneSystem : public framework::GameSystemBase {
 public:
  void AddListener() override {
    framework::Listen<&SceneSystem::DropComponents>(framework::CoreMessageID::SceneExit, this);
  }
  void Update(float deltaTime) override { ForEachComponent(&Interface::Update, deltaTime); }
  void FixedUpdate(float step) override { ForEachComponent(&Interface::FixedUpdate, step); }
  void LateUpdate(float deltaTime) override { ForEachComponent(&Interface::LateUpdate, deltaTime); }

  /// The first component of exactly this type, or none.
  template <class T>
  T* GetComponent() const {
    for (const std::shared_ptr<Interface>& component : sceneComponents_)
      if (Interface& found = *component; typeid(found) == typeid(T)) return static_cast<T*>(&found);
    return nullptr;
  }

 protected:
  template <class... Component>
  void CreateComponents() {
    sceneComponents_ = {std::make_shared<Component>()...};
    ForEachComponent(&Interface::OnSceneLoadFinish);
    ForEachComponent(&Interface::InitEntity);
  }
  template <class Hook, class... Argument>
  void ForEachComponent(Hook hook, const Argument&... arguments) {
    // A hook may leave the scene, which empties the list.
    for (size_t i = 0; i < sceneComponents_.size(); ++i) {
      const std::shared_ptr<Interface> component = sceneComponents_[i];
      std::invoke(hook, *component, arguments...);
    }
  }
  /// Any scene is about to be left. The components are still there if it is this system's.
  virtual void OnSceneExit() {}
  void DropComponents() {
    OnSceneExit();
    sceneComponents_.clear();
  }

 private:
  std::vector<std::shared_ptr<Interface>> sceneComponents_;
};

}  // namespace gameplay
