/*
 * Decides what happens when the prince enters a room, and writes it into the expedition as
 * `room_resolution`. `begin` goes from the special cases to the ordinary one: a room already
 * resolved, one that is not open, a special menu, a story dialogue, and at last `ask`. `ask` makes
 * either a choice that waits for an answer, a battle through `_battle_resolution`, or a room that
 * is resolved at once for lack of anything to ask. `mark_current_resolved` closes a room, after
 * which `begin` answers with `revisit`.
 */
#include "services/rooms/room_resolver.h"

#include <algorithm>
#include <iterator>

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "services/economy/balance_revision_rules.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/rooms/room_scenes.h"
#include "services/rooms/room_texts.h"
#include "services/rooms/special_room_menu.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

namespace {

Value entered(Value chapter, const Value& exploration) {
  chapter.set("exploration", exploration);
  return Object{{"ok", true}, {"chapter1", chapter}, {"exploration", exploration}};
}

// Whether a story's room of the third chapter still has what the prince was sent for.
bool is_sought(const Value& chapter, const Value& exploration, const Value& domain,
               const Value& definition) {
  const Value item = definition["story_item_id"];
  // The quest must be accepted and the item neither in the inventory nor in the pending loot,
  // where it lies if it was found on this same expedition.
  return domain[definition.text("quest_key")].text("state") == "accepted" &&
         !chapter["inventory"]["story_item_ids"].contains(item) &&
         !exploration["pending_loot"]["story_item_ids"].contains(item);
}

Value open_choice(const Value& room, const Value& definition, const Value& options) {
  return Object{{"schema_version", 1},
                {"type", "room_choice"},
                {"status", "awaiting_choice"},
                {"room_instance_id", room["instance_id"]},
                {"room_id", room["room_id"]},
                {"room_kind", room.text_or("room_kind", definition.text("room_kind"))},
                {"options", options},
                {"selected_option_id", ""},
                {"check_record", nullptr},
                {"effect_feedback", Value::array()}};
}

// What a scene asks before the battle that waits there: each answer leads to it. Most ask nothing.
Value ways_into_battle(const Value& definition, const Value& encounter_id) {
  Value ways = Value::array();
  // An empty list means that the battle needs no question, and `ask` then makes it ready. That
  // holds without scenes, and also when an option is called "fight": the question is dropped, and
  // `own_option` picks up that option's words and effects.
  if (definition["scenes"].empty()) return ways;
  for (Value option : definition["options"]) {
    if (option["id"] == "fight") return Value::array();
    // Every answer carries the encounter, so whichever he picks leads to the same battle.
    option.set("battle_encounter_id", encounter_id);
    ways.push(option);
  }
  return ways;
}

// How a room itself words the fight that it leads to.
Value own_option(const Value& definition, const std::string& encounter_id) {
  for (const Value& option : definition["options"]) {
    if (option.text("id") == "fight" ||
        (option.is_object() && option["battle_encounter_id"] == encounter_id)) {
      return option;
    }
  }
  return Object{};
}

// A fight that the room's own words don't fit: it is told in others, and so is its end.
Value another_one(Value definition) {
  // Without scenes, `ways_into_battle` asks nothing, so such a fight starts directly. The victory
  // text has to go from the options as well, because an option's text is taken before that of the
  // definition.
  definition.erase("scenes");
  definition.erase("victory_text_id");
  Value options = Value::array();
  for (Value option : definition["options"]) {
    option.erase("victory_text_id");
    options.push(option);
  }
  definition.set("options", options);
  return definition;
}

// What an ordinary room asks, or the battle that it is.
Value ask(const ContentDB& content, Value chapter, Value exploration, const Value& room,
          Value definition) {
  const std::string encounter = room.text("encounter_id");
  const bool is_battle = RoomResolver::DIRECT_BATTLE_KINDS.contains(
      room.text_or("room_kind", definition.text("room_kind")));
  std::string told;
  if (!room.text("dragon_floor_key").empty()) {
    // The room's own words speak of those who usually wait there.
    told = content.get_text(
        content.get_definition("encounters", encounter).text("description_text_id"));
    definition = another_one(definition);
  } else if (is_battle || !definition["scenes"].empty()) {
    // Entered for any battle, even one without scenes, since `told_here` decides whether the fight
    // needs other words.
    const Value scene = RoomScenes::enter(chapter, room, definition);
    if (is_battle && scene.flag("told_here")) {
      // Picks one of the spare texts by the room's instance id; the size of the list is handed
      // over as the bound of the roll, whose result is used as an index.
      const int64_t roll = BalanceRevisionRules::stable_roll(chapter, room.text("instance_id"),
                                                             std::ssize(room_texts::kAnotherOne));
      told = PlayerText::text(room_texts::kAnotherOne[roll]);
      definition = another_one(definition);
    } else if (!definition["scenes"].empty()) {
      told = content.get_text(scene.text("text_id"));
      definition.set("options", RoomScenes::options(definition, scene));
    }
  }
  const Value options =
      is_battle ? ways_into_battle(definition, encounter) : definition["options"].as_array();
  const bool is_ready = is_battle && options.empty();
  // A peaceful room with nothing to choose is done on entry. It returns before any resolution is
  // written, since one left open would wait for an answer that cannot come.
  if (!is_battle && options.empty()) {
    return entered(chapter, RoomResolver::mark_current_resolved(exploration, "safe"));
  }
  exploration.set("room_resolution", is_ready ? RoomResolver::_battle_resolution(
                                                    room, definition, Object{}, encounter, false)
                                              : open_choice(room, definition, options));
  // Comes after the resolution is set, because setting it replaces the whole object and would drop
  // the text.
  if (!told.empty()) exploration.set("room_resolution", "player_text", told);
  Value answer = entered(chapter, exploration);
  if (is_ready) answer.set("battle_ready", true);
  return answer;
}

}  // namespace

