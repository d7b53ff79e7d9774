/*
 * Finds the conversations that events bring and opens them. `trigger` collects the events that fit
 * the moment, the place and the conditions, takes the most pressing or draws one, and hands its
 * root to `open`, which checks place, conditions and events itself because the player's own wish
 * comes in there too. Both leave the chapter and domain they are given alone and answer with the
 * new state. The open conversation is then the domain's `world_dialogue`, from which
 * `opening_text` finds what is said.
 */
#include "services/world/chapter2_world_dialogue_runtime.h"

#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/documents/chapter_context.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNotHere[] = "text_code_service_chapter2_world_dialogue_runtime_859adc03dbd2";
constexpr char kNotNow[] = "text_code_service_chapter2_world_dialogue_runtime_13eaa1d7d3bb";
constexpr char kSaidBefore[] = "text_code_service_chapter2_world_dialogue_runtime_5939a4fd1045";
constexpr char kMeetingOlivia[] = "C2-O01";
constexpr char kOlivia[] = "C2-N-OLIVIA";
constexpr char kCompletedTask[] = "completed_task/";

std::string catalog_of(const Value& chapter) {
  // Any chapter but the third reads the second one's catalog.
  return ChapterContext::chapter_for_state(chapter) == 3 ? "chapter_3" : "chapter_2";
}

bool is_third(const Value& chapter) {
  return catalog_of(chapter) == "chapter_3";
}

// A day's events come to the prince wherever he is.
bool is_elsewhere(const Value& event, const Value& chapter) {
  return event.text("trigger") != "day_start" && event["location_id"] != chapter["location_id"];
}

bool is_consumed(const Value& event, const Value& domain) {
  // Both are needed: an event without `once_per_chapter` can come again even if its id is in the
  // list.
  return event.flag("once_per_chapter") && domain["consumed_events"].contains(event["id"]);
}

// Why the events that lead to a conversation forbid it here and now; null when they don't.
Value refuse_by_events(const ContentDB& content, const Value& chapter, const Value& domain,
                       const std::string& root_id) {
  // A root that no event names is not restricted here. One that has events, but none at this
  // place, is refused at the end.
  bool is_placed = false;
  bool is_here = false;
  for (const Value& event : content.get_chapter_dialogue_events(catalog_of(chapter))) {
    if (event.text("dialogue_root") != root_id) continue;
    is_placed = true;
    if (is_elsewhere(event, chapter)) {
      // In the second chapter the first event that stands elsewhere settles the matter; in the
      // third the others with this root are still looked at.
      if (is_third(chapter)) continue;  // it may stand elsewhere too
      return refusal("dialogue_location", kNotHere);
    }
    is_here = true;
    // Each event that is here has to agree, so one unmet condition refuses the talk even when
    // another event would allow it.
    if (!Chapter2WorldDialogueRuntime::conditions_match(content, event["conditions"], chapter,
                                                        domain)) {
      return refusal("dialogue_unavailable", kNotNow);
    }
    if (is_consumed(event, domain)) {
      return refusal("dialogue_consumed", kSaidBefore);
    }
  }
  return is_placed && !is_here ? refusal("dialogue_location", kNotHere) : Value();
}

// The events that can come now, the most pressing first.
Value find_candidates(const ContentDB& content, const Value& chapter, const Value& domain,
                      const Value& triggers) {
  Value candidates = Value::array();
  for (const Value& event : content.get_chapter_dialogue_events(catalog_of(chapter))) {
    if (triggers.contains(event["trigger"]) && !is_consumed(event, domain) &&
        !is_elsewhere(event, chapter) &&
        Chapter2WorldDialogueRuntime::conditions_match(content, event["conditions"], chapter,
                                                       domain)) {
      candidates.push(event);
    }
  }
  // A higher priority comes first. Equal ones go by id, so the order does not depend on that of
  // the catalog.
  candidates.sort([](const Value& left, const Value& right) {
    const int64_t urgency = left.integer("priority") - right.integer("priority");
    return urgency != 0 ? urgency > 0 : left.text("id") < right.text("id");
  });
  return candidates;
}

