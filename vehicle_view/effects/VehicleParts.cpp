#include "vehicle_view/effects/VehicleParts.hpp"

#include <algorithm>

#include "engine/objects/Templates.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/ui/elements/SceneText.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

void VehiclePaintingPart::ChangeColor(const Color& color) {
  for (MeshView* view : GetObject().FindAll<MeshView>(Search::Children, true))
    for (size_t i = 0; i < view->materials.size(); ++i)
      if (view->materials[i] && std::ranges::count(PaintingMaterials, view->materials[i]->name) > 0)
        view->OwnMaterial(i).color = color;
}

void LicensePlateText::ApplyLicenseNumber(const std::string& number) {
  if (!anchor) return;
  SceneText* letters = anchor->Find<SceneText>(Search::Children, true);
  if (!letters) {  // created on demand: most cars never get a number
    const auto prefab =
        GetWorld().Get<Resources>().Load<Template>("Prefabs/GameSystem/LicensePlateText/LicensePlateText");
    if (!prefab) return;
    letters = anchor->AddCopy(prefab->Root(), "Letters").Get<SceneText>();
  }
  letters->text = number;
  constexpr float kPixelsPerEm = 96;
  const TextBlock block = TextBlock::LayOut(number, letters->style, kPixelsPerEm / letters->style.size, 0);
  const float width = block.size.x / kPixelsPerEm * letters->size;
  letters->GetObject().SetLocalScale({maxWidth / std::max(width, maxWidth), 1, 1});
  if (MeshView* plate = GetObject().Get<MeshView>()) plate->OwnMaterial(0).baseColorMap = nullptr;
}

void VehicleLightPart::Wake() {
  qvcMain_ = GetObject().Find<vehicle_sim::QVC_Main>(Search::Parents);
  if (!qvcMain_) LogInfo(GetObject().PathFrom(nullptr) + ": lights without a vehicle controller");
  SetFrontLightsActive(false);
  SetBrakeLightsActive(false);
  SetReverseLightsActive(false);
}

void VehicleLightPart::Frame() {
  if (!qvcMain_) return;
  SetBrakeLightsActive(qvcMain_->brakeInput > 0);
  SetReverseLightsActive(qvcMain_->currentGear < 0);
  if (qvcMain_->qvaiMain) SetFrontLightsActive(true);  // only cars on a race track have an AI driver
}

void VehicleLightPart::Switch(const Group& lights, bool& state, bool on) {
  if (std::exchange(state, on) == on) return;
  for (const Ref<Object>& light : lights)
    if (light) light->SetActive(on);
}

}  // namespace vehicle_view
