#include "services/documents/interaction_feedback.h"

// Nothing was done yet.
Value InteractionFeedback::empty() {
  return Object{
      {"version", 1}, {"serial", 0}, {"draft", nullptr}, {"pending", nullptr}, {"last_ack_id", ""}};
}

// Nothing goes on in the world before it was seen.
Value InteractionFeedback::pending(const Value& chapter) {
  return chapter["interaction_feedback"]["pending"].as_object();
}
