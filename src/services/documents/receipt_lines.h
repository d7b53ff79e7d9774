#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// How the receipts of the player's actions read.
struct ReceiptLines {
  // What an action has changed, line by line; time, gold and health also when they stayed the same.
  static Value lines(const Value& receipt, const ContentDB& content);
  // Only what has changed, as {text, kind}: "gold", "hp", "hp_loss", "skill", "passive",
  // "equipment", "artifact" or "neutral".
  static Value typed_lines(const Value& receipt, const ContentDB& content);

  // The line for a new skill or thing; the suffix says whether that is still in the bag.
  static std::string gain(const std::string& category, const std::string& name,
                          const std::string& suffix = "");
  // The name of a definition. Crystals, herbs and story items have none of their own; their
  // category is "".
  static std::string definition_name(const ContentDB& content, const std::string& category,
                                     const std::string& id);
  // How an event went that has no text for it.
  static std::string event_fallback(const ContentDB& content, const std::string& event_id,
                                    const Value& option, bool success);
};
