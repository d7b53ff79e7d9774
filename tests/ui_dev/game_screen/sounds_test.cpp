/*
 * Opens one sample page after another and compares the cues that the music and ambience channels
 * have requested with a table. It reads only the requested cue, so it says nothing about whether a
 * sound is really heard.
 */
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/game_screen_fixture.h"

using PaperSoundsTest = GameScreenFixture;

TEST_F(PaperSoundsTest, EachMomentOfTheGameHasItsOwn) {
  for (const auto& [page, music, ambience] :
       std::initializer_list<std::array<std::string, 3>>{{"main", "menu", ""},
                                                         {"start_draft", "menu", ""},
                                                         {"intro", "journey", "amb_fire"},
                                                         {"location_camp", "journey", "amb_fire"},
                                                         {"location", "journey", "amb_town"},
                                                         {"location_guild", "journey", "amb_hall"},
                                                         {"floor_wild", "journey", "amb_forest"},
                                                         {"floor", "dungeon", "amb_mine"},
                                                         {"floor_deep", "dungeon", "amb_stone"},
                                                         {"demon_contract", "dungeon", "amb_demon"},
                                                         {"battle", "journey", "amb_fire"},
                                                         {"battle_party", "boss", "amb_fire"},
                                                         {"settlement", "haven", ""}}) {
    // Both checks below are shared by all rows, so a failure has to carry the name of its page.
    SCOPED_TRACE(page);
    open(page);
    EXPECT_EQ(game().audio.music_channel.requested_cue, music);
    // An empty cue is compared like any other: settlement, which comes right after a row with
    // amb_fire, must be left with no ambience requested.
    EXPECT_EQ(game().audio.ambience_channel.requested_cue, ambience);
  }
}
