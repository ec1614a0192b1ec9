#pragma once
#include "engine/math/Quat.hpp"
#include "engine/render/Material.hpp"
#include "engine/render/Mesh.hpp"

namespace engine {

/// The renderable form of a GlbFile: a node hierarchy with meshes and materials. A material whose name is a path is
/// replaced by that material asset, so that many models can share it.
class ModelFile : public AssetBase {
 public:
  struct Node {
    std::string name;
    int parent = -1;  ///< index of an earlier node; -1 for a root
    Pose pose;        ///< relative to the parent
    Asset<Mesh> mesh;
    std::vector<Asset<Material>> materials;  ///< one per submesh
  };

  std::vector<Node> nodes;
  std::vector<Asset<Material>> materials;

  static void RegisterLoaders(Resources& resources);
  /// Returns null and reports the reason if the file is invalid.
  static Asset<ModelFile> Read(const std::string& bytes, Report& report);

  // The game doesn't use this yet.
  Asset<Material> FindMaterial(std::string_view name) const;

 private:
  void UseMaterialFiles(Resources& resources);
};

}  // namespace engine
