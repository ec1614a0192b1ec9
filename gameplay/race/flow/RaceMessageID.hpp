#pragma once
#include <string_view>

namespace gameplay {

struct RaceMessageID {
  /// The player has finished a race that the server counts; with its kilometres (int64_t). Sent before the result.
  static constexpr std::string_view DistanceDriven = "DistanceDriven";
};

}  // namespace gameplay
