/*
 * Admission control for the pool: a reservation counts its job in total and per address for as
 * long as it lives, and throws when either limit is reached.
 */
#include "server/WorkerPool.hpp"

namespace server {

void WorkerPool::RequireRoom(const std::string& address) const {
  const auto found = jobsByAddress_.find(address);
  const bool isOverQuota = found != jobsByAddress_.end() && found->second >= settings_.maxQueuedPerAddress;
  if (isOverQuota || jobs_ >= settings_.maxConnections) throw ServerBusy();
}

WorkerPool::Reservation::Reservation(WorkerPool& pool, std::string address)
    : pool_(pool), address_(std::move(address)) {
  // Checked before counting, because a constructor that throws gets no destructor call.
  pool_.RequireRoom(address_);
  ++pool_.jobs_;
  ++pool_.jobsByAddress_[address_];
}

WorkerPool::Reservation::~Reservation() {
  --pool_.jobs_;
  // Erased at zero, so idle addresses take no memory.
  if (--pool_.jobsByAddress_[address_] == 0) pool_.jobsByAddress_.erase(address_);
}

}  // namespace server
