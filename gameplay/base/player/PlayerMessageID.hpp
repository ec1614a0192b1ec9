#pragma once
#include <string_view>

namespace gameplay {

struct PlayerMessageID {
  /// The whole record is new: at every login, and when the server pushes it. Models rebuild what they derive from it.
  static constexpr std::string_view PlayerDataReplaced = "PlayerDataReplaced";
};

}  // namespace gameplay
