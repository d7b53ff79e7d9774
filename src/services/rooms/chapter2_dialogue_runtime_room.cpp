/*
 * Runs a conversation in a room through the record stored as `room_resolution`. `begin` writes the
 * record of the root node, and `choose` finds the node again from it, checks the choice and then
 * either replaces the record with a battle, moves to the next node or settles the room. A battle
 * record carries the effects of both outcomes, which `complete_battle` applies later. All changes
 * go into the copies held by a `Talk`, so a step that fails returns only its error and the
 * caller's documents stay as they were.
 */
#include <algorithm>
#include <iterator>

#include "core/failure.h"
#include "core/is.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/room_resolver.h"
#include "sim/rules/bounded_integer.h"

namespace {

// Error codes that several failures share; the message tells them apart.
constexpr char kNoNode[] = "chapter2_dialogue_missing";
constexpr char kNoEffect[] = "chapter2_dialogue_effect";

// The documents that a talk changes.
struct Talk {
  Value chapter;
  Value domain;
  Value exploration;
  // One entry for each effect that reports itself, in the order in which they were applied.
  Value feedback = Value::array();

  Value answer() {
    // The expedition is also part of the chapter, so it is written back there first; otherwise
    // `chapter1` and `exploration` in the answer would disagree.
    chapter.set("exploration", exploration);
    return Object{
        {"ok", true}, {"chapter1", chapter}, {"chapter2", domain}, {"exploration", exploration}};
  }

  // What an answer can do in a room. Each kind answers {ok}, or why it can't be done.
  struct Kind {
    // The name by which content asks for the effect, paired below with the member function that
    // carries it out.
    std::string_view type;
    Value (Talk::*apply)(const Value& effect);
  };
  static const Kind kKinds[];
  static const Kind* find_kind(std::string_view type);

  Value do_nothing(const Value&) { return Object{{"ok", true}}; }

  Value set(const Value& effect) {
    const std::string path = effect.text("path");
    // The prefix is required and then cut off, as the path is applied to the domain itself:
    // "Q.pursuer.prepared" becomes "pursuer.prepared". Paths into the chapter or the build are
    // refused, so a talk can't write there through this effect.
    if (!path.starts_with("Q.")) {
      return failure(kNoEffect, "room dialogue may only set Chapter 2 quest state");
    }
    if (!Chapter2DialogueRuntime::_set_path(domain, std::string_view(path).substr(2),
                                            effect["value"])) {
      return failure(kNoEffect, "invalid Chapter 2 state path: " + path);
    }
    feedback.push(Object{{"type", "set"}, {"path", path}, {"value", effect["value"]}});
    return Object{{"ok", true}};
  }

  Value find_story_item(const Value& effect) {
    const std::string id = effect.text("item_id");
    if (id.empty()) return failure(kNoEffect, "pending story item id is empty");
    // The item goes into the pending loot of the expedition and not into the chapter or its
    // domain.
    exploration.change("pending_loot", "story_item_ids",
                       [&](Value& ids) { SortedIds::add_once(ids, id); });
    feedback.push(Object{{"type", "grant_pending_story_item"}, {"id", id}});
    return Object{{"ok", true}};
  }

  Value change_health(const Value& effect) {
    const Value prince = chapter["prince"];
    // The result stays between 1 and the maximum, so words alone never kill. With 5 of 20 health,
    // -8 gives -3 and is raised to 1; with 18 of 20, +5 gives 23 and is cut to 20. The inner
    // maximum keeps the upper bound from falling below 1, which `std::clamp` does not allow.
    const int64_t health =
        BoundedInteger::add(prince.integer("current_hp"), effect.integer("amount"));
    chapter.set("prince", "current_hp",
                std::clamp<int64_t>(health, 1, std::max<int64_t>(1, prince.integer("max_hp"))));
    // Reports the amount that the effect names, not what was really lost or gained: -8 in the
    // example, although only 4 were lost.
    feedback.push(Object{{"type", "hp_delta_nonlethal"}, {"amount", effect.integer("amount")}});
    return Object{{"ok", true}};
  }

