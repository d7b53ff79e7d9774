#include "services/world/acknowledgement.h"

#include "core/failure.h"
#include "services/documents/interaction_feedback.h"
#include "services/text/player_text.h"

namespace {

constexpr char kStaleResult[] = "text_code_service_chapter1_service_bd71ca605c35";

}  // namespace

Value Acknowledgement::acknowledge_result(Value& run, const std::string& receipt_id,
                                          bool leave_dialogue) {
  const Value chapter = run["chapter1"];
  if (chapter["interaction_feedback"].text("last_ack_id") == receipt_id) {
    return Object{{"ok", true}};
  }
  const Value receipt = InteractionFeedback::pending(chapter);
  if (receipt.empty() || receipt.text("id") != receipt_id) {
    return failure("stale_result", PlayerText::text(kStaleResult), run);
  }
  run.set("chapter1", "interaction_feedback", "pending", nullptr);
  run.set("chapter1", "interaction_feedback", "last_ack_id", receipt_id);
  if (leave_dialogue) run.erase("chapter1", "interaction_feedback", "dialogue");
  run.set("chapter1", "location_panel_open", chapter["exploration"].is_null());
  return Object{{"ok", true},
                {"continuation", receipt.text("continuation")},
                {"return_npc", leave_dialogue ? "" : receipt.text("return_npc")}};
}
