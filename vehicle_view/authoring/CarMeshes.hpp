#pragma once
#include <span>

#include "engine/render/MeshView.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

/// Tools that measure and cut the meshes of a car while it is put together. A race calls none of them.
namespace vehicle_view::CarMeshes {

using engine::Mesh;
using engine::Object;

/// Of the meshes below an object, in the world; a point at the origin when there are none. The meshes of the given
/// objects don't count.
Mesh::Bounds GetBoundsNoWheels(const Object& root, std::span<const engine::Ref<Object>> wheelMeshes = {});
Mesh::Bounds GetTotalBounds(Object& root);  ///< of all, as if it weren't turned

bool IsNotLOD_Over0(std::string name);         ///< false for the names of a mesh's rougher copies
Object* GetTireMesh(const Object& wheelMesh);  ///< the part of a wheel that reaches furthest from the hub

/// The three boxes around a trailer that notice a car.
void ResetTriggerCollider(vehicle_sim::QVC_Main& trailer);

struct CombineEntry {
  engine::Asset<Mesh> mesh;
  engine::Pose pose;
};
/// The two ends of each box below an object, which is then hidden.
std::vector<CombineEntry> combineMesh(const Object& source);
engine::Asset<Mesh> GetOppositeFaces(const Mesh& box);

}  // namespace vehicle_view::CarMeshes
