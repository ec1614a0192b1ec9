#pragma once
#include <string>
#include <vector>

#include "gameplay/base/connection/ServerProxy.hpp"

// The proxies that are about the server itself, not about a feature.
namespace gameplay {

/// Synchronises the server-corrected clock again when the app returns from the background.
class ServerTimeProxy : public ServerProxy<ServerTimeProxy> {
 public:
  void AddListener() override;
  void RequestSyncServerTime();
};

/// Takes the notice that the server has new tables; the client keeps its own until the next start.
class ServerConfigChangedProxy : public ServerProxy<ServerConfigChangedProxy> {
 public:
  void AddListener() override;
};

/// Opens the countdown when the server announces maintenance.
class ServerMaintenanceProxy : public ServerProxy<ServerMaintenanceProxy> {
 public:
  void AddListener() override;

  int64_t ServerMaintenanceStartTime = 0;  ///< Unix seconds; 0 while none was announced
};

/// Sends the commands of the game-master tool.
class GMProxy : public ServerProxy<GMProxy> {
 public:
  void SendGM(records::GMCommandType type, const std::vector<std::string>& paramList = {},
              framework::BoolCallback callback = {});
};

/// The smallest proxy, to be copied for a new one.
class Proxy : public ServerProxy<Proxy> {};

}  // namespace gameplay
