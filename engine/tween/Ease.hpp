#pragma once
#include <array>
#include <cstdint>

namespace engine {

/// The standard easing curves. "In" accelerates, "Out" decelerates, Back overshoots.
enum class Ease : uint8_t {
  Linear,
  InSine,
  OutSine,
  InCubic,
  OutCubic,
  InExponential,
  OutExponential,
  InBack,
  OutBack,
  InBounce,
  OutBounce,
  InOutSine
};

constexpr auto NamesOf(Ease) {
  return std::to_array<const char*>({"Linear", "InSine", "OutSine", "InCubic", "OutCubic", "InExponential",
                                     "OutExponential", "InBack", "OutBack", "InBounce", "OutBounce", "InOutSine"});
}

/// Maps normalised time (0 to 1) to progress: exactly 0 at the start and 1 at the end.
float Eased(Ease ease, float time);

}  // namespace engine
