#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// Where fresh, unpredictable bytes come from. Everything that must repeat draws from the run's
// streams.
class SecureRandom {
 public:
  virtual ~SecureRandom() = default;

  // Gives so many bytes, or none at all when the source fails.
  virtual std::vector<uint8_t> bytes(size_t count) = 0;
};
