// The battles of the laboratory: which there are, what goes into them, and fighting them.

#include <algorithm>
#include <set>
#include <utility>

#include "core/text_format.h"
#include "lab/battle_lab_service.h"
#include "lab/lab_messages.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/encounter_scaling.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/fighters.h"
#include "services/text/player_text.h"
#include "sim/battle/battle_simulator.h"

namespace {

using Fighters::kHireling;
using Fighters::kPartner;
using Fighters::kPrince;

// Stands in for a missing upper bound, so a room without depth_maximum or an entry without
// stage_maximum has no practical limit.
constexpr int64_t kEveryFloor = 999999;

// Also the upper end of the loop in build_battle, which climbs one number at a time from a
// chapter's own rules up to these.
constexpr int64_t kNewestRules = BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION;

// The rules by which a chapter fights.
int64_t rules_of(const Value& chapter_id) {
  // Any chapter other than the second and third, even an empty one, ends with
  // BATTLE_RULES_VERSION.
  if (chapter_id == "chapter_3") return kNewestRules;
  return chapter_id == "chapter_2" ? BattleInputBuilder::CAMPAIGN_BATTLE_RULES_VERSION
                                   : BattleInputBuilder::BATTLE_RULES_VERSION;
}

// The pursuer who has caught up by then; nobody comes before the seventh day.
Value pursuer_on(int64_t floor) {
  const char* encounter_id = "encounter_ch1_first_pursuer";
  // Later tests override earlier ones, so their order matters: day 20 passes both and ends at the
  // gate, day 10 passes only this one, and day 7 keeps the first pursuer.
  if (floor >= 8) encounter_id = "encounter_ch2_pursuer_victor";
  if (floor >= 15) encounter_id = "encounter_ch3_gate_final";
  // An earlier day is raised to 7 in the entry, so asking for day 3 gives the battle of day 7
  // instead of an empty list.
  return Object{{"area", "pursuer"},     {"floor", std::max<int64_t>(7, floor)},
                {"room_id", ""},         {"encounter_id", encounter_id},
                {"battle_kind", "boss"}, {"exclude_scaling", true}};
}

// The rooms that an expedition can come upon on a floor.
Value rooms_on(const Value& dungeon, int64_t floor) {
  const Value pools = dungeon["room_pools_by_depth"];
  const std::string depth = std::to_string(floor);
  // Floor 3 uses the pool "3" if there is one; floors without a pool of their own share
  // "infinite".
  Value rooms = pools[pools.has(depth) ? depth : "infinite"];
  // The last floor offers its pool and the boss, but no special rooms. Without an endpoint_depth
  // the -1 matches no floor, since encounters() turns away everything below 1.
  if (floor == dungeon.integer("endpoint_depth", -1)) {
    const Value rules = dungeon["graph_rules"];
    if (rules.has("boss_room_id")) rooms.push(rules["boss_room_id"]);
    return rooms;
  }
  // These are added on every other floor; encounters() sorts out those whose depth limits don't
  // fit, and drops a room and battle that come up twice.
  for (const Value& id : dungeon["special_rooms"]["skill_room_ids"]) rooms.push(id);
  if (dungeon.text("id") == "dungeon_ch1_wilderness_depths" && floor >= 2) {
    rooms.push("room_ch1_wilderness_hearn_h2_special");
  }
  return rooms;
}

// Whom a room lets the prince fight. Where nobody waits, an answer of his can call them.
Value battles_in(const Value& room) {
  Value battles = room["encounter_pool"].as_array();
  // The options count only when the pool is empty; a room with both brings just the battles of its
  // pool.
  if (!battles.empty()) return battles;
  for (const Value& option : room["options"]) {
    // An option that calls nobody gives an empty id here, which encounters() skips. These entries
    // have no stage limits, so the defaults there apply.
    battles.push(Object{{"encounter_id", option.text("battle_encounter_id")}});
  }
  return battles;
}

// A companion with the health that he has left; without any he stays behind today.
Value hurt(Value companion, const Value& carried_hp) {
  // Without a carried number his own current_hp stands, so a carry that names only the prince
  // leaves his companions as they were.
  const int64_t hp = carried_hp.as_int(companion.integer("current_hp"));
  companion.set("current_hp", hp);
  if (hp <= 0) companion.set("down_today", true);
  return companion;
}

// Lets the party begin as an earlier battle has left it.
void carry_health(Value& chapter, const Value& carry) {
  // There is no fallback as for the companions: build_input has already refused a carry in which
  // the prince has no health above 0.
  chapter.set("prince", "current_hp", carry.integer(kPrince));
  const Value party = chapter["party"];
  const std::string& partner_id = party.text("active_partner_id");
  if (!partner_id.empty()) {
    chapter.set("party", "recruited_partners", partner_id,
                hurt(party["recruited_partners"][partner_id], carry[kPartner]));
  }
  if (party["hireling"].is_object()) {
    chapter.set("party", "hireling", hurt(party["hireling"], carry[kHireling]));
  }
}

// The same for units that are no part of the party, such as a guest of one battle.
Value still_standing(const Value& player_units, const Value& carry) {
  Value standing = Value::array();
  for (Value unit : player_units) {
    const Value* const hp = carry.find(unit.text("stable_instance_id"));
    // Matched by stable_instance_id. With {"x": 0} the unit x is left out, with {"x": 12} it
    // begins at 12, and a unit that carry doesn't name passes unchanged.
    if (hp && hp->as_int() <= 0) continue;
    if (hp) unit.set("current_hp", *hp);
    standing.push(unit);
  }
  return standing;
}

// Builds a battle by the rules of its chapter. Only where a fighter can do something that these
// don't know yet, it is fought by the next ones that do.
Value build_battle(const ContentDB& content, Value request, const std::string& seed) {
  const Value encounter = content.get_definition("encounters", request.text("encounter_id"));
  Value first;
  for (int64_t rules = rules_of(encounter["chapter"]); rules <= kNewestRules; ++rules) {
    request.set("battle_rules_version", rules);
    // Each attempt starts a new generator from the same seed, so what a rejected attempt has drawn
    // can't shift the dice of the next one.
    RngService rng(seed);
    const Value built = BattleInputBuilder::build(content, request, rng);
    // A build that fails is returned at once, without trying newer rules; only a battle that was
    // built but that the simulator doesn't accept leads on to the next version.
    if (!built.flag("ok") || BattleSimulator::accept(built["battle_input"]).flag("ok")) {
      return built;
    }
    // Keeps the attempt by the chapter's own rules. If no version is accepted, this is what the
    // caller gets, and its ok is still true, because failed builds have returned above.
    if (first.is_null()) first = built;
  }
  return first;
}

// Who fell in an earlier battle stays among the fallen.
void count_earlier_losses(Value& summary, const Value& carry) {
  for (const auto& [unit, hp] : carry.members()) {
    // Units that took part keep what summarize() found. The others get the same health before and
    // after, so a partner carried in with 0 shows as fallen without seeming to have lost anything
    // in this battle.
    if (summary["hp_before"].has(unit)) continue;
    summary.set("hp_before", unit, hp);
    summary.set("hp_after", unit, hp);
  }
  const Members units = summary["hp_after"].members();
  // Counts anew over all units instead of adding to the number from summarize(), which knows
  // nothing of those who stayed behind.
  summary.set("down_count", std::count_if(units.begin(), units.end(), [](const Member& unit) {
                return unit.value().as_int() <= 0;
              }));
}

}  // namespace

