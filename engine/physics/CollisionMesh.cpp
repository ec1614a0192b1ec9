/*
 * Flattens a GLB model into one triangle list and remembers which range of it each node covers.
 * Read fills the list and the ranges, Make takes a list without nodes, and neither changes
 * afterwards. Vertices copies ranges out by name, and GetTriangleMesh builds and caches the
 * collision structures from that copy.
 */
#include "engine/physics/CollisionMesh.hpp"

#include <algorithm>

#include "engine/assets/GlbFile.hpp"

namespace engine {

Asset<CollisionMesh> CollisionMesh::Read(const std::string& bytes, Report& report, Resources&) {
  const std::optional<GlbFile> file = GlbFile::Read(bytes, report);
  if (!file) return nullptr;
  auto mesh = std::make_shared<CollisionMesh>();
  std::vector<Vec3>& vertices = mesh->vertices_;
  for (const GlbFile::Node& node : file->nodes) {
    const size_t first = vertices.size();
    if (node.mesh >= 0)
      for (const GlbFile::Primitive& primitive : file->meshes[node.mesh].primitives)
        for (const uint32_t index : primitive.indices)
          vertices.push_back(node.ToModelSpace(primitive.positions[index]));
    // Starts with the node's own vertices; each later descendant moves the end. This needs parents
    // to come before their children. A parent without a mesh starts as 0 to 0 and becomes 0 to 3
    // after a child with one triangle.
    mesh->nodes_.push_back({node.name, first, vertices.size()});
    // Nodes come in depth-first order, so a subtree's vertices are contiguous.
    for (int ancestor = node.parent; ancestor >= 0; ancestor = file->nodes[ancestor].parent)
      mesh->nodes_[ancestor].end = vertices.size();
  }
  return mesh;
}

Asset<CollisionMesh> CollisionMesh::Make(std::vector<Vec3> vertices) {
  auto mesh = std::make_shared<CollisionMesh>();
  mesh->vertices_ = std::move(vertices);
  return mesh;
}

bool CollisionMesh::Has(const std::string& part) const {
  return part.empty() ||
         std::any_of(nodes_.begin(), nodes_.end(), [&](const NodeRange& node) { return node.name == part; });
}

// Nodes that share the name all contribute, in file order; an unknown name gives an empty list.
std::vector<Vec3> CollisionMesh::Vertices(const std::string& part) const {
  if (part.empty()) return vertices_;
  std::vector<Vec3> selected;
  for (const NodeRange& node : nodes_)
    if (node.name == part)
      selected.insert(selected.end(), vertices_.begin() + static_cast<std::ptrdiff_t>(node.first),
                      vertices_.begin() + static_cast<std::ptrdiff_t>(node.end));
  return selected;
}

std::shared_ptr<const CollisionMesh::TriangleMesh> CollisionMesh::GetTriangleMesh(const std::string& part) {
  // Held during the build too, so two threads asking for the same part build it once.
  const std::lock_guard lock(mutex_);
  std::shared_ptr<const TriangleMesh>& triangleMesh = triangleMeshes_[part];
  if (!triangleMesh) triangleMesh = std::make_shared<const TriangleMesh>(Vertices(part));
  return triangleMesh;
}

}  // namespace engine