// What an arrival draws from.
std::string arrival_context(const Value& chapter) {
  // The seventh arrival in the third chapter gives "chapter3/arrival/0007", so another count of
  // arrivals is another context for the draw.
  return TextFormat::fill(is_third(chapter) ? "chapter3/arrival/%04d" : "chapter2/arrival/%04d",
                          {chapter["arrival_counter"]});
}

// Which of several opponents waits: {ok, stable_id}.
Value draw_opponent(RngService& rng, const Value& chapter, const Value& encounters) {
  Value candidates = Value::array();
  // Equal weights give each opponent the same chance, and the suffix keeps this draw apart from
  // the one that chose the event.
  for (const Value& id : encounters) candidates.push(Object{{"id", id}, {"weight", 100}});
  return rng.choose_weighted_stable_candidate(RngService::STREAM_EVENT,
                                              arrival_context(chapter) + "/opponent", candidates);
}

// What somebody says whom the prince has helped, as the id of its text, or "".
std::string thanks_of(const ContentDB& content, const std::string& speaker, const Value& chapter,
                      const Value& domain) {
  // Thanks noted for the speaker go first. Otherwise the finished tasks are searched for one whose
  // root this person speaks.
  const std::string told = domain["completion_feedback"].text(speaker);
  if (!told.empty()) return told;
  for (const auto& [flag, is_done] : chapter["flags"].members()) {
    if (!flag.starts_with(kCompletedTask) || !is_done.as_bool()) continue;
    // The flag may end in a day: "completed_task/C2-E05/day-9" leads to the node "C2-E05". Without
    // that ending the whole rest is the id.
    const std::string task = flag.substr(std::string_view(kCompletedTask).size());
    const Value root = Chapter2WorldDialogueRuntime::find_node(content, chapter,
                                                               task.substr(0, task.find("/day-")));
    if (root.text("speaker") == speaker) return root.text("completion_text_id");
  }
  return "";
}

}  // namespace

Value Chapter2WorldDialogueRuntime::trigger(const ContentDB& content, RngService& rng,
                                            const Value& chapter, const Value& domain,
                                            const Value& triggers) {
  const Value candidates = find_candidates(content, chapter, domain, triggers);
  if (candidates.empty()) {
    return Object{{"ok", true}, {"chapter1", chapter}, {"chapter2", domain}, {"triggered", false}};
  }
  Value event = candidates[0];
  const std::string& kind = event.text("trigger");
  // Priority decides only whether there is a draw. If the first candidate is a random one, all
  // candidates take part, by their `selection_weight`.
  if (kind == "arrival_random") {
    const Value drawn = rng.choose_weighted_stable_candidate(
        RngService::STREAM_EVENT, arrival_context(chapter), candidates, "id", "selection_weight");
    if (!drawn.flag("ok")) return drawn;
    event = drawn["candidate"];
  }
  // The domain goes in before the event is marked as consumed; marked earlier, the event would
  // make `open` refuse its own conversation.
  Value opened = open(content, chapter, domain, event.text("dialogue_root"));
  if (!opened.flag("ok")) return opened;
  if (is_third(chapter)) {
    opened.set("chapter2", "world_dialogue", "event_id", event["id"]);
    // `choose` reads this when the player wants to leave: a mandatory talk in the third chapter
    // can't be left with "__leave".
    opened.set("chapter2", "world_dialogue", "mandatory", kind != "arrival_random");
    if (!event["encounter_choices"].empty()) {
      const Value drawn = draw_opponent(rng, chapter, event["encounter_choices"]);
      if (!drawn.flag("ok")) return drawn;
      // Drawn now and kept with the conversation, so that `find_opponent` can later name the same
      // opponent without another draw.
      opened.set("chapter2", "world_dialogue", "selected_encounter_id", drawn["stable_id"]);
    }
  }
  // Whoever comes by is company enough for one day.
  if (Is::one_of(event["trigger"], {"arrival_random", "chapter_start"})) {
    opened.set("chapter2", "met_day", chapter["day"]);
  }
  if (event.flag("once_per_chapter")) opened.push("chapter2", "consumed_events", event["id"]);
  if (kind == "chapter_start") opened.set("chapter2", "intro_seen", true);
  if (event.text("dialogue_root") == kMeetingOlivia) {
    // The node stays that of the meeting while the root becomes the person's own. So `choose`
    // counts it as a talk with that person, "$topics" leads to the person's topics, and
    // `opening_text` adds no thanks, as node and root differ.
    opened.set("chapter2", "world_dialogue", "root_id", kOlivia);
  }
  opened.set("triggered", true);
  return opened;
}

