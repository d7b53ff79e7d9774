#pragma once

#include <string>
#include <vector>

#include "core/value.h"
#include "engine/control/button.h"

class ContentDB;

// What kind of thing an option leads to: a quest, a trade, a talk, the way out. Its card carries a
// small tag that says so, and quests come first and leaving last.
//
//   column.add(choice_card(…));
//   UiDialogueOptions::mark(card, UiDialogueOptions::service_kind(service));
//   …
//   UiDialogueOptions::arrange(column);
struct UiDialogueOptions {
  // The kind of what somebody or some place offers.
  static std::string service_kind(const Value& definition);
  // The kind of a choice in a chapter's dialogue. One that only leads on to more talk is what the
  // best of the next choices is. `context` names the dialogue's `root_id`, to which a choice can
  // lead back; `visited` is for the search itself.
  static std::string chapter_choice(const Value& choice, const ContentDB& db,
                                    const std::string& chapter_key, const Value& context = {},
                                    std::vector<std::string> visited = {});

  // Notes the kind on a card ("npc_option_kind") and adds the tag to its "choice_column", if there
  // is one. A way out needn't wait for a text that still appears.
  static Button& mark(Button& button, const std::string& kind);
  // Orders the cards among a parent's children, which all come behind the first card's place.
  static void arrange(Node& parent);
};
