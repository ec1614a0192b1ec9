#pragma once
#include "engine/objects/Object.hpp"

namespace vehicle_sim {

/// The starting grid behind the line.
class QVAICore_StartGrid : public engine::Component {
 public:
  FIELDS(QVAICore_StartGrid)
  /// Pole position first. A slot that didn't fit on the path is null.
  FIELD(std::vector<engine::Ref<engine::Object>>, trPositions);
};

}  // namespace vehicle_sim