  Value apply(const Value& effect) {
    const std::string& type = effect.text("type");
    // Goes through the same table as `knows_effect`, so what that accepts is what can be applied
    // here.
    const Kind* const kind = find_kind(type);
    return kind ? (this->*kind->apply)(effect)
                : failure(kNoEffect, "unsupported room dialogue effect: " + type);
  }

  Value apply_all(const Value& effects) {
    for (const Value& effect : effects) {
      if (!effect.is_object()) continue;
      const Value applied = apply(effect);
      // Stops at the first failure. Effects before it remain in this `Talk`, so a caller must
      // return the failure and not build an answer from it.
      if (!applied.flag("ok")) return applied;
    }
    return Object{{"ok", true}};
  }
};

// A new kind of effect needs a row here and a member function that returns {ok} or a failure.
const Talk::Kind Talk::kKinds[] = {{"", &Talk::do_nothing},
                                   {"noop", &Talk::do_nothing},
                                   {"set", &Talk::set},
                                   {"pending_story_item", &Talk::find_story_item},
                                   {"hp_delta_nonlethal", &Talk::change_health}};

const Talk::Kind* Talk::find_kind(std::string_view type) {
  const Kind* const kind = std::ranges::find(kKinds, type, &Kind::type);
  return kind == std::end(kKinds) ? nullptr : kind;
}

Value nodes_of(const ContentDB& content, const Value& definitions) {
  return definitions.empty() ? content.get_chapter_dialogue_nodes("chapter_2") : definitions;
}

// Whether there is nothing more to say. What a defeat means, the battle's own rules tell.
bool is_end(const std::string& target) {
  // These targets are marks and not node ids, so they must be recognised before a node is looked
  // up.
  return target == "$close" || target == "$exploration_defeat";
}

// What the player is offered to say. Whether he can say it now shows when he does.
Value option_of(const Value& choice) {
  const Value action = choice["action"];
  // Only an attribute check shows a type and a difficulty. `check` reads the same two fields from
  // here, so the player is tested on what he was shown.
  const bool is_check = action.text("type") == "attribute_check";
  return Object{
      {"id", choice["choice_id"]},
      {"text_id", choice["label_text_id"]},
      {"check_type", is_check ? action.text_or("attribute", "none") : "none"},
      {"check_difficulty", is_check ? action.text_or("difficulty", "none") : "none"},
      {"battle_encounter_id", action.text("type") == "battle" ? action.text("encounter_id") : ""},
      {"enabled", true}};
}

// Builds the record that waits for a choice. It keeps the id of the node and not its choices in
// full, so `choose` looks the node up again in the definitions. The status "awaiting_choice"
// together with the `chapter2_dialogue` flag is what lets `choose` accept it.
Value _resolution_for_node(const Value& exploration, const std::string& root_id,
                           const std::string& node_id, const Value& node) {
  Value options = Value::array();
  for (const Value& choice : node["choices"]) {
    if (choice.is_object()) options.push(option_of(choice));
  }
  return Object{{"schema_version", 1},
                {"type", "room_choice"},
                {"status", "awaiting_choice"},
                {"room_instance_id", exploration["current_room_instance_id"]},
                {"room_id", RoomResolver::_current_room(exploration).text("room_id")},
                {"chapter2_dialogue", true},
                {"dialogue_root_id", root_id},
                {"dialogue_node_id", node_id},
                {"speaker", node["speaker"]},
                {"text_id", node["text_id"]},
                {"options", options},
                {"selected_option_id", ""},
                {"check_record", nullptr},
                {"effect_feedback", Value::array()}};
}

// The battle that the talk comes to.
Value battle_of(const Value& exploration, const Value& choice, const Value& nodes) {
  // The battle record replaces that of the talk, so what is needed afterwards, such as the root
  // id, must be copied over.
  const Value talk = exploration["room_resolution"];
  const std::string after_victory = choice.text("on_success");
  const std::string after_defeat = choice.text("on_failure");
  // The effects of the choice go into the `dialogue_` fields, from which `complete_battle` reads
  // them, while `victory_effects` and `defeat_effects` stay empty. The texts of both outcomes are
  // looked up now, so that `complete_battle` needs no definitions.
  return Object{{"schema_version", 1},
                {"type", "battle"},
                {"status", "preparation"},
                {"room_instance_id", exploration["current_room_instance_id"]},
                {"room_id", talk["room_id"]},
                {"battle_id", ""},
                {"encounter_id", choice["action"]["encounter_id"]},
                {"battle_kind", "elite"},
                {"ambush", false},
                {"exclude_scaling", false},
                {"temporary_partner_unit_id", choice.text("temporary_ally")},
                {"temporary_partner_locked_slot", choice["temporary_ally_locked_slot"].as_object()},
                {"reward_profile", Object{}},
                {"selected_option_snapshot", choice},
                {"victory_effects", Value::array()},
                {"defeat_effects", Value::array()},
                {"victory_text_id", nodes[after_victory].text("text_id")},
                {"defeat_text_id", nodes[after_defeat].text("text_id")},
                {"battle_formation", Object{}},
                {"chapter2_dialogue", true},
                {"dialogue_root_id", talk["dialogue_root_id"]},
                {"dialogue_success_effects", choice["effects"].as_array()},
                {"dialogue_failure_effects", choice["failure_effects"].as_array()},
                {"dialogue_success_node_id", after_victory},
                {"dialogue_failure_node_id", after_defeat}};
}

// Where the talk goes after a choice.
std::string target_of(const Value& choice, bool success) {
  // A failure without its own target goes on like a success. With `next` "a" and no `on_failure`
  // both lead to "a"; with neither, both close the talk.
  const std::string next = choice.text_or("next", "$close");
  return success ? next : choice.text_or("on_failure", next);
}

// Tests the prince, if the choice does.
Value check(const ContentDB& content, RngService& rng, const Value& chapter,
            const Value& exploration, const Value& choice) {
  // A choice without a test goes the same way with "none" for type and difficulty, so `choose`
  // handles both kinds alike.
  const Value option = option_of(choice);
  // Names the place by expedition and room, such as "exploration/room" when neither id is known.
  const std::string place =
      TextFormat::concat({exploration.text_or("exploration_id", "exploration"), "/",
                          exploration.text_or("current_room_instance_id", "room")});
  return EventResolver::perform_check(
      rng, chapter, Object{{"instance_id", place}},
      Object{{"id", TextFormat::lowercase(choice.text("choice_id"))},
             {"check_type", option["check_type"]},
             {"check_difficulty", option["check_difficulty"]}},
      &content);
}

}  // namespace

