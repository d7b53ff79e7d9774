/*
 * Drives floor searches and hidden rooms through plain JSON documents. A search is set up with
 * weights that point at one outcome, resolved with a newly seeded generator, and read back from
 * the effect flags of the exploration it returns. The hidden-room tests build on that: they plant
 * a planned room beside the prince, let a search reveal it, put him inside and choose the option
 * that pays out. Each answer carries the changed chapter as chapter1, and a later step has to
 * start from that one. The display language is shared by all tests, so whoever switches it puts it
 * back.
 */
#include "core/json.h"
#include "rooms/room_fixture.h"
#include "services/documents/hidden_room_rules.h"
#include "services/rooms/hidden_rooms.h"
#include "services/rooms/room_search_rules.h"
#include "services/rooms/room_texts.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"

namespace {

// The five weights stand for empty, gold, equipment, ambush and artifact, in that order. With 100
// on one and 0 on the others, the draw is settled beforehand, though an artifact can still turn
// into an empty search.
class RoomSearchTest : public RoomFixture {
 protected:
  // A room in which only one thing can come of a search.
  static Value option(const char* weights) {
    Value option =
        content().get_definition("rooms", "room_ch1_goblin_filing_cabinets")["options"][0];
    // Only the weights are replaced. The text ids beside them in the profile stay those of the
    // real room, and the first test compares against them.
    option.set("search_profile", "weights", Json::parse(weights).value);
    return option;
  }
  // Every call starts a generator from the same seed, so two searches can differ only through the
  // chapter, the weights or the success flag.
  static Value search(const Value& chapter, const char* weights, bool succeeded = true) {
    RngService rng(kSeed);
    const Value exploration = chapter["exploration"];
    return RoomSearchRules::resolve(content(), rng, chapter, exploration,
                                    RoomResolver::_current_room(exploration), option(weights),
                                    succeeded);
  }
  // Searches are recorded per floor: on floor 2 the key ends in "floor/2". The rest of the key is
  // written out and has to match the exploration that the fixture builds.
  static std::string outcome(const Value& answer) {
    const std::string key =
        "search/exploration/run-a1/0003/floor/" + answer["exploration"]["current_floor"].to_text();
    return answer["exploration"]["effect_flags"][key].text("outcome");
  }
};

TEST_F(RoomSearchTest, FindsOneThingOnAFloor) {
  Value chapter = in_room("passage");
  // Just enough for one search: each case below ends at 0, and with 1 the search is refused.
  chapter.set("exploration", "stamina", "current", 2);
  chapter.set("prince", "current_hp", 2);
  const struct {
    const char* weights;
    const char* outcome;
    const char* feedback;
  } kCases[] = {{"[100, 0, 0, 0, 0]", "empty", ""},
                {"[0, 100, 0, 0, 0]", "gold", "gold"},
                {"[0, 0, 100, 0, 0]", "equipment", "equipment"},
                {"[0, 0, 0, 100, 0]", "ambush", ""}};
  for (const auto& [weights, expected, feedback] : kCases) {
    const Value found = search(chapter, weights);
    ASSERT_TRUE(found.flag("ok")) << found.text("error");
    EXPECT_EQ(outcome(found), expected);
    EXPECT_EQ(found["feedback"][0].text("kind"), feedback);
    EXPECT_EQ(found["exploration"]["stamina"]["current"], 0);
    // The text id is looked up by the name of the outcome, so "gold" reads gold_text_id.
    EXPECT_EQ(found["player_text_id"],
              option(weights)["search_profile"][std::string(expected) + "_text_id"]);
    // Stamina is 0 by now as well, so this also holds the order of the checks: a searched floor is
    // reported before tiredness.
    EXPECT_EQ(search(found["chapter1"], weights).text("error"),
              PlayerText::text(room_texts::kAlreadySearched));
  }
  // The ambush costs one of the 2 hit points set above.
  EXPECT_EQ(search(chapter, "[0, 0, 0, 100, 0]")["chapter1"]["prince"]["current_hp"], 1);
  chapter.set("exploration", "stamina", "current", 1);
  EXPECT_EQ(search(chapter, "[100, 0, 0, 0, 0]").text("error"),
            PlayerText::text(room_texts::kTooTiredToSearch));
}

TEST_F(RoomSearchTest, GivesAnArtifactOnlyToThoseWhoFeelIt) {
  Value chapter = in_room("passage");
  chapter.set("prince", "willpower", 100);
  int found = 0;
  // The generator's seed stays the same, so the floor number is what varies the draw. Floor 1 must
  // come out empty; on the later ones both results are accepted.
  for (int floor = 1; floor <= 12; ++floor) {
    chapter.set("exploration", "current_floor", floor);
    const std::string came = outcome(search(chapter, "[0, 0, 0, 0, 100]"));
    EXPECT_TRUE(came == "empty" || (came == "artifact" && floor > 1)) << floor << came;
    found += came == "artifact";
  }
  // Eleven floors can give an artifact, so at this willpower at least 7 of them must.
  EXPECT_GT(found, 6);
  // Once the run's artifact has been found, the same weights lead to an empty search.
  chapter.set("flags", "loot_limit_search_artifact_run", true);
  EXPECT_EQ(outcome(search(chapter, "[0, 0, 0, 0, 100]")), "empty");
}

TEST_F(RoomSearchTest, AsksWhetherThisIsTheMoment) {
  Value chapter = entered(in_room("passage"));
  EXPECT_TRUE(RoomSearchRules::can_search(chapter["exploration"]));
  // The same room could be searched a moment ago, so the open choice alone forbids it.
  chapter.set("exploration", "blocking_choice", Object{{"type", "level_up"}});
  EXPECT_FALSE(RoomSearchRules::can_search(chapter["exploration"]));
  // Options of the room itself do not stand in the way of a search, but a fight does.
  const Value options = Object{{"id", "room"}, {"options", Value::array({Object{{"id", "a"}}})}};
  EXPECT_TRUE(RoomSearchRules::can_search(entered(in_room("event", options))["exploration"]));
  EXPECT_FALSE(RoomSearchRules::can_search(entered(in_room("combat"))["exploration"]));
}

class HiddenRoomsTest : public RoomSearchTest {
 protected:
  // Serves as the node's id, as the room the prince is put into, and as the beginning of the
  // passive choice's id.
  static constexpr const char* kHidden = "exploration/run-a1/0003/floor/2/hidden-room";

