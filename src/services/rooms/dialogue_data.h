#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The people whom the prince can talk to: who they are, what they say, and for which events,
// services and rooms they stand. Talking changes nothing by itself.
struct DialogueData {
  static Value catalog(const ContentDB& content);
  static Value speaker(const ContentDB& content, const std::string& speaker_id);
  // The speaker who offers an event, a service or a room, or "".
  static std::string binding(const ContentDB& content, const std::string& interaction_id);
  static Value node(const ContentDB& content, const std::string& node_id);

  // {stats, flags}: what the catalog's conditions can ask about.
  static Value context(const Value& chapter);
  // Whether a condition holds; one that cannot be evaluated does not.
  static bool matches(const Value& chapter, const Value& condition);
  // The node at which a conversation opens now.
  static std::string entry_node(const ContentDB& content, const std::string& speaker_id,
                                const Value& chapter);

  // The label under which a speaker offers an interaction.
  static std::string topic_text(const ContentDB& content, const std::string& interaction_id,
                                const std::string& fallback);
  // Notes the speaker's reply on the receipt of the choice that was just made, if one listens.
  static void tag_reply(const ContentDB& content, Value& chapter, const std::string& interaction_id,
                        const std::string& choice_id, bool success);
};
