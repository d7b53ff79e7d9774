#pragma once

#include <set>
#include <string>

#include "check_content/lint/chapter_talks.h"

// Looks whether a talk that comes by itself still waits when another one is over, or it itself.
class ReturningTalk {
 public:
  // The event that begins the talk, and a day on which it does.
  ReturningTalk(const ChapterTalks& talks, const Value& event, int64_t day);

  // The answer after which it waits, as "node/answer", or "". The talk that is over begins at the
  // node.
  std::string find_answer(const std::string& node_id);

 private:
  bool ends_reason(const Value& choice, const char* outcome) const;

  const ChapterTalks& talks_;
  const Value event_;
  const Value today_;
  ChapterTalks::Ids seen_;
};
