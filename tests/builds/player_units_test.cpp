/*
 * Checks who stands on the player's side in a battle, in which cell and with which skills and
 * statuses, and what a finished battle adds to the partners' stories. Most tests change the common
 * party or pass a context for a single battle, resolve the units and compare a short text of kinds
 * and cells. Places are given out one after another, so an earlier fighter can push a later one
 * aside. The story test goes the other way, from a battle record back into the chapter.
 */
#include "builds/build_fixture.h"
#include "core/testing/changed.h"
#include "services/builds/formation.h"
#include "services/stories/beggar_quest_rules.h"

namespace {

// One line for each fighter of the player's side, with his cell.
std::string describe(const Value& answer) {
  // An error takes the place of the fighters, so refusals and parties can be compared in the same
  // way.
  std::string text = answer.text("error");
  for (const Value& unit : answer["player_units"]) {
    const Value position = unit["position"];
    // A unit does not tell its kind here; that is looked up in the participant map by its stable
    // instance id.
    text += answer["participant_map"][unit.text("stable_instance_id")].text("kind") + " " +
            position.text("row") + "-" + position.text("column") + "\n";
  }
  return text;
}

class BuildPlayerUnits : public BuildFixture {
 protected:
  // The prince with his hunter, an archer and a blessing.
  static Value party() {
    // The class name is needed, because the new variable already hides the method chapter() in its
    // own initializer.
    Value chapter = BuildFixture::chapter();
    chapter.set("gold", 1000);
    chapter.set("party", "active_partner_id", "unit_ch1_partner_hearn");
    chapter.set("party", "recruited_partners", "unit_ch1_partner_hearn", "recruited", true);
    chapter.set("party", "hireling",
                Object{{"unit_id", "unit_ch1_hireling_archer"},
                       {"instance_id", "hire/archer/0001"},
                       {"max_hp", 40},
                       {"current_hp", 31},
                       {"down_today", false}});
    // The blessing must come from another run than the one it serves. With run-a1 as its source it
    // is refused as invalid_active_blessing.
    chapter.set("flags", "beggar_blessing",
                Object{{"source_id", "beggar_quest/run-a0/completed"},
                       {"source_run_id", "run-a0"},
                       {"run_id", "run-a1"},
                       {"gold_granted", true}});
    return chapter;
  }

