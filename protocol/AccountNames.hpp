#pragma once
#include <string_view>

namespace protocol {

/// A guest's account name is the device ID plus a suffix; a social login's is the network's user ID plus a suffix.
/// Names with these suffixes can't be registered.
inline constexpr std::string_view kGuestSuffix = "@guest.tessavin";
inline constexpr std::string_view kSocialSuffix = "@social.tessavin";

}  // namespace protocol
