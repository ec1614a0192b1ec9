#pragma once
#include "vehicle_view/sound/VehicleSounds.hpp"

namespace vehicle_view {

class LayeredEngineSound;

/// Crossfade table of one engine's clips, stored beside them as "layers". In absolute rpm, so it fits every car.
class EngineLayers : public AssetBase {
 public:
  FIELDS(EngineLayers)
  FIELD(float, base, 2205);          ///< rpm at which the recordings play at pitch 1, all of them
  FIELD(std::vector<float>, clips);  ///< rpm at which idle, low, med and high sound alone
  FIELD(std::vector<Vec3>, levels);  ///< rpm, and the loudness there with the throttle open and closed

  static Asset<EngineLayers> Read(const std::string& bytes, Report& report, Resources& resources);

  /// Sets the sound's curves and pitch for its `maxRPMLimit`.
  void Tune(LayeredEngineSound& sound) const;
};

}  // namespace vehicle_view