// Lists a battle once for each room that can bring it.
Value BattleLabService::encounters(const std::string& area, int64_t floor) const {
  // Answered before the checks below, since a pursuer belongs to no dungeon and takes any day,
  // even 0.
  if (area == "pursuer") return Value::array({pursuer_on(floor)});
  Value found = Value::array();
  if (!CAMPAIGN_AREAS.contains(area) || floor < 1) return found;

  const Value dungeon = content_.get_definition("dungeons", area);
  // Two scales are in play: rooms are limited by the floor itself, their battles by the stage
  // derived from it.
  const int64_t stage = EncounterScaling::strength_stage(dungeon, floor);
  std::set<std::pair<std::string, std::string>> listed;
  for (const Value& room_id : rooms_on(dungeon, floor)) {
    const Value room = content_.get_definition("rooms", room_id.as_text());
    if (floor < room.integer("depth_minimum", 1) ||
        floor > room.integer("depth_maximum", kEveryFloor)) {
      continue;
    }
    for (const Value& entry : battles_in(room)) {
      const std::string& encounter_id = entry.text("encounter_id");
      // The set is asked last, so an entry that fails on its stage isn't remembered, and a later
      // entry for the same battle with a fitting stage can still be listed.
      if (stage < entry.integer("stage_minimum") ||
          stage > entry.integer("stage_maximum", kEveryFloor) || encounter_id.empty() ||
          !listed.emplace(room_id.as_text(), encounter_id).second) {
        continue;
      }
      found.push(Object{
          {"area", area},
          {"floor", floor},
          {"room_id", room_id},
          {"encounter_id", encounter_id},
          {"battle_kind", room.text("room_kind")},
          {"exclude_scaling", room.flag("fixed_battle_no_stage_scaling")},
          {"temporary_partner_unit_id", room.text("temporary_ally_unit_id")},
          {"temporary_partner_locked_slot", room["temporary_ally_locked_slot"].as_object()}});
    }
  }
  return found;
}

