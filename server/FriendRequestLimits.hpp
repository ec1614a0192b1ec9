#pragma once
#include <string>

#include "engine/core/Clock.hpp"
#include "server/RateLimiter.hpp"
#include "server/Settings.hpp"
#include "server/StoredPlayer.pb.h"

namespace server {

constexpr int kMaxFriendRequests = 50;  // pending, per receiver

/// Keeps a stranger with many guests from flooding players with friend requests, and room for their friends' requests.
class FriendRequestLimits {
 public:
  FriendRequestLimits(const Settings& settings, const engine::Clock& clock);

  /// Counts a request from this client address. Returns false if there are too many.
  bool TryTake(const records::FriendRequestInfo& request, const std::string& network);

  /// Adds a request to its receiver's list, where each address has only a share of the places. Returns false if there
  /// is no place.
  bool Add(const records::FriendRequestInfo& request, const std::string& hashedNetwork, StoredPlayer& receiver) const;

 private:
  const int share_;
  RateLimiter<uint64_t> bySender_;
  RateLimiter<std::string> byAddress_;
  RateLimiter<std::string> byAddressAndReceiver_;
  const engine::Clock& clock_;
};

}  // namespace server
