#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "core/value.h"

// The game's one random generator: xoshiro128** 1.1 with unbiased bounded draws.
//
// A refused draw tells the log, answers a neutral value and leaves the generator untouched; every
// other draw counts, so that a saved generator goes on exactly where it stood.
class Xoshiro128SS {
 public:
  static constexpr const char* ALGORITHM_ID = "xoshiro128**-1.1";
  static constexpr int64_t UINT32_MASK = 0xffffffff;
  static constexpr int64_t UINT32_SPACE = 0x100000000;
  static constexpr size_t STATE_WORD_COUNT = 4;
  static constexpr int64_t INT_MAX_VALUE = INT64_MAX;

  using State = std::array<uint32_t, STATE_WORD_COUNT>;

  // A 32-bit word as 8 lowercase hexadecimal digits.
  static std::string hex_word(int64_t word);

  Xoshiro128SS() = default;
  // Begins with a state that is not all zero.
  explicit Xoshiro128SS(const State& state) : state_(state) {}
  // Begins with the given words; the fallback state (1, 0, 0, 0) takes the place of invalid ones.
  explicit Xoshiro128SS(const Value& words, int64_t raw_draw_count = 0);

  int64_t next_u32();
  // Uniform in 0 … span - 1; -1 for a span outside 1 … 2^32.
  int64_t next_bounded(int64_t span);
  // {ok, value}, uniform from minimum to maximum, both included.
  Value sample_int_closed(int64_t minimum, int64_t maximum);
  int64_t next_int_closed(int64_t minimum, int64_t maximum);
  // True with the probability success / total; draws nothing where the answer is certain.
  bool chance_fixed(int64_t success_units, int64_t total_units = 10000);
  // The picked index; -1 when the weights are refused.
  int64_t weighted_index(const Value& weights);
  int64_t choose_index(int64_t candidate_count);
  void shuffle_in_place(Value& array);

  Value get_state_words() const;
  Value get_state_hex() const;
  int64_t get_raw_draw_count() const { return raw_draw_count_; }
  // Both answer whether the state was valid; an invalid one changes nothing.
  bool restore_state(const Value& words, int64_t raw_draw_count);
  bool restore_state_hex(const Value& words, int64_t raw_draw_count);
  // {algorithm, raw_draw_count, state}: the form in which documents keep a generator.
  Value snapshot() const;

 private:
  State state_ = {1, 0, 0, 0};
  int64_t raw_draw_count_ = 0;
};
