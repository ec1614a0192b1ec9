#pragma once
#include "engine/objects/Component.hpp"
#include "engine/render/ModelFile.hpp"

namespace vehicle_view {

/// Level of detail (LOD) for opponents: swaps each mesh for the one of the same name in a low-polygon file, keeps the
/// paint, and hides meshes without a match, except for the driver and the suspension.
class OpponentModel : public engine::Component {
 public:
  FIELDS(OpponentModel)
  FIELD(engine::Asset<engine::ModelFile>, file);

  void Start() override;  ///< isPlayer is known by then
};

}  // namespace vehicle_view