Value Chapter2DialogueRuntime::begin(const ContentDB& content, const Value& chapter,
                                     const Value& domain, const Value& exploration,
                                     const std::string& root_id, const Value& definitions) {
  // The root serves as both root and current node of the first record; later records keep the root
  // and change only the node.
  const Value root = nodes_of(content, definitions)[root_id];
  if (root.is_null()) {
    return failure(kNoNode, "authored Chapter 2 dialogue node is unavailable: " + root_id);
  }
  Talk talk{chapter, domain, exploration};
  talk.exploration.set("room_resolution",
                       _resolution_for_node(exploration, root_id, root_id, root));
  return talk.answer();
}

Value Chapter2DialogueRuntime::choose(const ContentDB& content, RngService& rng,
                                      const Value& chapter, const Value& domain,
                                      const Value& exploration, const std::string& choice_id,
                                      const Value& definitions) {
  const Value record = exploration["room_resolution"];
  // A battle that came from a talk has the flag too, but its status is "preparation", so no
  // further choice is taken while it is pending.
  if (!record.flag("chapter2_dialogue") || record.text("status") != "awaiting_choice") {
    return failure("chapter2_dialogue_unavailable",
                   "current room has no pending Chapter 2 dialogue choice");
  }
  const Value nodes = nodes_of(content, definitions);
  const Value node = nodes[record.text("dialogue_node_id")];
  if (node.is_null()) return failure(kNoNode, "saved dialogue node is unavailable");
  const Value choice = _find_choice(node["choices"], choice_id);
  if (choice.empty()) {
    return failure("unknown_dialogue_choice", "choice is not part of the saved dialogue node");
  }
  const Value conditions = choice["conditions"];
  // Options are always shown as enabled, so this is where conditions are enforced, against the
  // documents as they are now. The build is added to a separate value and does not end up in the
  // answer.
  if (!_conditions_match(conditions, with_build(content, conditions, chapter), domain)) {
    return failure("dialogue_choice_unavailable", "dialogue choice conditions are no longer met");
  }
  Talk talk{chapter, domain, exploration};
  // A battle choice ends here: no test is made and no effect applied, as both sets wait in the
  // record for the outcome.
  if (const Value action = choice["action"]; action.text("type") == "battle") {
    if (action.text("encounter_id").empty()) {
      return failure("chapter2_dialogue_battle", "dialogue battle has no encounter");
    }
    talk.exploration.set("room_resolution", battle_of(exploration, choice, nodes));
    Value answer = talk.answer();
    // Nothing was tested, so the choice counts as succeeded; this says nothing about the battle.
    answer.set_all(
        {{"battle_ready", true}, {"check_succeeded", true}, {"effect_feedback", Value::array()}});
    return answer;
  }

  const Value checked = check(content, rng, chapter, exploration, choice);
  if (!checked.flag("ok")) return checked;
  const bool success = checked.flag("success");
  // Exactly one of the two lists is applied, depending on the test.
  const Value applied = talk.apply_all(choice[success ? "effects" : "failure_effects"]);
  if (!applied.flag("ok")) return applied;
  const std::string target = target_of(choice, success);
  // Stays null at an end, where there is no node to read.
  const Value next = is_end(target) ? Value() : nodes[target];
  if (is_end(target)) {
    talk.exploration = RoomResolver::mark_current_resolved(talk.exploration);
  } else if (next.is_null()) {
    // The effects applied above are dropped with `talk`, so a broken link in the definitions does
    // not leave half a step behind.
    return failure(kNoNode, "dialogue continuation is unavailable: " + target);
  } else {
    Value spoken = _resolution_for_node(exploration, record.text("dialogue_root_id"), target, next);
    // The new record starts out blank, so the result of the test and the choice that led here are
    // added for the next display.
    spoken.set("check_record", checked["record"]);
    spoken.set("previous_choice_id", choice_id);
    talk.exploration.set("room_resolution", spoken);
  }
  const std::string text_id = next.text("text_id");
  talk.exploration.set("last_player_text_id", text_id);
  Value answer = talk.answer();
  answer.set_all({{"check_succeeded", success},
                  {"effect_feedback", talk.feedback},
                  {"player_text_id", text_id},
                  {"dialogue_continues", !is_end(target)}});
  return answer;
}

