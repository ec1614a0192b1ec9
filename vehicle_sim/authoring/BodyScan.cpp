/*
 * Casts rows of parallel rays at a body from below, above, behind and in front, and turns what
 * they hit into one box per slice. A call handles one layer, so the caller repeats it with layer
 * numbers from 0 upwards to cover the total thickness. The vertical rows set only where a box
 * sits; its height is that of the layer.
 */
#include "vehicle_sim/authoring/BodyScan.hpp"

#include "engine/physics/Collider.hpp"
#include "engine/physics/Physics.hpp"

namespace vehicle_sim {

void BodyScan::RayCheckHorizontalLayers(Object& car, int layer) const {
  World& world = *car.GetWorld();
  const std::string name = "Colliders " + std::to_string(layer);
  // A repeated scan thus replaces its boxes. This happens in cube mode too, where no new container
  // follows.
  if (Object* before = car.Find(name)) world.Destroy(*before, true);
  Object* colliders = cube ? nullptr : &car.AddChild(name);

  // The body's extent towards the origin of a row of parallel rays.
  const RayFilter filter{.layers = 1u << vehicleLayer, .triggers = false};
  const auto scanExtent = [&](const Vec3& from, const Vec3& spread, const Vec3& direction, float length) {
    // A row that hits nothing returns 0. Opposite rows that both miss therefore give equal ends,
    // and the slice is skipped below.
    float extent = 0;
    for (int i = 0; i < rays; ++i) {
      const Vec3 start = from + spread * (static_cast<float>(i) / static_cast<float>(rays));
      if (const RayHit hit = world.Get<engine::Physics>().Cast({start, direction, length}, filter))
        extent = std::max(extent, -Dot(hit.point, direction));
    }
    return extent;
  };
  const Vec3 up = Vec3::kUp * layerSize.y;
  const Vec3 lengthwise = Vec3::kForward * layerSize.z;
  const float bottom = layerSize.y * static_cast<float>(layer) - totalThickness / 2;
  for (int slice = 0; slice < slices; ++slice) {
    const float lateralOffset = static_cast<float>(slice) * sliceThickness - layerSize.x / 2;
    const Vec3 middle = centre + Vec3::kRight * lateralOffset;
    const Vec3 floor = middle + Vec3::kUp * bottom;
    // The rays run upwards, so the extent counts downwards and is negated to get a height: an
    // underside at -0.2 gives 0.2, then low = -0.2.
    const float low = -scanExtent(middle - up - lengthwise / 2, lengthwise, Vec3::kUp, layerSize.y);
    const float high = scanExtent(middle + up + lengthwise / 2, -lengthwise, -Vec3::kUp, layerSize.y);
    const float rear = -scanExtent(floor - lengthwise, up, Vec3::kForward, layerSize.z);
    const float front = scanExtent(floor + lengthwise, up, -Vec3::kForward, layerSize.z);
    // For a body from -0.2 to 0.2 in a single layer 0.5 high, bottom is -0.25 and y is (-0.2 + 0.2
    // + 0 + 0.5) / 2 - 0.25 = 0.
    const Vec3 position{lateralOffset, (low + high + centre.y + layerSize.y) / 2 + bottom, (rear + front) / 2};
    const Vec3 size{sliceThickness, layerSize.y, front - rear};
    if (low == high || rear == front || (checksGround && position.y - size.y / 2 <= groundHeight)) continue;
    if (colliders) {
      auto& box = colliders->Add<BoxCollider>();
      box.SetEnabled(false);
      box.centre = position;
      box.size = size;
    } else {
      Object& box = world.Copy(*cube, &car);
      box.name = "Cube_" + std::to_string(layer) + "_" + std::to_string(slice);
      // Position and scale are set while the copy is still a child of the car, since they are
      // measured in its frame.
      box.SetLocalPosition(position);
      box.SetLocalScale(size);
      box.SetParent(boxContainer);
    }
  }
}

}  // namespace vehicle_sim
