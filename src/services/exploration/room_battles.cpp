/*
 * Readies the battle of a room, builds the request for it and tells whether it could begin at all.
 * `start` marks the room's battle as starting and stores a session id; `_battle_request` reads
 * that id, so it needs a started run, and builds the prince's side anew. `is_broken_talk` goes
 * through both on a copy. A battle marked as starting without a battle record counts as
 * interrupted, and `start` accepts it again under the same id.
 */
#include "services/exploration/room_battles.h"

#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/builds/encounter_scaling.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/battle_trial.h"
#include "services/documents/chapter_context.h"
#include "services/documents/expedition_skill_rules.h"
#include "services/documents/interaction_feedback.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/floor_arrival.h"
#include "services/exploration/no_expedition.h"
#include "services/exploration/room_talk.h"
#include "services/text/player_text.h"

namespace {

constexpr char kResistance[] = "next_battle_status_resistance_bonus_bp";
constexpr char kGoblinBonus[] = "next_goblin_group_bonus_bp";

// What the next battle has been promised, by the world or by a room.
int64_t next_battle_bonus(const Value& chapter, const char* name, int64_t otherwise) {
  // The two sources aren't added up. A value in the chapter's flags wins, even a 0, then the
  // expedition's effect flags, then the fallback.
  return chapter["flags"].integer(name,
                                  chapter["exploration"]["effect_flags"].integer(name, otherwise));
}

// The prince's side as it would fight now.
Value player_side(const ContentDB& content, const Value& run) {
  const Value chapter = run["chapter1"];
  const Value battle = chapter["exploration"]["room_resolution"];
  Value context =
      Object{{"chapter2", run["chapter2"].as_object()},
             {"chapter3", run["chapter3"].as_object()},
             {"temporary_partner_unit_id", battle["temporary_partner_unit_id"]},
             {"temporary_partner_locked_slot", battle["temporary_partner_locked_slot"]},
             {"status_resistance_bonus_bp", next_battle_bonus(chapter, kResistance, 0)}};
  // Rooms rarely want one of their own; without it the party stands as it was told to.
  if (!battle["battle_formation"].empty()) context.set("formation", battle["battle_formation"]);
  return RuntimeBuildResolver::build_player_units(content, chapter, context);
}

std::string battle_id(const Value& exploration) {
  // An id given before is kept, so that a battle started again stays the same battle.
  const std::string known = exploration["room_resolution"].text("battle_id");
  if (!known.empty()) return known;
  std::string room = exploration.text("current_room_instance_id");
  // Drops the five characters of the prefix. Expedition `e1`, floor 3 and `room/a` give
  // `battle/e1/floor-0003/a`.
  if (room.starts_with("room/")) room.erase(0, 5);
  return TextFormat::fill("battle/%s/floor-%04d/%s",
                          {exploration["exploration_id"], exploration["current_floor"], room});
}

// Null means that the battle may start. "starting" is among the accepted states so that an
// interrupted battle can be started again; a battle record in the run is what keeps out a second
// start. An open choice has to be settled first.
Value refuse_start(const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  if (!exploration.is_object()) {
    return no_expedition(run);
  }
  const Value battle = exploration["room_resolution"];
  if (battle.text("type") != "battle" ||
      !Is::one_of(battle["status"], {"preparation", "ready", "starting"}) ||
      exploration["blocking_choice"].is_object()) {
    return failure("battle_not_ready", "current room has no battle ready", run);
  }
  return run["battle_in_progress"].is_null()
             ? Value()
             : failure("battle_already_started", "a battle record already exists", run);
}

}  // namespace

Value RoomBattles::start(const ContentDB& content, Value& run) {
  const Value refusal = refuse_start(run);
  if (!refusal.is_null()) return refusal;
  Value chapter = run["chapter1"];
  const Value domain = ChapterContext::domain(run);
  InteractionFeedback::leave_out_earlier(chapter, domain);
  InteractionFeedback::begin(chapter, PlayerText::text(exploration_texts::kBattle), "battle",
                             domain);
  RoomTalk::_tag_room_speaker(content, chapter);
  // Built from the run as it stood before the draft. If it fails, the run hasn't been touched yet.
  const Value side = player_side(content, run);
  if (!side.flag("ok")) return side;
  const std::string id = battle_id(chapter["exploration"]);
  chapter.change("exploration", [&](Value& exploration) {
    // The id is kept in two places: the request and was_interrupted read it from the expedition,
    // while battle_id looks for it in the room's battle.
    exploration.set("active_battle_session_id", id);
    exploration.change("room_resolution", [&](Value& battle) {
      battle.set_all({{"battle_id", id},
                      {"status", "starting"},
                      {"participant_map", side["participant_map"]}});
    });
  });
  // A start that alters nothing leaves the run's chapter unwritten.
  if (chapter != run["chapter1"]) run.set("chapter1", chapter);
  return Object{{"ok", true}, {"battle_started", true}, {"battle_id", id}};
}

