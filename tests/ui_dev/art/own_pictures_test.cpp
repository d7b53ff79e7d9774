// Looks whether everybody and everything in the game's own content has been drawn.
#include <gtest/gtest.h>

#include <set>

#include "core/disk_files.h"
#include "core/is.h"
#include "core/testing/test_host.h"
#include "services/content_checks/content_loader.h"
#include "services/documents/special_room_kinds.h"
#include "ui_dev/art/character_visuals.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_cast.h"
#include "ui_dev/art/phase8_item_art.h"
#include "ui_dev/art/special_room_art.h"
#include "ui_dev/audio/audio_cue_catalog.h"
#include "ui_dev/place_look.h"

namespace {

bool has_battle_figure(const Value& unit) {
  return Phase8Art::battle_unit(unit.text("id")) != nullptr;
}

bool has_scene(const Value& place) {
  const std::string file = Phase8Art::scene_file(place.text("id"));
  return file.empty() ? Phase8Art::landmark(place.text("id")) != nullptr
                      : Phase8Art::texture(file) != nullptr;
}

bool has_inside(const Value& dungeon) {
  return Phase8Art::texture(Phase8Art::room_scene_file("", dungeon.text("id"))) != nullptr;
}

bool has_icon(const Value& item) {
  return Phase8ItemArt::has_item(item.text("id"));
}

// What only enemies and companions can do is never shown as a thing that one has.
bool has_icon_if_owned(const Value& skill) {
  const std::string& source = skill.text("source_kind");
  return source.empty() || source == "partner_skill" || has_icon(skill);
}

// Only special rooms have pictures of their own.
bool has_view(const Value& room) {
  const std::string& kind = room.text("special_room_kind");
  return !SpecialRoomKinds::can_be_entered(kind) || SpecialRoomArt::texture_for_kind(kind);
}

// Everybody who talks in the chapters that the content opens, by his id, or by a name without one.
std::set<std::string> speakers(const ContentDB& content) {
  std::set<std::string> result;
  for (const std::string& id : content.get_dialogue_catalog()["speakers"].names()) {
    result.insert(id);
  }
  const std::string& open = content.get_manifest()["scope"].text("chapter");
  for (const char* const number : {"2", "3"}) {
    if (open.find(number) == std::string::npos) continue;
    const Value nodes = content.get_chapter_dialogue_nodes(std::string("chapter_") + number);
    for (const auto& [node_id, node] : nodes.members()) {
      const std::string id = Phase8Cast::speaker_id(node.text("speaker"));
      result.insert(id.empty() ? node.text("speaker") : id);
    }
  }
  return result;
}

// Who and what has no picture, each in a line.
std::string undrawn(const ContentDB& content) {
  constexpr std::pair<const char*, bool (*)(const Value&)> kPictures[] = {
      {"units", has_battle_figure}, {"maps", has_scene},           {"dungeons", has_scene},
      {"dungeons", has_inside},     {"equipment", has_icon},       {"artifacts", has_icon},
      {"upgrades", has_icon},       {"skills", has_icon_if_owned}, {"rooms", has_view}};
  std::string names;
  for (const auto& [category, is_drawn] : kPictures) {
    for (const Value& definition : content.get_definitions(category)) {
      const bool is_met = definition.text("coverage") == "formal" && definition.flag("enabled");
      if (is_met && !is_drawn(definition)) names += definition.text("id") + "\n";
    }
  }
  for (const std::string& id : speakers(content)) {
    std::set<std::string> looks;
    for (int64_t day = 1; day <= 21; ++day) looks.insert(CharacterVisuals::look_of(id, day));
    for (const std::string& look : looks) {
      if (!Phase8Art::has_portrait(look)) names += look + "\n";
    }
  }
  return names;
}

}  // namespace

class OwnPictures : public testing::Test {
 protected:
  void SetUp() override {
    host().resources = &resources_;
    ASSERT_TRUE(ContentLoader::load_from_root(content).flag("ok"));
  }

  ContentDB content;

 private:
  TestHost world_;
  const DiskFiles resources_{"build/sanitized/resources"};
};

TEST_F(OwnPictures, ShowEverybodyAndEverythingInTheOpenChapters) {
  EXPECT_EQ(undrawn(content), "")
      << "These have no picture in assets/art. Of whom a name stands here, phase8_cast.cpp and "
         "chapter3_art.cpp don't know.";
}

// The map has no way to a place without a sign, but to two the story leads.
TEST_F(OwnPictures, HaveASignForEachPlace) {
  for (const Value& map : content.get_definitions("maps")) {
    const PlaceLook* const look = PlaceLook::find(map.text("id"));
    EXPECT_TRUE(!look || AudioCueCatalog::find(look->ambience))
        << map.text("id") << " is silent: no sound is called '" << look->ambience << "'.";
    if (Is::one_of(map["id"], {"map_ch3_dragon_valley", "map_ch3_final_throne"})) continue;
    EXPECT_TRUE(look && !look->is_hidden())
        << map.text("id") << " has no sign on the map: place_look.cpp needs a row for it.";
  }
}
