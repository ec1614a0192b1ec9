#include "vehicle_view/effects/LampMesh.hpp"

#include "engine/objects/Object.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: this part stands right on the engine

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

/// A number beyond the mesh's materials means the first.
LampMesh::Glass& LampMesh::At(int material) {
  const MeshView* view = GetObject().Get<MeshView>();
  if (glasses_.empty()) {
    glasses_.resize(view ? std::max<size_t>(view->materials.size(), 1) : 1);
    for (size_t i = 0; view && i < view->materials.size(); ++i) {
      const Material& made = *view->materials[i];
      glasses_[i].own = glasses_[i].wanted = glasses_[i].shown = {made.color, made.emissionColor};
    }
  }
  const auto index = static_cast<size_t>(std::max(material, 0));
  return glasses_[index < glasses_.size() ? index : 0];
}

Color LampMesh::OwnColor(int material) const {
  return const_cast<LampMesh*>(this)->At(material).own.color;
}

void LampMesh::SetEmission(int material, bool on) {
  Glass& glass = At(material);
  if (!std::exchange(glass.wasTold, true)) glass.wanted = glass.own;
  glass.isOn = on;
}

void LampMesh::SetColors(int material, const Color& color, const Color& emission) {
  Glass& glass = At(material);
  if (glass.isOn && Brightness(emission) > Brightness(glass.wanted.emission)) glass.wanted = {color, emission};
}

void LampMesh::AfterFrame() {
  for (size_t i = 0; i < glasses_.size(); ++i) {
    Glass& glass = glasses_[i];
    if (!std::exchange(glass.wasTold, false)) continue;
    if (glass.wanted.color == glass.shown.color && glass.wanted.emission == glass.shown.emission) continue;
    MeshView* view = GetObject().Get<MeshView>();
    if (!view || i >= view->materials.size()) continue;
    Material& material = view->OwnMaterial(i);
    material.color = glass.wanted.color;
    material.emissionColor = glass.wanted.emission;
    glass.shown = glass.wanted;
  }
}

}  // namespace vehicle_view
