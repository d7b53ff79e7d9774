/*
 * Turns the option that the prince takes in the current room into a changed chapter and
 * expedition. `choose` hands special rooms and talks to their own rules; for other rooms it looks
 * for reasons to refuse, takes time and gold, and passes the paid copy on to `take`. That makes
 * the check, carries out its effects and gathers everything in a `Taken`, from which `conclude`
 * either builds a battle or settles the room. The expedition travels both beside the chapter and
 * inside it, so whoever changes it last has to put it back into the chapter.
 */
#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "core/sorted_ids.h"
#include "services/documents/stamina_rules.h"
#include "services/economy/day_time_service.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/hidden_rooms.h"
#include "services/rooms/room_effects.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/room_search_rules.h"
#include "services/rooms/room_texts.h"
#include "services/rooms/special_room_menu.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

namespace {

using namespace room_texts;

// What is left of a rest when somebody was waiting for it.
constexpr int64_t kDisturbedRestPercent = 60;

bool is_healing(const Value& effect) {
  return Is::one_of(effect["type"], {"heal_prince_bp", "heal_active_party_bp"});
}

// Why the prince cannot take an option now, or "".
std::string reason_against(const Value& chapter, const Value& exploration, const Value& option) {
  // An unknown id arrives here as an empty option, for that is what _find_option answers. It has
  // to be refused before anything is paid.
  if (option.empty()) return "room option is unavailable";
  // Having just the minimum is enough: with a minimum of 10, 10 HP pass and 9 do not.
  if (chapter["prince"].integer("current_hp") < option.integer("minimum_current_hp")) {
    return "current HP does not meet the room option requirement";
  }
  // What follows concerns searches alone, which are known by their search_profile.
  if (!option.has("search_profile")) return "";
  if (exploration["effect_flags"].flag(RoomSearchRules::floor_key(exploration))) {
    return PlayerText::text(kSearched);
  }
  // Stamina counts only in expeditions that have it enabled, and exactly STAMINA_COST still
  // suffices.
  const bool is_too_tired =
      StaminaRules::enabled(exploration) &&
      exploration["stamina"].integer("current") < RoomSearchRules::STAMINA_COST;
  return is_too_tired ? PlayerText::text(kTooTired) : "";
}

// A talk of the third chapter uses up its room when it ends.
Value choose_words(const ContentDB& content, RngService& rng, const Value& chapter,
                   const Value& exploration, const std::string& choice_id, const Value& domain,
                   const Value& definitions) {
  // Read before the talk runs, since the consumption below needs the room in which it was held.
  const Value room = RoomResolver::_current_room(exploration);
  const bool is_third = room["definition_snapshot"].text("chapter") == "chapter_3";
  // Definitions given by the caller come first. Only a talk of the third chapter that was given
  // none falls back on the content's own nodes.
  Value answer = Chapter2DialogueRuntime::choose(
      content, rng, chapter, domain, exploration, choice_id,
      is_third && definitions.empty() ? content.get_chapter_dialogue_nodes("chapter_3")
                                      : definitions);
  // An answer that doesn't say whether the talk goes on counts as going on, so a room is used up
  // only on an explicit false.
  if (!is_third || !answer.flag("ok") || answer.flag("dialogue_continues", true)) return answer;
  Value next = answer["chapter1"];
  Value after = answer["exploration"];
  RoomResolver::_mark_consumption(next, after, room);
  // _mark_consumption may change both copies, so the expedition goes into the chapter only after
  // it.
  next.set("exploration", after);
  answer.set("chapter1", next);
  answer.set("exploration", after);
  return answer;
}

// What an option does to the prince and his finds. Searching and taking what a hidden room holds
// are things of their own.
Value carry_out(const ContentDB& content, RngService& rng, const Value& chapter,
                const Value& exploration, const Value& room, const Value& option, bool success,
                const Value& effects) {
  // In these two cases the effects passed in are not applied. A search gets the result of the
  // check instead, and a claim does not look at it.
  if (option.has("search_profile")) {
    return RoomSearchRules::resolve(content, rng, chapter, exploration, room, option, success);
  }
  if (option.flag("claim_hidden_reward")) {
    return HiddenRooms::claim(content, chapter, exploration);
  }
  return RoomEffects::_apply_effects(content, rng, chapter, exploration, room, effects);
}

bool is_battle(const Value& room) {
  return RoomResolver::DIRECT_BATTLE_KINDS.contains(room.text("room_kind"));
}

// A rest that is cut short by whoever was waiting for it.
Value disturbed(Value effects) {
  // Only healing shrinks, other effects stay whole. The division drops fractions: 2500 becomes
  // 1500, and 1 becomes 0.
  for (size_t i = 0; i < effects.size(); ++i) {
    if (!is_healing(effects[i])) continue;
    effects.set(i, "amount_bp", effects[i].integer("amount_bp") * kDisturbedRestPercent / 100);
  }
  return effects;
}

// An option that the prince has taken, and what came of it so far.
struct Taken {
  // These refer to the locals of `take`, which outlive the call of `conclude`. A Taken kept for
  // longer would point at values that are gone.
  const Value& room;
  const Value& option;
  const Value& check;
  const Value& done;
  const bool is_ambushed_in_bed;

