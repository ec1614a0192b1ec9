#pragma once
#include "engine/audio/ReverbPreset.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// A sphere with a reverb preset. Where zones overlap, the nearest relative to its radius wins.
class ReverbZone : public Component {
 public:
  FIELDS(ReverbZone)
  FIELD(ReverbPreset, preset, ReverbPreset::None);
  FIELD(float, radius, 15);  ///< m around its object

  void Enable() override;
  void Disable() override;
};

}  // namespace engine
