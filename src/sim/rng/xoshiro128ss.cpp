#include "sim/rng/xoshiro128ss.h"

#include <algorithm>
#include <bit>
#include <charconv>

#include "core/failure.h"
#include "core/log.h"

namespace {

// Tells why nothing can be drawn between two numbers; null when it can.
const char* interval_fault(int64_t minimum, int64_t maximum) {
  if (maximum < minimum) return "closed interval has maximum below minimum";
  const bool is_near_end = minimum > Xoshiro128SS::INT_MAX_VALUE - Xoshiro128SS::UINT32_MASK;
  if (is_near_end || maximum <= minimum + Xoshiro128SS::UINT32_MASK) return nullptr;
  return "closed interval width exceeds 2^32";
}

}  // namespace

// Writes a word as documents keep it.
std::string Xoshiro128SS::hex_word(int64_t word) {
  static constexpr char kHex[] = "0123456789abcdef";
  std::string text(8, '0');
  for (size_t i = 8; i-- > 0; word >>= 4) text[i] = kHex[word & 15];
  return text;
}

// Begins with the given words, or with the fallback where they are no state.
Xoshiro128SS::Xoshiro128SS(const Value& words, int64_t raw_draw_count) {
  if (words.empty()) {
    raw_draw_count_ = std::max<int64_t>(raw_draw_count, 0);
  } else if (!restore_state(words, raw_draw_count)) {
    Log::error("Invalid xoshiro128** initial state; using the non-zero fallback state.");
  }
}

// Moves the state on by one step. The count stays at its end instead of overflowing.
int64_t Xoshiro128SS::next_u32() {
  auto& [s0, s1, s2, s3] = state_;
  const uint32_t result = std::rotl(s1 * 5, 7) * 9;
  const uint32_t t = s1 << 9;
  s2 ^= s0;
  s3 ^= s1;
  s1 ^= s2;
  s0 ^= s3;
  s2 ^= t;
  s3 = std::rotl(s3, 11);
  if (raw_draw_count_ < INT_MAX_VALUE) ++raw_draw_count_;
  return result;
}

// Draws below a bound, every number as likely as the others.
int64_t Xoshiro128SS::next_bounded(int64_t span) {
  if (span < 1 || span > UINT32_SPACE) {
    Log::error("xoshiro128** bounded span must be in [1, 2^32].");
    return -1;
  }
  // Outputs below the threshold would make the first remainders likelier than the others.
  const int64_t threshold = (UINT32_SPACE - span) % span;
  int64_t output = next_u32();
  while (output < threshold) output = next_u32();
  return output % span;
}

// Draws between two numbers, and tells when that is not possible.
Value Xoshiro128SS::sample_int_closed(int64_t minimum, int64_t maximum) {
  if (const char* fault = interval_fault(minimum, maximum)) return failure(fault);
  return Object{{"ok", true}, {"value", next_int_closed(minimum, maximum)}};
}

// Draws between two numbers for callers who know that they are sound.
int64_t Xoshiro128SS::next_int_closed(int64_t minimum, int64_t maximum) {
  if (const char* fault = interval_fault(minimum, maximum)) {
    Log::error(fault);
    return minimum;
  }
  return minimum + next_bounded(maximum - minimum + 1);
}

// Lets something happen with a given chance.
bool Xoshiro128SS::chance_fixed(int64_t success_units, int64_t total_units) {
  if (total_units < 1 || total_units > UINT32_SPACE) {
    Log::error("xoshiro128** probability total must be in [1, 2^32].");
    return false;
  }
  if (success_units <= 0) return false;
  if (success_units >= total_units) return true;
  return next_bounded(total_units) < success_units;
}

// Picks a place by weight; a weight of 0 is never picked.
int64_t Xoshiro128SS::weighted_index(const Value& weights) {
  const auto refuse = [](const char* reason) {
    Log::error(std::string("xoshiro128** ") + reason);
    return int64_t{-1};
  };
  if (weights.empty()) return refuse("weighted choice requires at least one weight.");
  int64_t total = 0;
  for (const Value& weight : weights) {
    if (!weight.is_int()) return refuse("weights must be integers.");
    if (weight.as_int() < 0) return refuse("weights cannot be negative.");
    if (weight.as_int() > UINT32_SPACE - total) return refuse("weight total exceeds 2^32.");
    total += weight.as_int();
  }
  if (total == 0) return refuse("weight total must be positive.");
  int64_t roll = next_bounded(total);
  int64_t index = 0;
  for (const Value& weight : weights) {
    roll -= weight.as_int();
    if (roll < 0) break;
    ++index;
  }
  return index;
}

// Picks one of so many places.
int64_t Xoshiro128SS::choose_index(int64_t candidate_count) {
  if (candidate_count <= 0) {
    Log::error("xoshiro128** cannot choose from an empty candidate set.");
    return -1;
  }
  return next_bounded(candidate_count);
}

// Shuffles from the end, each element with one before it or itself.
void Xoshiro128SS::shuffle_in_place(Value& array) {
  for (size_t i = array.size(); i-- > 1;) {
    const auto j = static_cast<size_t>(next_bounded(static_cast<int64_t>(i) + 1));
    Value moved = array[i];
    array.set(i, array[j]);
    array.set(j, std::move(moved));
  }
}

// Gives the state as numbers.
Value Xoshiro128SS::get_state_words() const {
  return Value::array({state_[0], state_[1], state_[2], state_[3]});
}

// Gives the state as documents keep it.
Value Xoshiro128SS::get_state_hex() const {
  return Value::array(
      {hex_word(state_[0]), hex_word(state_[1]), hex_word(state_[2]), hex_word(state_[3])});
}

// Replaces state and count together, if both are sound.
bool Xoshiro128SS::restore_state(const Value& words, int64_t raw_draw_count) {
  if (words.size() != STATE_WORD_COUNT || !words.is_array() || raw_draw_count < 0) return false;
  State state = {};
  for (size_t i = 0; i < STATE_WORD_COUNT; ++i) {
    const int64_t word = words[i].as_int(-1);
    if (word < 0 || word > UINT32_MASK) return false;
    state[i] = static_cast<uint32_t>(word);
  }
  if (state == State{}) return false;
  state_ = state;
  raw_draw_count_ = raw_draw_count;
  return true;
}

// Takes up a state from a document.
bool Xoshiro128SS::restore_state_hex(const Value& words, int64_t raw_draw_count) {
  if (words.size() != STATE_WORD_COUNT || !words.is_array() || raw_draw_count < 0) return false;
  State state = {};
  for (size_t i = 0; i < STATE_WORD_COUNT; ++i) {
    const std::string& digits = words.begin()[i].as_text();
    if (digits.size() != 8 || digits.find_first_not_of("0123456789abcdef") != digits.npos)
      return false;
    std::from_chars(digits.data(), digits.data() + 8, state[i], 16);
  }
  if (state == State{}) return false;
  state_ = state;
  raw_draw_count_ = raw_draw_count;
  return true;
}

// Writes down where the generator stands.
Value Xoshiro128SS::snapshot() const {
  static const Value algorithm = ALGORITHM_ID;
  return Object{
      {"algorithm", algorithm}, {"raw_draw_count", raw_draw_count_}, {"state", get_state_hex()}};
}