Value RoomResolver::begin(const ContentDB& content, const Value& chapter, const Value& exploration,
                          const Value& chapter2, const Value& dialogue_definitions,
                          RngService* rng) {
  const Value room = _current_room(exploration);
  if (room.empty()) return failure("current exploration room is absent");
  // Checked before the definition is looked up, so a room that is done can be walked through again
  // even if its definition is gone.
  if (exploration["resolved_node_ids"].contains(exploration["current_room_instance_id"])) {
    Value answer = entered(chapter, exploration);
    answer.set("revisit", true);
    return answer;
  }
  // The snapshot taken into the floor comes before the content, which serves when the room carries
  // none.
  Value definition = room["definition_snapshot"];
  if (definition.empty()) definition = content.get_definition("rooms", room.text("room_id"));
  if (definition.empty()) return failure("room definition snapshot is unavailable");
  if (definition.flag("special_schedule_only")) {
    return refusal(room_texts::kNotOpen);
  }
  // Special menus come before the dialogues, so a room that the menu handles never reaches a
  // dialogue root.
  if (SpecialRoomMenu::handles(chapter, exploration)) {
    return SpecialRoomMenu::begin(content, rng, chapter, exploration);
  }
  if (const std::string root = definition.text("chapter3_dialogue_root"); !root.empty()) {
    // This check belongs to rooms of the third chapter; the dialogues of the second below start
    // without it.
    if (!is_sought(chapter, exploration, chapter2, definition)) {
      return failure("quest objective room is not currently eligible");
    }
    return Chapter2DialogueRuntime::begin(content, chapter, chapter2, exploration, root,
                                          dialogue_definitions.empty()
                                              ? content.get_chapter_dialogue_nodes("chapter_3")
                                              : dialogue_definitions);
  }
  if (const std::string root = definition.text("chapter2_dialogue_root"); !root.empty()) {
    return Chapter2DialogueRuntime::begin(content, chapter, chapter2, exploration, root,
                                          dialogue_definitions);
  }
  return ask(content, chapter, exploration, room, definition);
}

Value RoomResolver::_battle_resolution(const Value& room, const Value& definition,
                                       const Value& option, const std::string& encounter_id,
                                       bool ambush) {
  // An empty option, such as `_find_option` gives when it finds none, falls back to the room's own
  // words for the fight.
  const Value chosen = option.empty() ? own_option(definition, encounter_id) : option;
  const std::string kind = room.text_or("room_kind", definition.text_or("room_kind", "combat"));
  const auto text_id = [&](const char* field) {
    return chosen.text_or(field, definition.text(field));
  };
  return Object{
      {"schema_version", 1},
      {"type", "battle"},
      {"status", ambush ? "ready" : "preparation"},
      {"room_instance_id", room["instance_id"]},
      {"room_id", room["room_id"]},
      {"battle_id", ""},
      {"encounter_id", encounter_id},
      {"battle_kind", kind == "boss" || kind == "elite" ? kind : "combat"},
      {"ambush", ambush},
      {"gold_drop_chance_bp", kind == "combat" ? 5000 : 10000},
      {"exclude_scaling", definition.flag("fixed_battle_no_stage_scaling",
                                          definition.flag("boss_fixed_no_stage_scaling"))},
      {"temporary_partner_unit_id", definition.text("temporary_ally_unit_id")},
      {"temporary_partner_locked_slot", definition["temporary_ally_locked_slot"].as_object()},
      {"reward_profile", definition["reward_profile"].as_object()},
      {"selected_option_snapshot", chosen},
      {"victory_effects", chosen["victory_effects"].as_array()},
      {"defeat_effects", chosen["defeat_effects"].as_array()},
      {"victory_text_id", text_id("victory_text_id")},
      {"defeat_text_id", text_id("defeat_text_id")},
      {"battle_formation", Object{}}};
}

Value RoomResolver::mark_current_resolved(const Value& exploration, const std::string& status) {
  Value next = exploration;
  const Value room = exploration["current_room_instance_id"];
  for (const char* list : {"resolved_node_ids", "cleared_node_ids"}) {
    Value ids = next[list].as_array();
    // Added once, so marking the same room again leaves both lists as they are.
    SortedIds::add_once(ids, room);
    next.set(list, ids);
  }
  // Only a node that the graph holds gets a status, so that no half-made node appears in it.
  if (next["current_floor_graph"]["nodes"].has(room.as_text())) {
    next.set("current_floor_graph", "nodes", room.as_text(), "status", status);
  }
  // Clears the open choice or battle, so that nothing of this room is left waiting.
  next.set("room_resolution", nullptr);
  return next;
}

Value RoomResolver::_current_room(const Value& exploration) {
  // A room missing from the graph comes back as an empty object, which `begin` reports as a
  // failure.
  return exploration["current_floor_graph"]["nodes"][exploration.text("current_room_instance_id")]
      .as_object();
}

Value RoomResolver::_find_option(const Value& options, const std::string& option_id) {
  for (const Value& option : options) {
    if (option.is_object() && option.text("id") == option_id) return option;
  }
  return Object{};
}
