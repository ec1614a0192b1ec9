#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// Rebuilds a car's body from boxes: rays feel its solid colliders, layer by layer and slice by slice. The car stands
/// unturned at the world's origin. Lengths are m.
struct BodyScan {
  Vec3 centre;               ///< of the body's bounds
  Vec3 layerSize;            ///< the body's width, one layer's height, the body's length
  float totalThickness = 0;  ///< of all layers
  float sliceThickness = 0;  ///< across the car
  int slices = 0, rays = 0;  ///< in a layer; in a fan
  float groundHeight = 0;
  bool checksGround = false;  ///< leaves out boxes that would reach down to it
  int vehicleLayer = 0;
  /// With these two the boxes are copies of a cube, for one combined mesh. Else they are colliders, switched off.
  const Object* cube = nullptr;
  Object* boxContainer = nullptr;

  void RayCheckHorizontalLayers(Object& car, int layer) const;
};

}  // namespace vehicle_sim
