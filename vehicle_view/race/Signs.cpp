#include "vehicle_view/race/Signs.hpp"

#include "engine/render/MeshView.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/SceneText.hpp"
#include "vehicle_sim/ai/QVAI_Resources.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

void VehicleLabel::SetText(const std::string& text) {
  if (auto* onScreen = GetObject().Get<Text>()) onScreen->text = text;
  if (auto* inScene = GetObject().Get<SceneText>()) inScene->text = text;
}

void ScreenLamp::SetEmission(int /*material*/, bool on) {
  Resources& resources = GetWorld().Get<Resources>();
  const auto kit = resources.Load<vehicle_sim::QVAI_Resources>(vehicle_sim::QVAI_Resources::kPath);
  const auto look = kit ? resources.Load<Material>(on ? kit->SemaphoreLightON : kit->SemaphoreLightOFF) : nullptr;
  if (auto* plate = GetObject().Get<Image>(); plate && look) plate->color = look->color;
}

Vec3 QVAI_InfoStrip::ClearOf(const Object& car, Vec3 place) {
  constexpr float kGap = 0.35f;  // m from the car's top to the middle of the text, also for low cameras
  place.y = std::max(place.y, MeshBounds(car).high.y + kGap);
  return place;
}

void QVAI_InfoStrip::Frame() {
  const auto* renderer = GetWorld().FindService<Renderer>();
  const Camera* camera = renderer ? renderer->MainCamera() : nullptr;
  if (!camera) return;
  constexpr float kCullingDistance = 120;  // m
  constexpr float kFullSizeView = 13;      // m high; in a closer view the tag shrinks, or it would cover the race
  constexpr float kFadeStart = 6;          // m
  constexpr float kFadeEnd = 3;            // m
  const Vec3& eye = camera->GetObject().Position();
  const float distance = Distance(eye, GetObject().Position());
  const bool isShown = distance > kFadeEnd && distance < kCullingDistance;
  if (isShown) GetObject().LookAt(eye);
  if (!container) return;
  container->SetActive(isShown);
  const float viewHeight = 2 * distance * std::tan(camera->fieldOfView / 2 * kDegrees);
  container->SetLocalScale(Vec3::kOne * std::min(1.0f, viewHeight / kFullSizeView));
  for (SceneText* text : container->FindAll<SceneText>(Search::Children))
    text->color.a = InverseLerp(kFadeEnd, kFadeStart, distance);
}

}  // namespace vehicle_view
