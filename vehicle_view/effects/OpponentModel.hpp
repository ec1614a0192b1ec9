#pragma once
#include "engine/objects/Component.hpp"
#include "engine/render/ModelFile.hpp"

namespace vehicle_view {

/// Beside a car's Model: shows opponents by a lighter file with the same outline. Its objects take the place of those
/// with the same names, painted as they were; what has no match there is hidden.
class OpponentModel : public engine::Component {
 public:
  FIELDS(OpponentModel)
  FIELD(engine::Asset<engine::ModelFile>, file);

  void Start() override;  ///< when the race has said who is the player
};

}  // namespace vehicle_view
