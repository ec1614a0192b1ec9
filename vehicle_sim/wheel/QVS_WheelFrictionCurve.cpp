/*
 * Turns tyre slip into force through sampled tables for the rise to the peak and the fall to the
 * plateau. The three setters end in UpdateArrays, which rebuilds whatever depends on the shape or
 * the sizes. Evaluate then reads either the uniform table or, through EvaluateC and LookUp, the
 * two halves, and multiplies by the stiffness last. LookUp remembers its latest segment in mutable
 * members, so without the uniform table even the const Evaluate writes shared state.
 */
#include "vehicle_sim/wheel/QVS_WheelFrictionCurve.hpp"

#include <limits>

namespace vehicle_sim {

void QVS_WheelFrictionCurve::SetShape(const Q3DW_GenericWheelFrictionCurve& shape) {
  Q3DW_GenericWheelFrictionCurve same = shape;
  // Stiffness is left out of the comparison because Evaluate applies it after the lookup, so a
  // change of grip costs no resampling.
  same.stiffness = shape_.stiffness;
  const bool isSame = FieldsOf<Q3DW_GenericWheelFrictionCurve>().Equal(&same, &shape_);
  shape_ = shape;
  if (!isSame || rising_.empty()) UpdateArrays();
}

void QVS_WheelFrictionCurve::SetArraySize(int size) {
  // Search needs a pair of samples, and clamping before the cast keeps a negative size from
  // wrapping.
  arraySize_ = static_cast<size_t>(std::max(size, 2));
  UpdateArrays();
}

void QVS_WheelFrictionCurve::SetPrecalculated(bool on, int size, float maxSlip) {
  precalculated_ = on;
  precalculatedSize_ = static_cast<size_t>(std::max(size, 1));
  maxSlip_ = maxSlip;
  UpdateArrays();
}

void QVS_WheelFrictionCurve::UpdateArrays() {
  rising_.resize(arraySize_);
  falling_.resize(arraySize_);
  const float peakSlip = shape_.extremumSlip;
  const float tangent = peakSlip * 0.5f + 1;
  const float width = shape_.asymptoteSlip - peakSlip;
  const float fallingTangent = width * 0.5f + 1;
  for (size_t i = 0; i < arraySize_; ++i) {
    const float t = static_cast<float>(i) / static_cast<float>(arraySize_);
    const float t2 = t * t;
    const float t3 = t2 * t;
    const float h01 = 3 * t2 - 2 * t3;
    const float h10 = t3 - 2 * t2 + t;
    const float h11 = t3 - t2;
    const float h00 = 1 - h01;
    // For a peak slip below 0.4 the first samples would come out negative; the absolute value
    // folds them back.
    rising_[i] = {std::abs(h01 * peakSlip + h11 * tangent), h01 * shape_.extremumValue};
    falling_[i] = {h00 * peakSlip + (h10 + h11) * fallingTangent + h01 * shape_.asymptoteSlip,
                   h00 * shape_.extremumValue + h01 * shape_.asymptoteValue};
  }
  // The range from 0 to 0 rejects any slip, so the next lookup must search the new samples.
  latestRising_ = {};
  latestFalling_ = {};
  // Must precede the table below, whose first entries take this value.
  atStaticSlip_ = LookUp(rising_, latestRising_, shape_.staticSlip);
  evaluated_.clear();
  if (!precalculated_) return;
  for (size_t i = 0; i < precalculatedSize_; ++i)
    evaluated_.push_back(EvaluateC(maxSlip_ / static_cast<float>(precalculatedSize_) * static_cast<float>(i)));
}

QVS_WheelFrictionCurve::Segment QVS_WheelFrictionCurve::Search(const std::vector<Sample>& samples, float slip) {
  float minSlip = std::numeric_limits<float>::lowest();
  float maxSlip = std::numeric_limits<float>::max();
  size_t low = 0;
  size_t high = samples.size() - 1;
  while (high - low > 1) {
    const size_t middle = low + (high - low) / 2;
    if (slip <= samples[middle].slip) {
      high = middle;
      maxSlip = std::min(maxSlip, samples[middle].slip);
    } else {
      low = middle;
      minSlip = std::max(minSlip, samples[middle].slip);
    }
  }
  return {samples[low], samples[high], minSlip, maxSlip};
}

float QVS_WheelFrictionCurve::LookUp(const std::vector<Sample>& samples, Segment& latest, float slip) {
  // The range is open below and closed above, matching the search's comparison.
  if (slip <= latest.minSlip || slip > latest.maxSlip) latest = Search(samples, slip);
  const Sample& a = latest.low;
  const Sample& b = latest.high;
  if (a.slip == b.slip) return b.force;
  const float weight = (slip - b.slip) / (a.slip - b.slip);  // extrapolates beyond the ends
  return a.force * weight + b.force * (1 - weight);
}

float QVS_WheelFrictionCurve::EvaluateC(float slip) const {
  slip = std::abs(slip);
  if (rising_.empty()) return 0;
  if (slip < shape_.staticSlip) return atStaticSlip_;
  if (slip < shape_.extremumSlip) return LookUp(rising_, latestRising_, slip);
  if (slip < shape_.asymptoteSlip) return LookUp(falling_, latestFalling_, slip);
  return shape_.asymptoteValue;
}

float QVS_WheelFrictionCurve::Evaluate(float slip) const {
  if (!precalculated_) return EvaluateC(slip) * shape_.stiffness;
  // With 1000 entries up to 25 m/s, a slip of 1.01 gives 40.4 and reads entry 40; a slip of 30
  // reads the last entry, 999.
  const float index = std::abs(slip) / maxSlip_ * static_cast<float>(precalculatedSize_);
  const size_t last = evaluated_.size() - 1;
  return evaluated_[index < static_cast<float>(last) ? static_cast<size_t>(index) : last] * shape_.stiffness;
}

}  // namespace vehicle_sim
