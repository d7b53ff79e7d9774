#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/xoshiro128ss.h"
#include "sweep_campaigns/taste.h"

// Somebody who plays campaigns: he looks at the game as a player does, and picks one of the steps
// that it offers him. How he picks is his temper:
//
// - careless: anything that is offered, until he is tired;
// - careful: heals, trains, follows stories, fights what he can beat and comes home in time. He has
//   made up his mind how he fights, and grows by that;
// - contrary: what nobody expects, and the same again.
//
// He remembers no more than what he has done since the morning, and draws anew for each day. So
// whoever loses a day to a power cut lives the same day once more.
class Traveller {
 public:
  enum class Temper { kCareless, kCareful, kContrary };
  static constexpr std::string_view kTempers[] = {"careless", "careful", "contrary"};

  Traveller(const ContentDB& content, Temper temper, int64_t seed);

  Value pick(const Value& run, const Value& cycle, const Value& steps);
  // The way to fight that somebody careful has chosen; "" for the others.
  std::string_view way() const { return temper_ == Temper::kCareful ? way_ : ""; }
  // The day begins anew.
  void forget_the_day() { morning_.clear(); }

 private:
  void wake_up(const Value& run, const Value& cycle);
  Value pick_any(const Value& run, const Value& steps);
  Value pick_best(const Value& run, const Value& cycle, const Value& steps);
  Value pick_odd(const Value& run, const Value& steps);
  Value one_of(const Value& steps);

  const ContentDB& content_;
  const Temper temper_;
  const int64_t seed_;
  const std::string_view way_;
  const Taste taste_;
  std::string morning_;
  Xoshiro128SS dice_;
  Value done_ = Object{};  // how often, by command and arguments
  int64_t steps_today_ = 0;
  Value last_;  // step
};
