#pragma once
#include <vector>

namespace tracks {

/// A periodic monotone cubic spline (Fritsch-Butland) over the lap: smooth, and never overshoots its keys.
class LapCurve {
 public:
  struct Key {
    float along;  ///< m from the line
    float value;  ///< in the curve's own unit
  };
  LapCurve(std::vector<Key> keys, float length);

  float At(float along) const;

 private:
  std::vector<Key> keys_;
  std::vector<float> slopes_;
  float length_;
};

}  // namespace tracks
