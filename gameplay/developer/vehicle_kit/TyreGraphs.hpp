#pragma once
#include "gameplay/developer/vehicle_kit/QVC_InspectorGraphic.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

/// Draws the four kinds of tyre graph. Each call paints a whole picture, so call it on a change, not every frame.
class TyreGraphs {
 public:
  static constexpr engine::Color kCurveColor{0, 1, 0, 1};

  explicit TyreGraphs(engine::Resources& resources);

  QVC_InspectorGraphic Temperature(const vehicle_sim::QVC_TireType& type) const;
  QVC_InspectorGraphic Pressure(const vehicle_sim::QVC_TireType& type) const;
  /// One wheel's grip over its temperature, with the pressure that follows from it and with its present wear.
  QVC_InspectorGraphic Product(const vehicle_sim::QVC_TireType& type, const vehicle_sim::QVC_Main& car,
                               size_t wheel) const;
  /// Force over slip, without the stiffness.
  QVC_InspectorGraphic Friction(const vehicle_sim::Q3DW_GenericWheelFrictionCurve& shape) const;

 private:
  engine::Asset<engine::Picture> charTable_;
};

}  // namespace gameplay
