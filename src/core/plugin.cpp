/*
 * Holds listeners weakly by signal, so the pointer that listen() returns decides how long one is
 * called.
 */
#include "core/plugin.h"

#include <utility>
#include <vector>

std::shared_ptr<const Plugin::Listener> Plugin::listen(const std::string& signal,
                                                       Listener listener) {
  auto kept = std::make_shared<const Listener>(std::move(listener));
  std::erase_if(listeners_, [](const auto& one) { return one.second.expired(); });
  listeners_.emplace(signal, kept);
  return kept;
}

void Plugin::emit(const std::string& signal, const Value& arguments) {
  // Listeners may call listen(), which erases expired entries, so the map itself is not walked
  // during the calls.
  std::vector<std::weak_ptr<const Listener>> called;
  const auto [begin, end] = listeners_.equal_range(signal);
  for (auto one = begin; one != end; ++one) called.push_back(one->second);
  for (const auto& one : called) {
    // Locking keeps a listener alive while it runs.
    if (const auto listener = one.lock()) (*listener)(arguments);
  }
}
