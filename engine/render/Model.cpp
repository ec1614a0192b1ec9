#include "engine/render/Model.hpp"

#include "engine/objects/World.hpp"
#include "engine/render/MeshView.hpp"

namespace engine {

void Model::Build() {
  if (built_ == file) return;
  Object& top = GetObject();
  if (built_)
    for (const ModelFile::Node& node : built_->nodes)
      if (Object* old = node.parent < 0 ? top.Find(node.name) : nullptr) {
        if (top.GetWorld())
          top.GetWorld()->Destroy(*old);
        else
          top.RemoveChild(*old);
      }
  built_ = file;
  if (!file) return;
  std::vector<Object*> made;
  for (const ModelFile::Node& node : file->nodes) {
    Object& parent = node.parent < 0 ? top : *made[static_cast<size_t>(node.parent)];
    Object& child = parent.AddChild(node.name);
    made.push_back(&child);
    child.layer = top.layer;
    child.SetLocalPosition(node.pose.position);
    child.SetLocalRotation(node.pose.rotation);
    child.SetLocalScale(node.pose.scale);
    if (!node.mesh) continue;
    MeshView& view = child.Add<MeshView>();
    view.mesh = node.mesh;
    view.materials = node.materials;
    view.castsShadow = castsShadow;
    for (const Asset<Material>& material : node.materials)
      view.castsShadow = view.castsShadow && !material->transparent;
  }
}

}  // namespace engine
