#pragma once
#include <string>
#include <vector>

namespace engine {

struct InterfaceAddress {
  std::string text;
  bool isIpv6 = false;
  bool isLoopback = false;
};

/// The IP addresses of all network interfaces that are up, in the system's order.
std::vector<InterfaceAddress> InterfaceAddresses();

}  // namespace engine
