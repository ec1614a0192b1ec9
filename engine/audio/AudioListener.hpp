#pragma once
#include "engine/audio/Motion.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// The ears: placed sounds are heard from here. Of several, the one that was switched on last listens.
class AudioListener : public Component {
 public:
  FIELDS(AudioListener)

  void Enable() override;
  void Disable() override;

 private:
  friend class Sound;
  Motion motion_;
};

}  // namespace engine
