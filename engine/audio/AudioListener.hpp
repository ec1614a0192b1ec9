#pragma once
#include "engine/audio/VelocityEstimator.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// The point from which 3D sounds are heard. The most recently enabled listener is the active one.
class AudioListener : public Component {
 public:
  FIELDS(AudioListener)

  void Enable() override;
  void Disable() override;

 private:
  friend class Sound;
  VelocityEstimator motion_;
};

}  // namespace engine