// Resolves the preset, finds the encounter, applies the carried health, builds the party, scales
// the enemies and then builds the battle. Whichever step fails first returns its own result
// without ok, so callers must check that before they read battle_input.
Value BattleLabService::build_input(const Value& preset, const Value& wanted, int64_t sample,
                                    int64_t step, const Value& carry) const {
  const auto refuse = [](const char* message) {
    return _failure(Value::array({PlayerText::text(message)}));
  };
  const Value resolved = resolve(preset);
  if (!resolved.flag("ok")) return resolved;

  // All else about the battle comes from the content, whatever the caller believes.
  Value encounter;
  for (const Value& listed : encounters(wanted.text("area"), wanted.integer("floor"))) {
    // Both ids must match, because one encounter can be listed for several rooms that differ in
    // scaling or in the ally they lend.
    if (listed["encounter_id"] == wanted["encounter_id"] &&
        listed["room_id"] == wanted["room_id"]) {
      encounter = listed;
      break;
    }
  }
  if (encounter.is_null()) return refuse(lab_messages::kNoEncounter);

  Value chapter = resolved["chapter1"];
  // An empty carry means a fresh start. Any other must give the prince health above 0, so
  // {partner: 30} alone is refused too.
  if (!carry.empty()) {
    if (carry.integer(kPrince) <= 0) return refuse(lab_messages::kFallenPrince);
    carry_health(chapter, carry);
  }
  // Must come after carry_health, since the units are made from the chapter as it stands now.
  const Value party = RuntimeBuildResolver::build_player_units(
      content_, chapter,
      Object{{"allow_lab_artifacts", preset.text("mode") == "free"},
             {"temporary_partner_unit_id", encounter.text("temporary_partner_unit_id")},
             {"temporary_partner_locked_slot", encounter["temporary_partner_locked_slot"]}});
  if (!party.flag("ok")) return party;

  const Value strength = EncounterScaling::for_battle(
      content_.get_definition("dungeons", encounter.text("area")), encounter.integer("floor"),
      encounter.text("battle_kind"), encounter.flag("exclude_scaling"));
  // Sample and step enter the battle only through this id: sample 3 and step 1 give
  // "lab/sample/00003/step/01". The seed stays that of the preset.
  const Value request =
      Object{{"battle_id", TextFormat::fill("lab/sample/%05d/step/%02d", {sample, step})},
             {"encounter_id", encounter["encounter_id"]},
             {"player_units", still_standing(party["player_units"], carry)},
             {"flags", Object{{"first_pursuer_prepared", preset["first_pursuer_prepared"]}}},
             {"enemy_stat_scale_bp", Object{{"max_hp", strength["max_hp_bp"]},
                                            {"attack", strength["attack_bp"]},
                                            {"agility", strength["agility_bp"]}}},
             {"enemy_stat_add", Object{{"defense", strength["defense_add"]}}}};
  Value built = build_battle(content_, request, preset.text("seed"));
  if (!built.flag("ok")) return built;
  built.set("source_trace", resolved["trace"]);
  built.set("budget", resolved["budget"]);
  built.set("encounter", encounter);
  return built;
}

Value BattleLabService::fight(const Value& preset, const Value& encounter, int64_t sample,
                              int64_t step, const Value& carry) const {
  // A battle that can't be built comes back as it is, with neither record nor summary.
  const Value built = build_input(preset, encounter, sample, step, carry);
  if (!built.flag("ok")) return built;
  Value record = BattleSimulator::simulate(built["battle_input"]);
  record.set("status", "resolved");
  // Must be set before summarize(), which reads the starting health and the passives from this
  // snapshot.
  record.set("input_snapshot", built["battle_input"]);

  Value summary = summarize(record);
  // Has to follow summarize(), because it fills up that row's health tables and replaces its
  // down_count.
  count_earlier_losses(summary, carry);
  summary.set("sample", sample);
  summary.set("step", step);
  summary.set("mode", preset["mode"]);
  summary.set("seed", preset["seed"]);
  summary.set("encounter", built["encounter"]);
  summary.set("source_trace", built["source_trace"]);
  summary.set("budget", built["budget"]);
  summary.set("lab_version", VERSION);
  return Object{{"ok", record.flag("ok")},
                {"record", record},
                {"summary", summary},
                {"error", record["result"].text("error")}};
}
