/*
 * Turns one snapshot of the world into two flat reports, one for the page's automation and one for
 * the console. Both functions read nothing but their arguments and change nothing, so they can be
 * called again at will. The first turns numbers and flags into texts, while the second keeps them
 * as numbers and flags. Neither looks at the snapshot's own "ok": the statuses "ready" and "PASS"
 * are fixed, so the caller has to sort out a failed snapshot first, as refresh() does.
 */
#include "ui_dev/diagnostics/phase4_contract.h"

#include "core/is.h"
#include "core/text_format.h"

namespace {

// The members of that name, one after the other.
std::string names(const Value& list, const char* name) {
  // Entries that aren't objects are left out, so the result can have fewer parts than the list has
  // entries. Two options with the ids "a" and "b" give "a,b".
  Value texts = Value::array();
  for (const Value& entry : list) {
    if (entry.is_object()) texts.push(entry.text(name));
  }
  return TextFormat::joined(texts, ",");
}

// Spelled out, because std::to_string would make "1" or "0" of a bool.
std::string truth(bool value) {
  return value ? "true" : "false";
}

// A day stored as 3 comes out as "3", so the page's facts hold no bare numbers.
std::string number(const Value& value, const char* name) {
  return std::to_string(value.integer(name));
}

}  // namespace

Value Phase4Contract::page_facts(const Value& snapshot, const Value& move,
                                 const std::string& content_hash) {
  const Value run = snapshot["document"];
  const Value chapter = snapshot["chapter1"];
  const Value event = chapter["current_event"];
  const Value series = chapter["series"];
  const Value party = chapter["party"];
  // battlePending below asks just whether this is an object. A battle whose status is already
  // "resolved" therefore still counts as pending until the object is gone from the run.
  const Value battle = run["battle_in_progress"];
  const std::string kind = event.text("interaction_type");
  // A side quest is a current event too, but the player chose it. It fills currentEventId and
  // leaves arrivalEventId empty, whereas a mandatory event fills both with the same id.
  const bool has_arrived = Is::one_of(kind, {"arrival_random", "mandatory"});
  // The fallbacks "missed" and "inactive" are the ones add_state() draws for the same members, so
  // change them in both places or the page and its facts will disagree. `move` is an empty object
  // while no move waits for a yes.
  return Object{{"phase4Status", "ready"},
                {"day", number(chapter, "day")},
                {"timeCurrent", number(chapter, "time_current")},
                {"timeMax", number(chapter, "time_max")},
                {"locationId", chapter.text("location_id")},
                {"currentEventId", event.text("event_id")},
                {"eventOptions", names(event["options"], "id")},
                {"currentEventInteraction", kind},
                {"arrivalEventId", has_arrived ? event.text("event_id") : ""},
                {"sidequestIds", names(snapshot["side_quests"], "event_id")},
                {"locationPanelOpen", truth(chapter.flag("location_panel_open"))},
                {"moveConfirmTarget", move.text("target_map_id")},
                {"mapInteractionModel", "adjacent_node_confirm_v1"},
                {"hearnState", number(series["hearn"], "state")},
                {"ailinState", number(series["ailin"], "state")},
                {"grayWolfState", series["gray_wolf"].text_or("status", "missed")},
                {"magicState", series["magic_disaster"].text_or("status", "inactive")},
                {"boneUnlocked", truth(chapter["dungeons"].flag("bone_unlocked"))},
                {"activePartner", party.text("active_partner_id")},
                {"hireling", party["hireling"].text("unit_id")},
                {"pendingDayEnd", truth(chapter.flag("pending_day_end"))},
                {"saveGeneration", number(run, "save_generation")},
                {"day7PursuerState", chapter.text_or("day7_pursuer_state", "inactive")},
                {"battlePending", truth(battle.is_object())},
                {"battleStatus", battle.text("status")},
                {"contentHash", content_hash},
                {"lastAction", chapter["diagnostic"].text("last_operation")}};
}

Value Phase4Contract::console_facts(const Value& snapshot, const std::string& content_hash) {
  const Value chapter = snapshot["chapter1"];
  const Value event = chapter["current_event"];
  // Here the side quests are merely counted, where the page's facts list their ids.
  return Object{{"status", "PASS"},
                {"day", chapter.integer("day")},
                {"time", chapter.integer("time_current")},
                {"location_id", chapter.text("location_id")},
                {"event_id", event.text("event_id")},
                {"current_event_interaction", event.text("interaction_type")},
                {"sidequest_count", snapshot["side_quests"].size()},
                {"pending_day_end", chapter.flag("pending_day_end")},
                {"day7_pursuer_state", chapter.text_or("day7_pursuer_state", "inactive")},
                {"save_generation", snapshot["document"].integer("save_generation")},
                {"content_hash", content_hash}};
}
