#include "engine/objects/Object.hpp"

#include <mutex>

#include "engine/objects/World.hpp"

namespace engine {

namespace {
thread_local Slot* freeSlots = nullptr;
}

Slot* TakeSlot(void* target) {
  if (!freeSlots) {
    static std::mutex mutex;
    static auto& chunks = *new std::vector<std::unique_ptr<Slot[]>>;  // never freed: handles may outlive everything
    constexpr int kChunk = 1024;
    const std::lock_guard lock(mutex);
    Slot* chunk = chunks.emplace_back(new Slot[kChunk]).get();
    for (int i = 0; i < kChunk; ++i) chunk[i].target = i + 1 < kChunk ? &chunk[i + 1] : nullptr;
    freeSlots = chunk;
  }
  Slot* slot = freeSlots;
  freeSlots = static_cast<Slot*>(slot->target);
  slot->target = target;
  return slot;
}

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

World& Component::GetWorld() const {
  return *object_->world_;
}

void Component::SetEnabled(bool enabled) {
  enabled_ = enabled;
  if (object_->world_) object_->world_->Refresh(*this);
}

Component& Object::Add(const ComponentType& type) {
  Component& component = *components_.emplace_back(type.make());
  component.object_ = this;
  component.type_ = &type;
  if (world_) world_->Refresh(component);
  return component;
}

Object& Object::AddChild(std::string childName) {
  if (world_) return world_->Create(std::move(childName), this);
  Object& child = *children_.emplace_back(std::make_unique<Object>());
  child.name = std::move(childName);
  child.parent_ = this;
  return child;
}

Object& Object::AddCopy(const Object& original, std::string childName) {
  std::unique_ptr<Object> copy = CopyTree(original);
  copy->name = std::move(childName);
  if (world_) return world_->Adopt(std::move(copy), this);
  copy->parent_ = this;
  return *children_.emplace_back(std::move(copy));
}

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

void Object::SetActive(bool on) {
  active = on;
  if (world_) world_->Refresh(*this);
}

const ComponentType* ComponentTypes::Find(std::string_view name) const {
  for (const ComponentType* type : all_)
    if (name == type->name) return type;
  return nullptr;
}

std::unique_ptr<Object> CopyTree(const Object& original) {
  CopyMap copies;
  struct Copier {
    CopyMap& copies;
    std::vector<Component*> referring;

    std::unique_ptr<Object> Copy(const Object& from) {
      auto to = std::make_unique<Object>();
      FieldsOf<Object>().Copy(to.get(), &from);
      copies.Note(from, *to);
      to->components_.reserve(from.components_.size());
      for (const auto& component : from.components_) {
        const ComponentType& type = *component->type_;
        Component& copy = to->Add(type);
        type.fields->Copy(&copy, component.get());
        copy.enabled_ = component->enabled_;
        copies.Note(*component, copy);
        if (type.fields->HoldsReferences()) referring.push_back(&copy);
      }
      to->children_.reserve(from.children_.size());
      for (const auto& child : from.children_) to->children_.emplace_back(Copy(*child))->parent_ = to.get();
      return to;
    }
  } copier{copies, {}};
  std::unique_ptr<Object> copy = copier.Copy(original);
  for (Component* component : copier.referring) component->type_->fields->Remap(component, copies);
  return copy;
}

bool Codec<Vec3>::Read(const Value& from, Vec3& to, Loader& loader) {
  return from.kind == Value::kList && from.items.size() == 3 && Codec<float>::Read(from.items[0], to.x, loader) &&
         Codec<float>::Read(from.items[1], to.y, loader) && Codec<float>::Read(from.items[2], to.z, loader);
}
void Codec<Vec3>::Write(const Vec3& from, Value& to) {
  to.kind = Value::kList;
  for (float part : {from.x, from.y, from.z}) Codec<float>::Write(part, to.items.emplace_back());
}

}  // namespace engine
