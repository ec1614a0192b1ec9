#include "vehicle_view/race/HelpArrows.hpp"

#include "vehicle_sim/ai/QVAI_Resources.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

namespace {

/// The driver's advice runs from pure green (accelerate) to pure red (brake). It is shown in the theme's colours.
Color InGameColors(const Color& advice) {
  constexpr Color kAccelerate{0.17f, 0.70f, 0.28f, 1};
  constexpr Color kLift{1, 0.62f, 0.12f, 1};
  constexpr Color kBrake{0.93f, 0.18f, 0.17f, 1};
  const float urgency = 2 * advice.r / std::max(advice.r + advice.g, 0.001f);
  return (urgency < 1 ? Lerp(kAccelerate, kLift, urgency) : Lerp(kLift, kBrake, urgency - 1)).WithAlpha(advice.a);
}

}  // namespace

void HelpArrows::Start() {
  Resources& resources = GetWorld().Get<Resources>();
  const auto kit = resources.Load<vehicle_sim::QVAI_Resources>(vehicle_sim::QVAI_Resources::kPath);
  if (!kit) return;
  const auto selected = static_cast<size_t>(kit->selectedArrow - 1);
  if (selected >= std::min(kit->QVAI_WaypointArrows.size(), kit->QVAI_WaypointArrowMaterials.size())) return;
  const Asset<Template> shape = resources.Load<Template>(kit->QVAI_WaypointArrows[selected]);
  const SceneSprite* sprite = shape ? shape->Root().Get<SceneSprite>() : nullptr;
  material_ = resources.Load<Material>(kit->QVAI_WaypointArrowMaterials[selected]);
  if (!sprite || !sprite->picture || !material_) return;
  picture_ = sprite->picture;
  halfSize_ =
      Vec2{static_cast<float>(picture_->Width()), static_cast<float>(picture_->Height())} / (2 * sprite->pixelsPerUnit);
  paths_ = GetWorld().Find<vehicle_sim::QVAI_WaypointManager>();
}

void HelpArrows::Draw(DrawList& list) {
  if (!paths_ || list.IsShadowPass()) return;
  constexpr float kAboveRoad = 0.12f;  // m; the path cuts slightly through crests and cambers
  constexpr float kGrazingBoost = 2;   // at a grazing angle they need more opacity
  const Color& tint = material_->color;
  const uint8_t additive = ToPixel(material_->emissionColor).r;
  vertices_.clear();
  for (const vehicle_sim::QVAI_WaypointInstance& path : paths_->qvaiWaypointInstances)
    for (const vehicle_sim::QVAICore_WaypointNavigator& waypoint : path.qvaiWaypointNavigator)
      for (const vehicle_sim::QVAICore_WPNavigatorValue& arrow : waypoint.valuesList) {
        if (!arrow.isArrowVisible) continue;
        const Color own = InGameColors(arrow.arrowColor);
        const Pixel color = ToPixel({own.r * tint.r, own.g * tint.g, own.b * tint.b, own.a * tint.a * kGrazingBoost});
        for (const Vec2 uv : {Vec2{0, 0}, Vec2{1, 0}, Vec2{0, 1}, Vec2{1, 1}}) {
          const Vec3 corner{(2 * uv.x - 1) * halfSize_.x, kAboveRoad, (2 * uv.y - 1) * halfSize_.y};
          vertices_.push_back({arrow.transform.position + arrow.transform.rotation * corner, uv, color, 0, additive});
        }
      }
  if (!vertices_.empty()) list.AddQuads(*this, vertices_, picture_.get(), vertices_[vertices_.size() / 2].position);
}

}  // namespace vehicle_view