  // What he reads of it.
  std::string text_id() const {
    if (option.flag("claim_hidden_reward")) return "";
    if (option.has("search_profile")) return done.text("player_text_id");
    // The text for the outcome of the check goes first, and result_text_id stands in where the
    // option has none for it.
    return option.text_or(check.flag("success") ? "success_text_id" : "failure_text_id",
                          option.text("result_text_id"));
  }

  // The battle to which it leads, or "". In a room that is a battle, its own.
  std::string encounter() const {
    // The first that applies wins: whoever waited by the bed, then an ambush that came out of the
    // effects, then the room's own battle, then the option's. A "combat" room with an encounter
    // "a" thus fights "a" even if the option names "b", while a room of another kind fights "b".
    if (is_ambushed_in_bed) return room["disguised_rest"].text("encounter_id");
    if (const std::string ambush = done.text("encounter_id"); !ambush.empty()) return ambush;
    const std::string own = room.text("encounter_id");
    return is_battle(room) && !own.empty() ? own : option.text("battle_encounter_id");
  }

  Value battle(const ContentDB& content) const {
    Value battle = RoomResolver::_battle_resolution(room, room["definition_snapshot"], option,
                                                    encounter(), done.flag("ambush"));
    // Set after the record is built, so that a profile brought by the effects replaces the one
    // already in it.
    if (done.has("battle_reward_profile_override")) {
      battle.set("reward_profile", done["battle_reward_profile_override"]);
    }
    // The answer to a choice that leads to battle carries neither the check nor the feedback, so
    // the record has to keep them.
    battle.set("check_record", check["record"]);
    battle.set("prebattle_effect_feedback", done["feedback"]);
    // Without words of its own, the room goes on looking as it did when he chose.
    const Value seen = done["exploration"]["room_resolution"]["player_text"];
    if (seen.is_text()) battle.set("player_text", seen);
    // Whoever is ambushed doesn't get to what the answer says.
    if (done.text("encounter_id").empty() && !text_id().empty()) {
      battle.set("player_text", content.get_text(text_id()));
    }
    // Stands last because each of these steps overwrites player_text, and the ambush has the final
    // word.
    if (is_ambushed_in_bed) battle.set("player_text", PlayerText::text(kAmbushedInBed));
    return battle;
  }
};

// Either the room becomes a battle, or it is settled.
Value conclude(const ContentDB& content, const Taken& taken) {
  // Goes on from the copies that the effects answered; they already hold the payment as well as
  // the effects.
  Value chapter = taken.done["chapter1"];
  Value exploration = taken.done["exploration"];
  Value answer = Object{{"ok", true},
                        {"defeated", false},
                        {"levels_gained", taken.done.integer("levels_gained")},
                        {"player_text_id", taken.text_id()}};
  if (taken.is_ambushed_in_bed) {
    // `take` looks at this mark, so that the same bed does not ambush him a second time.
    exploration.set("current_floor_graph", "nodes", exploration.text("current_room_instance_id"),
                    "disguised_rest", "triggered", true);
  }
  if (!taken.encounter().empty()) {
    // The battle takes the place of the question. The room is not marked as consumed yet;
    // apply_battle_outcome does that when the fight is over.
    exploration.set("room_resolution", taken.battle(content));
    answer.set("battle_ready", true);
  } else {
    exploration = RoomResolver::mark_current_resolved(exploration);
    exploration.set("last_player_text_id", taken.text_id());
    RoomResolver::_mark_consumption(chapter, exploration, taken.room);
    answer.set_all({{"check_succeeded", taken.check["success"]},
                    {"effect_feedback", taken.done["feedback"]},
                    {"player_text", taken.done.text("player_text")},
                    {"hidden_revealed", taken.done.flag("hidden_revealed")}});
  }
  chapter.set("exploration", exploration);
  answer.set_all({{"chapter1", chapter}, {"exploration", exploration}});
  return answer;
}

// Has the prince try what an option says.
Value take(const ContentDB& content, RngService& rng, const Value& chapter,
           const Value& exploration, const Value& option) {
  const Value room = RoomResolver::_current_room(exploration);
  const Value check = EventResolver::perform_check(
      rng, chapter, Object{{"instance_id", exploration["current_room_instance_id"]}}, option,
      &content);
  // `ok` tells that the check could be made, `success` that he passed it. One who fails it still
  // goes on, with the option's failure effects.
  if (!check.flag("ok")) return check;
  const bool success = check.flag("success");
  Value effects = option[success ? "room_success_effects" : "room_failure_effects"].as_array();
  // The ambusher strikes only if the effects that the check has picked include healing. If he
  // fails and the failure heals nothing, the ambusher goes on waiting.
  const Value disguise = room["disguised_rest"];
  const bool is_ambushed_in_bed =
      !disguise.empty() && !disguise.flag("triggered") && std::ranges::any_of(effects, is_healing);
  // The rest is cut before it is carried out, so he enters the fight with the smaller healing
  // already received.
  if (is_ambushed_in_bed) effects = disturbed(effects);
  const Value done = carry_out(content, rng, chapter, exploration, room, option, success, effects);
  // An error here costs him nothing: time and gold were taken from a copy, and the caller's
  // chapter is as it was.
  if (!done.flag("ok")) return done;
  return conclude(content, Taken{room, option, check, done, is_ambushed_in_bed});
}

}  // namespace

