/*
 * Turns a file's flat node list into a tree of child objects. It remembers the file it last built,
 * so a repeated Build returns early and a different file first removes the old top-level nodes.
 */
#include "engine/render/Model.hpp"

#include "engine/objects/World.hpp"
#include "engine/render/MeshView.hpp"

namespace engine {

void Model::Build() {
  if (built_ == file) return;
  Object& root = GetObject();
  if (built_)
    for (const ModelFile::Node& node : built_->nodes)
      if (Object* old = node.parent < 0 ? root.Find(node.name) : nullptr) {
        if (root.GetWorld())
          root.GetWorld()->Destroy(*old);
        else
          root.RemoveChild(*old);
      }
  built_ = file;
  if (!file) return;
  std::vector<Object*> objects;
  for (const ModelFile::Node& node : file->nodes) {
    // A parent must precede its children in the file, as its index is looked up among the objects
    // made so far.
    Object& parent = node.parent < 0 ? root : *objects[static_cast<size_t>(node.parent)];
    Object& child = parent.AddChild(node.name);
    objects.push_back(&child);
    child.layer = root.layer;
    child.SetLocalPosition(node.pose.position);
    child.SetLocalRotation(node.pose.rotation);
    child.SetLocalScale(node.pose.scale);
    if (!node.mesh) continue;
    MeshView& view = child.Add<MeshView>();
    view.mesh = node.mesh;
    view.materials = node.materials;
    view.castsShadow = castsShadow;
    // One transparent material stops the whole mesh from casting a shadow.
    for (const Asset<Material>& material : node.materials)
      view.castsShadow = view.castsShadow && !material->transparent;
  }
}

}  // namespace engine
