#pragma once

#include <utility>

#include "core/secure_random.h"

// Gives the same bytes again and again, in their order.
class FixedRandom : public SecureRandom {
 public:
  explicit FixedRandom(std::vector<uint8_t> given = {1, 2, 3, 4, 5, 6, 7, 8})
      : given_(std::move(given)) {}

  std::vector<uint8_t> bytes(size_t count) override {
    std::vector<uint8_t> result(count);
    for (uint8_t& byte : result) byte = given_[next_++ % given_.size()];
    return result;
  }

 private:
  std::vector<uint8_t> given_;
  size_t next_ = 0;
};
