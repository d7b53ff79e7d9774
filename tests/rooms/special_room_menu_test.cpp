/*
 * Works through the menus of special rooms as a player would. A room is entered with a known purse
 * and goods, a row is found by its action and chosen, and the gains are read from the pending
 * loot. What was drawn for a room is stored under its id in the exploration, and the menu is
 * written from it, so a test that changes the draw has to refresh the menu before it chooses.
 * Answers taken by action are also validated and read in English. The tests at the end add
 * equipment and the modes of the exchange room.
 */
#include "services/rooms/special_room_menu.h"

#include "rooms/room_fixture.h"
#include "services/documents/special_room_runtime.h"
#include "services/rooms/special_room_rules.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"

namespace {

class SpecialRoomMenuTest : public RoomFixture {
 protected:
  // The language outlives a test, so it is put back here too, in case one stops between the
  // switches in check_documents.
  ~SpecialRoomMenuTest() override { DisplayLocale::set_language("zh"); }

  // The prince in a special room, with money and something to trade.
  static Value in_special(const std::string& kind) {
    const std::string id = "room_ch1_special_" + kind;
    Value definition = content().get_definition("rooms", id);
    // The room is placed by hand and not by the schedule, so the mark that keeps it for the
    // schedule is taken off.
    definition.set("special_schedule_only", false);
    Value chapter = in_room("event", definition);
    // The menu goes by the kind on the floor's node. The evening case of the black market relies
    // on this and changes the kind there.
    chapter.set("exploration", "current_floor_graph", "nodes", kRoom, "special_room_kind", kind);
    // A fight elsewhere on the floor. Its encounter is the one that the room's record, and later
    // the battle in the camp, are expected to name.
    chapter.set("exploration", "current_floor_graph", "nodes", "room-instance/fight",
                Object{{"instance_id", "room-instance/fight"},
                       {"room_kind", "combat"},
                       {"encounter_id", "encounter_ch1_goblin_queue"}});
    chapter.set("gold", 300);
    // Two copies of one artifact: giving one away must leave the other, and a trade of two has
    // enough to take.
    chapter.set("inventory", "artifact_ids",
                Value::array({"artifact_ch1_lucky_tooth", "artifact_ch1_lucky_tooth"}));
    // Entering draws the contents and writes the first menu, so gold and artifacts have to be
    // there before it.
    return entered(chapter);
  }
  static Value record(const Value& chapter) {
    return chapter["exploration"]["special_rooms"]["rooms"][kRoom];
  }
  // Changes what was drawn for the room, and writes its menu anew.
  template <class... Args>
  static Value with(Value chapter, const Args&... args) {
    // The arguments are a path below the room's record, followed by the value: "rewards", "well_1"
    // and an object replace that one reward and leave the others.
    chapter.set("exploration", "special_rooms", "rooms", kRoom, args...);
    SpecialRoomMenu::refresh(content(), chapter);
    return chapter;
  }
  // Takes the first row of that action, with that amount or value if one is named.
  static Value take(const Value& chapter, const std::string& action, const Value& what = {}) {
    // Rows are matched by action because their ids change with each menu. A disabled row is chosen
    // too, and its refusal is what the caller gets back.
    for (const Value& row : chapter["exploration"]["room_resolution"]["options"]) {
      if (row["action"] != action) continue;
      // Null means that any row of the action will do. A 0 is not null, so it picks the row whose
      // amount is 0.
      if (what.is_null() || row["amount"] == what || row["value"] == what) {
        const Value answer = choose(chapter, row.text("id"));
        check_documents(answer);
        return answer;
      }
    }
    // The test is marked as failed but runs on with a null answer.
    ADD_FAILURE() << "no row " << action;
    return {};
  }
  // Whatever is done leaves sound documents, and can be read in English.
  static void check_documents(const Value& answer) {
    // A refusal is passed over, so tests can use take for those as well.
    if (!answer.flag("ok")) return;
    Value errors = Value::array();
    // Errors are added to the array that is handed in, so an empty one means the documents are
    // sound.
    SpecialRoomRuntime::validate(answer["exploration"], errors);
    EXPECT_EQ(errors, Value::array());
    // The raw texts are collected first and resolved only after the switch to English, since the
    // language at that moment decides the result.
    std::vector<std::string> texts = {answer.text("player_text")};
    const Value menu = answer["exploration"]["room_resolution"];
    texts.push_back(menu.text("player_text"));
    for (const Value& row : menu["options"]) {
      texts.push_back(row.text("label"));
      texts.push_back(row.text("detail"));
    }
    DisplayLocale::set_language("en");
    for (const std::string& text : texts) {
      EXPECT_FALSE(DisplayLocale::_has_chinese(PlayerText::resolve(text)))
          << text << " -> " << PlayerText::resolve(text);
    }
    DisplayLocale::set_language("zh");
  }
  // Gains wait here, apart from the purse and the inventory, which is why tests look at both sides
  // of a trade.
  static Value pending(const Value& answer) { return answer["exploration"]["pending_loot"]; }
};

TEST_F(SpecialRoomMenuTest, DrawsEverythingWhenItIsEnteredFirst) {
  for (const auto& [kind, group, picture] : SpecialRoomRules::KIND_GROUPS) {
    if (!SpecialRoomRules::can_be_entered(kind)) continue;
    const Value chapter = in_special(std::string(kind));
    // Entering gives back a chapter and no answer, so one is put together in the shape that
    // check_documents reads.
    check_documents(Object{{"ok", true}, {"exploration", chapter["exploration"]}});
    const Value drawn = record(chapter);
    // Camp events are drawn for every kind of room, not only for the camp, and the first of them
    // never does harm.
    EXPECT_EQ(drawn["camp_events"][0], "safe");
    EXPECT_EQ(drawn["encounter_id"], "encounter_ch1_goblin_queue");
    // Entering again must not draw again, or he could come back until he liked the offer.
    EXPECT_EQ(record(entered(chapter)), drawn) << kind;
    // Leaving is always possible, and final.
    const Value left = take(chapter, "leave");
    EXPECT_EQ(status_of(left["chapter1"]), "resolved") << kind;
    EXPECT_TRUE(left["exploration"]["room_resolution"].is_null()) << kind;
  }
}

TEST_F(SpecialRoomMenuTest, PaysOutOfTheWellByWhatWasThrownIn) {
  // The first reward is fixed at 5 gold, so the payout below does not depend on the draw.
  const Value well =
      with(in_special("abyss_well"), "rewards", "well_1", Object{{"kind", "gold"}, {"amount", 5}});
  Value chapter = take(well, "well_add", 10)["chapter1"];
  EXPECT_EQ(chapter["gold"], 290);
  // The rows of the menu before are gone.
  EXPECT_EQ(choose(chapter, "special_0_0").text("error"),
            PlayerText::text(special_room_texts::kNotOffered));
  // Ten gold is too little for the first reward: nothing comes out, and the 10 are not given back.
  // With 60 thrown in, the well pays the 5.
  const Value lost = take(chapter, "well_finish");
  EXPECT_EQ(pending(lost)["gold"], 0);
  EXPECT_EQ(lost["chapter1"]["gold"], 290);
  EXPECT_EQ(pending(take(take(well, "well_add", 60)["chapter1"], "well_finish"))["gold"], 5);

  // What somebody has found meanwhile cannot be given again.
  Value full = with(well, "invested", 280);
  // With 280 invested the third reward is due. As the artifact is already in the pending loot, 60
  // gold comes in its place.
  full = with(full, "rewards", "well_3",
              Object{{"kind", "artifact"}, {"id", "artifact_ch1_sanguine_crown"}});
  full.push("exploration", "pending_loot", "artifact_ids", "artifact_ch1_sanguine_crown");
  EXPECT_EQ(pending(take(full, "well_finish"))["gold"], 60);
  full.set("gold", 5);
  // Setting "taken" to 0 serves to have the menu written anew for a purse of 5. The row for 10
  // gold is still listed, but choosing it is refused.
  EXPECT_EQ(take(with(full, "taken", 0), "well_add", 10).text("error"),
            PlayerText::text(special_room_texts::kNotOffered));
}

TEST_F(SpecialRoomMenuTest, MayHoldTheDragonsTooth) {
  Value room = in_special("balance");
  room.set("exploration", "source_run_id", played::kRunId);
  int teeth = 0;
  for (int run = 0; run < 60; ++run) {
    Value chapter = room;
    // Without a record for the room, begin has to draw its contents again.
    chapter.set("exploration", "special_rooms", "rooms", Object{});
    // The seed has to keep its length: 29 zeros and a number from 100 to 159 make 32 characters in
    // every run.
    RngService rng(std::string(29, '0') + std::to_string(100 + run));
    const Value opened = SpecialRoomMenu::begin(content(), &rng, chapter, chapter["exploration"]);
    ASSERT_TRUE(opened.flag("ok")) << opened.text("error");
    const Value rewards = record(opened["chapter1"])["rewards"];
    // The comparison counts as 1 or 0, so this adds up the runs with a tooth.
    teeth += rewards["artifact"]["id"] == "artifact_ch1_dragon_tooth";
    // It never takes the place of what this room doesn't give.
    EXPECT_NE(rewards["well_3"]["id"], "artifact_ch1_dragon_tooth");
  }
  // Rare but possible: between 1 and 19 of the 60 runs.
  EXPECT_GT(teeth, 0);
  EXPECT_LT(teeth, 20);
}

TEST_F(SpecialRoomMenuTest, LetsTheWellAnswerByWhatItHas) {
  using namespace special_room_texts;
  // The first two lie on either side of a limit: 29 is still silence, 30 is already a click. The
  // last shows that the highest answer also covers very large amounts.
  const std::pair<int64_t, const char*> kAnswers[] = {
      {29, kWellSilent},    {30, kWellClicks},    {60, kWellThanks},   {110, kWellHums},
      {150, kWellGenerous}, {230, kWellRummages}, {9999, kWellContent}};
  for (const auto& [gold, answer] : kAnswers) {
    EXPECT_EQ(SpecialRoomMenu::_well_feedback(gold), PlayerText::text(answer)) << gold;
  }
}

TEST_F(SpecialRoomMenuTest, TradesAnArtifactForTwoPiecesOnce) {
  const Value shop = in_special("mysterious_merchant");
  // One row to trade and one to leave, although he holds two copies of the artifact.
  EXPECT_EQ(shop["exploration"]["room_resolution"]["options"].size(), 2u);
  const Value traded = take(shop, "merchant");
  EXPECT_EQ(traded["chapter1"]["inventory"]["artifact_ids"].size(), 1u);
  EXPECT_EQ(pending(traded)["equipment_instances"].size(), 2u);
  // He still has an artifact to give, so the trade row is gone because the trade is used up.
  EXPECT_EQ(traded["exploration"]["room_resolution"]["options"].size(), 1u);
}

TEST_F(SpecialRoomMenuTest, RewardsASacrifice) {
  const Value altar = in_special("unfinished_sacrifice");
  // Giving nothing is a row of its own and still brings 10 gold. That goes to the pending loot, so
  // the purse stays at 300.
  const Value given = take(altar, "sacrifice", 0);
  EXPECT_EQ(pending(given)["gold"], 10);
  EXPECT_EQ(given["chapter1"]["gold"], 300);
  EXPECT_EQ(take(altar, "sacrifice", 60)["chapter1"]["gold"], 240);
}

TEST_F(SpecialRoomMenuTest, PunishesGreedInTheCamp) {
  // Each grab meets the next event of the list. Fixing all three gives one quiet grab, one trap
  // and one battle.
  Value camp =
      with(in_special("tampered_camp"), "camp_events", Value::array({"safe", "trap", "battle"}));
  camp.set("prince", "current_hp", 3);
  const Value first = take(camp, "camp_take");
  EXPECT_EQ(pending(first)["gold"], 8);
  const Value second = take(first["chapter1"], "camp_take");
  // The loot adds up: 8 from the first grab and 16 more from the second, which keeps its gold
  // although the trap goes off.
  EXPECT_EQ(pending(second)["gold"], 24);
  // The trap takes him from 3 hit points to 1 and also ends the visit.
  EXPECT_EQ(second["chapter1"]["prince"]["current_hp"], 1);
  EXPECT_EQ(status_of(second["chapter1"]), "resolved");

  // Starts again from the untouched camp with two grabs counted as done, so the third event comes
  // at once and the 30 gold are from this grab alone.
  const Value third = take(with(camp, "taken", 2), "camp_take");
  EXPECT_TRUE(third.flag("battle_ready"));
  EXPECT_EQ(pending(third)["gold"], 30);
  const Value battle = third["exploration"]["room_resolution"];
  EXPECT_EQ(battle["encounter_id"], "encounter_ch1_goblin_queue");
  EXPECT_EQ(battle["battle_kind"], "combat");
  EXPECT_EQ(battle["gold_drop_chance_bp"], 10000);
}

TEST_F(SpecialRoomMenuTest, LetsThePrinceTakeOneReward) {
  const Value passive = Object{{"kind", "passive"}, {"id", "upgrade_ch1_keen_edge"}};
  // The first choice is empty. It becomes a disabled row and is not left out, so the rows keep the
  // order of the choices.
  const Value chest = with(in_special("reward_room"), "reward_choices",
                           Value::array({Object{}, passive, Object{{"kind", "healing"}}}));
  const Value rows = chest["exploration"]["room_resolution"]["options"];
  EXPECT_EQ(rows[0]["enabled"], false);
  const Value learned = choose(chest, rows[1].text("id"));
  // This row was chosen directly, without take, so the documents have to be checked here.
  check_documents(learned);
  EXPECT_EQ(learned["chapter1"]["prince"]["upgrade_levels"]["upgrade_ch1_keen_edge"], 1);
  Value tired = chest;
  // With 1 hit point left the healing can be seen; it has to bring him above 10.
  tired.set("prince", "current_hp", 1);
  EXPECT_GT(choose(tired, rows[2].text("id"))["chapter1"]["prince"].integer("current_hp"), 10);

  // Whoever knows treasures finds more than one thing in an armoury.
  Value armoury =
      in_room("equipment", content().get_definition("rooms", "room_ch1_goblin_weapon_rack"));
  // An ordinary equipment room has no special menu. Two levels of the treasure passive give it
  // one, with three things to choose from.
  EXPECT_FALSE(SpecialRoomMenu::handles(armoury, armoury["exploration"]));
  armoury.set("prince", "upgrade_levels", "upgrade_ch1_treasure_discernment", 2);
  EXPECT_EQ(record(entered(armoury))["reward_choices"].size(), 3u);
}

TEST_F(SpecialRoomMenuTest, SellsTheDaysArtifacts) {
  const Value market = in_special("black_market");
  Value offer;
  for (const Value& row : market["exploration"]["room_resolution"]["options"]) {
    // Keeps the last row that can be bought. The goods are drawn, so neither the artifact nor its
    // price is known beforehand, and the checks below use what the row says.
    if (row["action"] == "buy" && row.flag("enabled")) offer = row;
  }
  ASSERT_FALSE(offer.is_null());
  const Value bought = take(market, "buy", offer["value"]);
  EXPECT_EQ(pending(bought)["artifact_ids"], Value::array({offer["artifact_id"]}));
  EXPECT_LT(bought["chapter1"].integer("gold"), 300);
  // The row stays on the menu after the sale, but the same artifact is not sold twice.
  EXPECT_EQ(take(bought["chapter1"], "buy", offer["value"]).text("error"),
            PlayerText::text(special_room_texts::kNotOffered));

  Value evening = in_special("abyss_well");
  // The room is entered as a well and becomes a market afterwards. With its record emptied, begin
  // has to open it from the start, and a day that is about to end keeps the shop closed.
  evening.set("exploration", "current_floor_graph", "nodes", kRoom, "special_room_kind",
              "black_market");
  evening.set("exploration", "special_rooms", "rooms", Object{});
  evening.set("pending_day_end", true);
  RngService rng(kSeed);
  EXPECT_EQ(SpecialRoomMenu::begin(content(), &rng, evening, evening["exploration"]).text("code"),
            "special_shop_unavailable");
}

// However somebody presses the rows, the room comes to an end, or at least lets him leave.
TEST_F(SpecialRoomMenuTest, LeadsOutWhateverIsChosen) {
  for (const auto& [kind, group, picture] : SpecialRoomRules::KIND_GROUPS) {
    if (!SpecialRoomRules::can_be_entered(kind)) continue;
    for (int visitor = 0; visitor < 12; ++visitor) {
      Value chapter = in_special(std::string(kind));
      // Two passives give him something to offer in rooms that ask for them.
      for (const char* id : {"upgrade_ch1_keen_edge", "upgrade_ch1_stubborn"}) {
        chapter.set("prince", "upgrade_levels", id, 1);
      }
      RngService rng(kSeed);
      // Each visitor has his own stream, so the twelve choose differently, yet every run of the
      // test repeats the same choices.
      Xoshiro128SS& taste = *rng.get_stream(RngService::STREAM_EVENT, std::to_string(visitor));
      bool is_open = true;
      // The limit keeps a menu that never closes from running forever; such a room then fails the
      // check after the loop.
      for (int step = 0; step < 200 && is_open; ++step) {
        const Value rows = chapter["exploration"]["room_resolution"]["options"];
        const Value row = rows[taste.next_bounded(static_cast<int64_t>(rows.size()))];
        const Value answer = choose(chapter, row.text("id"));
        // A row must do what it shows: enabled ones succeed and disabled ones are refused. A row
        // without the mark counts as enabled.
        ASSERT_EQ(answer.flag("ok"), row.flag("enabled", true))
            << row.text("label") << answer.text("error");
        // A refused row uses up a step, and the next pick is made from the same menu.
        if (!answer.flag("ok")) continue;
        check_documents(answer);
        chapter = answer["chapter1"];
        // The room is over once its menu is gone or has given way to something else, such as a
        // battle.
        is_open = chapter["exploration"]["room_resolution"].text("type") == "room_choice";
      }
      EXPECT_FALSE(is_open) << kind;
    }
  }
}

// The exchange room has a menu for each mode. A test first turns to a mode, selects goods where
// the mode asks for it, and then trades.
class SpecialRoomExchangeTest : public SpecialRoomMenuTest {
 protected:
  // The pieces are added after the menu was written, so they can be chosen only once a mode has
  // been turned to, which writes the rows anew.
  static Value with_equipment() {
    Value chapter = in_special("balance");
    const struct {
      const char* id;
      const char* definition;
      const char* rarity;
    } kPieces[] = {{"equipment/a", "equipment_ch1_last_watch_blade", "rare"},
                   {"equipment/b", "equipment_ch1_mud_coat", "common"},
                   {"equipment/c", "equipment_ch1_mud_coat", "common"}};
    for (const auto& [id, definition, rarity] : kPieces) {
      chapter.push("inventory", "equipment_instances",
                   Object{{"instance_id", id},
                          {"definition_id", definition},
                          {"equipment_slot", "armor"},
                          {"rarity", rarity},
                          {"pending", false}});
    }
    return chapter;
  }
  // Turning to a mode changes only the menu; nothing is traded yet, and the room stays open.
  static Value in_mode(const Value& chapter, const char* mode) {
    const Value turned = take(chapter, "mode", mode);
    EXPECT_TRUE(turned.flag("menu_only"));
    return turned["chapter1"];
  }
};

TEST_F(SpecialRoomExchangeTest, TakesArtifactsSinglyOrInPairs) {
  const Value room = in_special("balance");
  const Value one = take(in_mode(room, "artifact"), "trade_artifact");
  EXPECT_EQ(one["chapter1"]["inventory"]["artifact_ids"].size(), 1u);
  EXPECT_EQ(pending(one)["artifact_ids"].size(), 1u);
  // One trade closes the room, even though another artifact is left.
  EXPECT_EQ(status_of(one["chapter1"]), "resolved");
  const Value pair = take(in_mode(room, "artifact_pair"), "trade_artifact");
  EXPECT_EQ(pair["chapter1"]["inventory"]["artifact_ids"].size(), 0u);

  // A single artifact is not enough for a pair, so no trade is listed.
  Value poor = room;
  poor.set("inventory", "artifact_ids", Value::array({"artifact_ch1_lucky_tooth"}));
  // Only the ways back and out.
  EXPECT_EQ(in_mode(poor, "artifact_pair")["exploration"]["room_resolution"]["options"].size(), 2u);
}

TEST_F(SpecialRoomExchangeTest, TradesEquipment) {
  const Value room = with_equipment();
  // The first row offers equipment/a. It leaves the inventory and an enhanced piece waits in the
  // pending loot, so it can't be in both places.
  const Value better = take(in_mode(room, "enhance"), "trade_enhance");
  EXPECT_EQ(pending(better)["equipment_instances"][0]["special_enhancement"], 1);
  EXPECT_EQ(better["chapter1"]["inventory"]["equipment_instances"].index_of("equipment/a"), -1);

  Value picking = take(in_mode(room, "equipment"), "select", "equipment/b")["chapter1"];
  // Leaving the mode drops what was selected. This is tried on the side: picking still has
  // equipment/b selected, and the next step adds the second piece to it.
  EXPECT_EQ(in_mode(picking, "")["exploration"]["special_rooms"]["rooms"][kRoom]["selected"],
            Value::array());
  picking = take(picking, "select", "equipment/c")["chapter1"];
  const Value swapped = take(picking, "trade_equipment");
  EXPECT_EQ(pending(swapped)["equipment_instances"].size(), 1u);
  // Counted against the inventory before the trade, which may hold other pieces: two are given and
  // one comes back.
  EXPECT_EQ(swapped["chapter1"]["inventory"]["equipment_instances"].size(),
            room["inventory"]["equipment_instances"].size() - 2);
}

TEST_F(SpecialRoomExchangeTest, TradesPassivesWithAllThatRestsOnThem) {
  Value room = in_special("balance");
  for (const char* id : {"upgrade_ch1_keen_edge", "upgrade_ch1_stubborn", "upgrade_ch1_might"}) {
    room.set("prince", "upgrade_levels", id, 1);
  }
  // Two of the three passives are put up for trade. The third stays out of it and has to be
  // untouched afterwards.
  Value picking = take(in_mode(room, "passive"), "select", "upgrade_ch1_keen_edge")["chapter1"];
  picking = take(picking, "select", "upgrade_ch1_stubborn")["chapter1"];
  const Value traded = take(picking, "trade_passive");
  // The extra parentheses keep the commas inside the braces from being read as further arguments
  // of the macro.
  EXPECT_EQ(traded["chapter1"]["prince"]["upgrade_levels"], (Object{{"upgrade_ch1_might", 1}}));
  // Both passives are gone, and a single endpoint passive is what he gets for them.
  EXPECT_EQ(traded["chapter1"]["prince"]["endpoint_passive_ids"].size(), 1u);
}

}  // namespace
