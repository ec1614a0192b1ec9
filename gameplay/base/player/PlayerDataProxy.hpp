#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Replaces the whole record: on demand, and when the server pushes it (a new day, an operator's command).
class PlayerDataProxy : public ServerProxy<PlayerDataProxy> {
 public:
  void AddListener() override;

  // The game doesn't use this yet.
  void FetchPlayerData();
};

/// Applies the server's push of the balances.
class PropertyProxy : public ServerProxy<PropertyProxy> {
 public:
  void AddListener() override;
};

/// Carries the values of framework::CloudSaveManager to the server.
class CloudSaveProxy : public ServerProxy<CloudSaveProxy> {
 public:
  void Init() override;
};

}  // namespace gameplay
