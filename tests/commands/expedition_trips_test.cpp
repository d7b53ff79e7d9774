#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

#include "commands/expedition_player.h"
#include "core/text_format.h"
#include "services/documents/chapter_context.h"
#include "services/documents/exploration_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/rooms/room_resolver.h"
#include "services/saves/profile_save_service.h"
#include "sim/rng/rng_service.h"

namespace {

struct Place {
  const char* entry_id;
  const char* location_id;
  int64_t day;
  const char* errand_room_id = "";  // where something or somebody may wait that he is sent for
};
constexpr Place kPlaces[] = {
    {"dungeon_ch1_wilderness_depths", "map_ch1_wilderness_depths", 3},
    {"dungeon_ch1_goblin_camp", "map_ch1_wilderness_depths", 3},
    {"dungeon_ch1_bone_catacomb", "map_ch1_wilderness_depths", 3},
    {"dungeon_ch2_ogre_fortress", "map_ch2_guild", 9, "room_ch2_fort_prison"},
    {"dungeon_ch2_corrupted_abbey", "map_ch2_guild", 9, "room_ch2_abbey_sample"},
    {"dungeon_ch3_forge", "map_ch3_guild", 16, "room_ch3_forge_quest"},
    {"dungeon_ch3_archive", "map_ch3_guild", 16, "room_ch3_archive_quest"}};
// How often each place is visited. EXPEDITION_TRIPS asks for more.
int trips() {
  const char* const wanted = std::getenv("EXPEDITION_TRIPS");
  return wanted ? std::atoi(wanted) : 3;
}

// A prince in front of a place that is open. A strong one comes far.
Value run_at(const Place& place, bool is_strong = false) {
  Value run = played::run_on_day(place.day);
  for (const char* const attribute : {"might", "dexterity", "constitution", "willpower"}) {
    if (is_strong) run.set("chapter1", "prince", attribute, 90);
  }
  run.change("chapter1", [&](Value& chapter) {
    chapter.set("location_id", place.location_id);
    chapter.set("gold", 50);
    chapter.set("dungeons", "goblin_unlocked", true);
    chapter.set("dungeons", "bone_unlocked", true);
  });
  return run;
}

std::string seed_of(int trip) {
  return TextFormat::fill("%08d-00000001-00000001-00000001", {trip + 1});
}

// The run with floors, battles and finds of its own.
Value with_fate(Value run, const std::string& seed) {
  run.set("run_seed", seed);
  run.set("chapter1", "flags", "economy_seed", seed);
  run.set("rng_streams", RngService(seed).export_state());
  return run;
}

std::string last_steps(const ExpeditionPlayer& player) {
  std::string text;
  const size_t count = player.steps.size();
  for (size_t i = count - std::min<size_t>(count, 30); i < count; ++i) {
    text += player.steps[i] + "\n";
  }
  return text;
}

// Plays a trip to its end, in which nothing may go wrong.
void expect_home(ExpeditionPlayer& player, const Place& place) {
  const Value home = player.play(place.entry_id);
  EXPECT_TRUE(home.flag("ok")) << home.text("error") << "\n" << last_steps(player);
  EXPECT_TRUE(home["chapter1"]["exploration"].is_null());
  for (const std::string& fault : player.faults) {
    ADD_FAILURE() << fault << "\n" << last_steps(player);
  }
}

class ExpeditionTripTest : public testing::TestWithParam<Place> {
 protected:
  TestGame game{"tests/fixtures/campaign"};
};

TEST_P(ExpeditionTripTest, LeadsPastTheBossAndHome) {
  const Value run = run_at(GetParam(), true);
  game.begin(run);
  ExpeditionPlayer player(game, seed_of(0), true);
  const Value home = player.play(GetParam().entry_id);
  ASSERT_TRUE(home.flag("ok")) << home.text("error") << "\n" << last_steps(player);
  const Value results = home["document"]["generated_results"]["explorations"];
  ASSERT_EQ(results.size(), 1u);
  const Value trip = results.members().begin()->value();
  EXPECT_EQ(trip["outcome"], "withdrawn") << last_steps(player);
  EXPECT_GE(trip.integer("last_floor"), 6);
  EXPECT_EQ(trip.flag("boss_defeated"), trip.text("exploration_type") == "dungeon");
  EXPECT_GT(home["chapter1"]["inventory"]["equipment_instances"].size(),
            run["chapter1"]["inventory"]["equipment_instances"].size());
}

// Whatever he does, he comes home, and no save on the way is refused.
TEST_P(ExpeditionTripTest, EndsWhateverHeDoes) {
  for (int trip = 0; trip < trips(); ++trip) {
    game.begin(with_fate(run_at(GetParam(), trip % 3 == 2), seed_of(trip)));
    ExpeditionPlayer player(game, seed_of(trip));
    expect_home(player, GetParam());
  }
}

INSTANTIATE_TEST_SUITE_P(Places, ExpeditionTripTest, testing::ValuesIn(kPlaces),
                         [](const auto& place) {
                           return std::string(place.param.entry_id).substr(12);
                         });

// The run with everybody waiting who may wait in a dungeon: one of the partners, by turns, the Gray
// Wolves, sometimes on the last of their days, and now and then what a survivor has left there.
// Later chapters send him for somebody or something.
Value with_stories(Value run, const Place& place, int trip) {
  if (*place.errand_room_id) {
    const char* const domain = place.day > 14 ? "chapter3" : "chapter2";
    run.set(domain, "magic", "state", "accepted");
    run.set(domain, place.day > 14 ? "gray" : "karl", "state", "accepted");
    return run;
  }
  const char* const partner = trip % 2 == 0 ? "hearn" : "ailin";
  run.change("chapter1", [&](Value& chapter) {
    chapter.set("day", trip % 5 == 0 ? 5 : 3);
    chapter.set("series", partner, "state", trip % 2 == 0 ? 1 : 2);
    chapter.set("series", partner, "scheduled_hook", true);
    chapter.set("series", "gray_wolf", "scheduled_hook", trip % 3 != 0);
    if (trip % 4 == 3 && std::string(place.entry_id) != kPlaces[0].entry_id) {
      chapter.set("dungeons", "survivor_first_room_boon_dungeon_id", place.entry_id);
    }
  });
  return run;
}

// What can stand on the floors of a dungeon. The rooms that lend a search their finds cannot, and a
// disguised rest looks like any other.
std::set<std::string> rooms_of(const Value& dungeon, const Place& place) {
  std::set<std::string> rooms = {dungeon.text("hidden_room_id")};
  if (*place.errand_room_id) rooms.insert(place.errand_room_id);
  for (const char* const list : {"room_ids", "special_room_pool_ids", "stamina_room_ids"}) {
    for (const Value& id : dungeon[list]) rooms.insert(id.as_text());
  }
  rooms.erase(dungeon.text("search_room_id"));
  rooms.erase("room_ch1_special_disguised_room");
  return rooms;
}

class OwnExpeditionTest : public testing::TestWithParam<Place> {
 protected:
  TestGame game;
};

// Enough trips also show every room that the authors have written for a place.
TEST_P(OwnExpeditionTest, EndsWhateverHeDoes) {
  constexpr int kTripsThatShowAll = 1000;
  std::set<std::string> unseen =
      rooms_of(game.content().get_definition("dungeons", GetParam().entry_id), GetParam());
  for (int trip = 0; trip < trips(); ++trip) {
    const Value run = with_stories(run_at(GetParam(), trip % 3 != 0), GetParam(), trip);
    game.begin(with_fate(run, seed_of(trip)));
    ExpeditionPlayer player(game, seed_of(trip), trip % 3 == 2);
    player.until = [&](const Value& run) {
      const Value exploration = run["chapter1"]["exploration"];
      for (const auto& [id, node] : exploration["current_floor_graph"]["nodes"].members()) {
        unseen.erase(node.text("room_id"));
      }
      unseen.erase(exploration["blocking_choice"].text("room_id"));
      return false;
    };
    expect_home(player, GetParam());
  }
  for (const std::string& room : unseen) {
    EXPECT_LT(trips(), kTripsThatShowAll) << room << " never appears";
  }
}

INSTANTIATE_TEST_SUITE_P(Places, OwnExpeditionTest, testing::ValuesIn(kPlaces),
                         [](const auto& place) {
                           return std::string(place.param.entry_id).substr(12);
                         });

// A strong prince on his way to the third floor, where something lies that he was sent for.
Value run_with_errand(const TestGame& game, const Place& place, const char* quest) {
  Value run = run_at(place);
  run.set(place.day > 14 ? "chapter3" : "chapter2", quest, "state", "accepted");
  for (const char* const attribute : {"might", "dexterity", "constitution", "willpower"}) {
    run.set("chapter1", "prince", attribute, 90);
  }
  run = played::with_expedition(run, game.content(), place.entry_id, 3);
  run.change("chapter1", "exploration", [&](Value& exploration) {
    const Value fresh = ExplorationState::create("", "", "", "", 1, 1, Object{}, Object{});
    for (const char* const member :
         {"current_floor_graph", "current_room_instance_id", "entry_node_id", "exit_node_id",
          "discovered_node_ids", "cleared_node_ids", "resolved_node_ids", "hidden_room",
          "exit_points"}) {
      exploration.set(member, fresh[member]);
    }
    exploration.set("longline_special_slot", Object{{"status", "scheduled"},
                                                    {"room_instance_id", ""},
                                                    {"special_id", place.errand_room_id},
                                                    {"target_floor", 3},
                                                    {"placement", "branch"}});
  });
  return run;
}

// The run with the prince at another place of his floor, with nothing else to see to.
Value moved(Value run, const std::string& id) {
  run.change("chapter1", "exploration", [&](Value& exploration) {
    exploration.set("current_room_instance_id", id);
    exploration = RoomResolver::mark_current_resolved(exploration);
    exploration.push("discovered_node_ids", id);
    exploration.set("blocking_choice", nullptr);
  });
  return run;
}

// Answers whatever a room asks, and would rather take something than leave.
Value answer_room(TestGame& game, Value shown) {
  ExplorationService service(&game.saves(), &game.content());
  Chapter1Service world(&game.saves(), &game.content());
  for (int step = 0; step < 30 && shown.flag("ok"); ++step) {
    const Value chapter = shown["chapter1"];
    const Value receipt = InteractionFeedback::pending(chapter);
    const Value choice = chapter["exploration"]["blocking_choice"];
    const Value room = chapter["exploration"]["room_resolution"];
    if (!receipt.empty()) {
      shown = finish(world.acknowledge_result(receipt.text("id")));
    } else if (choice.is_object()) {
      shown = finish(service.choose_level_up(choice["candidate_ids"][0].as_text()));
    } else if (room.is_null()) {
      return shown;
    } else if (room.text("type") == "room_choice") {
      shown = finish(service.choose_room_option(room["options"][0].text("id")));
    } else if (shown["document"]["battle_in_progress"].text("status") == "resolved") {
      shown = finish(service.complete_battle_playback());
    } else {
      shown = finish(service.start_room_battle());
    }
  }
  return shown;
}

TEST(ExpeditionErrandTest, BringsHomeWhatHeWasSentFor) {
  const struct {
    const Place& place;
    const char* quest;
    const char* item;
  } kErrands[] = {{kPlaces[4], "magic", "story_ch2_abbey_sample"},
                  {kPlaces[5], "gray", "story_ch3_cargo_seal"},
                  {kPlaces[6], "magic", "story_ch3_dispatch_record"}};
  TestGame game("tests/fixtures/campaign");
  for (const auto& [place, quest, item] : kErrands) {
    game.begin(run_with_errand(game, place, quest));
    ExplorationService service(&game.saves(), &game.content());
    const Value arrived = finish(service.snapshot())["document"];
    const Value graph = arrived["chapter1"]["exploration"]["current_floor_graph"];
    std::string there;
    for (const auto& [id, node] : graph["nodes"].members()) {
      if (node.text("room_id") == place.errand_room_id) there = id;
    }
    ASSERT_FALSE(there.empty()) << item;
    const std::string near = graph["adjacency"][there][0].as_text();
    game.begin(moved(arrived, near));
    const Value done = answer_room(game, finish(service.move_to(there, near)));
    ASSERT_TRUE(done.flag("ok")) << done.text("error");
    const Value exploration = done["chapter1"]["exploration"];
    EXPECT_EQ(exploration["pending_loot"]["story_item_ids"], Value::array({item}));
    // A room of the second chapter comes back after a mere talk.
    EXPECT_EQ(exploration["longline_special_slot"]["status"],
              place.day > 14 ? "resolved" : "scheduled");

    game.begin(moved(done["document"], exploration.text("entry_node_id")));
    const Value home = finish(service.withdraw());
    EXPECT_TRUE(home["chapter1"]["inventory"]["story_item_ids"].contains(item))
        << home.text("error");
    EXPECT_NE(ChapterContext::domain(home["document"])[quest]["state"], "accepted");
  }
}

// He has a chance of a find after each trip. What is told of it is put together, and the game
// refuses to keep it if it can't be read in English.
TEST(OwnExpeditionHomeTest, TellsInBothLanguagesWhatKarlHasFound) {
  TestGame game;
  Value run = run_at(kPlaces[3]);
  run.set("chapter1", "party", "recruited_partners", "unit_ch2_partner_karl",
          run["chapter1"]["party"]["recruited_partners"]["unit_ch1_partner_hearn"]);
  run.set("chapter1", "party", "recruited_partners", "unit_ch2_partner_karl", "recruited", true);
  std::string find;
  for (int trip = 0; trip < 50 && find.empty(); ++trip) {
    game.begin(played::with_expedition(with_fate(run, seed_of(trip)), game.content(),
                                       kPlaces[3].entry_id, 1));
    ExplorationService service(&game.saves(), &game.content());
    const Value home = finish(service.withdraw());
    ASSERT_TRUE(home.flag("ok")) << home.text("error");
    find = home["chapter1"]["flags"].text("karl_loot_notice");
  }
  EXPECT_NE(find, "");
}

// What must be the same at the end of a trip, however often it was interrupted.
Value outcome(const Value& shown) {
  const Value run = shown["document"];
  return Object{{"error", shown["error"]},
                {"chapter1", run["chapter1"]},
                {"chapter2", run["chapter2"]},
                {"explorations", run["generated_results"]["explorations"]},
                {"rng_streams", run["rng_streams"]}};
}

TEST(InterruptedExpeditionTest, ComesToTheSameEnd) {
  TestGame game("tests/fixtures/campaign");
  game.begin(run_at(kPlaces[3]));
  const Value differences = game.interrupt(
      [&] {
        ExpeditionPlayer player(game, seed_of(3));
        return outcome(player.play(kPlaces[3].entry_id));
      },
      TestGame::EndAt::kSave);
  EXPECT_TRUE(differences.empty()) << TextFormat::joined(differences, "\n");
}

// The game itself writes only mornings.
TEST(InterruptedExpeditionTest, LeadsBackToTheMorning) {
  TestGame game("tests/fixtures/campaign");
  game.save_with<ProfileSaveService>();
  game.begin(run_at(kPlaces[1]));
  const Value morning = game.run();
  {
    ExpeditionPlayer player(game, seed_of(0));
    player.until = [](const Value& run) {
      return run["chapter1"]["exploration"].integer("battle_wins") > 0;
    };
    EXPECT_TRUE(player.play(kPlaces[1].entry_id).flag("ok"));
    EXPECT_NE(game.run(), morning);
  }
  game.restart();
  EXPECT_EQ(game.run(), morning);
}

}  // namespace
