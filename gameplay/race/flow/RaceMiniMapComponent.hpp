#pragma once
#include <vector>

#include "engine/render/Camera.hpp"
#include "framework/screens/EntityBase.hpp"
#include "gameplay/race/flow/IRaceSceneComponent.hpp"

namespace gameplay {

/// Gives its object's MeshView a flat regular polygon that faces up: the shape of a marker.
class MiniMapShape : public engine::Component {
 public:
  FIELDS(MiniMapShape)
  FIELD(int, sides, 20);
  FIELD(float, radius, 1);
  void Wake() override;
};

/// Hangs above the player's car, turns with it, and climbs with its speed.
class RaceMiniMapCameraEntity : public framework::EntityBase {
 public:
  RaceMiniMapCameraEntity();
  void Update(float deltaTime) override;

  Bound<engine::Camera> currentCamera{this, "Camera"};

 private:
  bool isFollowing_ = false;
};

/// The marker of one car. It grows with the camera's height, so that it keeps its size on the map.
class RaceMiniMapIndicatorEntity : public framework::EntityBase {
 public:
  RaceMiniMapIndicatorEntity();
  void Init(engine::Object& car, bool isPlayer, int index);
  void Update(float deltaTime) override;

 private:
  engine::Ref<engine::Object> car_;
  Bound<engine::Object> playerShape{this, "PlayerIndicator_Transform"};
  Bound<engine::Object> aiShape{this, "AIIndicator_Transform"};
};

/// The minimap: a second camera renders the marker layer, where each track has its outline, into a texture.
class RaceMiniMapComponent : public IRaceSceneComponent {
 public:
  void InitEntity() override;
  void Update(float deltaTime) override;
  void OnSceneReadyToDispose() override;

  void CreateMiniMapIndicator(engine::Object& car, bool isPlayer);
  engine::Asset<engine::Picture> Picture() const;

 private:
  framework::EntityRef<RaceMiniMapCameraEntity> miniMapCameraEntity_;
  std::vector<framework::EntityRef<RaceMiniMapIndicatorEntity>> indicatorList_;
};

}  // namespace gameplay
