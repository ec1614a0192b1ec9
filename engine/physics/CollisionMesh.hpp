#pragma once
#include <map>
#include <memory>
#include <mutex>

#include "engine/assets/Resources.hpp"
#include "engine/physics/SurfaceEdges.hpp"
#include "engine/physics/TriangleTree.hpp"

namespace engine {

/// The triangles of a model, for colliders. A part is a named node of the file with all that lies below it.
class CollisionMesh : public AssetBase {
 public:
  /// What bodies and rays meet.
  struct Surface {
    explicit Surface(std::vector<Vec3> triangles) : corners(std::move(triangles)), tree(corners), edges(corners) {}
    std::vector<Vec3> corners;  ///< three for each triangle
    TriangleTree tree;
    SurfaceEdges edges;
  };

  /// Of a GLB file.
  static Asset<CollisionMesh> Read(const std::string& bytes, Report& report, Resources& resources);
  static Asset<CollisionMesh> Make(std::vector<Vec3> corners);

  bool Has(const std::string& part) const;
  /// Three corners for each triangle; all of them when `part` is empty.
  std::vector<Vec3> Corners(const std::string& part) const;
  /// Made at the first call, which takes a while for a track: call it while a scene loads.
  std::shared_ptr<const Surface> GetSurface(const std::string& part);

 private:
  struct Part {
    std::string name;
    size_t first, end;
  };
  friend class GlbReader;

  std::vector<Vec3> corners_;
  std::vector<Part> parts_;
  std::mutex mutex_;
  std::map<std::string, std::shared_ptr<const Surface>> surfaces_;
};

}  // namespace engine
