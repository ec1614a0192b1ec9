#include "engine/objects/World.hpp"

#include <algorithm>
#include <atomic>
#include <exception>

#include "engine/core/Log.hpp"
#include "engine/objects/Templates.hpp"

namespace engine {

namespace {

/// Calls `tell` for all members of a list that these calls may change. Some may be told twice, none is passed over.
template <class T, class F>
void TellEach(const std::vector<std::unique_ptr<T>>& members, const F& tell) {
  for (size_t i = 0; i < members.size();) {
    T* member = members[i].get();
    tell(*member);
    i = i < members.size() && members[i].get() == member ? i + 1 : 0;
  }
}

/// A type knows its place in the last list that it was added to, which may be that of another world.
size_t PlaceIn(const ComponentTypes& types, const ComponentType& type) {
  const auto& all = types.All();
  const auto last = static_cast<size_t>(type.order);
  if (last < all.size() && all[last] == &type) return last;
  const auto found = std::find(all.begin(), all.end(), &type);
  ENGINE_ASSERT(found != all.end());  // a type that this world's list doesn't name
  return found == all.end() ? 0 : static_cast<size_t>(found - all.begin());
}

}  // namespace

World::World(const ComponentTypes& types) : types_(types), steppers_(types.All().size()) {}

World::~World() {
  // Hooks may make and destroy more.
  for (size_t told = 0; told < dead_.size() || !roots_.empty(); ++told) {
    if (told == dead_.size()) Destroy(*roots_.back());
    EndHooks(*dead_[told]);
  }
}

size_t World::NextServiceIndex() {
  static std::atomic<size_t> count = 0;
  return count++;
}

// ---- objects ----

Object& World::Create(std::string name, Object* parent) {
  auto object = std::make_unique<Object>();
  object->name = std::move(name);
  if (parent)
    for (const auto& above : parent->components_)
      if (above->type_->inheritedByChildren) object->Add(*above->type_);
  return Adopt(std::move(object), parent);
}

Object& World::Copy(const Object& original, Object* parent) {
  return Adopt(CopyTree(original), parent);
}

Object& World::Adopt(std::unique_ptr<Object> made, Object* parent) {
  Object& object = *made;
  object.parent_ = parent;
  FamilyOf(object).push_back(std::move(made));
  SetWorld(object);
  if (parent && parent->dying_)
    Forget(object);
  else
    Refresh(object);
  return object;
}

std::vector<std::unique_ptr<Object>>& World::FamilyOf(const Object& object) {
  return object.parent_ ? object.parent_->children_ : roots_;
}

Object* World::Find(std::string_view path) const {
  for (const auto& root : roots_) {
    if (path == root->name) return root.get();
    if (path.size() > root->name.size() && path[root->name.size()] == '/' && path.starts_with(root->name))
      if (Object* found = root->Find(path.substr(root->name.size() + 1))) return found;
  }
  return nullptr;
}

void World::SetWorld(Object& object) {
  object.world_ = this;
  for (const auto& child : object.children_) SetWorld(*child);
}

void World::Refresh(Object& object) {
  MarkActive(object);  // all first, so that a component finds what lies below it when it wakes
  SwitchHooks(object);
}

void World::MarkActive(Object& object) {
  object.on_ = object.active_ && !object.dying_ && (!object.parent_ || object.parent_->on_);
  for (const auto& child : object.children_) MarkActive(*child);
}

void World::SwitchHooks(Object& object) {
  TellEach(object.components_, [this](Component& component) { Refresh(component); });
  TellEach(object.children_, [this](Object& child) { SwitchHooks(child); });
}

void World::Refresh(Component& component) {
  const Object& object = *component.object_;
  if (object.dying_) return Forget(component);
  if (component.slot_ && object.on_ && !component.awake_) {
    component.awake_ = true;
    Call(component, "Wake", [&] { component.Wake(); });
  }
  if (!component.slot_) return;  // removed or destroyed, maybe by itself just now
  const bool on = object.on_ && component.enabled_;
  if (on && !component.on_) {
    component.on_ = true;
    joining_.push_back(component);
    Call(component, "Enable", [&] { component.Enable(); });
  } else if (!on && component.on_) {
    component.on_ = false;
    LeaveSteps(component);
    Call(component, "Disable", [&] { component.Disable(); });
  }
  if (!object.on_) component.StopTasks();
}

void World::Destroy(Object& object, bool atOnce) {
  if (object.dying_) return;
  auto& family = FamilyOf(object);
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
  object.on_ = false;
  FreeSlot(object.slot_);
  for (const auto& component : object.components_) Forget(*component);
  for (const auto& child : object.children_) Forget(*child);
}

void World::Forget(Component& component) {
  FreeSlot(component.slot_);
  LeaveSteps(component);
  component.StopTasks();
}

void World::Bury(std::unique_ptr<Component> component) {
  Forget(*component);
  EndHooks(*component);
  deadComponents_.push_back(std::move(component));
}

void World::EndHooks(Object& object) {
  TellEach(object.components_, [this](Component& component) { EndHooks(component); });
  TellEach(object.children_, [this](Object& child) { EndHooks(child); });
}

void World::EndHooks(Component& component) {
  if (std::exchange(component.on_, false)) Call(component, "Disable", [&] { component.Disable(); });
  if (std::exchange(component.awake_, false)) Call(component, "Destroy", [&] { component.Destroy(); });
}

// ---- scenes ----

std::shared_ptr<SceneLoad> World::LoadScene(const std::string& path, bool hold) {
  auto load = std::make_shared<SceneLoad>(path, Get<Resources>());
  load->hold = hold;
  sceneLoads_.push_back(load);
  return load;
}

bool World::IsReadingScene() const {
  return std::any_of(sceneLoads_.begin(), sceneLoads_.end(), [](const auto& load) { return load->IsReading(); });
}

void World::FollowSceneLoads() {
  while (!sceneLoads_.empty()) {  // one after another, in the order in which they were asked for
    SceneLoad& load = *sceneLoads_.front();
    if (load.IsReading() || load.hold) return;
    const Asset<Template> scene = load.loading_.get();
    load.state_ = scene ? SceneLoad::State::Done : SceneLoad::State::Failed;
    if (scene) EnterScene(scene->Root());
    sceneLoads_.erase(sceneLoads_.begin());
  }
}

void World::EnterScene(const Object& scene) {
  for (size_t i = roots_.size(); i > 0; --i)
    if (i <= roots_.size() && !roots_[i - 1]->survivesScenes) Destroy(*roots_[i - 1]);
  const std::unique_ptr<Object> copy = CopyTree(scene);
  std::vector<Ref<Object>> fresh;
  for (auto& child : copy->children_) {
    fresh.emplace_back(*child);
    child->parent_ = nullptr;
    SetWorld(*child);
    MarkActive(*child);
    roots_.push_back(std::move(child));
  }
  copy->children_.clear();
  for (const Ref<Object>& root : fresh)  // all stand before the first wakes
    if (root) SwitchHooks(*root);
}

// ---- steps ----

void World::LeaveSteps(Component& component) {
  if (!component.place_) return;
  steppers_[PlaceIn(types_, *component.type_)][component.place_ - 1] = nullptr;
  component.place_ = 0;
  holes_ = true;
}

void World::JoinSteps() {
  for (size_t i = 0; i < joining_.size(); ++i) {  // grows when a Start creates more
    Component* component = joining_[i].Get();
    if (!component || !component->on_ || component->place_) continue;
    if (!std::exchange(component->started_, true)) Call(*component, "Start", [&] { component->Start(); });
    const ComponentType& type = *component->type_;
    if (!component->on_ || !component->slot_ || !(type.physics || type.frame || type.afterFrame)) continue;
    auto& list = steppers_[PlaceIn(types_, type)];
    list.push_back(component);
    component->place_ = static_cast<uint32_t>(list.size());
  }
  joining_.clear();
}

template <class F>
void World::Call(Component& component, const char* name, const F& call) {
  try {
    call();
  } catch (...) {
    Error(*component.object_, (std::string(component.type_->name) + "::" + name).c_str());
  }
}

void World::Error(const std::string& place) {
  std::string text = "unknown error";
  try {
    throw;
  } catch (const std::exception& error) {
    text = error.what();
  } catch (...) {
  }
  text = place + ": " + text;
  if (onError)
    onError(text);
  else
    LogError(text);
}

template <void (Component::*Hook)(), bool ComponentType::*Has>
void World::Pass(const char* name) {
  JoinSteps();
  for (size_t i = 0; i < steppers_.size(); ++i) {
    if (!(types_.All()[i]->*Has)) continue;
    for (Component*& component : steppers_[i])  // never grows during a pass
      if (component) Call(*component, name, [&] { (component->*Hook)(); });
  }
}

void World::Frame(float realSeconds) {
  ++frame_;
  realDelta_ = realSeconds;
  realTime_ += realSeconds;
  for (const auto& system : systems_) system->BeginFrame();
  FollowSceneLoads();
  // The game's clock loses what physics can't catch up with: a lap is as long on a slow device as on a quick one.
  const float frameDelta = std::min(realSeconds * timeScale, maxFrameDelta);
  const double frameTime = time_ + frameDelta;
  while (timeScale > 0 && frameTime - physicsTime_ >= physicsStep - 1e-6) {
    ++step_;
    time_ = physicsTime_ += physicsStep;
    delta_ = physicsStep;
    Pass<&Component::Physics, &ComponentType::physics>("Physics");
    for (const auto& system : systems_) system->Simulate(physicsStep);
    RunDue(waiting_[Wait::kPhysics], step_);
  }

  time_ = frameTime;
  delta_ = frameDelta;
  for (const auto& system : systems_) system->AfterSteps();
  Pass<&Component::Frame, &ComponentType::frame>("Frame");
  RunDue(waiting_[Wait::kFrame], frame_);
  for (const auto& system : systems_) system->Animate();
  Pass<&Component::AfterFrame, &ComponentType::afterFrame>("AfterFrame");
  for (const auto& system : systems_) system->Layout();
  for (const auto& system : systems_) system->Draw();
  RunDue(waiting_[Wait::kEndOfFrame], frame_ + 1);

  while (!dead_.empty()) {  // hooks and destructors may destroy more
    for (size_t i = 0; i < dead_.size(); ++i) EndHooks(*dead_[i]);
    std::exchange(dead_, {}).clear();
  }
  deadComponents_.clear();
  if (!std::exchange(holes_, false)) return;
  for (auto& list : steppers_) {
    std::erase(list, nullptr);
    for (size_t i = 0; i < list.size(); ++i) list[i]->place_ = static_cast<uint32_t>(i + 1);
  }
}

template <class F>
void World::TellAll(const char* name, const F& call) {
  std::vector<Ref<Component>> all;
  for (Component* component : FindAll<Component>()) all.emplace_back(*component);
  for (const Ref<Component>& component : all)
    if (component) Call(*component, name, [&] { call(*component); });
}

void World::NotifyFocus(bool focused) {
  TellAll("Focus", [=](Component& component) { component.Focus(focused); });
}

void World::NotifyQuit() {
  TellAll("Quit", [](Component& component) { component.Quit(); });
}

}  // namespace engine
