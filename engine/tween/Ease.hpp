#pragma once
#include <array>
#include <cstdint>

namespace engine {

/// How a change is spread over its time. "In" gathers speed, "Out" loses it; Back goes a little too far.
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

/// The share of the way that is behind after `time` (0 to 1): exactly 0 at the start and 1 at the end.
float Eased(Ease ease, float time);

}  // namespace engine
