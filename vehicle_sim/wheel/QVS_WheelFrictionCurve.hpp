#pragma once
#include <vector>

#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// The stored parameters of a friction curve.
struct Q3DW_GenericWheelFrictionCurve {
  FIELDS(Q3DW_GenericWheelFrictionCurve)
  FIELD(float, staticSlip);      ///< m/s; smaller slips are treated as this one
  FIELD(float, extremumSlip);    ///< m/s, where the tyre grips best
  FIELD(float, extremumValue);   ///< N at the peak
  FIELD(float, asymptoteSlip);   ///< m/s, where the plateau begins
  FIELD(float, asymptoteValue);  ///< N on the plateau
  FIELD(float, stiffness);       ///< overall scale
};

/// Maps tyre slip to force: two cubic Hermite segments rise to a peak and fall to a plateau. They are sampled once per
/// shape, because the curve is evaluated thousands of times a second.
class QVS_WheelFrictionCurve {
 public:
  void SetShape(const Q3DW_GenericWheelFrictionCurve& shape);  ///< resamples only when the shape has changed
  const Q3DW_GenericWheelFrictionCurve& Shape() const { return shape_; }
  void SetArraySize(int size);  ///< samples of each half, at least 2
  /// Uses a uniform lookup table of `size` entries up to `maxSlip` instead of a binary search.
  void SetPrecalculated(bool on, int size, float maxSlip);

  float& Stiffness() { return shape_.stiffness; }  ///< changes with the ground in every step
  float StaticSlip() const { return shape_.staticSlip; }
  float Evaluate(float slip) const;

 private:
  struct Sample {
    float slip;
    float force;
  };
  /// The latest search result, which the next slip usually shares.
  struct Segment {
    Sample low{};
    Sample high{};
    float minSlip = 0;  ///< the search leads here from above this slip
    float maxSlip = 0;  ///< up to and including this one
  };
  void UpdateArrays();
  float EvaluateC(float slip) const;  ///< without the stiffness
  static Segment Search(const std::vector<Sample>& samples, float slip);
  static float LookUp(const std::vector<Sample>& samples, Segment& latest, float slip);

  Q3DW_GenericWheelFrictionCurve shape_;
  size_t arraySize_ = 50;
  std::vector<Sample> rising_;
  std::vector<Sample> falling_;
  mutable Segment latestRising_;
  mutable Segment latestFalling_;
  float atStaticSlip_ = 0;  ///< cached: the most common case
  std::vector<float> evaluated_;
  bool precalculated_ = false;
  size_t precalculatedSize_ = 1000;
  float maxSlip_ = 25;
};

}  // namespace vehicle_sim
