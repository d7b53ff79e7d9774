// The pictures of places.
#include "ui_dev/art/art_stream.h"
#include "ui_dev/art/chapter3_art.h"
#include "ui_dev/art/phase8_art.h"

namespace {

constexpr char kWilderness[] = "dungeon_ch1_wilderness_depths";

// These places can do without a picture.
constexpr ArtName kOptionalScenes[] = {
    {"map_ch3_dragon_valley", "scene-ch3-dragon-valley.png"},
    {"map_ch3_final_throne", "scene-ch3-final-throne.png"},
};
constexpr ArtName kScenes[] = {
    {kWilderness, "scene-wilderness-source.png"},
    {"map_ch1_wilderness_depths", "scene-wilderness-source.png"},
    {"dungeon_ch1_goblin_camp", "scene-goblin-camp-source.png"},
    {"dungeon_ch1_bone_catacomb", "scene-bone-dungeon-source.png"},
    {"map_ch1_adventurer_guild", "scene-guild-source.png"},
    {"map_ch1_refugee_settlement", "scene-refugee-settlement-source.png"},
    {"map_ch2_relay", "scene-ch2-relay.png"},
    {"map_ch2_town", "scene-ch2-town.png"},
    {"map_ch2_guild", "scene-ch2-guild.png"},
    {"map_ch2_warehouse", "scene-ch2-warehouse.png"},
    {"map_ch2_pass", "scene-ch2-pass.png"},
    {"dungeon_ch2_ogre_fortress", "scene-ch2-ogre-fortress.png"},
    {"dungeon_ch2_corrupted_abbey", "scene-ch2-corrupted-abbey.png"},
    {"room_ch1_wilderness_depths_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch1_goblin_camp_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch1_bone_catacomb_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch2_ogre_fortress_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch2_corrupted_abbey_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch3_forge_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch3_archive_hidden_chamber", "scene-hidden-chamber"},
};
constexpr ArtName kStaminaScenes[] = {
    {"moss", "stamina-moss.png"},     {"camp", "stamina-camp.png"},
    {"guarded", "stamina-camp.png"},  {"spring", "stamina-spring.png"},
    {"vendor", "stamina-vendor.png"},
};

// Where a place of the first chapter stands among the four of its sheet: column and row.
struct WorldCell {
  std::string_view id;
  Vec2 cell;
};
constexpr WorldCell kWorldCells[] = {
    {"map_ch1_wilderness_depths", {0, 0}},
    {"map_ch1_temporary_base", {1, 0}},
    {"map_ch1_refugee_settlement", {0, 1}},
    {"map_ch1_adventurer_guild", {1, 1}},
};

constexpr Rect kGrass[] = {
    {{353, 1048}, {264, 217}},
    {{73, 774}, {248, 245}},
    {{647, 774}, {246, 245}},
    {{355, 464}, {260, 199}},
};
constexpr Rect kGround[] = {
    {{472, 742}, {300, 220}},
    {{774, 804}, {300, 220}},
    {{340, 580}, {300, 220}},
};
// The same for the second chapter's scenes, as shares of their size.
constexpr Rect kLaterGround[] = {
    {{0.12f, 0.68f}, {0.24f, 0.26f}},
    {{0.38f, 0.68f}, {0.24f, 0.26f}},
    {{0.64f, 0.68f}, {0.24f, 0.26f}},
};

// One of a few rectangles, in turn; variations may count down, too.
template <size_t kCount>
const Rect& in_turn(const Rect (&rects)[kCount], int variation) {
  constexpr int kTurns = kCount;
  return rects[(variation % kTurns + kTurns) % kTurns];
}

bool has_file(const std::string& file) {
  return !file.empty() && ArtStream::exists(Phase8Art::ROOT + file);
}

}  // namespace

std::string Phase8Art::scene_file(const std::string& content_id) {
  const std::string optional = name_of(kOptionalScenes, content_id);
  if (!optional.empty()) return has_file(optional) ? optional : "";
  const std::string later = name_of(Chapter3Art::SCENES, content_id);
  return later.empty() ? name_of(kScenes, content_id) : later;
}

std::string Phase8Art::stamina_scene_file(const std::string& kind, const std::string& dungeon_id) {
  const std::string own = dungeon_id == kWilderness ? "" : name_of(kStaminaScenes, kind);
  return has_file(own) ? own : scene_file(dungeon_id);
}

std::shared_ptr<Picture> Phase8Art::battle_ground(const std::string& dungeon_id, int variation) {
  const std::string file = dungeon_id == kWilderness ? "" : scene_file(dungeon_id);
  if (file.empty()) return battle_grass(variation);
  if (!dungeon_id.starts_with("dungeon_ch2_") && !dungeon_id.starts_with("map_ch2_")) {
    return region(file, in_turn(kGround, variation));
  }
  const std::shared_ptr<Picture> scene = texture(file);
  if (!scene) return battle_grass(variation);
  const Rect& share = in_turn(kLaterGround, variation);
  return region(file, {scene->size() * share.position, scene->size() * share.size});
}

std::shared_ptr<Picture> Phase8Art::battle_grass(int variation) {
  return region("battle-reference-source.png", in_turn(kGrass, variation));
}

std::shared_ptr<Picture> Phase8Art::landmark(const std::string& map_id) {
  const std::string later = name_of(Chapter3Art::SCENES, map_id);
  if (!later.empty()) return texture(later);
  constexpr char kSheet[] = "world-landmarks.png";
  const WorldCell* const place = find_row(std::span<const WorldCell>(kWorldCells), map_id);
  const std::shared_ptr<Picture> sheet = place ? texture(kSheet) : nullptr;
  if (!sheet) return nullptr;
  const Vec2 cell = sheet->size() / 2;
  // Above and below, the neighbours reach into the cell.
  return region(kSheet, {cell * (place->cell + Vec2{0, 0.14f}), cell * Vec2{1, 0.66f}});
}
