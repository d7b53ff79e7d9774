/*
 * Checks where the party stands and who comes along. Drafting a formation settles quarrels over a
 * cell by itself, whereas saving one refuses them. Saving and switching partners both work on the
 * run they are given, so a success is read back from it and a refusal from the returned code or
 * error.
 */
#include "services/world/tactics_table.h"

#include "services/documents/fighters.h"
#include "world/world_fixture.h"

namespace {

constexpr char kHearn[] = "unit_ch1_partner_hearn";
constexpr char kArcher[] = "unit_ch1_hireling_archer";

class TacticsTableTest : public WorldFixture {
 protected:
  // The prince with Hearn and an archer, who would all like to stand in the middle.
  static Value party() {
    Value run = played::run_on_day(3);
    // All three get the same cell, so a draft can't simply repeat what is stored.
    run.change("chapter1", "party", [](Value& party) {
      party.set("active_partner_id", kHearn);
      party.set("recruited_partners", kHearn, "recruited", true);
      party.set("hireling", Object{{"unit_id", kArcher}, {"instance_id", "hire/archer/0001"}});
      for (const char* const id : {"unit_ch1_prince", kHearn, kArcher}) {
        party.set("default_formation", id, Fighters::cell("middle", "center"));
      }
    });
    return run;
  }
};

TEST_F(TacticsTableTest, HasWhoeverComesLaterGiveWay) {
  // The prince comes first and keeps the center, Hearn is moved to the left, and the archer gets
  // the right, the last cell of the row.
  const Value draft = TacticsTable::formation_draft(content(), party()["chapter1"]);
  EXPECT_EQ(draft, (Object{{"unit_ch1_prince", Fighters::cell("middle", "center")},
                           {kHearn, Fighters::cell("middle", "left")},
                           {kArcher, Fighters::cell("middle", "right")}}));
}

TEST_F(TacticsTableTest, KeepsOnlyAFormationInWhichEverybodyHasAPlace) {
  Value run = party();
  Value formation = TacticsTable::formation_draft(content(), run["chapter1"]);
  ASSERT_TRUE(TacticsTable::save_default_formation(run, formation).flag("ok"));
  EXPECT_EQ(run["chapter1"]["party"]["default_formation"][kHearn],
            Fighters::cell("middle", "left"));
  formation.set(kHearn, formation["unit_ch1_prince"]);
  // The first run has a saved formation by now, so the refusals are tried on a fresh one.
  run = party();
  EXPECT_EQ(TacticsTable::save_default_formation(run, formation).text("error"),
            "formation cells must be unique");
  formation.erase(kArcher);
  // Hearn gets a cell of his own again, so that the missing archer is all that is wrong.
  formation.set(kHearn, Fighters::cell("back", "left"));
  EXPECT_EQ(TacticsTable::save_default_formation(run, formation).text("error"),
            std::string("missing or invalid position for ") + kArcher);
  // The archer still has no cell, yet the code speaks of the place: being away from the base
  // counts first.
  run.set("chapter1", "location_id", "map_ch1_adventurer_guild");
  EXPECT_EQ(TacticsTable::save_default_formation(run, formation).text("code"),
            "formation_base_only");
}

TEST_F(TacticsTableTest, TakesAlongWhoeverCanWalk) {
  Value run = party();
  EXPECT_EQ(TacticsTable::switch_partner(run, "unit_ch1_partner_ailin").text("code"),
            "partner_unavailable");
  EXPECT_TRUE(TacticsTable::switch_partner(run, "").flag("ok"));
  EXPECT_EQ(run["chapter1"]["party"]["active_partner_id"], "");
  // Being recruited is not enough: whoever went down today can't be taken along.
  run.set("chapter1", "party", "recruited_partners", kHearn, "down_today", true);
  EXPECT_EQ(TacticsTable::switch_partner(run, kHearn).text("code"), "partner_unavailable");
}

}  // namespace
