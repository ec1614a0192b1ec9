/*
 * Draws a live map of the race from above: a second camera renders into a picture, and each
 * registered car has a marker that follows it. An update first decides whether the camera renders,
 * then moves the camera, then the markers. That order matters, because the camera writes its
 * height into RaceSceneModel and the markers take their scale from it. Without a camera entity,
 * updates do nothing and Picture returns null.
 */
#include "gameplay/race/flow/RaceMiniMapComponent.hpp"

#include <map>

#include "engine/render/MeshView.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"

namespace gameplay {

using engine::Quat;
using engine::Vec3;

// Keeps only the turn about the vertical, so that a car on a slope or in a roll doesn't tilt the
// map or its marker. A nose along +x gives atan2(1, 0), which is 90 degrees.
static Quat HeadingOf(const engine::Object& car) {
  const Vec3 forward = car.Rotation() * Vec3::kForward;
  constexpr float kDegreesPerRadian = 180 / std::numbers::pi_v<float>;
  return Quat::AxisAngle(Vec3::kUp, std::atan2(forward.x, forward.z) * kDegreesPerRadian);
}

// Sets the corners round the up axis and fills the polygon as a fan from corner 0: 4 sides give
// the triangles 0 1 2 and 0 2 3. With fewer than 3 sides there are no triangles.
static engine::Asset<engine::Mesh> NewPolygon(int sides, float radius) {
  auto mesh = std::make_shared<engine::Mesh>();
  for (int i = 0; i < sides; ++i) {
    const Quat rotation = Quat::AxisAngle(Vec3::kUp, 360.0f * static_cast<float>(i) / static_cast<float>(sides));
    mesh->vertices.push_back({rotation * Vec3::kForward * radius, Vec3::kUp, {}});
  }
  for (uint32_t i = 2; i < mesh->vertices.size(); ++i) mesh->indices.insert(mesh->indices.end(), {0, i - 1, i});
  mesh->submeshes.push_back({0, static_cast<uint32_t>(mesh->indices.size())});
  mesh->Changed();
  return mesh;
}

void MiniMapShape::Wake() {
  // Equal shapes share their mesh, so that the markers of all cars are drawn together.
  static std::map<std::pair<int, float>, std::weak_ptr<engine::Mesh>> meshes;
  // The map holds its meshes weakly: one goes with the last view that uses it, and the next Wake
  // with the same sides and radius builds it anew.
  std::weak_ptr<engine::Mesh>& shared = meshes[{sides, radius}];
  engine::Asset<engine::Mesh> mesh = shared.lock();
  if (!mesh) mesh = NewPolygon(sides, radius);
  shared = mesh;
  GetObject().GetOrAdd<engine::MeshView>().mesh = mesh;
}

// ---- the camera ----

RaceMiniMapCameraEntity::RaceMiniMapCameraEntity() : EntityBase(framework::PrefabPathConst::RaceMiniMapCameraEntity) {}

void RaceMiniMapCameraEntity::Update(float deltaTime) {
  constexpr float kMinHeight = 250;  // m
  constexpr float kMaxHeight = 700;
  constexpr float kMaxHeightSpeedMph = 500;
  constexpr float kTurnEasing = 0.05f;  // per frame of 1/60 s
  RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.PlayerVehicle) return;
  const float speed = static_cast<float>(HUDSpeedometerModel::Instance().SpeedMPH());
  // At 250 mph the camera is halfway up, at 475 m; from 500 mph on it stays at 700 m.
  const float height = engine::Lerp(kMinHeight, kMaxHeight, engine::Clamp01(speed / kMaxHeightSpeedMph));
  const bool wasFollowing = std::exchange(isFollowing_, true);
  // The first update takes the car's heading at once, or the map would swing round at the start.
  // Later the share depends on the time passed: two frames' worth gives 1 - 0.95² = 0.0975, as
  // much as two single frames would.
  const float easing = wasFollowing ? 1 - std::pow(1 - kTurnEasing, engine::FramesIn(deltaTime)) : 1;
  gameObject->SetPositionAndRotation(race.PlayerVehicle->Position() + Vec3::kUp * height,
                                     Slerp(gameObject->Rotation(), HeadingOf(*race.PlayerVehicle), easing));
  race.UpdateCameraHeight(height);
}

// ---- a marker ----

RaceMiniMapIndicatorEntity::RaceMiniMapIndicatorEntity()
    : EntityBase(framework::PrefabPathConst::RaceMiniMapIndicatorEntity) {}

void RaceMiniMapIndicatorEntity::Init(engine::Object& car, bool isPlayer, int index) {
  constexpr float kStep = 2;  // m lower for each later car, against z-fighting
  constexpr int kLevels = 8;  // then they would sink below the track's outline
  car_ = car;
  playerShape->SetActive(isPlayer);
  aiShape->SetActive(!isPlayer);
  // Index 7 lies 14 m lower, index 8 is level with index 0 again. The step is taken off the
  // present position, so a second Init would lower the marker further.
  aiShape->SetLocalPosition(aiShape->LocalPosition() - Vec3::kUp * (kStep * static_cast<float>(index % kLevels)));
}

void RaceMiniMapIndicatorEntity::Update(float /*deltaTime*/) {
  constexpr float kScalePerHeight = 0.2f;
  constexpr float kAIScale = 0.75f;
  if (!car_) return;
  // At a camera height of 250 m the player's shape has scale 50 and an opponent's 37.5; at 700 m
  // they have 140 and 105.
  const float scale = RaceSceneModel::Instance().CurrentMiniMapCameraHeight * kScalePerHeight;
  playerShape->SetLocalScale(Vec3::kOne * scale);
  aiShape->SetLocalScale(Vec3::kOne * (scale * kAIScale));
  gameObject->SetPositionAndRotation(car_->Position(), HeadingOf(*car_));
}

// ---- RaceMiniMapComponent ----

void RaceMiniMapComponent::InitEntity() {
  constexpr int kTextureSize = 256;
  miniMapCameraEntity_ = framework::MakeEntity<RaceMiniMapCameraEntity>();
  miniMapCameraEntity_->currentCamera->picture = std::make_shared<engine::Picture>(kTextureSize, kTextureSize);
}

void RaceMiniMapComponent::CreateMiniMapIndicator(engine::Object& car, bool isPlayer) {
  const int index = static_cast<int>(indicatorList_.size());
  indicatorList_.emplace_back(framework::MakeEntity<RaceMiniMapIndicatorEntity>())->Init(car, isPlayer, index);
}

void RaceMiniMapComponent::Update(float deltaTime) {
  if (!miniMapCameraEntity_) return;
  const RaceSceneState state = RaceSceneModel::Instance().CurrentState;
  const bool isShown = SettingModel::Instance().Config.EnableHUDMap && state != RaceSceneState::RaceEnd &&
                       state != RaceSceneState::Pause;
  // Only the rendering stops. Camera and markers still move while hidden, so the map is right in
  // the first frame that shows it again.
  miniMapCameraEntity_->currentCamera->SetEnabled(isShown);
  miniMapCameraEntity_->Update(deltaTime);
  for (const auto& indicator : indicatorList_) indicator->Update(deltaTime);
}

void RaceMiniMapComponent::OnSceneReadyToDispose() {
  miniMapCameraEntity_.Destroy();
  framework::DestroyAll(indicatorList_);
}

engine::Asset<engine::Picture> RaceMiniMapComponent::Picture() const {
  return miniMapCameraEntity_ ? miniMapCameraEntity_->currentCamera->picture : nullptr;
}

}  // namespace gameplay
