/*
 * Keeps the object trees and runs them through activation, updates and destruction. Adopt and
 * EnterScene set the active flags of a whole tree before Wake and Enable run; enabled components
 * then queue in newlyEnabled_ until the next update pass starts them and lists them by type.
 * Destruction has two stages: Invalidate frees slots and ends updates and tasks at once, while an
 * object's Disable and Destroy hooks usually wait for the end of Frame, which then frees the
 * memory. Hooks may change all this, so state flags are set before a hook is called.
 */
#include "engine/objects/World.hpp"

#include <algorithm>
#include <atomic>
#include <exception>

#include "engine/core/Log.hpp"
#include "engine/objects/Templates.hpp"

namespace engine {

namespace {

/// Visits every element of a list that the visitor may modify. An element may be visited twice, but none is skipped.
template <class T, class F>
void VisitAll(const std::vector<std::unique_ptr<T>>& list, const F& visit) {
  for (size_t i = 0; i < list.size();) {
    T* element = list[i].get();
    visit(*element);
    // Starts over when the visited element is no longer at i. If visiting B in [A, B, C] removes
    // A, index 1 holds C, so the loop returns to 0 and visits B again, then C. Visitors must
    // therefore tolerate repetition, as the hook runners do through awake_ and on_.
    i = i < list.size() && list[i].get() == element ? i + 1 : 0;
  }
}

/// ComponentType::order is the index in the last registry that the type was added to, which may be another world's.
size_t TypeIndex(const ComponentTypes& types, const ComponentType& type) {
  const auto& all = types.All();
  const auto cached = static_cast<size_t>(type.order);
  if (cached < all.size() && all[cached] == &type) return cached;
  const auto found = std::find(all.begin(), all.end(), &type);
  ENGINE_ASSERT(found != all.end());  // the type isn't registered with this world
  return found == all.end() ? 0 : static_cast<size_t>(found - all.begin());
}

}  // namespace

World::World(const ComponentTypes& types) : types_(types), updateLists_(types.All().size()) {}

World::~World() {
  // Hooks may create and destroy further objects.
  for (size_t done = 0; done < destroyedObjects_.size() || !roots_.empty(); ++done) {
    // Once all pending hooks have run, destroying the last root appends it to destroyedObjects_,
    // which makes index `done` valid for the next line.
    if (done == destroyedObjects_.size()) Destroy(*roots_.back());
    RunDestroyHooks(*destroyedObjects_[done]);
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
    for (const auto& parentComponent : parent->components_)
      if (parentComponent->type_->inheritedByChildren) object->Add(*parentComponent->type_);
  return Adopt(std::move(object), parent);
}

Object& World::Copy(const Object& original, Object* parent) {
  return Adopt(CopyTree(original), parent);
}

Object& World::Adopt(std::unique_ptr<Object> owned, Object* parent) {
  Object& object = *owned;
  // Comes first because SiblingsOf picks the list by parent_. Under a destroyed parent the object
  // is invalidated below instead of activated, so it never wakes.
  object.parent_ = parent;
  SiblingsOf(object).push_back(std::move(owned));
  SetWorld(object);
  if (parent && parent->destroyed_)
    Invalidate(object);
  else
    Refresh(object);
  return object;
}

std::vector<std::unique_ptr<Object>>& World::SiblingsOf(const Object& object) {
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
  UpdateActiveFlags(object);  // flags first, so that a Wake hook can find components on descendants
  RunActivationHooks(object);
}

void World::UpdateActiveFlags(Object& object) {
  object.on_ = object.active_ && !object.destroyed_ && (!object.parent_ || object.parent_->on_);
  for (const auto& child : object.children_) UpdateActiveFlags(*child);
}

void World::RunActivationHooks(Object& object) {
  VisitAll(object.components_, [this](Component& component) { Refresh(component); });
  VisitAll(object.children_, [this](Object& child) { RunActivationHooks(child); });
}

void World::Refresh(Component& component) {
  const Object& object = *component.object_;
  if (object.destroyed_) return Invalidate(component);
  // Waking needs only an active object, so a disabled component wakes too, but without Enable. The
  // flag is set first so that a Refresh from inside Wake doesn't call it again.
  if (component.slot_ && object.on_ && !component.awake_) {
    component.awake_ = true;
    CallHook(component, "Wake", [&] { component.Wake(); });
  }
  if (!component.slot_) return;  // removed or destroyed, possibly by its own Wake hook
  const bool on = object.on_ && component.enabled_;
  if (on && !component.on_) {
    component.on_ = true;
    newlyEnabled_.push_back(component);
    CallHook(component, "Enable", [&] { component.Enable(); });
  } else if (!on && component.on_) {
    component.on_ = false;
    RemoveFromUpdates(component);
    CallHook(component, "Disable", [&] { component.Disable(); });
  }
  // Only an inactive object stops tasks here; disabling just the component leaves them running.
  if (!object.on_) component.StopTasks();
}

void World::Destroy(Object& object, bool immediate) {
  if (object.destroyed_) return;
  object.UnlinkFromParent();
  auto& siblings = SiblingsOf(object);
  size_t at = 0;  // search from both ends: usually the oldest or the newest is destroyed
  while (siblings[at].get() != &object && siblings[siblings.size() - 1 - at].get() != &object) ++at;
  // The match was at the back. With 5 siblings and the object at index 3, the search stops at 1,
  // and 5 - 1 - 1 gives 3.
  if (siblings[at].get() != &object) at = siblings.size() - 1 - at;
  destroyedObjects_.push_back(std::move(siblings[at]));  // the memory stays valid until the end of the frame
  siblings.erase(siblings.begin() + static_cast<std::ptrdiff_t>(at));
  Invalidate(object);
  // The end of the frame visits the object again, but the flags cleared now keep its hooks from
  // running twice.
  if (immediate) RunDestroyHooks(object);
}

void World::Invalidate(Object& object) {
  object.destroyed_ = true;
  object.on_ = false;
  FreeSlot(object.slot_);
  for (const auto& component : object.components_) Invalidate(*component);
  for (const auto& child : object.children_) Invalidate(*child);
}

// Leaves on_ and awake_ untouched, because RunDestroyHooks reads them later to tell which hooks
// are still due.
void World::Invalidate(Component& component) {
  FreeSlot(component.slot_);
  RemoveFromUpdates(component);
  component.StopTasks();
}

void World::DestroyComponent(std::unique_ptr<Component> component) {
  Invalidate(*component);
  RunDestroyHooks(*component);
  destroyedComponents_.push_back(std::move(component));
}

void World::RunDestroyHooks(Object& object) {
  VisitAll(object.components_, [this](Component& component) { RunDestroyHooks(component); });
  VisitAll(object.children_, [this](Object& child) { RunDestroyHooks(child); });
}

// A component that never woke gets neither hook. Each flag is cleared before its call, so a
// repeated visit finds nothing left to do.
void World::RunDestroyHooks(Component& component) {
  if (std::exchange(component.on_, false)) CallHook(component, "Disable", [&] { component.Disable(); });
  if (std::exchange(component.awake_, false)) CallHook(component, "Destroy", [&] { component.Destroy(); });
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

void World::ActivateLoadedScenes() {
  while (!sceneLoads_.empty()) {  // in request order
    SceneLoad& load = *sceneLoads_.front();
    // The front request holds up later ones, even if those are ready.
    if (load.IsReading() || load.hold) return;
    const Asset<Template> scene = load.loading_.get();
    load.state_ = scene ? SceneLoad::State::Done : SceneLoad::State::Failed;
    if (scene) EnterScene(scene->Root());
    sceneLoads_.erase(sceneLoads_.begin());
  }
}

void World::EnterScene(const Object& scene) {
  // Goes backwards so that erasing a root doesn't shift those still to come: with [A, B, C] and B
  // surviving, C goes at i = 3 and A at i = 1.
  for (size_t i = roots_.size(); i > 0; --i)
    if (i <= roots_.size() && !roots_[i - 1]->survivesScenes) Destroy(*roots_[i - 1]);
  const std::unique_ptr<Object> copy = CopyTree(scene);
  // Handles, because a Wake hook of one root may destroy another before its turn.
  std::vector<Ref<Object>> newRoots;
  for (auto& child : copy->children_) {
    newRoots.emplace_back(*child);
    // The copied root is only a container and never joins the world. Its children must drop it
    // before UpdateActiveFlags, which would otherwise take its on_ flag into account.
    child->parent_ = nullptr;
    SetWorld(*child);
    UpdateActiveFlags(*child);
    roots_.push_back(std::move(child));
  }
  copy->children_.clear();
  for (const Ref<Object>& root : newRoots)  // the whole scene exists before the first Wake hook
    if (root) RunActivationHooks(*root);
}

// ---- game loop ----

void World::RemoveFromUpdates(Component& component) {
  if (!component.updateIndex_) return;
  // Nulled rather than erased, because an update pass may be going through the list and the other
  // components' indexes must stay valid. updateIndex_ is one-based; 0 means not listed.
  updateLists_[TypeIndex(types_, *component.type_)][component.updateIndex_ - 1] = nullptr;
  component.updateIndex_ = 0;
  needsCompaction_ = true;
}

void World::StartNewComponents() {
  for (size_t i = 0; i < newlyEnabled_.size(); ++i) {  // grows if a Start hook creates components
    Component* component = newlyEnabled_[i].Get();
    // Skips components destroyed or disabled since, and duplicates: disabling and re-enabling
    // queues a component twice, and the second entry finds updateIndex_ set.
    if (!component || !component->on_ || component->updateIndex_) continue;
    // Start runs once, not at each Enable. It may disable or destroy the component, hence the
    // second check before listing it.
    if (!std::exchange(component->started_, true)) CallHook(*component, "Start", [&] { component->Start(); });
    const ComponentType& type = *component->type_;
    if (!component->on_ || !component->slot_ || !(type.physics || type.frame || type.afterFrame)) continue;
    auto& list = updateLists_[TypeIndex(types_, type)];
    list.push_back(component);
    component->updateIndex_ = static_cast<uint32_t>(list.size());
  }
  newlyEnabled_.clear();
}

template <class F>
void World::CallHook(Component& component, const char* name, const F& call) {
  try {
    call();
  } catch (...) {
    Error(*component.object_, (std::string(component.type_->name) + "::" + name).c_str());
  }
}

void World::Error(const std::string& context) {
  std::string text = "unknown error";
  try {
    // Rethrows the exception being handled to reach its message; with none active, this would
    // terminate the program.
    throw;
  } catch (const std::exception& error) {
    text = error.what();
  } catch (...) {
  }
  text = context + ": " + text;
  if (onError)
    onError(text);
  else
    LogError(text);
}

template <void (Component::*Hook)(), bool ComponentType::*Has>
void World::RunUpdatePass(const char* name) {
  // Components enabled during a pass wait for the next one. A type has one list for all three
  // hooks, and `Has` tells whether it takes part in this pass.
  StartNewComponents();
  for (size_t i = 0; i < updateLists_.size(); ++i) {
    if (updateLists_[i].empty() || !(types_.All()[i]->*Has)) continue;
    for (Component*& component : updateLists_[i])  // never grows during a pass
      if (component) CallHook(*component, name, [&] { (component->*Hook)(); });
  }
}

void World::Frame(float realSeconds) {
  ++frame_;
  realDelta_ = realSeconds;
  realTime_ += realSeconds;
  for (const auto& system : systems_) system->BeginFrame();
  ActivateLoadedScenes();
  // Clamp the frame time, so that game time never runs ahead of physics and lap times don't depend on the frame rate.
  const float frameDelta = std::min(realSeconds * timeScale, maxFrameDelta);
  const double frameTime = time_ + frameDelta;
  constexpr double kRoundingTolerance = 1e-6;  // s
  // Runs as many whole steps as fit and carries the rest over. With steps of 0.02 s, two frames of
  // 0.05 s give 2 steps up to 0.04, then 3 up to 0.10, where the tolerance absorbs rounding. A
  // hook that sets timeScale to 0 ends the loop.
  while (timeScale > 0 && frameTime - physicsTime_ >= physicsStep - kRoundingTolerance) {
    ++step_;
    physicsTime_ += physicsStep;
    time_ = physicsTime_;
    delta_ = physicsStep;
    RunUpdatePass<&Component::Physics, &ComponentType::physics>("Physics");
    for (const auto& system : systems_) system->Simulate(physicsStep);
    ResumeDueTasks(waiting_[Wait::kPhysics], step_);
  }

  time_ = frameTime;
  delta_ = frameDelta;
  for (const auto& system : systems_) system->AfterSteps();
  RunUpdatePass<&Component::Frame, &ComponentType::frame>("Frame");
  ResumeDueTasks(waiting_[Wait::kFrame], frame_);
  for (const auto& system : systems_) system->Animate();
  RunUpdatePass<&Component::AfterFrame, &ComponentType::afterFrame>("AfterFrame");
  for (const auto& system : systems_) system->Layout();
  for (const auto& system : systems_) system->PrepareDraw();
  for (const auto& system : systems_) system->Draw();
  ResumeDueTasks(waiting_[Wait::kEndOfFrame], frame_ + 1);

  while (!destroyedObjects_.empty()) {  // hooks and destructors may destroy more
    for (size_t i = 0; i < destroyedObjects_.size(); ++i) RunDestroyHooks(*destroyedObjects_[i]);
    // The list is moved out before its objects are freed, so a destructor that destroys more
    // appends to a fresh list for the next round.
    std::exchange(destroyedObjects_, {}).clear();
  }
  destroyedComponents_.clear();
  if (!std::exchange(needsCompaction_, false)) return;
  for (auto& list : updateLists_) {
    if (std::erase(list, nullptr) == 0) continue;
    // Erasing shifts entries: [A, null, B] becomes [A, B], and B's index must drop from 3 to 2, or
    // removing B later would clear the wrong entry.
    for (size_t i = 0; i < list.size(); ++i) list[i]->updateIndex_ = static_cast<uint32_t>(i + 1);
  }
}

template <class F>
void World::NotifyAll(const char* name, const F& call) {
  // Handles are collected up front, because a callback may create or destroy components; destroyed
  // ones are skipped and new ones get no call.
  std::vector<Ref<Component>> all;
  for (Component* component : FindAll<Component>()) all.emplace_back(*component);
  for (const Ref<Component>& component : all)
    if (component) CallHook(*component, name, [&] { call(*component); });
}

void World::NotifyFocus(bool focused) {
  NotifyAll("Focus", [=](Component& component) { component.Focus(focused); });
}

void World::NotifyQuit() {
  NotifyAll("Quit", [](Component& component) { component.Quit(); });
}

}  // namespace engine
