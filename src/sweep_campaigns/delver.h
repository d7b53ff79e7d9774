#pragma once

#include <cstdint>
#include <random>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sweep_campaigns/answer_worth.h"
#include "sweep_campaigns/errands.h"
#include "sweep_campaigns/habit.h"
#include "sweep_campaigns/known_floor.h"
#include "sweep_campaigns/taste.h"

// Somebody who knows the game and plays it by rule: each day he goes down as deep as his stamina
// lasts, or does what the guild pays for, and spends the rest of his time and gold on what helps
// him most. He has read every answer before.
class Delver {
 public:
  // What is all the same to him, he leaves to his luck.
  Delver(const ContentDB& content, const Habit& habit, int64_t luck)
      : content_(content),
        habit_(habit),
        taste_(content, habit.way),
        luck_(static_cast<uint64_t>(luck)) {}

  // One of the steps that the game offers him, with his skills in the order that he likes.
  Value pick(const Value& run, const Value& cycle, const Value& steps);

 private:
  const ContentDB& content_;
  const Habit habit_;
  const Taste taste_;
  std::mt19937_64 luck_;
  std::string morning_;
  Value done_ = Object{};  // how often since the morning, by command, arguments and room
};
