#include <gtest/gtest.h>

#include <cstdlib>

#include "commands/expedition_player.h"
#include "core/text_format.h"

namespace {

struct Place {
  const char* entry_id;
  const char* location_id;
  int64_t day;
};
constexpr Place kPlaces[] = {{"dungeon_ch1_wilderness_depths", "map_ch1_wilderness_depths", 3},
                             {"dungeon_ch1_goblin_camp", "map_ch1_wilderness_depths", 3},
                             {"dungeon_ch1_bone_catacomb", "map_ch1_wilderness_depths", 3},
                             {"dungeon_ch2_ogre_fortress", "map_ch2_guild", 9},
                             {"dungeon_ch2_corrupted_abbey", "map_ch2_guild", 9},
                             {"dungeon_ch3_forge", "map_ch3_guild", 16},
                             {"dungeon_ch3_archive", "map_ch3_guild", 16}};
// How often each place is visited. EXPEDITION_TRIPS asks for more.
constexpr int kTrips = 5;

// A prince in front of a place that is open.
Value run_at(const Place& place) {
  Value run = played::run_on_day(place.day);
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

std::string last_steps(const ExpeditionPlayer& player) {
  std::string text;
  const size_t count = player.steps.size();
  for (size_t i = count - std::min<size_t>(count, 30); i < count; ++i) {
    text += player.steps[i] + "\n";
  }
  return text;
}

class ExpeditionTripTest : public testing::TestWithParam<Place> {
 protected:
  TestGame game{"tests/fixtures/campaign"};
};

TEST_P(ExpeditionTripTest, LeadsPastTheBossAndHome) {
  Value run = run_at(GetParam());
  for (const char* const attribute : {"might", "dexterity", "constitution", "willpower"}) {
    run.set("chapter1", "prince", attribute, 90);
  }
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
  const char* const wanted = std::getenv("EXPEDITION_TRIPS");
  const int trips = wanted ? std::atoi(wanted) : kTrips;
  for (int trip = 0; trip < trips; ++trip) {
    game.begin(run_at(GetParam()));
    ExpeditionPlayer player(game, seed_of(trip));
    const Value home = player.play(GetParam().entry_id);
    ASSERT_TRUE(home.flag("ok")) << home.text("error") << "\n" << last_steps(player);
    EXPECT_TRUE(home["chapter1"]["exploration"].is_null());
    for (const std::string& fault : player.faults)
      ADD_FAILURE() << fault << "\n" << last_steps(player);
  }
}

INSTANTIATE_TEST_SUITE_P(Places, ExpeditionTripTest, testing::ValuesIn(kPlaces),
                         [](const auto& place) {
                           return std::string(place.param.entry_id).substr(12);
                         });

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

}  // namespace
