/*
 * Checks which sheet, and which rectangle of it, the art lookups pick for places, people, battle
 * units and things. Each test names the pictures that exist through the fixture, asks the lookup,
 * and compares its answer as a line of text made by shown(). Files only add up within a test, so a
 * later one can take over from an earlier one. Between adding a file and asking about the same id
 * again, forget() must be called. What was not added counts as missing, and many rows are there
 * for just that case.
 */
#include "ui_dev/art/phase8_art.h"

#include <algorithm>

#include "ui_dev/art/chapter3_art.h"
#include "ui_dev/art/character_visuals.h"
#include "ui_dev/art/expedition_art.h"
#include "ui_dev/art/phase8_atlas_view.h"
#include "ui_dev/art/phase8_cast.h"
#include "ui_dev/art/phase8_item_art.h"
#include "ui_dev/art/streamed_art.h"

namespace {

class Phase8ArtTest : public StreamedArtTest {
 protected:
  // What is shown: the sheet's path, and the rectangle of it.
  std::string shown(const std::shared_ptr<Picture>& picture) const {
    if (!picture) return "none";
    // A part that was cut out has its sheet as source; a whole picture has none and is itself the
    // sheet.
    const Picture& sheet = picture->source() ? *picture->source() : *picture;
    // The question mark stays if the sheet is none of those that the test has named, so the
    // comparison fails with readable text.
    std::string text = "?";
    for (const std::string& path : textures_.names()) {
      // Sheets are compared by address, which works as long as the stream hands out the same
      // object for a path as the lookup got.
      if (ArtStream::texture(path).get() == &sheet) text = path.substr(path.rfind('/') + 1);
    }
    if (!picture->source()) return text;
    const Rect& part = picture->part();
    for (const float side : {part.position.x, part.position.y, part.size.x, part.size.y}) {
      text += " " + std::to_string(std::lround(side));
    }
    return text;
  }
};

TEST_F(Phase8ArtTest, PlacesHaveTheirScenes) {
  // Only these files exist here. The scene of map_ch2_town is left out on purpose: further down it
  // is named, but can't be shown.
  for (const char* const file :
       {"scene-ch3-final-throne.png", "stamina-spring.png", "scene-ch2-ogre-fortress.png",
        "battle-reference-source.png", "world-landmarks.png", "scene-goblin-camp-source.png",
        "scene-ch3-market.png", "scene-hidden-chamber.png"}) {
    add_art(file);
  }
  const std::pair<const char*, const char*> kScenes[] = {
      {"map_ch3_final_throne", "scene-ch3-final-throne.png"},
      {"map_ch3_dragon_valley", ""},  // can do without
      {"map_ch3_market", "scene-ch3-market.png"},
      {"map_ch2_town", "scene-ch2-town.png"},
      {"room_ch3_forge_hidden_chamber", "scene-hidden-chamber"},
      {"nowhere", ""}};
  // A scene is named whether its file exists or not, as with scene-ch2-town.png. Only
  // map_ch3_dragon_valley and unknown ids give an empty name here.
  for (const auto& [id, file] : kScenes) EXPECT_EQ(Phase8Art::scene_file(id), file);
  EXPECT_TRUE(Phase8Art::texture("scene-hidden-chamber"));
  EXPECT_FALSE(Phase8Art::texture("scene-nowhere.png"));

  const auto rest = Phase8Art::stamina_scene_file;
  // The dungeon counts as well as the kind of rest: the spring has a picture, yet
  // wilderness_depths keeps its headpiece.
  EXPECT_EQ(rest("spring", "dungeon_ch1_goblin_camp"), "stamina-spring.png");
  EXPECT_EQ(rest("vendor", "dungeon_ch1_goblin_camp"), "headpiece-goblin-camp.png");  // missing
  EXPECT_EQ(rest("ration", "dungeon_ch1_goblin_camp"), "headpiece-goblin-camp.png");
  EXPECT_EQ(rest("spring", "dungeon_ch1_wilderness_depths"), "headpiece-wilderness.png");
  const auto room = Phase8Art::room_scene_file;
  EXPECT_EQ(room("room_ch3_forge_hidden_chamber", "dungeon_ch3_forge"), "scene-hidden-chamber");
  // A room without a scene of its own falls back to the headpiece of its dungeon.
  EXPECT_EQ(room("room_ch3_forge_wax_room", "dungeon_ch3_forge"), "headpiece-forge.png");

  // Any number is accepted as variation: 3 shows the same ground as 0, and -1 another part of the
  // same sheet. A dungeon without a sheet of its own, or with an empty id, gets the common ground
  // at 73 774.
  const struct {
    const char* dungeon;
    int variation;
    const char* shows;
  } kGrounds[] = {
      {"dungeon_ch2_ogre_fortress", 0, "scene-ch2-ogre-fortress.png 120 680 240 260"},
      {"dungeon_ch2_ogre_fortress", 3, "scene-ch2-ogre-fortress.png 120 680 240 260"},
      {"dungeon_ch2_ogre_fortress", -1, "scene-ch2-ogre-fortress.png 640 680 240 260"},
      {"dungeon_ch2_corrupted_abbey", 1, "battle-reference-source.png 73 774 248 245"},  // missing
      {"dungeon_ch1_goblin_camp", 1, "scene-goblin-camp-source.png 774 804 300 220"},
      {"dungeon_ch1_wilderness_depths", 5, "battle-reference-source.png 73 774 248 245"},
      {"", 5, "battle-reference-source.png 73 774 248 245"},
  };
  for (const auto& [dungeon, variation, shows] : kGrounds) {
    EXPECT_EQ(shown(Phase8Art::battle_ground(dungeon, variation)), shows) << dungeon << variation;
  }
  // A landmark is either cut out of the common sheet or the place's whole scene; without that
  // scene's file there is none.
  EXPECT_EQ(shown(Phase8Art::landmark("map_ch1_temporary_base")),
            "world-landmarks.png 500 70 500 330");
  EXPECT_EQ(shown(Phase8Art::landmark("map_ch3_market")), "scene-ch3-market.png");
  EXPECT_FALSE(Phase8Art::landmark("map_ch2_town"));
  EXPECT_EQ(ExpeditionArt::exit_texture("rune"), nullptr);
}

// Somebody is looked for in one source after another, and a sheet that is missing counts as none.
TEST_F(Phase8ArtTest, PeopleAreFoundWhereverTheyAreDrawn) {
  EXPECT_FALSE(Phase8Art::has_portrait("speaker_hearn"));
  EXPECT_FALSE(Phase8Art::battle_unit("unit_ch1_goblin"));
  // A view is made even for a unit without a picture, and keeps the size asked for, so that the
  // layout doesn't collapse.
  EXPECT_EQ(Phase8Art::unit_view("unit_ch1_goblin_centurion", {84, 112})->min_size(),
            (Vec2{84, 112}));

  // The files that come one after another, and what the portrait of an id shows then.
  const struct {
    const char* file;
    const char* id;
    const char* shows;
  } kPortraits[] = {
      {"phase8/npc-first-five-source.png", "speaker_hearn",
       "npc-first-five-source.png 87 84 448 481"},
      {"characters/hearn_portrait.png", "unit_ch1_partner_hearn", "hearn_portrait.png"},
      {"phase8/sep28-portraits-cast-4.png", "unit_ch1_partner_hearn",
       "sep28-portraits-cast-4.png 5 5 616 616"},
      {"phase8/sep27-portrait-revision-b.png", "speaker_ch2_karl",
       "sep27-portrait-revision-b.png 653 638 573 586"},
      {"phase8/portrait-leon.png", "speaker_intro_prince", "portrait-leon.png"},
      {"phase8/ch3-portraits.png", "speaker_ch3_clerk", "ch3-portraits.png 611 72 437 635"},
  };
  // The order of the rows matters, because earlier files stay. unit_ch1_partner_hearn first shows
  // hearn_portrait.png, and then the cast sheet as soon as that is there.
  for (const auto& [file, id, shows] : kPortraits) {
    add(std::string("assets/art/") + file, Object{{"width", 1000}, {"height", 1000}});
    forget();
    EXPECT_EQ(shown(Phase8Art::portrait_texture(id)), shows);
    EXPECT_TRUE(Phase8Art::has_portrait(id));
  }
  const std::pair<const char*, const char*> kUnits[] = {
      {"imperial-units-source.png", "unit_ch2_imperial_marksman"},
      {"wilderness-creatures.png", "unit_ch1_wild_bear"},
      {"battle-reference-source.png", "unit_ch1_prince"},
      {"ch3-forge-units.png", "unit_ch3_forge_brant"},
  };
  for (const auto& [file, id] : kUnits) {
    // Asked before and after, so that it is surely this sheet which brings the unit. The first
    // answer must be forgotten, or it could be given again.
    EXPECT_FALSE(Phase8Art::battle_unit(id));
    add_art(file);
    forget();
    EXPECT_TRUE(Phase8Art::battle_unit(id)) << id;
  }
  const auto is_cut = [](const char* id) {
    // The view is gone at the end of this line; its pointer is only compared with null, never
    // followed.
    return dynamic_cast<Phase8AtlasView*>(Phase8Art::unit_view(id, {84, 112}).get()) != nullptr;
  };
  EXPECT_TRUE(is_cut("unit_ch2_imperial_marksman"));
  EXPECT_FALSE(is_cut("unit_ch3_forge_brant"));
  // A battle picture of one's own goes before the figure on the sheet, so the same unit is no
  // longer cut out.
  add("assets/art/characters/ch2_imperial_marksman_battle.png",
      Object{{"width", 9}, {"height", 9}});
  forget();
  EXPECT_FALSE(is_cut("unit_ch2_imperial_marksman"));
  EXPECT_EQ(CharacterVisuals::path_for("speaker_hearn", "icon"), "");
}

// Several names may lead to one id, and an unknown name gives an empty id, on which a caller can
// fall back to the name itself.
TEST_F(Phase8ArtTest, SpeakersAreKnownByAllTheirNames) {
  const std::pair<const char*, const char*> kNames[] = {
      {"伊文", "speaker_ch2_ivan"},     {"调查员伊文", "speaker_ch2_ivan"},
      {"冒险者", "speaker_adventurer"}, {"外门探路人", "speaker_adventurer"},
      {"赫恩", "speaker_hearn"},        {"无名氏", ""}};
  for (const auto& [name, id] : kNames) EXPECT_EQ(Phase8Cast::speaker_id(name), id);
}

// The outline is the box from 14, 82 to 369, 501 without its lower left corner, which is 146 wide
// and 16 high. A unit that needs no such cut has an empty outline.
TEST_F(Phase8ArtTest, AFigureLosesTheCornerOfItsNeighbour) {
  EXPECT_EQ(
      Phase8Cast::clip("unit_ch1_skeleton_soldier"),
      (std::vector<Vec2>{{14, 82}, {369, 82}, {369, 501}, {160, 501}, {160, 485}, {14, 485}}));
  EXPECT_TRUE(Phase8Cast::clip("unit_ch1_goblin").empty());
}

TEST_F(Phase8ArtTest, ThingsAreCutOutOfTheirSheets) {
  EXPECT_FALSE(Phase8ItemArt::has_item("sword"));
  add_art("things.png");
  // Regions are fractions of the sheet: 0.1, 0.2, 0.3, 0.4 of 1000 by 1000 pixels become 100 200
  // 300 400. The catalog is written past the fixture's add(), so forget() has to follow.
  world_.resources.write(Phase8ItemArt::CATALOG_PATH, R"({"items": {
      "sword": {"file": "things.png", "region": [0.1, 0.2, 0.3, 0.4]},
      "ring": {"file": "things.png", "region": [0, 0, 1, 1], "polygon": [[0, 0], [1, 0], [0, 1]],
               "transparent": true},
      "lost": {"file": "lost.png", "region": [0, 0, 1, 1]}}})");
  forget();
  const auto sword = Phase8ItemArt::view("sword", {108, 144});
  EXPECT_EQ(shown(dynamic_cast<PictureView&>(*sword).shown()), "things.png 100 200 300 400");
  EXPECT_EQ(sword->note<std::string>("item_art_id"), "sword");
  // With a polygon and transparency, a plain picture view isn't enough.
  EXPECT_TRUE(dynamic_cast<Phase8AtlasView*>(Phase8ItemArt::view("ring", {108, 144}).get()));
  // An entry whose file is missing keeps its place in the layout; an id that isn't in the catalog
  // takes no room at all.
  EXPECT_EQ(Phase8ItemArt::view("lost", {108, 144})->min_size(), (Vec2{108, 144}));
  EXPECT_EQ(Phase8ItemArt::view("unknown", {108, 144})->min_size(), Vec2());
}

}  // namespace
