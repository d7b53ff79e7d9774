#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

// All that can be reached from a start, nearest first and itself included. Places are told apart by
// ==, and `neighbours_of` lists those next to one.
template <class Place>
class Reach {
 public:
  Reach(const Place& start, auto neighbours_of) : places_({start}), distances_({0}) {
    for (size_t i = 0; i < places_.size(); ++i) {
      const int64_t distance = distances_[i] + 1;
      for (const Place& neighbour : neighbours_of(places_[i])) {
        if (distance_to(neighbour) >= 0) continue;
        places_.push_back(neighbour);
        distances_.push_back(distance);
      }
    }
  }

  const std::vector<Place>& places() const { return places_; }
  // The number of steps; -1 where no way leads.
  int64_t distance_to(const Place& place) const {
    const auto found = std::ranges::find(places_, place);
    return found == places_.end() ? -1 : distances_[found - places_.begin()];
  }

 private:
  std::vector<Place> places_;
  std::vector<int64_t> distances_;
};
