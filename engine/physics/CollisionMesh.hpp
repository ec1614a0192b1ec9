#pragma once
#include <map>
#include <memory>
#include <mutex>

#include "engine/assets/Resources.hpp"
#include "engine/physics/ActiveEdges.hpp"
#include "engine/physics/TriangleBvh.hpp"

namespace engine {

/// The triangles of a model, for colliders. A `part` selects a named node of the model and all its descendants.
class CollisionMesh : public AssetBase {
 public:
  /// A static triangle mesh with its acceleration structures.
  struct TriangleMesh {
    explicit TriangleMesh(std::vector<Vec3> triangles)
        : vertices(std::move(triangles)), bvh(vertices), edges(vertices) {}
    std::vector<Vec3> vertices;  ///< three per triangle
    TriangleBvh bvh;
    ActiveEdges edges;
  };

  /// Loads a GLB file.
  static Asset<CollisionMesh> Read(const std::string& bytes, Report& report, Resources& resources);
  static Asset<CollisionMesh> Make(std::vector<Vec3> vertices);

  bool Has(const std::string& part) const;
  /// The part's triangle list, three vertices per triangle; the whole model if `part` is empty.
  std::vector<Vec3> Vertices(const std::string& part) const;
  /// Built on first use and cached. That is slow for a track, so call it while the scene loads.
  std::shared_ptr<const TriangleMesh> GetTriangleMesh(const std::string& part);

 private:
  struct NodeRange {
    std::string name;
    size_t first;  ///< vertex range
    size_t end;
  };

  std::vector<Vec3> vertices_;
  std::vector<NodeRange> nodes_;
  std::mutex mutex_;
  std::map<std::string, std::shared_ptr<const TriangleMesh>> triangleMeshes_;
};

}  // namespace engine
