#pragma once
#include "engine/math/Quat.hpp"
#include "engine/render/Material.hpp"
#include "engine/render/Mesh.hpp"

namespace engine {

/// A GLB file: a tree of named places with meshes. Files count x to the left; here it is turned to the right. A
/// material whose name is a path is the one of that file, which many models can share.
class ModelFile : public AssetBase {
 public:
  struct Node {
    std::string name;
    int parent = -1;  ///< always stands before its children; -1: the top
    Pose pose;        ///< as seen from the parent
    Asset<Mesh> mesh;
    std::vector<Asset<Material>> materials;  ///< one for each part of the mesh
  };

  std::vector<Node> nodes;
  std::vector<Asset<Material>> materials;

  static void RegisterLoaders(Resources& resources);
  /// None, with the reason in the report, when the file is broken.
  static Asset<ModelFile> Read(const std::string& bytes, Report& report);
  Asset<Material> FindMaterial(std::string_view name) const;

 private:
  void UseMaterialFiles(Resources& resources);
};

}  // namespace engine
