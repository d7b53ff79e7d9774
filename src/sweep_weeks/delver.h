#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sweep_campaigns/known_floor.h"
#include "sweep_campaigns/taste.h"
#include "sweep_weeks/answer_worth.h"
#include "sweep_weeks/errands.h"
#include "sweep_weeks/habit.h"

// Somebody who plays the first week by rule: each day he goes down as deep as his stamina lasts,
// and spends the rest of his time and gold on what helps him most. He has read every answer before.
class Delver {
 public:
  Delver(const ContentDB& content, const Habit& habit)
      : content_(content), habit_(habit), taste_(content, habit.way) {}

  // One of the steps that the game offers him, with his skills in the order that he likes.
  Value pick(const Value& run, const Value& cycle, const Value& steps);

 private:
  const ContentDB& content_;
  const Habit habit_;
  const Taste taste_;
  std::string morning_;
  Value done_ = Object{};  // how often since the morning, by command and arguments
};