Value Chapter2WorldDialogueRuntime::open(const ContentDB& content, const Value& chapter,
                                         const Value& domain, const std::string& root_id) {
  const Value root = find_node(content, chapter, root_id);
  if (root.empty()) return failure("chapter2_dialogue_missing", "dialogue root is unavailable");
  const Value places = root["allowed_locations"];
  // A root without a list of places can be opened anywhere.
  if (!places.empty() && !places.contains(chapter["location_id"])) {
    return refusal("dialogue_location", kNotHere);
  }
  // The root's own conditions count in the third chapter alone; in the second, those of its events
  // have to do.
  if (is_third(chapter) && !conditions_match(content, root["conditions"], chapter, domain)) {
    return refusal("dialogue_unavailable", kNotNow);
  }
  // From here on this value hides the function `refusal`, so the calls to that function have to
  // stand above it.
  const Value refusal = refuse_by_events(content, chapter, domain, root_id);
  if (!refusal.is_null()) return refusal;
  Value next = domain;
  next.set("world_dialogue", context_at(chapter, root_id, root_id));
  return Object{{"ok", true}, {"chapter1", chapter}, {"chapter2", next}};
}

std::string Chapter2WorldDialogueRuntime::opening_text(const ContentDB& content, const Value& node,
                                                       const Value& context, const Value& chapter,
                                                       const Value& domain) {
  std::string text_id = node.text("text_id");
  const std::string& dish = context.text("meal_text_id");
  // The dish that was previewed takes the place of the node's own text, but a response variant
  // that fits goes before both. The first fitting variant wins.
  if (!node.text("meal_preview_service_id").empty() && !dish.empty()) text_id = dish;
  for (const Value& variant : node["response_variants"]) {
    if (!conditions_match(content, variant["conditions"], chapter, domain)) continue;
    text_id = variant.text("text_id");
    break;
  }
  const std::string text = content.get_text(text_id);
  // Thanks belong to the beginning of a talk and are not repeated at its later nodes.
  if (context["node_id"] != context["root_id"]) return text;
  const std::string thanks = thanks_of(content, node.text("speaker"), chapter, domain);
  return thanks.empty() ? text : content.get_text(thanks) + "\n\n" + text;
}

Value Chapter2WorldDialogueRuntime::find_node(const ContentDB& content, const Value& chapter,
                                              const std::string& node_id) {
  return content.get_chapter_dialogue_node(catalog_of(chapter), node_id);
}

bool Chapter2WorldDialogueRuntime::begins_chapter(const ContentDB& content, const Value& chapter,
                                                  const std::string& root_id) {
  const Value events = content.get_chapter_dialogue_events(catalog_of(chapter));
  return std::ranges::any_of(events, [&](const Value& event) {
    return event["trigger"] == "chapter_start" && event["dialogue_root"] == root_id;
  });
}

Value Chapter2WorldDialogueRuntime::context_at(const Value& chapter, const std::string& root_id,
                                               const std::string& node_id) {
  // Day and place are kept because `choose` refuses an answer once either differs from the
  // chapter's.
  return Object{{"root_id", root_id},
                {"node_id", node_id},
                {"day", chapter["day"]},
                {"location_id", chapter["location_id"]}};
}

bool Chapter2WorldDialogueRuntime::conditions_match(const ContentDB& content,
                                                    const Value& conditions, const Value& chapter,
                                                    const Value& domain) {
  return Chapter2DialogueRuntime::_conditions_match(
      conditions, Chapter2DialogueRuntime::with_build(content, conditions, chapter), domain);
}