bool RoomBattles::is_broken_talk(const ContentDB& content, const Value& run) {
  const Value battle = run["chapter1"]["exploration"]["room_resolution"];
  // A battle outside such a talk, or one that isn't ready to start, isn't called broken.
  if (!battle.flag("chapter2_dialogue") || !refuse_start(run).is_null()) return false;
  Value trial = run;
  // Has to come before the request, which takes its battle id from what `start` writes.
  if (!start(content, trial).flag("ok")) return true;
  const Value asked = _battle_request(content, trial);
  RngService rng;
  // The trial begins from the run's saved streams but uses its own, so the real ones aren't moved
  // on.
  rng.import_state(run["rng_streams"]);
  return !asked.flag("ok") ||
         !BattleTrial::can_begin(content, trial, asked["request"], rng).flag("ok");
}

bool RoomBattles::was_interrupted(const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  // The session id has to be there as well; talk_again clears it when it takes the prince back
  // into the talk.
  return run["battle_in_progress"].is_null() &&
         exploration["room_resolution"].text("status") == "starting" &&
         !exploration.text("active_battle_session_id").empty();
}

Value RoomBattles::_battle_request(const ContentDB& content, const Value& run) {
  const Value chapter = run["chapter1"];
  const Value exploration = chapter["exploration"];
  const Value battle = exploration["room_resolution"];
  const Value side = player_side(content, run);
  if (!side.flag("ok")) return side;
  // The dungeon's rules, the floor and the kind of battle decide the enemies' strength. Further
  // down, health, attack and agility are passed on as scales, but defense as an amount to add.
  const Value strength = EncounterScaling::for_battle(
      FloorArrival::dungeon_of(content, exploration), exploration.integer("current_floor", 1),
      battle.text("battle_kind"), battle.flag("exclude_scaling"),
      exploration.integer("strength_stage"));
  Value request =
      Object{{"battle_id", exploration["active_battle_session_id"]},
             {"encounter_id", battle["encounter_id"]},
             {"cycle_boss", battle.text("battle_kind") == "boss"},
             {"player_units", side["player_units"]},
             {"flags",
              Object{{"first_pursuer_prepared", chapter["flags"].flag("first_pursuer_prepared")}}},
             {"enemy_stat_scale_bp", Object{{"max_hp", strength["max_hp_bp"]},
                                            {"attack", strength["attack_bp"]},
                                            {"agility", strength["agility_bp"]}}},
             {"enemy_stat_add", Object{{"defense", strength["defense_add"]}}}};
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  // The second chapter gets version 4 and the third gets 5. The first sends no version at all.
  if (number > 1) request.set("battle_rules_version", number + 2);
  // -1 stands for no promise, so a promised bonus of 0 still overrides the usual one.
  const int64_t goblin_bonus = next_battle_bonus(chapter, kGoblinBonus, -1);
  if (goblin_bonus >= 0 && _is_nonboss_goblin_battle(content, battle)) {
    request.set("enemy_group_damage_bonus_per_other_bp_override", goblin_bonus);
  }
  return Object{{"ok", true},
                {"request", ExpeditionSkillRules::decorate_request(exploration, request)}};
}

// A boss battle never counts, even with goblins in it. Otherwise a single member whose unit is
// tagged "goblin" is enough.
bool RoomBattles::_is_nonboss_goblin_battle(const ContentDB& content, const Value& resolution) {
  if (resolution.text("battle_kind") == "boss") return false;
  const Value encounter = content.get_definition("encounters", resolution.text("encounter_id"));
  return std::ranges::any_of(encounter["members"], [&](const Value& member) {
    return content.get_definition("units", member.text("unit_id"))["tags"].contains("goblin");
  });
}
