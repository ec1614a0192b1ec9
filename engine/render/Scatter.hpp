#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/ModelFile.hpp"

namespace engine {

/// The transform of one instance, relative to the Scatter's object.
struct ScatterInstance {
  Vec3 position;
  float yaw = 0;  ///< degrees, clockwise from above
  float scale = 1;
  bool operator==(const ScatterInstance&) const = default;
};

/// Serialized as [x, y, z, yaw, scale].
template <>
struct Codec<ScatterInstance> {
  static constexpr const char* kName = "five numbers: [x, y, z, yaw, scale]";
  static bool Read(const Value& from, ScatterInstance& to, Loader& loader);
  static void Write(const ScatterInstance& from, Value& to);
};

/// Draws many instances of one model (trees, lamp posts) with distance LOD and grid-based culling. The model's nodes
/// are its LODs, finest first, each named by the distance in metres up to which it is used. A name that ends in "card"
/// is a billboard impostor, and the node "shadow" is the shadow caster.
class Scatter : public Drawable {
 public:
  FIELDS_FROM(Scatter, Drawable)
  FIELD(Asset<ModelFile>, model);
  FIELD(std::vector<ScatterInstance>, places);

  void Enable() override;
  void Draw(DrawList& list) override;
  void Changed() { cells_.clear(); }  ///< call after changing the fields

 private:
  /// The instances of one grid cell, culled together by their bounding sphere.
  struct Cell {
    Vec3 centre;
    float radius;
    std::vector<Pose> instances;
  };
  struct Lod {
    const ModelFile::Node* node;
    float maxDistance;  ///< m
    bool isBillboard;
  };
  void BuildCells();
  void DrawInstance(DrawList& list, Pose instance) const;
  std::vector<Cell> cells_;
  std::vector<Lod> lods_;
  float maxScale_ = 0;  ///< largest scale of any instance
  const ModelFile::Node* shadowNode_ = nullptr;
};

}  // namespace engine
