#pragma once

#include <string>

// Revised Chinese texts that replace those of the content and of the daily chatter. The file with
// them may be missing; it is read once.
struct DialogueCopy {
  // The revised text, or the current one.
  static std::string text(const std::string& text_id, const std::string& current,
                          const std::string& locale = "zh_cn");
  // The same for a topic's "question" or "answer".
  static std::string chatter_text(const std::string& topic_id, const std::string& field,
                                  const std::string& current);
};
