#pragma once
#include <algorithm>

#include "engine/net/NetworkInterfaces.hpp"
#include "framework/Singleton.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

/// Network reachability. On a desktop, any interface but loopback that is up counts as a local-area link.
class NetworkStateManager : public ManagerSingleton<NetworkStateManager> {
 public:
  bool IsInWifi() const {
    return !std::ranges::all_of(engine::InterfaceAddresses(), &engine::InterfaceAddress::isLoopback);
  }

  // The game doesn't use this yet.
  bool IsNetworkAvailable() const {
    const bool isAvailable = IsInWifi();
    LogUtils::Info("reachability: ", isAvailable ? "local area network" : "none");
    return isAvailable;
  }
};

}  // namespace framework
