/*
 * Implements the scene graph's nodes together with the slots behind handles, cached world
 * transforms and deep copies. A slot holds a pointer to its target and a generation that rises
 * when it is freed, so a stale handle can be recognized. Without a world, an object edits its own
 * lists directly; within one, creation, adoption and removal are passed to the world. Reading a
 * transform caches it along the whole parent chain, and a change clears it again in the children
 * that joined their parent's list.
 */
#include "engine/objects/Object.hpp"

#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/core/Log.hpp"
#include "engine/objects/World.hpp"

namespace engine {

namespace {

// Free slots are chained through their own target field. Each thread has a list of its own, so
// taking and freeing need no lock until the list runs out.
thread_local Slot* freeSlots = nullptr;  ///< a linked list

struct SlotStore {
  std::mutex mutex;
  std::vector<std::unique_ptr<Slot[]>> chunks;  ///< never freed: handles may outlive everything
  std::vector<Slot*> unused;                    ///< the lists of threads that have ended

  static SlotStore& Instance() {
    // Never deleted, so that slots can still be returned while threads or static objects are being
    // torn down.
    static auto& store = *new SlotStore;
    return store;
  }
};

/// Files are loaded on many short-lived threads, each of which would lose the rest of its chunk.
struct ReturnSlotsAtThreadEnd {
  ~ReturnSlotsAtThreadEnd() {
    SlotStore& store = SlotStore::Instance();
    const std::lock_guard lock(store.mutex);
    if (freeSlots) store.unused.push_back(std::exchange(freeSlots, nullptr));
  }
};

Slot* FindFreeSlots() {
  // Passing this declaration registers the destructor for this thread, so a thread that takes
  // slots from the store gives its remaining ones back.
  [[maybe_unused]] static thread_local const ReturnSlotsAtThreadEnd returnSlots;
  SlotStore& store = SlotStore::Instance();
  const std::lock_guard lock(store.mutex);
  if (!store.unused.empty()) {
    Slot* list = store.unused.back();
    store.unused.pop_back();
    return list;
  }
  constexpr int kChunkSize = 1024;
  Slot* chunk = store.chunks.emplace_back(new Slot[kChunkSize]).get();
  for (int i = 0; i < kChunkSize; ++i) chunk[i].target = i + 1 < kChunkSize ? &chunk[i + 1] : nullptr;
  return chunk;
}

}  // namespace

Slot* TakeSlot(void* target) {
  if (!freeSlots) freeSlots = FindFreeSlots();
  Slot* slot = freeSlots;
  // While the slot was free, target held the next free one, so it has to be read before it is
  // overwritten. The generation is kept, or old handles would match again.
  freeSlots = static_cast<Slot*>(slot->target);
  slot->target = target;
  return slot;
}

// The slot joins the freeing thread's list, whichever thread took it. Clearing the caller's
// pointer makes a second call do nothing, so a slot can be released before the destructor runs.
void FreeSlot(Slot*& slot) {
  if (!slot) return;
  ++slot->generation;
  slot->target = freeSlots;
  freeSlots = slot;
  slot = nullptr;
}

Component::~Component() {
  FreeSlot(slot_);
}

Object::~Object() {
  FreeSlot(slot_);
}

size_t ComponentType::NextId() {
  static std::atomic<size_t> count = 0;
  return count++;
}

void Component::SetEnabled(bool enabled) {
  enabled_ = enabled;
  if (object_->world_) object_->world_->Refresh(*this);
}

void Component::SuspendUpdates() {
  GetWorld().RemoveFromUpdates(*this);
}

void Component::ResumeUpdates() {
  if (on_ && !updateIndex_) GetWorld().newlyEnabled_.push_back(*this);
}

const ComponentType* ComponentTypes::Find(std::string_view name) const {
  for (const ComponentType* type : all_)
    if (name == type->name) return type;
  return nullptr;
}

// ---- components ----

Component& Object::Add(const ComponentType& type) {
  ENGINE_ASSERT(type.make);  // the type must be registered in ComponentTypes
  Component& component = *components_.emplace_back(type.make());
  // Both must be set before Refresh, which may run hooks that ask for the object.
  component.object_ = this;
  component.type_ = &type;
  if (world_) world_->Refresh(component);
  return component;
}

void Object::Remove(Component& component) {
  const auto found = std::find_if(components_.begin(), components_.end(),
                                  [&](const auto& candidate) { return candidate.get() == &component; });
  if (found == components_.end()) return;
  // Taken out of the list before the world destroys it, because its hooks may themselves search or
  // remove components of this object. Without a world it dies at the end of this function.
  std::unique_ptr<Component> removed = std::move(*found);
  components_.erase(found);
  if (world_) world_->DestroyComponent(std::move(removed));
}

// ---- hierarchy ----

Object& Object::AddChild(std::string childName) {
  if (world_) return world_->Create(std::move(childName), this);
  Object& child = *children_.emplace_back(std::make_unique<Object>());
  child.name = std::move(childName);
  child.parent_ = this;
  for (const auto& parentComponent : components_)
    if (parentComponent->type_->inheritedByChildren) child.Add(*parentComponent->type_);
  return child;
}

Object& Object::AddCopy(const Object& original, std::string childName) {
  // The copy is complete before it is attached, so the original may be this object or one of its
  // ancestors.
  std::unique_ptr<Object> copy = CopyTree(original);
  copy->name = std::move(childName);
  if (world_) return world_->Adopt(std::move(copy), this);
  copy->parent_ = this;
  return *children_.emplace_back(std::move(copy));
}

void Object::RemoveChild(Object& child) {
  ENGINE_ASSERT(!world_);
  // Otherwise the list of cached children could keep a pointer to a deleted object.
  child.UnlinkFromParent();
  std::erase_if(children_, [&](const auto& candidate) { return candidate.get() == &child; });
}

// At child 'Body', the path 'Body/Wheel' continues below it with 'Wheel'. If that fails, later
// siblings are tried, so two children may share a name.
Object* Object::Find(std::string_view path) const {
  for (const auto& child : children_) {
    if (path == child->name) return child.get();
    if (path.size() > child->name.size() && path[child->name.size()] == '/' && path.starts_with(child->name))
      if (Object* found = child->Find(path.substr(child->name.size() + 1))) return found;
  }
  return nullptr;
}

std::string Object::PathFrom(const Object* root) const {
  if (this == root) return ".";
  return parent_ && parent_ != root ? parent_->PathFrom(root) + "/" + name : name;
}

bool Object::IsDescendantOf(const Object& other) const {
  for (const Object* ancestor = parent_; ancestor; ancestor = ancestor->parent_)
    if (ancestor == &other) return true;
  return false;
}

void Object::SetParent(Object* parent, Keep keep) {
  // An object placed under itself or its own descendant would form a cycle, and walks up the
  // parents would never end.
  ENGINE_ASSERT(parent != this && !(parent && parent->IsDescendantOf(*this)));
  ENGINE_ASSERT(world_ && (!parent || parent->world_ == world_));
  if (destroyed_) return;
  if (parent && parent->destroyed_) return world_->Destroy(*this);
  const Pose worldPose = GetPose();
  auto& siblings = world_->SiblingsOf(*this);
  const auto found =
      std::find_if(siblings.begin(), siblings.end(), [this](const auto& sibling) { return sibling.get() == this; });
  std::unique_ptr<Object> self = std::move(*found);
  siblings.erase(found);
  // Must come before parent_ changes, since it searches the old parent's list.
  UnlinkFromParent();
  parent_ = parent;
  world_->SiblingsOf(*this).push_back(std::move(self));
  if (keep == Keep::None) {
    localPosition_ = {};
    localRotation_ = {};
    localScale_ = Vec3::kOne;
  } else if (keep == Keep::World) {
    const Pose parentPose = parent ? parent->GetPose() : Pose{};
    localPosition_ = parentPose.ToLocal(worldPose.position);
    localRotation_ = (parentPose.rotation.Inverse() * worldPose.rotation).Normalized();
    // A world scale of 4 under a parent scale of 2 gives a local scale of 2.
    localScale_ = worldPose.scale / parentPose.scale;
  }
  InvalidatePose();
  world_->Refresh(*this);
}

int Object::SiblingIndex() const {
  const auto& siblings = parent_ ? parent_->children_ : world_->roots_;
  const auto found =
      std::find_if(siblings.begin(), siblings.end(), [this](const auto& sibling) { return sibling.get() == this; });
  return static_cast<int>(found - siblings.begin());
}

void Object::SetSiblingIndex(int index) {
  if (destroyed_) return;  // already detached from its siblings
  auto& siblings = parent_ ? parent_->children_ : world_->roots_;
  const auto from = siblings.begin() + SiblingIndex();
  const auto to = siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
  // Moving index 0 to 2 in A B C D gives B C A D; the others keep their order.
  if (from < to)
    std::rotate(from, from + 1, to + 1);
  else
    std::rotate(to, from, from + 1);
}

void Object::SetActive(bool on) {
  if (std::exchange(active_, on) != on && world_) world_->Refresh(*this);
}

// ---- transform ----

void Object::InvalidatePose() const {
  ++poseVersion_;
  poseCached_ = false;
  // The list is emptied as it is walked; a child joins again when its pose is next read.
  for (const Object* child = std::exchange(firstCachedChild_, nullptr); child; child = child->nextCachedSibling_) {
    child->isLinked_ = false;
    child->InvalidatePose();
  }
}

void Object::CachePose() const {
  const Pose local{localPosition_, localRotation_, localScale_};
  pose_ = parent_ ? parent_->GetPose() * local : local;
  poseCached_ = true;
  // Linking twice would make the list point back into itself.
  if (!parent_ || isLinked_ || destroyed_) return;
  isLinked_ = true;
  nextCachedSibling_ = std::exchange(parent_->firstCachedChild_, this);
}

void Object::UnlinkFromParent() {
  if (!std::exchange(isLinked_, false)) return;
  // Walks the links themselves rather than the nodes, so the first child needs no special case.
  const Object** link = &parent_->firstCachedChild_;
  while (*link != this) link = &(*link)->nextCachedSibling_;
  *link = nextCachedSibling_;
}

void Object::SetLocalPosition(const Vec3& position) {
  localPosition_ = position;
  InvalidatePose();
}

void Object::SetLocalRotation(const Quat& rotation) {
  localRotation_ = rotation.Normalized();
  InvalidatePose();
}

void Object::SetLocalScale(const Vec3& scale) {
  localScale_ = scale;
  InvalidatePose();
}

void Object::SetPosition(const Vec3& position) {
  SetLocalPosition(parent_ ? parent_->ToLocal(position) : position);
}

void Object::SetRotation(const Quat& rotation) {
  SetLocalRotation(parent_ ? parent_->Rotation().Inverse() * rotation : rotation);
}

void Object::SetPositionAndRotation(const Vec3& position, const Quat& rotation) {
  // Written directly, so that SetRotation invalidates the cached poses once for both changes.
  localPosition_ = parent_ ? parent_->ToLocal(position) : position;
  SetRotation(rotation);
}

// ---- copies ----

std::unique_ptr<Object> CopyTree(const Object& original) {
  struct Copier {
    CopyMap copies;
    std::vector<Component*> withReferences;

    std::unique_ptr<Object> Copy(const Object& from) {
      auto to = std::make_unique<Object>();
      FieldsOf<Object>().Copy(to.get(), &from);
      copies.Add(from, *to);
      to->components_.reserve(from.components_.size());
      for (const auto& component : from.components_) {
        const ComponentType& type = *component->type_;
        Component& copy = to->Add(type);
        type.fields->Copy(&copy, component.get());
        copy.enabled_ = component->enabled_;
        copies.Add(*component, copy);
        if (type.fields->HoldsReferences()) withReferences.push_back(&copy);
      }
      to->children_.reserve(from.children_.size());
      // Not AddChild, which would add inherited components that the copied child brings along
      // anyway.
      for (const auto& child : from.children_) to->children_.emplace_back(Copy(*child))->parent_ = to.get();
      return to;
    }
  } copier;
  std::unique_ptr<Object> copy = copier.Copy(original);
  // Only now does each object of the subtree have its copy, and a reference may point to one
  // copied late.
  for (Component* component : copier.withReferences) component->type_->fields->Remap(component, copier.copies);
  return copy;
}

}  // namespace engine
