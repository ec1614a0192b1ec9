#pragma once
#include "engine/render/MeshView.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

/// Authoring tools that measure and cut a car's meshes. The game doesn't use them yet.
namespace vehicle_view::CarMeshes {

using engine::Mesh;
using engine::Object;

engine::Box GetTotalBounds(Object& root);  ///< of all its meshes, with the root unrotated

bool IsNotLOD_Over0(const std::string& name);  ///< false for names with LOD1 to LOD3
Object* GetTireMesh(const Object& wheelMesh);  ///< the part of a wheel that reaches furthest from the hub

/// Recreates the three trigger boxes with which a trailer detects a car.
void ResetTriggerCollider(vehicle_sim::QVC_Main& trailer);

struct CombineEntry {
  engine::Asset<Mesh> mesh;
  engine::Pose pose;
};
/// Returns two opposite faces of each box mesh below an object, and hides the boxes.
std::vector<CombineEntry> combineMesh(const Object& source);
engine::Asset<Mesh> GetOppositeFaces(const Mesh& box);

}  // namespace vehicle_view::CarMeshes
