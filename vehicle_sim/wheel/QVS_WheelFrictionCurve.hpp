#pragma once
#include <vector>

#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// The six numbers that make a friction curve, as settings and files hold them.
struct Q3DW_GenericWheelFrictionCurve {
  FIELDS(Q3DW_GenericWheelFrictionCurve)
  FIELD(float, staticSlip);      ///< m/s; below it the grip is that at this slip
  FIELD(float, extremumSlip);    ///< m/s, where the tyre grips best
  FIELD(float, extremumValue);   ///< N there
  FIELD(float, asymptoteSlip);   ///< m/s, from where on it only slides
  FIELD(float, asymptoteValue);  ///< N then
  FIELD(float, stiffness);       ///< multiplies all
};

/// Turns the slip of a tyre into a force: it grows to a peak and then falls to a plateau. Sampled once for each shape,
/// because it is asked a few thousand times a second.
class QVS_WheelFrictionCurve {
 public:
  void SetShape(const Q3DW_GenericWheelFrictionCurve& shape);  ///< samples anew only when something has changed
  const Q3DW_GenericWheelFrictionCurve& Shape() const { return shape_; }
  void SetArraySize(int size);  ///< samples of each half, at least 2
  /// Looks results up in a table of `size` entries up to a slip of `maxSlip` instead of between the samples.
  void SetPrecalculated(bool on, int size, float maxSlip);

  float& Stiffness() { return shape_.stiffness; }  ///< changes with the ground in every step
  float StaticSlip() const { return shape_.staticSlip; }
  float Evaluate(float slip) const;

 private:
  struct Sample {
    float slip, force;
  };
  void UpdateArrays();
  float EvaluateC(float slip) const;  ///< without the stiffness
  static float LookUp(const std::vector<Sample>& samples, float slip);

  Q3DW_GenericWheelFrictionCurve shape_;
  size_t arraySize_ = 50;
  std::vector<Sample> rising_, falling_;
  float atStaticSlip_ = 0;  ///< where a tyre is most of the time
  std::vector<float> evaluated_;
  bool precalculated_ = false;
  size_t precalculatedSize_ = 1000;
  float maxSlip_ = 25;
};

}  // namespace vehicle_sim
