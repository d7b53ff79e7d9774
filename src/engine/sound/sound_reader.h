#pragma once

#include <cstddef>
#include <cstdint>

// Reads a sound from its beginning to its end, as pairs of a left and a right sample.
class SoundReader {
 public:
  virtual ~SoundReader() = default;

  // Gives how many pairs it read: fewer than asked for only at the end.
  virtual size_t read(float* pairs, size_t count) = 0;
  // Goes on from a pair, counted from the beginning.
  virtual void seek(int64_t pair) = 0;
  // How many pairs there are; 0 if that isn't known.
  virtual int64_t count() const = 0;
  // How many pairs last a second.
  virtual int rate() const = 0;
};