bool Chapter2DialogueRuntime::knows_effect(std::string_view type) {
  // A found row converts to true, a null pointer to false.
  return Talk::find_kind(type);
}

Value Chapter2DialogueRuntime::complete_battle(const Value& chapter, const Value& domain,
                                               const Value& exploration, bool victory) {
  const Value record = exploration["room_resolution"];
  Talk talk{chapter, domain, exploration};
  // A battle that did not come from a talk passes through with its documents unchanged and empty
  // feedback.
  if (record.flag("chapter2_dialogue")) {
    // Applies what `battle_of` stored for this outcome. The stored node ids are not followed here,
    // so the talk does not go on by itself.
    const Value applied =
        talk.apply_all(record[victory ? "dialogue_success_effects" : "dialogue_failure_effects"]);
    if (!applied.flag("ok")) return applied;
    talk.exploration.set("last_player_text_id",
                         record.text(victory ? "victory_text_id" : "defeat_text_id"));
  }
  Value answer = talk.answer();
  answer.set("feedback", talk.feedback);
  return answer;
}

Value Chapter2DialogueRuntime::_find_choice(const Value& choices, const std::string& choice_id) {
  for (const Value& choice : choices) {
    // The first match wins if an id occurs twice; entries that are not objects are skipped.
    if (choice.is_object() && choice.text("choice_id") == choice_id) return choice;
  }
  // `choose` recognises this empty object as an unknown choice.
  return Object{};
}
