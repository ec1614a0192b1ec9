#pragma once
#include "engine/render/PostEffects.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/flow/IRaceSceneComponent.hpp"

namespace gameplay {

/// Creates the race camera and binds it to the player's car and to race control. Its post effects follow the settings.
class RaceCameraComponent : public IRaceSceneComponent {
 public:
  void InitEntity() override;

  engine::Ref<QVS_Camera> qvsCamera;

 private:
  void RefreshQualitySetting(const framework::MessageParams& params = {});

  engine::Ref<engine::PostEffects> effects_;
};

}  // namespace gameplay