  // The prince in a hidden room that he has found by searching next to it.
  static Value found(const Value& plan) {
    Value chapter = in_room("passage");
    Value hidden = HiddenRoomRules::empty();
    // Floor and anchor have to be those where the prince stands, or his search would not be next
    // to the hidden room.
    hidden.set_all({{"initialized", true}, {"floor", 2}, {"anchor_id", kRoom}});
    hidden.set("node",
               Object{{"instance_id", kHidden},
                      {"room_id", "room_ch1_goblin_camp_hidden_chamber"},
                      {"room_kind", "event"},
                      {"hidden_room", true},
                      {"status", "unvisited"},
                      {"definition_snapshot",
                       content().get_definition("rooms", "room_ch1_goblin_camp_hidden_chamber")}});
    // The plan is laid over the defaults last, so a test names only what it cares about.
    for (const auto& [name, value] : plan.members()) hidden.set(name, value);
    chapter.set("exploration", "hidden_room", hidden);
    // A search that brings nothing still reveals the room.
    const Value searched = search(chapter, "[100, 0, 0, 0, 0]");
    EXPECT_TRUE(searched.flag("hidden_revealed"));
    Value inside = searched["chapter1"];
    EXPECT_EQ(inside["exploration"]["current_floor_graph"]["edges"].size(), 1u);
    // He is put inside by hand, without a move. Stamina is then set to 3, so the amounts expected
    // in the tests start from a known number and not from what the search left.
    inside.set("exploration", "current_room_instance_id", kHidden);
    inside.set("exploration", "stamina", "current", 3);
    return entered(inside);
  }
  // Whatever is found there can be read in English.
  static Value claim(const Value& chapter) {
    // Chooses the first option marked as paying out the reward. Its text must be resolved between
    // the two language switches, since resolving goes by the language set at that moment.
    for (const Value& option : chapter["exploration"]["room_resolution"]["options"]) {
      if (!option.flag("claim_hidden_reward")) continue;
      const Value answer = choose(chapter, option.text("id"));
      DisplayLocale::set_language("en");
      const std::string english = PlayerText::resolve(answer.text("player_text"));
      DisplayLocale::set_language("zh");
      EXPECT_FALSE(DisplayLocale::_has_chinese(english)) << english;
      return answer;
    }
    // This marks the test as failed without ending it, so the caller goes on with a null answer.
    ADD_FAILURE() << "nothing to claim";
    return {};
  }
};

TEST_F(HiddenRoomsTest, GivesWhatWasPlanned) {
  const Value rest = claim(found(Object{{"outcome", "stamina"}}));
  EXPECT_EQ(rest["exploration"]["stamina"]["current"], 11);
  EXPECT_FALSE(rest.text("player_text").empty());
  EXPECT_EQ(rest["player_text_id"], "");
  // The reward is paid once: claiming again from the resulting documents is refused.
  EXPECT_FALSE(HiddenRooms::claim(content(), rest["chapter1"], rest["exploration"]).flag("ok"));

  const Value trap = claim(found(Object{{"outcome", "trap"}, {"trap", "stamina"}}));
  EXPECT_EQ(trap["exploration"]["stamina"]["current"], 8);
  const Value hurt = claim(found(Object{{"outcome", "trap"}, {"trap", "hp"}}));
  // Compared with the stamina trap, which serves as the measure, so no fixed damage is written
  // down here.
  EXPECT_LT(hurt["chapter1"]["prince"].integer("current_hp"),
            trap["chapter1"]["prince"].integer("current_hp"));
  const Value weak = claim(found(Object{{"outcome", "trap"}, {"trap", "weakness"}}));
  EXPECT_EQ(weak["chapter1"]["flags"]["party_next_battle_weakness"], true);

  const Value treasure =
      Object{{"outcome", "artifact"}, {"artifact_id", "artifact_ch1_sanguine_crown"}};
  EXPECT_EQ(claim(found(treasure))["exploration"]["pending_loot"]["artifact_ids"].size(), 1u);
  // An artifact he already owns is replaced by stamina: 11, the same as in the room of rest.
  Value owned = found(treasure);
  owned.push("inventory", "artifact_ids", "artifact_ch1_sanguine_crown");
  EXPECT_EQ(claim(owned)["exploration"]["stamina"]["current"], 11);

  const Value lesson = claim(
      found(Object{{"outcome", "passive"},
                   {"passive_ids", Value::array({"upgrade_ch1_keen_edge", "upgrade_ch1_might"})}}));
  // Of the two planned passives one is offered, and it waits as a blocking choice until he
  // answers.
  const Value choice = lesson["exploration"]["blocking_choice"];
  EXPECT_EQ(choice["candidate_ids"], Value::array({"upgrade_ch1_keen_edge"}));
  EXPECT_EQ(choice["choice_id"], std::string(kHidden) + "/passive");
}

}  // namespace
