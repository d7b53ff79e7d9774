/*
 * Finds the battle that the run waits for and turns it into a request with the party in it.
 * pending reads the chapter's milestone or, failing that, `event_battle_context`, which present
 * fills for battles that no event offers. request takes what pending has found, builds the
 * fighters and uses up what was meant for one battle. Afterwards _sync_battle_health carries the
 * wounds back into the chapter, while prepare_again clears a failed record so that the same battle
 * can be fought from its old input.
 */
#include "services/world/world_battles.h"

#include <algorithm>

#include "core/failure.h"
#include "services/battles/battle_records.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/fighters.h"

namespace {

// WorldTalks::battle_mode and the settlement spell this mode out themselves, so a change here has
// to be made there too.
constexpr char kFriendlyBout[] = "nonlethal_spar";
constexpr char kGoblinBonus[] = "next_goblin_group_bonus_bp";

// Who comes at the end of each chapter.
constexpr const char* kPursuers[] = {"encounter_ch1_first_pursuer", "encounter_ch2_pursuer_victor",
                                     "encounter_ch3_gate_final"};

// Whether a battle has goblins in it whose numbers make them strong.
bool has_common_goblin(const ContentDB& content, const std::string& encounter_id) {
  const Value members = content.get_definition("encounters", encounter_id)["members"];
  // One plain goblin is enough, and one with `boss_tag` doesn't count. A goblin boss among wolves
  // gives false; the same boss with one plain goblin gives true.
  return std::ranges::any_of(members, [&](const Value& member) {
    const Value unit = content.get_definition("units", member.text("unit_id"));
    return unit["tags"].contains("goblin") && !unit.flag("boss_tag");
  });
}

}  // namespace

Value WorldBattles::pending(const Value& run) {
  const Value flags = run["chapter1"]["flags"];
  // A pursuer who is due goes before an event's battle, even if a context is saved.
  if (ActionGateRules::milestone_state(run) == "battle") {
    const int64_t chapter = ActionGateRules::_active_chapter(run);
    const Value pursuer = ChapterContext::domain(run)["pursuer"];
    // The chapter is held to 1 to 3 and lowered by one to index the pursuers: chapter 2 reads
    // entry 1, and a number above 3 would read the last entry. Chapter 1 keeps its preparation
    // among the flags, the later ones in the `pursuer` of their own domain.
    return Object{{"battle_id", ActionGateRules::milestone_battle_id(run)},
                  {"encounter_id", kPursuers[std::clamp<int64_t>(chapter, 1, 3) - 1]},
                  {"mode", "pursuer"},
                  {"prepared",
                   chapter == 1 ? flags.flag("first_pursuer_prepared") : pursuer.flag("prepared")}};
  }
  const Value context = run["chapter1"]["event_battle_context"];
  if (!context.is_object()) return Object{};
  return Object{{"battle_id", context["battle_id"]},
                {"encounter_id", context["encounter_id"]},
                {"mode", context.text_or("battle_mode", "standard")},
                {"prepared", flags.flag("first_pursuer_prepared")}};
}

void WorldBattles::present(Value& chapter, const Value& event, const std::string& option_id,
                           const std::string& encounter_id, const std::string& mode,
                           const Member& link) {
  const Value option = Object{{"id", option_id},
                              {"time_cost", 0},
                              {"gold_cost", 0},
                              {"battle_encounter_id", encounter_id},
                              {"success_effects", Value::array()},
                              {"failure_effects", Value::array()},
                              {"victory_text_id", ""},
                              {"defeat_text_id", ""}};
  // The caller's event is the base, and the fields set here are laid over it. Only `chapter` is
  // changed; storing it in the run is left to the caller.
  Value presented = event;
  presented.set_all({{"schema_version", 1},
                     {"location_id", chapter["location_id"]},
                     {"day", chapter["day"]},
                     {"arrival_counter", chapter["arrival_counter"]},
                     {"status", "presented"},
                     {"interaction_type", "side_quest"},
                     {"once_per_run", false},
                     {"chain_step", 0},
                     {"options", Value::array({option})},
                     {"selected_option_id", option_id},
                     {"check_record", nullptr},
                     {"context", Object{}}});
  // The prince's hit points are noted before the fight because a friendly bout puts him back to
  // exactly this number. `resolution_pending` keeps the location panel from being opened and new
  // levels from being raised until the battle is settled.
  chapter.set_all(
      {{"current_event", presented},
       {"event_battle_context", Object{{"event_instance_id", event["instance_id"]},
                                       {"option_id", option_id},
                                       {"battle_id", event["battle_id"]},
                                       {"encounter_id", encounter_id},
                                       {"battle_mode", mode},
                                       {"prebattle_prince_hp", chapter["prince"]["current_hp"]},
                                       {"status", "choice_saved"},
                                       link}},
       {"resolution_pending", true},
       {"location_panel_open", false}});
}

