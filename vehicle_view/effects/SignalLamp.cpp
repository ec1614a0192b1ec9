/*
 * Reads the colour and switches the emission of one material on the first mesh found.
 */
#include "vehicle_view/effects/SignalLamp.hpp"

#include "engine/objects/Object.hpp"

namespace vehicle_view {

// Null for an index outside the materials, negative ones included; callers then return a default
// colour or do nothing.
engine::MeshView* SignalLamp::Mesh(int material) const {
  auto* view = GetObject().Find<engine::MeshView>(engine::Search::Children, true);
  return view && static_cast<size_t>(material) < view->materials.size() ? view : nullptr;
}

engine::Color SignalLamp::OwnColor(int material) const {
  const engine::MeshView* view = Mesh(material);
  return view ? view->materials[static_cast<size_t>(material)]->color : engine::Color{};
}

void SignalLamp::SetEmission(int material, bool on) {
  if (engine::MeshView* view = Mesh(material)) view->OwnMaterial(static_cast<size_t>(material)).emission = on;
}

}  // namespace vehicle_view
