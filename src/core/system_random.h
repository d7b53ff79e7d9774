#pragma once

#include "core/secure_random.h"

// The random source of the machine or the browser.
class SystemRandom : public SecureRandom {
 public:
  std::vector<uint8_t> bytes(size_t count) override;
};