Value RoomResolver::choose(const ContentDB& content, RngService& rng, const Value& chapter,
                           const Value& exploration, const std::string& option_id,
                           const Value& chapter2, const Value& dialogue_definitions) {
  const Value record = exploration["room_resolution"];
  if (!record.is_object()) return failure("current room has no pending choice");
  // Special rooms and talks are recognised by their flags before type and status are looked at,
  // since those two are tested only for ordinary choices.
  if (record.flag("special_room")) {
    return SpecialRoomMenu::choose(content, chapter, exploration, option_id);
  }
  if (record.flag("chapter2_dialogue")) {
    return choose_words(content, rng, chapter, exploration, option_id, chapter2,
                        dialogue_definitions);
  }
  if (record.text("type") != "room_choice" || record.text("status") != "awaiting_choice") {
    return failure("current room choice is already resolved");
  }
  const Value option = _find_option(record["options"], option_id);
  const std::string refused = reason_against(chapter, exploration, option);
  if (!refused.empty()) return failure(refused);
  // Gold is looked at before time is spent, so one who lacks both hears about the gold.
  if (chapter.integer("gold") < option.integer("gold_cost")) {
    return refusal("insufficient_gold", special_room_texts::kTooPoor);
  }
  // A search takes no time here, whatever time_cost its option names.
  const bool is_search = option.has("search_profile");
  const Value spent =
      DayTimeService::spend_time(chapter, is_search ? 0 : option.integer("time_cost"));
  if (!spent.flag("ok")) return refusal(kNoTime);
  // The gold is taken from the copy that spend_time answered; taking it from `chapter` would undo
  // the time spent. Someone with 30 gold can pay 30 and keeps 0.
  Value paid = spent["chapter1"];
  paid.set("gold", paid.integer("gold") - option.integer("gold_cost"));
  return take(content, rng, paid, exploration, option);
}

// Changes both arguments in place but does not put the expedition into the chapter. Callers do
// that afterwards, or the chapter would keep an expedition without these marks.
void RoomResolver::_mark_consumption(Value& chapter, Value& exploration, const Value& room) {
  const std::string id = room.text("room_id");
  // Without an id there is nothing to note, and an empty one would also match a slot below that
  // names no special room.
  if (id.empty()) return;
  const Value definition = room["definition_snapshot"];
  // The two limits are kept in different places: once per run in the chapter, once per exploration
  // in the expedition's own flags. A room may have both.
  if (definition.flag("once_per_run")) {
    Value consumed = chapter["consumed_room_ids"].as_array();
    SortedIds::add_once(consumed, id);
    chapter.set("consumed_room_ids", consumed);
  }
  if (definition.flag("once_per_exploration")) {
    exploration.set("effect_flags", "room_once/" + id, true);
  }
  // A slot that named this room is closed and remembers in which instance it was met. Both are
  // looked at, as neither match ends the loop.
  for (const char* slot : {"partner_special_slot", "longline_special_slot"}) {
    if (exploration[slot].text("special_id") != id) continue;
    exploration.set(slot, "status", "resolved");
    exploration.set(slot, "room_instance_id", room["instance_id"]);
  }
}
