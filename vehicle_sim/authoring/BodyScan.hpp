#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// Approximates a car's body by boxes, by raycasting its colliders layer by layer and slice by slice. The car must be
/// at the world origin, unrotated. Lengths in m. The game doesn't use it yet.
struct BodyScan {
  Vec3 centre;               ///< of the body's bounds
  Vec3 layerSize;            ///< the body's width, one layer's height, the body's length
  float totalThickness = 0;  ///< of all layers
  float sliceThickness = 0;  ///< across the car
  int slices = 0;            ///< per layer
  int rays = 0;              ///< per scan direction
  float groundHeight = 0;
  bool checksGround = false;  ///< leaves out boxes that would reach down to it
  int vehicleLayer = 0;
  /// If both are set, the boxes are copies of `cube` for a combined mesh; otherwise they are disabled colliders.
  const Object* cube = nullptr;
  Object* boxContainer = nullptr;

  void RayCheckHorizontalLayers(Object& car, int layer) const;
};

}  // namespace vehicle_sim
