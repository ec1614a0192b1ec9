#pragma once
#include <vector>

namespace tracks {

/// A value that is known at some places of the lap and runs smoothly between them, never beyond its neighbours.
class LapCurve {
 public:
  struct Key {
    float along, value;  ///< m from the line
  };
  LapCurve(std::vector<Key> keys, float length);

  float At(float along) const;

 private:
  std::vector<Key> keys_;
  std::vector<float> slopes_;
  float length_;
};

}  // namespace tracks
