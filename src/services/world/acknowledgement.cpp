/*
 * Puts away what the player has seen and moves the run on from there. A result's receipt is
 * matched by its id, cleared and remembered; then a day that is due ends, and the talk with the
 * person who told of it may be taken up again. The guild notice is just a flag that is set once,
 * in the right place. Both change the run they are given.
 */
#include "services/world/acknowledgement.h"

#include <algorithm>

#include "core/failure.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/exploration/rescue.h"
#include "services/rooms/dialogue_data.h"
#include "services/text/refusal.h"
#include "services/world/day_end.h"

namespace {

constexpr char kStaleResult[] = "text_code_service_chapter1_service_bd71ca605c35";

// Has the person go on talking who has told the player what came of it.
void return_to_speaker(const ContentDB& content, Value& chapter, const std::string& speaker_id) {
  // Results without a speaker, or with one the content does not know, leave the dialogue as it is.
  if (speaker_id.empty() || DialogueData::speaker(content, speaker_id).empty()) return;
  chapter.set("interaction_feedback", "dialogue",
              Object{{"speaker_id", speaker_id},
                     {"node_id", DialogueData::entry_node(content, speaker_id, chapter)},
                     {"day", chapter["day"]},
                     {"location_id", chapter["location_id"]}});
}

}  // namespace

Value Acknowledgement::acknowledge_result(const ContentDB& content, Value& run,
                                          const std::string& receipt_id, bool leave_dialogue) {
  // Kept from before the changes, because the panel and the comparison of days below need the old
  // state.
  const Value before = run["chapter1"];
  // The same acknowledgement sent twice is answered before the waiting receipt is looked at, so
  // the second one changes nothing.
  if (before["interaction_feedback"].text("last_ack_id") == receipt_id) {
    return Object{{"ok", true}};
  }
  const Value receipt = InteractionFeedback::pending(before);
  if (receipt.empty() || receipt.text("id") != receipt_id) {
    return refusal("stale_result", kStaleResult, run);
  }
  run.set("chapter1", "interaction_feedback", "pending", nullptr);
  run.set("chapter1", "interaction_feedback", "last_ack_id", receipt_id);
  if (leave_dialogue) run.erase("chapter1", "interaction_feedback", "dialogue");
  run.set("chapter1", "location_panel_open",
          before["exploration"].is_null() && !Chapter1State::has_unresolved_event(before));
  const std::string& continuation = receipt.text("continuation");
  // The receipt is put away first, as the end of the day may have waited for it. A defeated prince
  // is carried home after the day has been closed.
  if (DayEnd::is_due(run)) {
    const Value ended = DayEnd::finalize(run);
    if (!ended.flag("ok")) return ended;
    if (continuation == "defeat_day_end") run.change("chapter1", Rescue::carry_home);
  }
  const bool is_same_day = run["chapter1"]["day"] == before["day"];
  // On another day the old talk is not taken up again, and `return_npc` stays empty.
  const bool stays = !leave_dialogue && is_same_day;
  if (stays) {
    run.change("chapter1", [&](Value& chapter) {
      return_to_speaker(content, chapter, receipt.text("speaker_id"));
    });
  }
  return Object{{"ok", true},
                {"continuation", continuation},
                {"return_npc", stays ? receipt.text("return_npc") : ""}};
}

Value Acknowledgement::acknowledge_guild_fee_notice(Value& run) {
  const Value chapter = run["chapter1"];
  // Once seen, the notice is accepted anywhere; chapter and place matter the first time.
  if (chapter["flags"].flag("guild_fee_notice_seen")) return Object{{"ok", true}};
  if (ChapterContext::chapter_for_state(chapter) != 2 ||
      chapter.text("location_id") != ChapterContext::guild_location(chapter)) {
    return failure("notice_unavailable", "guild introduction is not available here");
  }
  run.set("chapter1", "flags", "guild_fee_notice_seen", true);
  return Object{{"ok", true}};
}
