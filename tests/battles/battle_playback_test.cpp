/*
 * Tests the replay of a fought battle. Helpers make an input, wrap it with a response into a
 * resolved record and step a model through its events; the tests then compare snapshots with the
 * parts they care about. One test replays battles that the simulator has just fought, at several
 * speeds, while the others use a small invented battle whose events needn't make sense together.
 * That works because the replay follows what the events say and doesn't fight the battle again.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "core/disk_files.h"
#include "core/json.h"
#include "core/succeed.h"
#include "core/testing/changed.h"
#include "core/testing/test_host.h"
#include "services/battles/battle_playback_model.h"
#include "services/battles/battle_records.h"
#include "sim/battle/battle_simulator.h"

namespace {

// A battle that was fought, as the run keeps it.
Value record_of(Value battle_input, const Value& response) {
  // The hash has to be in the input before the record is made, since loading compares the two and
  // refuses a record in which they differ.
  battle_input.set("input_hash", BattleRecords::_input_hash(battle_input));
  const Value prepared = BattleRecords::_make_prepared_record(battle_input, Object{});
  return BattleRecords::_make_resolved_record(prepared, response)["record"];
}

// The health under "initial" differs from the 90 under "stats", so that a test can tell which of
// them the replay starts with.
Value fighter(const char* id, const char* position, int64_t hp) {
  return Object{{"instance_id", id},
                {"definition_id", std::string("unit_") + id},
                {"position", position},
                {"stats", Object{{"max_hp", 90}, {"hp", 90}}},
                {"initial", Object{{"hp", hp}, {"action_bar_bp", 700}}}};
}

// A prince and a hunter against a wolf, whose pack and whose mother can join him.
Value small_input() {
  // The positions are spelled in different ways on purpose. This one must come out as the left of
  // the front row and "mid_mid" as the centre of the middle one, while the wolf's "front" names no
  // column and becomes "invalid".
  Value prince = fighter("prince", "FRONT-LEFT", 80);
  // The skills differ in type, damage type and spelling, so that each leads to another kind of
  // motion in the test of classify_event().
  prince.set("normal_attack", "damage_type", "physical");
  prince.set("skills", "fire", Object{{"type", "attack"}, {"damage_type", "Magical"}});
  prince.set("skills", "mend", Object{{"type", "heal"}, {"damage_type", "physical"}});
  prince.set("skills", "guard", Object{{"type", "defense"}});
  prince.set("skills", "iron_bolt", Object{{"type", "attack"}, {"damage_type", "physical"}});
  Value hunter = fighter("hunter", "mid_mid", 50);
  hunter.set("definition_id", "unit_partner_Hearn");
  Value wolf = fighter("wolf", "front", 30);
  // Two shields, which the replay adds up to 9, and a bleed layer that has nothing but an id, so
  // it can be told from the layers that events add.
  wolf.set("initial", "statuses",
           Object{{"shields", Value::array({Object{{"remaining", 4}}, Object{{"remaining", 5}}})},
                  {"bleed", Value::array({Object{{"layer_id", "old"}}})}});
  Value cub = fighter("cub", "back_left", 20);
  cub.set("skills", "call", Object{{"type", "summon"}});
  Value mother = fighter("mother", "back_right", 60);
  // She stands in the phase rules and not in a team's list, so her side has to be written on
  // herself.
  mother.set("team", "enemy");
  return Object{
      {"event_format_version", 1},
      {"teams",
       Object{{"player", Value::array({prince, hunter})}, {"enemy", Value::array({wolf})}}},
      {"summon_blueprints", Object{{"unit_cub", cub}}},
      {"phase_rules", Value::array({Object{{"reinforcements", Value::array({mother})}}})}};
}

// A battle in which just that happened.
Value battle_with(Value events) {
  // Loading demands that each event's index is its place in the list and that its format version
  // is that of the input. Numbering them here lets the tests write only what matters to them.
  for (size_t i = 0; i < events.size(); ++i) {
    events.set(i, "index", i);
    events.set(i, "event_format_version", 1);
  }
  // The final state differs on purpose from what the events lead to: it has only two units, and
  // its "victory" contradicts the "defeat" of the result. So a test can see when the replay takes
  // it over, and which of the two words it believes.
  const Value end = Object{{"instance_id", "prince"}, {"stats", Object{{"hp", 1}}}};
  const Value cub =
      Object{{"instance_id", "prince/cub"}, {"stats", Object{{"hp", 4}, {"max_hp", 26}}}};
  return record_of(
      small_input(),
      Object{{"events", events},
             {"final_state", Object{{"teams", Object{{"player", Value::array({end, cub})}}},
                                    {"result", "victory"}}},
             {"result", Object{{"code", "defeat"}, {"winner", "player"}}},
             {"battle_rng_end", Object{{"raw_draw_count", 3}}}});
}

// A replay that has just shown these events, and has one more to come.
BattlePlaybackModel replay_of(Value events) {
  // With its last event the replay takes over the final state, which would hide what the events
  // did. The extra event stays unplayed and prevents that.
  events.push(Object{{"type", "ready_batch"}});
  BattlePlaybackModel model;
  EXPECT_EQ(model.load_resolved_record(battle_with(events)).text("status"), "restarted");
  // A newly loaded replay has speed 1, so each step plays one event. Two events make a list of
  // three and take two steps; an empty list takes none and leaves the replay at its beginning.
  for (size_t i = 1; i < events.size(); ++i) succeed(model.advance(false));
  return model;
}

// Compares only the members that the expected part names, so a part that is null or empty checks
// nothing.
void expect_part(const Value& whole, const Value& part, const std::string& of) {
  for (const auto& [name, value] : part.members()) {
    EXPECT_EQ(whole[name], value) << of << ": " << name << " is " << Json::write(whole[name]);
  }
}

TEST(PlaybackTest, ShowsTheSameWhateverTheSpeedAndEndsOnTheFinalState) {
  // The paths are relative, so the test has to run from the folder that holds "tests".
  const DiskFiles files(".");
  int battles = 0;
  for (const std::string& name : files.list("tests/cases/battle/whole")) {
    SCOPED_TRACE(name);
    const std::string text = files.read("tests/cases/battle/whole/" + name).text.as_text();
    const Value input = Json::parse(text).value[0]["args"][0];
    // The battle is fought here and now, so the replay is measured against the simulator as it is
    // and not against a stored answer.
    const Value response = BattleSimulator::simulate(input);
    const Value record = record_of(input, response);

    // Shared by the speeds: the first one to reach a cursor leaves its hash there, and emplace()
    // keeps that one, so the later speeds are compared with it.
    std::map<int64_t, std::string> hashes;
    for (const int64_t speed : BattlePlaybackModel::PLAYER_SPEEDS) {
      BattlePlaybackModel model;
      ASSERT_TRUE(model.load_resolved_record(record).flag("ok"));
      EXPECT_TRUE(model.set_speed(speed).flag("ok"));
      while (!model.is_complete()) {
        succeed(model.advance(false));
        // Speeds 1, 2 and 6 all stop at multiples of 6, so only there can their hashes be
        // compared. The end is checked as well: with 20 events speed 6 stops at 6, 12, 18 and 20.
        if (model.get_cursor() % 6 != 0 && !model.is_complete()) continue;
        const std::string hash = model.deterministic_hash();
        EXPECT_EQ(hashes.emplace(model.get_cursor(), hash).first->second, hash) << speed;
        for (const Value& unit : model.presentation_snapshot()["units"]) {
          EXPECT_LE(unit.integer("hp"), unit.integer("max_hp")) << unit.text("instance_id");
        }
      }
      const Value shown = model.snapshot();
      EXPECT_EQ(shown["result"], response["result"]["code"]);
      EXPECT_EQ(shown["winner"], response["result"]["winner"]);
      EXPECT_EQ(shown["processed_event_hash"], response["event_hash"]);
      // The loop below looks up only the units of the final state. Their number, compared at the
      // end, shows that the replay has no others besides.
      size_t units = 0;
      for (const auto& [team, states] : response["final_state"]["teams"].members()) {
        units += states.size();
        for (const Value& state : states) {
          const Value statuses = state["statuses"];
          // The replay's unit is flat, while the simulator keeps health under "stats" and bleed
          // and stun under "statuses".
          expect_part(model.unit_snapshot(state.text("instance_id")),
                      Object{{"team", team},
                             {"definition_id", state["definition_id"]},
                             {"hp", state["stats"]["hp"]},
                             {"max_hp", state["stats"]["max_hp"]},
                             {"alive", state["alive"]},
                             {"position", state["position"]},
                             {"action_bar_bp", state["action_bar_bp"]},
                             {"bleed", statuses["bleed"]},
                             {"stunned", statuses["stun"]},
                             {"intent", state["intent"]},
                             {"phase", state["phase"]}},
                      state.text("instance_id"));
        }
      }
      EXPECT_EQ(shown["units"].size(), units);
    }
    ++battles;
  }
  // Without this the test would also pass if the folder were empty and nothing had been replayed.
  EXPECT_GT(battles, 30);
}

TEST(PlaybackTest, ShowsTheBeginningFromTheInput) {
  BattlePlaybackModel model = replay_of(Value::array());
  expect_part(model.unit_snapshot("wolf"),
              Object{{"team", "enemy"},
                     {"alive", true},
                     {"hp", 30},
                     {"max_hp", 90},
                     {"shield", 9},
                     {"action_bar_bp", 700},
                     {"position", "invalid"},
                     {"phase", 1},
                     {"summoned", false}},
              "wolf");
  const Value shown = model.presentation_snapshot();
  EXPECT_EQ(shown["formations"]["player"]["front"],
            Value(Object{{"left", "prince"}, {"center", ""}, {"right", ""}}));
  EXPECT_EQ(shown["formations"]["player"]["middle"]["center"], "hunter");
  // The input names the prince first, yet the hunter leads and the wolf is third: the order is
  // that of the ids.
  EXPECT_EQ(shown["units"][0]["instance_id"], "hunter");
  EXPECT_EQ(shown["units"][2]["bleed_layers"], 1);
  EXPECT_EQ(shown["result"], "in_progress");
}

// Each case begins anew with small_input(), where the wolf has 30 health and a shield of 9.
// Absorbing 3 leaves 6, and absorbing 30 leaves 0, not -21. Time that passes doesn't move the bar
// from 700 but marks it as inexact, until an event states it again. A skipped action or a death
// clears the intent, while a broken defence only marks it.
TEST(PlaybackTest, ChangesTheUnitsThatAnEventNames) {
  const auto bleed = [](const char* id) {
    return Object{{"type", "bleed_layer_added"}, {"target_unit", "wolf"}, {"layer_id", id},
                  {"source_unit", "prince"},     {"snapshot_damage", 3},  {"remaining_actions", 2}};
  };
  // The layer as the replay keeps it. The event above names no skill, which turns into an empty
  // "source_skill".
  const auto layer = [](const char* id, int64_t left) {
    return Object{{"layer_id", id},
                  {"source_unit", "prince"},
                  {"source_skill", ""},
                  {"snapshot_damage", 3},
                  {"remaining_actions", left}};
  };
  // The layer from the input stays as it is; the replay doesn't fill in the members it lacks.
  const Value old = Object{{"layer_id", "old"}};
  // In the longest bleed case the wolf has the layers "old", "a" and "b"; the refresh sets only
  // "b" to 5, the removal takes "old", and "a" keeps its 2. The called cub gets 26 health, the
  // maximum in the final state, instead of the 90 in its blueprint or the 4 it ends with. The
  // mother is found in the phase rules and keeps her own position, as her event names none. The
  // ghost has no blueprint, so it appears with no health, but alive and among the enemies.
  const struct {
    const char* unit;
    std::vector<Value> events;
    Value expected;
  } kCases[] = {
      {"prince",
       {Object{{"type", "time_advanced"}}},
       Object{{"action_bar_exact", false}, {"action_bar_bp", 700}}},
      {"prince",
       {Object{{"type", "time_advanced"}},
        Object{
            {"type", "action_opportunity_started"}, {"unit_id", "prince"}, {"action_bar_bp", 9}}},
       Object{{"action_bar_exact", true}, {"action_bar_bp", 9}}},
      {"wolf",
       {Object{{"type", "intent_generated"}, {"unit_id", "wolf"}, {"skill_id", "bite"}},
        Object{{"type", "defense_intent_broken"}, {"target_unit", "wolf"}}},
       Object{{"intent", Object{{"skill_id", "bite"},
                                {"target_ids", Value::array()},
                                {"defense_broken", true}}}}},
      {"wolf",
       {Object{{"type", "intent_updated"}, {"unit_id", "wolf"}, {"skill_id", "bite"}},
        Object{{"type", "action_skipped"}, {"unit_id", "wolf"}, {"reason", "stun"}}},
       Object{{"intent", Object{}}}},
      {"wolf",
       {Object{{"type", "shared_damage"}, {"target_unit", "wolf"}, {"hp_after", 11}}},
       Object{{"hp", 11}}},
      {"wolf",
       {Object{{"type", "shield_absorbed"}, {"target_unit", "wolf"}, {"amount", 3}}},
       Object{{"shield", 6}}},
      {"wolf",
       {Object{{"type", "shield_absorbed"}, {"target_unit", "wolf"}, {"amount", 30}}},
       Object{{"shield", 0}}},
      {"wolf",
       {Object{{"type", "status_applied"}, {"target_unit", "wolf"}, {"status", "weak"}},
        Object{{"type", "status_applied"}, {"target_unit", "wolf"}, {"status", "stun"}},
        Object{{"type", "status_applied"}, {"target_unit", "wolf"}, {"status", "shield"}}},
       Object{{"weak_remaining_actions", 1}, {"stunned", true}, {"shield", 9}}},
      {"wolf",
       {Object{{"type", "status_applied"}, {"target_unit", "wolf"}, {"status", "stun"}},
        Object{{"type", "status_removed"}, {"unit_id", "wolf"}, {"status", "stun"}}},
       Object{{"stunned", false}}},
      {"wolf",
       {bleed("a"), bleed("b"),
        Object{{"type", "bleed_refreshed"},
               {"target_unit", "wolf"},
               {"duration", 5},
               {"layer_ids", Value::array({"b"})}},
        Object{{"type", "bleed_removed"},
               {"target_unit", "wolf"},
               {"layer_ids", Value::array({"old"})}}},
       Object{{"bleed", Value::array({layer("a", 2), layer("b", 5)})}}},
      {"wolf",
       {bleed("a"),
        Object{{"type", "bleed_layer_expired"}, {"target_unit", "wolf"}, {"layer_id", "a"}}},
       Object{{"bleed", Value::array({old})}}},
      {"wolf",
       {Object{{"type", "unit_died"}, {"unit_id", "wolf"}, {"source_unit", "prince"}}},
       Object{{"alive", false}, {"hp", 0}, {"intent", Object{}}}},
      {"wolf",
       {Object{{"type", "unit_died"}, {"unit_id", "wolf"}},
        Object{
            {"type", "unit_revived"}, {"unit_id", "wolf"}, {"hp", 7}, {"position", "back_left"}}},
       Object{{"alive", true}, {"hp", 7}, {"position", "back_left"}}},
      {"prince",
       {Object{{"type", "death_prevented"}, {"unit_id", "prince"}}},
       Object{{"alive", true}, {"hp", 1}}},
      {"wolf",
       {Object{{"type", "phase_changed"}, {"unit_id", "wolf"}, {"phase", 2}}},
       Object{{"phase", 2}}},
      // A summon is what its blueprint says, with the health that its summoner adds; it belongs to
      // the side that called it.
      {"prince/cub",
       {Object{{"type", "unit_summoned"},
               {"unit_id", "prince/cub"},
               {"blueprint_id", "unit_cub"},
               {"summoner_unit_id", "prince"},
               {"position", "front_right"}}},
       Object{{"team", "player"},
              {"summoned", true},
              {"hp", 26},
              {"max_hp", 26},
              {"summoner_unit_id", "prince"},
              {"definition_id", "unit_cub"},
              {"position", "front_right"}}},
      {"mother",
       {Object{{"type", "unit_summoned"},
               {"unit_id", "mother"},
               {"blueprint_id", "unit_mother"},
               {"action_bar_bp", 5}}},
       Object{{"team", "enemy"}, {"hp", 60}, {"action_bar_bp", 5}, {"position", "back_right"}}},
      {"ghost",
       {Object{{"type", "unit_summoned"}, {"unit_id", "ghost"}, {"blueprint_id", "unit_ghost"}}},
       Object{{"team", "enemy"}, {"hp", 0}, {"max_hp", 0}, {"alive", true}}},
      {"nobody", {Object{{"type", "healed"}, {"target_unit", "nobody"}, {"hp_after", 5}}}, {}},
  };
  for (const auto& test : kCases) {
    const Value unit = replay_of(Value::array(test.events)).unit_snapshot(test.unit);
    expect_part(unit, test.expected, Json::write(test.events.back()));
    // Nothing is compared above when null is expected. The empty object shows that healing an
    // unknown unit doesn't create one.
    if (test.expected.is_null()) EXPECT_EQ(unit, Value(Object{}));
  }
}

// The wolf begins with one layer and gets seven more, which makes 8. Of the 5 requested only 2 are
// added, because 10 is the most he can have.
TEST(PlaybackTest, FillsUpTransferredBleedWithPlaceholders) {
  Value events = Value::array();
  for (int i = 0; i < 7; ++i) {
    events.push(Object{{"type", "bleed_layer_reapplied"}, {"target_unit", "wolf"}});
  }
  events.push(Object{{"type", "bleed_transferred"},
                     {"from_unit", "cub"},
                     {"to_unit", "wolf"},
                     {"passive_id", "mod/3"},
                     {"requested_layers", 5}});
  const Value bleed = replay_of(events).unit_snapshot("wolf")["bleed"];
  EXPECT_EQ(bleed.size(), 10u);
  // The first placeholder. Its id is made of the index of the transfer, 7, in eight digits and a
  // number that counts from 00. The event tells neither damage nor duration, so these are 0 and 3.
  EXPECT_EQ(bleed[8], Value(Object{{"layer_id", "transfer:00000007:00"},
                                   {"source_unit", "cub"},
                                   {"source_skill", "mod/3"},
                                   {"snapshot_damage", 0},
                                   {"remaining_actions", 3}}));
}

TEST(PlaybackTest, TellsHowToShowAnEvent) {
  // The cub has to be in the replay before its skill can be classified, since the kind of motion
  // depends on the skills of the unit that acts.
  BattlePlaybackModel model = replay_of(Value::array(
      {Object{{"type", "unit_summoned"}, {"unit_id", "cub-1"}, {"blueprint_id", "unit_cub"}}}));
  const auto skill = [](const char* unit, const char* id) {
    return Object{{"type", "skill_started"}, {"unit_id", unit}, {"skill_id", id}};
  };
  // The type of a skill goes before its damage: "mend" is healing although its damage is physical.
  // "Magical" counts in spite of its capital letter. Physical damage alone doesn't decide between
  // near and far, as the prince's normal attack is melee and his "iron_bolt" ranged. Damage that
  // was dealt follows the event's own type, here magical, and its amount is the 5 health lost,
  // without the 2 that the shield took. An event without an index gets -1, and the units of a
  // ready batch aren't targets.
  const struct {
    Value event;
    Value expected;
  } kCases[] = {
      {skill("prince", "normal_attack"),
       Object{{"visual_kind", "action"}, {"motion_type", "melee"}, {"source_unit_id", "prince"}}},
      {skill("prince", "fire"), Object{{"motion_type", "magic"}}},
      {skill("prince", "mend"), Object{{"motion_type", "healing"}}},
      {skill("prince", "guard"), Object{{"motion_type", "defense"}}},
      {skill("prince", "iron_bolt"), Object{{"motion_type", "ranged"}}},
      {skill("hunter", "normal_attack"), Object{{"motion_type", "ranged"}}},
      {skill("cub-1", "call"), Object{{"motion_type", "summon"}}},
      {Object{{"type", "direct_damage"},
              {"index", 8},
              {"source_unit", "prince"},
              {"target_unit", "wolf"},
              {"skill_id", "iron_bolt"},
              {"damage_type", "magical"},
              {"shield_absorbed", 2},
              {"hp_damage", 5},
              {"critical", true}},
       Object{{"event_index", 8},
              {"visual_kind", "damage"},
              {"motion_type", "magic"},
              {"target_unit_ids", Value::array({"wolf"})},
              {"amount", 5},
              {"critical", true}}},
      {Object{{"type", "unit_died"}, {"unit_id", "wolf"}, {"source_unit", "prince"}},
       Object{{"visual_kind", "death"},
              {"source_unit_id", "prince"},
              {"target_unit_ids", Value::array({"wolf"})},
              {"motion_type", "none"},
              {"amount", 0}}},
      {Object{{"type", "ready_batch"}, {"unit_ids", Value::array({"wolf"})}},
       Object{{"visual_kind", "system"},
              {"event_index", -1},
              {"source_unit_id", ""},
              {"target_unit_ids", Value::array()}}}};
  for (const auto& test : kCases) {
    expect_part(model.classify_event(test.event), test.expected, Json::write(test.event));
  }
}

TEST(PlaybackTest, RefusesRecordsThatItCannotTrust) {
  // Types that the replay doesn't know are no reason to refuse a record, so short names will do.
  const Value record = battle_with(
      Value::array({Object{{"type", "a"}}, Object{{"type", "b"}}, Object{{"type", "c"}}}));
  // The way leads through the record, with dots between the steps, and a minus before it takes the
  // member out. Each case changes one thing in a good record, so the code tells which check has
  // noticed it. Changing the type of event 1, for example, leaves index and version right, and
  // only the hash of the events no longer fits.
  const struct {
    const char* way;
    Value value;
    const char* code;
  } kCases[] = {{"status", "prepared", "battle_not_resolved"},
                {"input_snapshot", Object{}, "missing_input_snapshot"},
                {"-events", {}, "missing_events"},
                {"final_state", "", "missing_final_state"},
                {"battle_rng_end", nullptr, "missing_rng_end"},
                {"input_snapshot.flags", Object{}, "input_hash_mismatch"},
                {"-input_snapshot.input_hash", {}, "input_hash_mismatch"},
                {"events.2.index", 3, "invalid_event_sequence"},
                {"events.1.event_format_version", 2, "event_format_mismatch"},
                {"events.1.type", "d", "event_hash_mismatch"},
                {"final_state.winner", "enemy", "final_state_hash_mismatch"},
                {"event_sequence_hash", "", "event_hash_alias_mismatch"}};
  BattlePlaybackModel model;
  for (const auto& test : kCases) {
    // A good record and speed 6 come first, so that it shows whether the refusal clears them.
    // Afterwards the model must be empty and back at speed 1, and not still hold the earlier
    // battle.
    EXPECT_TRUE(model.load_resolved_record(record).flag("ok"));
    succeed(model.set_speed(6));
    const Value refused = model.load_resolved_record(changed(record, test.way, test.value));
    EXPECT_EQ(refused.text("code"), test.code) << test.way;
    EXPECT_EQ(model.advance().text("code"), "record_not_loaded");
    EXPECT_EQ(model.restart().text("code"), "record_not_loaded");
    EXPECT_EQ(model.get_speed(), 1);
    EXPECT_EQ(model.snapshot()["event_count"], 0);
  }
  // The second name of the event hash may be absent, but if it is there it has to agree; the empty
  // one above was refused.
  EXPECT_TRUE(model.load_resolved_record(changed(record, "-event_sequence_hash", {})).flag("ok"));
}

TEST(PlaybackTest, IsPausedRestartedAndHastenedByItsViewer) {
  Value events = Value::array();
  // Ten events at speed 6 make one full step and a rest of four.
  for (int i = 0; i < 10; ++i) events.push(Object{{"type", "ready_batch"}});
  const Value record = battle_with(events);
  BattlePlaybackModel model;
  succeed(model.load_resolved_record(record));
  EXPECT_EQ(model.set_speed(3).text("error"), "Playback speed must be 1, 2, 4, or 6.");
  // Speed 4 is known, unlike 3, but is kept for development, hence another answer.
  EXPECT_EQ(model.set_speed(4).text("code"), "development_speed_forbidden");
  EXPECT_TRUE(model.set_speed(6).flag("ok"));
  EXPECT_EQ(model.advance()["processed"], 6);
  EXPECT_EQ(model.presentation_snapshot()["last_visual_events"].size(), 6u);

  EXPECT_TRUE(model.toggle_paused().flag("paused"));
  // A step during the pause plays nothing, and it also empties the list of events to show, so the
  // last ones aren't shown twice.
  EXPECT_EQ(model.advance()["processed"], 0);
  EXPECT_EQ(model.presentation_snapshot()["last_visual_events"].size(), 0u);
  succeed(model.set_paused(false));
  const Value last_step = model.advance();
  EXPECT_EQ(last_step["processed"], 4);
  EXPECT_EQ(last_step["raw_events"][3]["index"], 9);
  EXPECT_TRUE(last_step["snapshot"].flag("complete"));
  // The word comes from the final state and not from the result, which says "defeat". The winner
  // stands only in the result.
  EXPECT_EQ(last_step["snapshot"]["result"], "victory");
  EXPECT_EQ(last_step["snapshot"]["winner"], "player");
  EXPECT_EQ(last_step["snapshot"]["units"].size(), 2u);

  // Going back brings the three units of the input again in place of the two of the final state.
  // The chosen speed of 6 stays.
  EXPECT_EQ(model.restart()["snapshot"]["units"].size(), 3u);
  EXPECT_EQ(model.playback_status(), Value(Object{{"cursor", 0},
                                                  {"event_count", 10},
                                                  {"complete", false},
                                                  {"paused", false},
                                                  {"speed", 6}}));

  TestHost world;
  // Loading, unlike restart(), puts the speed back to 1. Asking for the development speeds with
  // the second argument isn't enough: speed 4 is still refused until the host has the "debug" tag
  // too.
  succeed(model.load_resolved_record(record, true));
  EXPECT_EQ(model.get_speed(), 1);
  EXPECT_FALSE(model.set_speed(4).flag("ok"));
  host().tags = {"debug"};
  succeed(model.load_resolved_record(record, true));
  EXPECT_TRUE(model.set_speed(4).flag("ok"));
}

}  // namespace
