/*
 * Gives a chapter's blank feedback record and its pending receipt, with an empty object standing
 * for no receipt.
 */
#include "services/world/interaction_feedback.h"

Value InteractionFeedback::empty() {
  return Object{
      {"version", 1}, {"serial", 0}, {"draft", nullptr}, {"pending", nullptr}, {"last_ack_id", ""}};
}

Value InteractionFeedback::pending(const Value& chapter) {
  const Value receipt = chapter["interaction_feedback"]["pending"];
  return receipt.is_object() ? receipt : Object{};
}
