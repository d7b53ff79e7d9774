#pragma once

#include <cstdint>
#include <optional>

#include "core/value.h"
#include "sweep_campaigns/habit.h"
#include "sweep_campaigns/taste.h"

// What an answer is worth to somebody who has read it all before: what it gives, less what it
// takes, in tenths of a point of experience.
class AnswerWorth {
 public:
  AnswerWorth(const Value& chapter, const Habit& habit, const Taste& taste);

  // To a room or to an event.
  int64_t of(const Value& option) const;
  // In a talk of the later chapters.
  static int64_t of_talk(const Value& choice);
  // Nothing for an effect that nobody has thought about.
  std::optional<int64_t> of_effect(const Value& effect) const;

 private:
  int64_t of_effects(const Value& effects) const;
  std::optional<int64_t> of_fact(const Value& effect) const;
  int64_t healed(int64_t health) const;

  const Value prince_;
  const Value stamina_;
  const bool is_prepared_;
  const bool has_company_;
  const int64_t time_worth_;  // of a unit
  const Taste& taste_;
};
