#include "server/FriendRequestLimits.hpp"

#include <map>

#include "records/OrderedMap.hpp"

namespace server {

constexpr int kMaxRequestsPerSender = 30;  // in ten minutes

FriendRequestLimits::FriendRequestLimits(const Settings& settings, const engine::Clock& clock)
    : share_(std::max(1, kMaxFriendRequests * settings.maxFriendRequestShare / 100)),
      bySender_(RateLimiter<uint64_t>::PerTenMinutes(kMaxRequestsPerSender)),
      byAddress_(RateLimiter<std::string>::PerTenMinutes(settings.maxFriendRequestsPerAddress)),
      byAddressAndReceiver_(RateLimiter<std::string>::PerTenMinutes(share_)),
      clock_(clock) {}

bool FriendRequestLimits::TryTake(const records::FriendRequestInfo& request, const std::string& network) {
  const int64_t now = clock_.SteadyMilliseconds();
  return byAddressAndReceiver_.TryTake(network + " " + std::to_string(request.touserid()), now) &&
         bySender_.TryTake(request.fromuserid(), now) && byAddress_.TryTake(network, now);
}

bool FriendRequestLimits::Add(const records::FriendRequestInfo& request, const std::string& hashedNetwork,
                              StoredPlayer& receiver) const {
  auto& requests = *receiver.mutable_data()->mutable_friendsdata()->mutable_friendaddrequestlist()->mutable_infolist();
  const auto known = std::exchange(*receiver.mutable_requestnetworks(), {});
  std::map<std::string, int> counts;
  for (const records::FriendRequestInfo& pending : requests) {
    const std::string& network = records::ValueOf(known, pending.fromuserid());
    records::EntryOf(*receiver.mutable_requestnetworks(), pending.fromuserid()).set_value(network);
    ++counts[network];
  }
  if (counts[hashedNetwork] >= share_) return false;
  if (requests.size() >= kMaxFriendRequests) {
    // An older server stored no addresses, so its requests count as those of one address. The oldest makes room.
    const auto excess = std::find_if(requests.begin(), requests.end(), [&](const auto& pending) {
      return counts[records::ValueOf(known, pending.fromuserid())] > share_;
    });
    if (excess == requests.end()) return false;
    requests.erase(excess);
  }
  *requests.Add() = request;
  records::EntryOf(*receiver.mutable_requestnetworks(), request.fromuserid()).set_value(hashedNetwork);
  return true;
}

}  // namespace server
