#pragma once

#include <initializer_list>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The receipts of the player's actions: each tells what an action was and what it has changed, and
// nothing goes on in the world until the player has seen it.
//
// An action begins its receipt before it changes anything and finishes it with what there is to
// tell. Saving the run then seals it. One that takes several steps, as a battle does, begins it
// with the first and finishes it with the last. How a receipt reads is in `ReceiptLines`.
struct InteractionFeedback {
  // The slot for receipts, as a run begins with it.
  static Value empty();
  // The receipt that waits to be seen; empty when there is none.
  static Value pending(const Value& chapter);

  // Begins a receipt, unless an earlier one is still open: that one then tells of both. What an
  // action changes in the domain is told where the domain is given, here and to `seal`.
  static void begin(Value& chapter, const std::string& title, const std::string& selection = "",
                    const Value& domain = Object{});
  // Adds to the receipt that is open what else the screen or the one who is told should know.
  static void note(Value& chapter, std::initializer_list<Member> members);
  // Has the receipt that is open tell only of what comes from now on. Whoever is about to fight has
  // seen what his answer brought.
  static void leave_out_earlier(Value& chapter, const Value& domain);
  // The text id names the result's text in the content; the body stands in where there is none.
  static void finish(Value& chapter, const std::string& text_id, const std::string& body,
                     const std::string& continuation = "");
  // Whether the receipt that is open has no change to tell of so far.
  static bool is_unchanged(const Value& chapter, const Value& domain = Object{});
  // Has a finished receipt wait to be seen. While the player still has to choose something that
  // came of the action, it stays open, so that it tells of that too.
  static void seal(Value& chapter, const ContentDB& content, const Value& domain = Object{});

  // What receipts compare: the prince, his party, what he owns, and what will help him later. Some
  // of that stands in the domain of the later chapters.
  static Value capture(const Value& chapter, const Value& domain = Object{});
};