Value WorldBattles::request(const ContentDB& content, Value& run, const Value& battle) {
  Value chapter = run["chapter1"];
  const Value flags = chapter["flags"];
  // The weakness and the resistance bonus still have to be in the chapter and its flags at this
  // point, for they are removed only after the party has been built. A friendly bout asks for the
  // prince alone.
  const Value party = RuntimeBuildResolver::build_player_units(
      content, chapter,
      Object{
          {"mode", battle.text("mode") == kFriendlyBout ? "prince_only" : "standard"},
          {"chapter2", run["chapter2"].as_object()},
          {"chapter3", run["chapter3"].as_object()},
          {"status_resistance_bonus_bp", flags.integer("next_battle_status_resistance_bonus_bp")}});
  // Nothing has been written to the run yet, so a party that can't be built uses nothing up.
  if (!party.flag("ok")) {
    return failure("illegal_battle_build", party.text_or("error", "invalid live build"), run);
  }
  const Value prepared = battle["prepared"];
  Value request = Object{{"battle_id", battle["battle_id"]},
                         {"encounter_id", battle["encounter_id"]},
                         {"player_units", party["player_units"]},
                         {"flags", Object{{"first_pursuer_prepared", prepared},
                                          {"second_pursuer_prepared", prepared}}}};
  const int64_t number = ChapterContext::is_campaign(run) ? ChapterContext::active_chapter(run) : 1;
  // Chapter 2 asks for version 4 and chapter 3 for version 5. Chapter 1, and a run that is no
  // campaign, leave the field out.
  if (number >= 2) request.set("battle_rules_version", number + 2);
  if (number == 3) request.set("flags", "third_pursuer_prepared", prepared);

  // Kept for the settlement, which needs the map to credit the progress to the right fighters. A
  // battle without a saved context has no place for it.
  if (chapter["event_battle_context"].is_object()) {
    chapter.set("event_battle_context", "participant_map", party["participant_map"]);
  }
  chapter.set("prince", "next_battle_weakness", false);
  chapter.erase("flags", "party_next_battle_weakness");
  chapter.erase("flags", "next_battle_status_resistance_bonus_bp");
  // The default of -1 stands for no bonus, so a saved 0 still overrides the encounter's value with
  // 0. The flag is erased only if a plain goblin takes part; otherwise it waits for a later
  // battle.
  const int64_t goblin_bonus = flags.integer(kGoblinBonus, -1);
  if (goblin_bonus >= 0 && has_common_goblin(content, battle.text("encounter_id"))) {
    request.set("enemy_group_damage_bonus_per_other_bp_override", goblin_bonus);
    chapter.erase("flags", kGoblinBonus);
  }
  run.set("chapter1", chapter);
  return Object{{"ok", true}, {"request", request}};
}

// The same input gives the same battle, so only what has come out of it is put away.
Value WorldBattles::prepare_again(Value& run) {
  // Worked on as a copy and stored at the end, so both refusals leave the record untouched.
  Value record = run["battle_in_progress"];
  const Value result = record["result"];
  if (!BattleRecords::has_failed(record)) {
    return failure("failed_battle_missing", "only a safely failed battle can be retried", run);
  }
  if (!result.flag("restore_prebattle_snapshot")) {
    return failure("unsafe_failure", "failure does not permit snapshot recovery", run);
  }
  record.set("status", "prepared");
  // `input_snapshot` is not among these keys: it stays, and the next attempt starts from the same
  // input.
  for (const char* const outcome : {"result", "result_hash", "events", "event_hash", "final_state",
                                    "final_state_hash", "battle_rng_end"}) {
    record.erase(outcome);
  }
  run.set("battle_in_progress", record);
  return Object{{"ok", true}};
}

void WorldBattles::_sync_battle_health(Value& chapter, const Value& final_state,
                                       const std::string& mode, int64_t prebattle_prince_hp) {
  // Restores the noted number whatever the bout has done, and leaves partner and hireling as they
  // were.
  if (mode == kFriendlyBout) {
    chapter.set("prince", "current_hp", prebattle_prince_hp);
    return;
  }
  const Value party = chapter["party"];
  const std::string& partner = party.text("active_partner_id");
  const Value hireling = party["hireling"];
  // Fighters are matched by their instance id, and one that fits none of the three is passed over.
  // The partner also needs an active partner id, because his wounds are stored under it.
  for (const Value& fighter : final_state["teams"]["player"]) {
    const std::string& id = fighter.text("instance_id");
    const int64_t hp = fighter["stats"].integer("hp");
    if (id == Fighters::kPrince) {
      // The prince comes out with at least 1 hit point: 0 becomes 1, while 17 stays 17. The
      // companions' numbers go to Fighters::wounded as they are.
      chapter.set("prince", "current_hp", std::max<int64_t>(1, hp));
    } else if (id == Fighters::kPartner && !partner.empty()) {
      chapter.set("party", "recruited_partners", partner,
                  Fighters::wounded(party["recruited_partners"][partner], hp));
    } else if (hireling.is_object() && hireling.text("instance_id") == id) {
      chapter.set("party", "hireling", Fighters::wounded(hireling, hp));
    }
  }
}
