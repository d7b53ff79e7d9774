#include "services/saves/root_lease.h"

#include <map>
#include <set>
#include <utility>

#include "core/wait.h"

namespace {

// The tickets of a root that are still out; the lowest one is served.
using Queue = std::set<int64_t>;

// The queues of all roots that somebody works on.
std::map<std::string, Queue>& queues() {
  static auto* const all = new std::map<std::string, Queue>;
  return *all;
}

}  // namespace

Task<RootLease> RootLease::take(std::string key) {
  RootLease lease(std::move(key));
  while (!lease.is_served()) co_await next_frame();
  co_return std::move(lease);
}

// A queue is there only while somebody stands in it.
bool RootLease::is_busy(const std::string& key) {
  return queues().contains(key);
}

RootLease::RootLease(std::string key) : key_(std::move(key)) {
  Queue& queue = queues()[key_];
  ticket_ = queue.empty() ? 0 : *queue.rbegin() + 1;
  queue.insert(ticket_);
}

// Takes the ticket over, so that it is given back only once.
RootLease::RootLease(RootLease&& other) noexcept
    : key_(std::exchange(other.key_, "")), ticket_(other.ticket_) {}

// Exchanges two tickets.
RootLease& RootLease::operator=(RootLease&& other) noexcept {
  std::swap(key_, other.key_);
  std::swap(ticket_, other.ticket_);
  return *this;
}

// Gives the ticket back, whether it was served or not.
RootLease::~RootLease() {
  const auto queue = queues().find(key_);
  if (queue == queues().end()) return;
  queue->second.erase(ticket_);
  if (queue->second.empty()) queues().erase(queue);
}

// Whether nobody with a lower ticket is left.
bool RootLease::is_served() const {
  return *queues()[key_].begin() == ticket_;
}
