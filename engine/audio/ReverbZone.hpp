#pragma once
#include "engine/audio/ReverbPreset.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// A place that answers to sound. While the listener is in several, the nearest one counts.
class ReverbZone : public Component {
 public:
  FIELDS(ReverbZone)
  FIELD(ReverbPreset, preset, ReverbPreset::None);
  FIELD(float, radius, 15);  ///< m around its object

  void Enable() override;
  void Disable() override;
};

}  // namespace engine