  static Value units(const Value& chapter, const Value& context = Object{}) {
    return RuntimeBuildResolver::build_player_units(content(), chapter, context);
  }
};

TEST_F(BuildPlayerUnits, GathersWhoCanFight) {
  const Value all = units(party());
  EXPECT_EQ(describe(all),
            "prince middle-center\npartner back-left\nhireling back-right\nsummon front-left\n");
  // The summon comes last, after prince, partner and hireling, so its index is 3.
  const Value beggar = all["player_units"][3]["stat_overrides"];
  EXPECT_EQ(beggar, Value(Object{{"max_hp", 49},
                                 {"hp", 49},
                                 {"attack", 12},
                                 {"defense", 4},
                                 {"agility", 2},
                                 {"critical_rate_bp", 0}}));

  // This mode leaves out partner and hireling but keeps the summon, which comes from the blessing
  // and not from the party.
  EXPECT_EQ(describe(units(party(), Object{{"mode", "prince_only"}})),
            "prince middle-center\nsummon front-left\n");
  // A partner who is down for the day stays out, and the others keep their cells instead of moving
  // up.
  const std::string down = "party.recruited_partners.unit_ch1_partner_hearn.down_today";
  EXPECT_EQ(describe(units(changed(party(), down, true))),
            "prince middle-center\nhireling back-right\nsummon front-left\n");

  // The guest replaces Hearn for this battle. His locked cell is where the summon would stand, so
  // the summon moves on to front-center. "nowhere" is no cell, yet the hireling still gets a
  // place, middle-left instead of back-right.
  const Value helper =
      Object{{"temporary_partner_unit_id", "unit_ch1_partner_ailin"},
             {"temporary_partner_locked_slot", Object{{"row", "front"}, {"column", "left"}}},
             {"formation", Object{{"unit_ch1_hireling_archer", "nowhere"}}}};
  EXPECT_EQ(describe(units(party(), helper)),
            "prince middle-center\ntemporary_partner front-left\nhireling middle-left\n"
            "summon front-center\n");
}

// The content may have lost it since he chose it.
TEST_F(BuildPlayerUnits, FightsWithoutASkillThatIsGone) {
  Value chapter = BuildFixture::chapter();
  chapter.set("prince", "equipped_skill_ids",
              Value::array({"skill_ch1_bolt", "skill_ch1_forgotten"}));
  // The missing skill is dropped without an error, and the next line makes sure that a whole
  // battle can be built from what is left.
  EXPECT_EQ(units(chapter)["player_units"][0]["skill_ids"], Value::array({"skill_ch1_bolt"}));
  EXPECT_FALSE(build(request("encounter_ch1_patrol", chapter)).has("error"));
}

TEST_F(BuildPlayerUnits, LetsNobodyStandInAnothersWay) {
  const auto cell = [](const char* row, const char* column) {
    return Object{{"row", row}, {"column", column}};
  };
  Value chapter = party();
  // Clears the blessing, so no summon takes up a cell.
  chapter.set("flags", Object{});
  // Prince and partner both want back-left. The prince is placed first, the partner moves to
  // back-center, and the hireling who wanted that cell ends up at back-right.
  chapter.set("party", "default_formation",
              Object{{"unit_ch1_prince", cell("back", "left")},
                     {"unit_ch1_partner_hearn", cell("back", "left")},
                     {"unit_ch1_hireling_archer", cell("back", "center")}});
  EXPECT_EQ(describe(units(chapter)),
            "prince back-left\npartner back-center\nhireling back-right\n");

  // A guest who must stand somewhere moves even the prince.
  const Value guest = Object{{"temporary_partner_unit_id", "unit_ch1_partner_ailin"},
                             {"temporary_partner_locked_slot", cell("back", "left")}};
  EXPECT_EQ(describe(units(chapter, guest)),
            "prince back-center\ntemporary_partner back-left\nhireling back-right\n");
  // Alone, the prince gets his own cell back, since a guest who does not fight must not hold one.
  EXPECT_EQ(describe(units(chapter, changed(guest, "mode", "prince_only"))), "prince back-left\n");
}

TEST_F(BuildPlayerUnits, FindsTheNearestFreeCell) {
  const Value middle_row = Value::array({"middle/left", "middle/center", "middle/right"});
  // Free neighbours in the same row come first, the left one before the right: with front/center
  // taken the answer is front/left. Only a full row sends the search to another, here to the front
  // before the back. An unknown column gives a position without row or column, whose key is just
  // the slash.
  const struct {
    const char* row;
    const char* column;
    Value occupied;
    const char* expected;
  } kCases[] = {
      {"front", "center", Value::array(), "front/center"},
      {"front", "center", Value::array({"front/center"}), "front/left"},
      {"back", "left", Value::array({"back/left"}), "back/center"},
      {"middle", "center", middle_row, "front/center"},
      {"middle", "nowhere", Value::array(), "/"},
  };
  for (const auto& test : kCases) {
    const Value wish = Object{{"row", test.row}, {"column", test.column}};
    EXPECT_EQ(Formation::_position_key(Formation::allocate_nearest_position(wish, test.occupied)),
              test.expected);
  }
}

TEST_F(BuildPlayerUnits, LetsPartnersGrowWithTheirStories) {
  Value chapter = party();
  // The chapter is captured by reference, so later changes to the stories show in the next call.
  // Index 1 is the guest, right after the prince.
  const auto skills = [&](const char* partner) {
    return units(chapter,
                 Object{{"temporary_partner_unit_id", partner}})["player_units"][1]["skill_ids"];
  };
  const Value bolt = "skill_ch1_bolt";
  EXPECT_EQ(skills("unit_ch1_partner_ailin"), Value::array({bolt}));
  chapter.set("series", "ailin", "state", 5);
  chapter.set("series", "hearn", "state", 4);
  // The order of skills matters too: Ailin's new skill goes before the bolt, Hearn's goes after
  // it.
  EXPECT_EQ(skills("unit_ch1_partner_ailin"),
            Value::array({"skill_ch1_ailin_emergency_hemostasis", bolt}));
  EXPECT_EQ(skills("unit_ch1_partner_hearn"),
            Value::array({bolt, "skill_ch1_hearn_precision_shot_enhanced"}));
}

// Without the skill there is no fight, also where he shoots in other ways only.
TEST_F(BuildPlayerUnits, MissesWhatHearnHasLearned) {
  Value bundle = content().export_bundle();
  // Finds the index of a definition, because entries of a list are changed by index and not by id.
  const auto find = [&](const char* catalog, const char* id) {
    const Value definitions = bundle["catalogs"][catalog]["definitions"];
    int64_t place = 0;
    while (definitions[place]["id"] != id) ++place;
    return place;
  };
  const int64_t hearn = find("units", "unit_ch1_partner_hearn");
  // Takes the enhanced shot out of Hearn's own list, so the error below can only come from what
  // his story has taught him.
  bundle.set("catalogs", "units", "definitions", hearn, "skill_priority",
             Value::array({"skill_ch1_bolt"}));
  const int64_t skill = find("skills", "skill_ch1_hearn_precision_shot_enhanced");
  // Renaming the skill makes it missing under its old id while the number of definitions stays the
  // same.
  bundle.set("catalogs", "skills", "definitions", skill, "id", "skill_ch1_forgotten");
  // This name hides the fixture's content(), and units() would still use that one, so the resolver
  // is called directly below.
  ContentDB content;
  content.load_unchecked(bundle);
  Value chapter = party();
  // State 3 does not need the skill yet and gives no error; from state 4 on its absence stops the
  // party.
  for (const int64_t state : {3, 4}) {
    chapter.set("series", "hearn", "state", state);
    EXPECT_EQ(RuntimeBuildResolver::build_player_units(content, chapter, Object{}).text("error"),
              state < 4 ? "" : "enhanced Hearn skill content is missing");
  }
}

TEST_F(BuildPlayerUnits, WeakensAndHardensForOneBattle) {
  Value chapter = party();
  chapter.set("flags", "party_next_battle_weakness", true);
  const Value weak = units(chapter, Object{{"status_resistance_bonus_bp", 500}})["player_units"];
  // The bonus is added to the usual 909 of the prince, for this battle only.
  EXPECT_EQ(weak[0]["combat_profile"]["final_stats"]["status_resistance_bp"], 1409);
  for (int i : {0, 1, 2}) EXPECT_EQ(weak[i]["initial_statuses"]["weak_remaining_actions"], 2);
  // Weakness strikes the party itself and not the summon.
  EXPECT_FALSE(weak[3].has("initial_statuses"));
}

TEST_F(BuildPlayerUnits, RefusesStrangers) {
  // Each row breaks one thing in a fresh party. The first two name units that do exist but have
  // the wrong role, so a check for existence alone would let them pass.
  const std::pair<const char*, Value> broken[] = {
      {"party.active_partner_id", "unit_ch1_hireling_archer"},
      {"party.hireling.unit_id", "unit_ch1_partner_ailin"},
      {"party.hireling.instance_id", "Hire 1"},
      {"flags.beggar_blessing.source_run_id", "run-a1"},
      {"gold", -1},
  };
  std::string errors;
  for (const auto& [way, value] : broken) {
    Value chapter = party();
    // The archer is entered as recruited, so the first row fails for what he is and not because he
    // never joined.
    chapter.set("party", "recruited_partners", "unit_ch1_hireling_archer",
                Object{{"recruited", true}, {"current_hp", 5}});
    errors += describe(units(changed(chapter, way, value))) + "\n";
  }
  EXPECT_EQ(errors,
            "active partner is not formal partner content: unit_ch1_hireling_archer\n"
            "hireling is not formal hireling content: unit_ch1_partner_ailin\n"
            "hireling instance ID is not stable\n"
            "invalid_active_blessing\n"
            "invalid_battle_gold\n");
}

TEST_F(BuildPlayerUnits, TellsThePartnersStoriesOfTheBattle) {
  const Value participants =
      Object{{"player_partner_001",
              Object{{"kind", "partner"}, {"definition_id", "unit_ch1_partner_ailin"}}},
             {"player_partner_002",
              Object{{"kind", "partner"}, {"definition_id", "unit_ch1_partner_hearn"}}}};
  const auto wound = [](const char* type, const char* id) {
    return Object{{"type", type}, {"target_unit", "player_prince_001"}, {"layer_id", id}};
  };
  // Three layers are added, one expires and one is reapplied, which leaves b, c and d. Counting
  // without the expiry would already give four. The healing restored nothing, so it is not
  // effective.
  Value record = Object{
      {"result", Object{{"code", "victory"}}},
      {"events",
       Value::array(
           {wound("bleed_layer_added", "a"), wound("bleed_layer_added", "b"),
            wound("bleed_layer_added", "c"), wound("bleed_layer_expired", "a"),
            wound("bleed_layer_reapplied", "d"),
            Object{{"type", "healed"}, {"source_unit", "player_partner_001"}, {"actual", 0}}})}};
  // Each call starts from a new chapter and reads the record as it is then, so wins never add up
  // between calls.
  const auto progress = [&] {
    return RuntimeBuildResolver::apply_battle_progress(chapter(), record, participants);
  };
  EXPECT_EQ(progress()["progress"], Value(Object{{"hearn_victory", true},
                                                 {"ailin_effective_healing", false},
                                                 {"ailin_four_bleed", false}}));
  EXPECT_EQ(progress()["chapter1"]["series"]["hearn"]["battle_wins"], 1);

  record.set("result", "code", "defeat");
  // The fourth layer at once, after b, c and d. It is four only if the reapplied one counts.
  record.push("events", wound("bleed_layer_added", "e"));
  // Index 5 is still the healing, since the new wound was added behind it. Both of Ailin's goals
  // count although the battle is lost; only Hearn needs the victory.
  record.set("events", 5, "actual", 3);
  EXPECT_EQ(progress()["progress"], Value(Object{{"hearn_victory", false},
                                                 {"ailin_effective_healing", true},
                                                 {"ailin_four_bleed", true}}));
  EXPECT_TRUE(progress()["chapter1"]["series"]["ailin"].flag("four_bleed_seen"));

  // A failed simulation must change nothing, even though its record still holds the healing and
  // the four layers.
  record.set("result", "code", "sim_failed");
  EXPECT_TRUE(progress().flag("ignored"));
  EXPECT_EQ(progress()["chapter1"], chapter());
}

}  // namespace
