#pragma once
#include "engine/objects/Object.hpp"

namespace vehicle_sim {

/// The places behind the line from which a race starts.
class QVAICore_StartGrid : public engine::Component {
 public:
  FIELDS(QVAICore_StartGrid)
  /// The first place first. One that found no room is empty.
  FIELD(std::vector<engine::Ref<engine::Object>>, trPositions);
};

}  // namespace vehicle_sim
