#pragma once
#include <netdb.h>

#include <chrono>
#include <functional>
#include <string>

namespace engine {

/// Connects to whichever address answers first. Each is given a short head start over the next one (Happy Eyeballs,
/// RFC 8305), so that an address that drops everything, as IPv6 does behind many home routers, costs hardly any time.
///
/// Returns a non-blocking socket, or -1 and the reason.
int ConnectToAny(const addrinfo* addresses, std::chrono::steady_clock::time_point deadline, std::string& problem,
                 const std::function<bool()>& isStillWanted);

}  // namespace engine
