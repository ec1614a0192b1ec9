#include "engine/objects/World.hpp"

#include <algorithm>
#include <exception>

namespace engine {

World::World(const ComponentTypes& types) : types_(types), steppers_(types.All().size()) {}

World::~World() {
  while (!roots_.empty()) Destroy(*roots_.back(), true);
}

Object& World::Create(std::string name, Object* parent) {
  auto object = std::make_unique<Object>();
  object->name = std::move(name);
  return Adopt(std::move(object), parent);
}

Object& World::Copy(const Object& original, Object* parent) {
  return Adopt(CopyTree(original), parent);
}

Object& World::Adopt(std::unique_ptr<Object> made, Object* parent) {
  Object& object = *made;
  object.parent_ = parent;
  (parent ? parent->children_ : roots_).push_back(std::move(made));
  SetWorld(object);
  Refresh(object);
  return object;
}

void World::SetWorld(Object& object) {
  object.world_ = this;
  for (const auto& child : object.children_) SetWorld(*child);
}

void World::Refresh(Object& object) {
  object.on_ = object.active && !object.dying_ && (!object.parent_ || object.parent_->on_);
  // By index, and always asking for the state as it is now: the hooks may add, switch and destroy.
  for (size_t i = 0; i < object.components_.size(); ++i) Refresh(*object.components_[i]);
  for (size_t i = 0; i < object.children_.size(); ++i) Refresh(*object.children_[i]);
}

void World::Refresh(Component& component) {
  const Object& object = *component.object_;
  if (object.on_ && !component.awake_) {
    component.awake_ = true;
    Call<&Component::Wake>(component, "Wake");
  }
  const bool on = object.on_ && component.enabled_;
  if (on && !component.on_) {
    component.on_ = true;
    joining_.push_back(component);
    Call<&Component::Enable>(component, "Enable");
  } else if (!on && component.on_ && !object.dying_) {
    component.on_ = false;
    LeaveSteps(component);
    Call<&Component::Disable>(component, "Disable");
  }
  if (!object.on_) component.StopTasks();
}

void World::Destroy(Object& object, bool atOnce) {
  if (object.dying_) return;
  auto& family = object.parent_ ? object.parent_->children_ : roots_;
  size_t at = 0;  // from both ends: mostly the oldest or the newest goes
  while (family[at].get() != &object && family[family.size() - 1 - at].get() != &object) ++at;
  if (family[at].get() != &object) at = family.size() - 1 - at;
  dead_.push_back(std::move(family[at]));  // its memory always stays until the end of the frame
  family.erase(family.begin() + static_cast<std::ptrdiff_t>(at));
  Forget(object);
  if (atOnce) EndHooks(object);
}

void World::Forget(Object& object) {
  object.dying_ = true;
  FreeSlot(object.slot_);
  for (const auto& component : object.components_) {
    FreeSlot(component->slot_);
    LeaveSteps(*component);
    component->StopTasks();
  }
  for (const auto& child : object.children_) Forget(*child);
}

void World::EndHooks(Object& object) {
  object.on_ = false;
  for (const auto& component : object.components_) {
    if (std::exchange(component->on_, false)) Call<&Component::Disable>(*component, "Disable");
    if (std::exchange(component->awake_, false)) Call<&Component::Destroy>(*component, "Destroy");
  }
  for (const auto& child : object.children_) EndHooks(*child);
}

void World::LeaveSteps(Component& component) {
  if (!component.place_) return;
  steppers_[component.type_->order][component.place_ - 1] = nullptr;
  component.place_ = 0;
  holes_ = true;
}

void World::JoinSteps() {
  for (size_t i = 0; i < joining_.size(); ++i) {  // grows when a Start creates more
    Component* component = joining_[i].Get();
    if (!component || !component->on_ || component->place_) continue;
    if (!std::exchange(component->started_, true)) Call<&Component::Start>(*component, "Start");
    const ComponentType& type = *component->type_;
    if (!component->on_ || component->object_->dying_ || !(type.physics || type.frame || type.afterFrame)) continue;
    steppers_[type.order].push_back(component);
    component->place_ = static_cast<uint32_t>(steppers_[type.order].size());
  }
  joining_.clear();
}

template <void (Component::*Hook)()>
void World::Call(Component& component, const char* name) {
  try {
    (component.*Hook)();
  } catch (...) {
    Error(*component.object_, (std::string(component.type_->name) + "::" + name).c_str());
  }
}

void World::Error(const Object& object, const char* place) {
  std::string text = "unknown error";
  try {
    throw;
  } catch (const std::exception& error) {
    text = error.what();
  } catch (...) {
  }
  if (onError) onError(object.PathFrom(nullptr) + ": " + place + ": " + text);
}

template <void (Component::*Hook)(), bool ComponentType::*Has>
void World::Pass(const char* name) {
  JoinSteps();
  for (const ComponentType* type : types_.All()) {
    if (!(type->*Has)) continue;
    for (Component*& component : steppers_[type->order])  // never grows during a pass
      if (component) Call<Hook>(*component, name);
  }
}

void World::Frame(float realSeconds) {
  ++frame_;
  realTime_ += realSeconds;
  const float frameDelta = realSeconds * timeScale;
  const double frameTime = time_ + frameDelta;

  physicsTime_ = std::max(physicsTime_, frameTime - maxPhysics);
  while (frameTime - physicsTime_ >= physicsStep - 1e-6) {
    ++step_;
    time_ = physicsTime_ += physicsStep;
    delta_ = physicsStep;
    Pass<&Component::Physics, &ComponentType::physics>("Physics");
    RunDue(waiting_[Wait::kPhysics], step_);
  }

  time_ = frameTime;
  delta_ = frameDelta;
  Pass<&Component::Frame, &ComponentType::frame>("Frame");
  RunDue(waiting_[Wait::kFrame], frame_);
  Pass<&Component::AfterFrame, &ComponentType::afterFrame>("AfterFrame");
  RunDue(waiting_[Wait::kEndOfFrame], frame_ + 1);

  for (size_t i = 0; i < dead_.size(); ++i) EndHooks(*dead_[i]);  // grows when a hook destroys more
  dead_.clear();
  if (!std::exchange(holes_, false)) return;
  for (auto& list : steppers_) {
    std::erase(list, nullptr);
    for (size_t i = 0; i < list.size(); ++i) list[i]->place_ = static_cast<uint32_t>(i + 1);
  }
}

}  // namespace engine
