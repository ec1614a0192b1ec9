#pragma once
#include <string_view>

namespace protocol {

/// The account of a guest is the device's ID, that of a user of the social network their ID there, followed by one of
/// these. Nobody can register such a name.
inline constexpr std::string_view kGuestSuffix = "@guest.tessavin", kSocialSuffix = "@social.tessavin";

}  // namespace protocol
