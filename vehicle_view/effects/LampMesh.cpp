#include "vehicle_view/effects/LampMesh.hpp"

#include "engine/objects/Object.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

static float Brightness(const Color& color) {
  return color.r + color.g + color.b;
}

void LampMesh::Wake() {
  auto* car = GetObject().Find<vehicle_sim::QVC_Main>(Search::Parents, true);
  for (const vehicle_sim::Light_Types light : lights) {
    if (!car) return;
    vehicle_sim::QVC_EmissionLight& lamp =
        car->lights.vehicleLights.at(static_cast<size_t>(light)).emissionLight.emplace_back();
    lamp.emissioneMesh = GetObject();
    lamp.intensity = intensity;
    lamp.originalColor = OwnColor(lamp.materialIndex);
  }
}

/// An index out of range selects the first material.
LampMesh::Slot& LampMesh::At(int material) {
  const MeshView* view = GetObject().Get<MeshView>();
  if (slots_.empty()) {
    slots_.resize(view ? std::max<size_t>(view->materials.size(), 1) : 1);
    for (size_t i = 0; view && i < view->materials.size(); ++i) {
      const Material& source = *view->materials[i];
      slots_[i].original = slots_[i].pending = slots_[i].applied = {source.color, source.emissionColor};
    }
  }
  const auto index = static_cast<size_t>(std::max(material, 0));
  return slots_[index < slots_.size() ? index : 0];
}

Color LampMesh::OwnColor(int material) const {
  return const_cast<LampMesh*>(this)->At(material).original.color;
}

void LampMesh::SetEmission(int material, bool on) {
  Slot& slot = At(material);
  if (!std::exchange(slot.isDirty, true)) slot.pending = slot.original;
  slot.isOn = on;
}

void LampMesh::SetColors(int material, const Color& color, const Color& emission) {
  Slot& slot = At(material);
  if (slot.isOn && Brightness(emission) > Brightness(slot.pending.emission)) slot.pending = {color, emission};
}

void LampMesh::AfterFrame() {
  for (size_t i = 0; i < slots_.size(); ++i) {
    Slot& slot = slots_[i];
    if (!std::exchange(slot.isDirty, false)) continue;
    if (slot.pending.color == slot.applied.color && slot.pending.emission == slot.applied.emission) continue;
    MeshView* view = GetObject().Get<MeshView>();
    if (!view || i >= view->materials.size()) continue;
    Material& material = view->OwnMaterial(i);
    material.color = slot.pending.color;
    material.emissionColor = slot.pending.emission;
    slot.applied = slot.pending;
  }
}

}  // namespace vehicle_view
