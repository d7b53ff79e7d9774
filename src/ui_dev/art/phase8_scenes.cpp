// The pictures of places.
#include "ui_dev/art/art_stream.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/place_look.h"

namespace {

// battle_ground and stamina_scene_file treat this dungeon apart from the others, so its id is
// shared with the tables.
constexpr char kWilderness[] = "dungeon_ch1_wilderness_depths";

// Read for ids that PlaceLook doesn't know; for the others the scene named there counts, and a row
// here has no effect.
constexpr ArtName kScenes[] = {
    {kWilderness, "scene-wilderness-source.png"},
    {"dungeon_ch1_goblin_camp", "scene-goblin-camp-source.png"},
    {"dungeon_ch1_bone_catacomb", "scene-bone-dungeon-source.png"},
    {"dungeon_ch2_ogre_fortress", "scene-ch2-ogre-fortress.png"},
    {"dungeon_ch2_corrupted_abbey", "scene-ch2-corrupted-abbey.png"},
    {"dungeon_ch3_forge", "scene-ch3-forge.png"},
    {"dungeon_ch3_archive", "scene-ch3-archive.png"},
    {"room_ch1_wilderness_depths_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch1_goblin_camp_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch1_bone_catacomb_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch2_ogre_fortress_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch2_corrupted_abbey_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch3_forge_hidden_chamber", "scene-hidden-chamber"},
    {"room_ch3_archive_hidden_chamber", "scene-hidden-chamber"},
};
// An ornament over the page, as old books have it, where a room has no picture of its own: a view
// of the dungeon would be taken for one of the room.
constexpr ArtName kHeadpieces[] = {
    {kWilderness, "headpiece-wilderness.png"},
    {"dungeon_ch1_goblin_camp", "headpiece-goblin-camp.png"},
    {"dungeon_ch1_bone_catacomb", "headpiece-bone-catacomb.png"},
    {"dungeon_ch2_ogre_fortress", "headpiece-ogre-fortress.png"},
    {"dungeon_ch2_corrupted_abbey", "headpiece-corrupted-abbey.png"},
    {"dungeon_ch3_forge", "headpiece-forge.png"},
    {"dungeon_ch3_archive", "headpiece-archive.png"},
};
constexpr ArtName kStaminaScenes[] = {
    {"moss", "stamina-moss.png"},
    {"spring", "stamina-spring.png"},
    {"vendor", "stamina-vendor.png"},
};

// Where a place of the first chapter stands among the four of its sheet: column and row.
struct WorldCell {
  std::string_view id;
  Vec2 cell;
};
// Cells count from the top left, so {1, 0} is the upper right quarter of the sheet. landmark
// multiplies them by the size of a quarter.
constexpr WorldCell kWorldCells[] = {
    {"map_ch1_wilderness_depths", {0, 0}},
    {"map_ch1_temporary_base", {1, 0}},
    {"map_ch1_refugee_settlement", {0, 1}},
    {"map_ch1_adventurer_guild", {1, 1}},
};

// Pixels of battle-reference-source.png, which battle_grass cuts them from.
constexpr Rect kGrass[] = {
    {{353, 1048}, {264, 217}},
    {{73, 774}, {248, 245}},
    {{647, 774}, {246, 245}},
    {{355, 464}, {260, 199}},
};
// Pixels of whatever scene battle_ground finds outside the second chapter. To hold all three, such
// a scene must be at least 1074 by 1024 pixels.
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
  // The count is made an int first: with an unsigned one, a negative variation would turn into a
  // huge number. For three rectangles, -1 % 3 is -1, plus 3 is 2, so -1 gives the last one and 3
  // gives the first again.
  constexpr int kTurns = kCount;
  return rects[(variation % kTurns + kTurns) % kTurns];
}

// An empty name is turned down first, as the path would otherwise be that of the folder itself.
bool has_file(const std::string& file) {
  return !file.empty() && ArtStream::exists(Phase8Art::ROOT + file);
}

}  // namespace

// A hidden place whose file is missing gives "", which lets room_scene_file fall back to a
// headpiece. For other places the name is given without a look at whether the file exists.
std::string Phase8Art::scene_file(const std::string& content_id) {
  const PlaceLook* const place = PlaceLook::find(content_id);
  if (!place) return name_of(kScenes, content_id);
  const std::string file(place->scene);
  return place->is_hidden() && !has_file(file) ? "" : file;
}

// Gives "" when the room has no scene and the dungeon no headpiece.
std::string Phase8Art::room_scene_file(const std::string& room_id, const std::string& dungeon_id) {
  const std::string own = scene_file(room_id);
  return own.empty() ? name_of(kHeadpieces, dungeon_id) : own;
}

// In the wilderness the kind doesn't matter and its headpiece is shown. Elsewhere an unknown kind
// and a missing file end the same way, with the dungeon's headpiece.
std::string Phase8Art::stamina_scene_file(const std::string& kind, const std::string& dungeon_id) {
  const std::string own = dungeon_id == kWilderness ? "" : name_of(kStaminaScenes, kind);
  return has_file(own) ? own : name_of(kHeadpieces, dungeon_id);
}

// Grass stands in for the wilderness, for a dungeon without a scene and for a second chapter's
// scene that isn't there. Variation picks the piece of ground, so the same number gives the same
// piece.
std::shared_ptr<Picture> Phase8Art::battle_ground(const std::string& dungeon_id, int variation) {
  const std::string file = dungeon_id == kWilderness ? "" : scene_file(dungeon_id);
  if (file.empty()) return battle_grass(variation);
  // Other scenes are cut by fixed pixels and needn't be loaded here to know their size.
  if (!dungeon_id.starts_with("dungeon_ch2_") && !dungeon_id.starts_with("map_ch2_")) {
    return region(file, in_turn(kGround, variation));
  }
  const std::shared_ptr<Picture> scene = texture(file);
  if (!scene) return battle_grass(variation);
  const Rect& share = in_turn(kLaterGround, variation);
  // On a scene of 1000 by 1000, variation 1 gives the rectangle at {380, 680} with a size of {240,
  // 260}.
  return region(file, {scene->size() * share.position, scene->size() * share.size});
}

std::shared_ptr<Picture> Phase8Art::battle_grass(int variation) {
  return region("battle-reference-source.png", in_turn(kGrass, variation));
}

// Maps of the third chapter have a whole file each by way of scene_file; the four in kWorldCells
// share a sheet. Any other map gives null.
std::shared_ptr<Picture> Phase8Art::landmark(const std::string& map_id) {
  if (map_id.starts_with("map_ch3_")) return texture(scene_file(map_id));
  constexpr char kSheet[] = "world-landmarks.png";
  const WorldCell* const place = find_row(std::span<const WorldCell>(kWorldCells), map_id);
  const std::shared_ptr<Picture> sheet = place ? texture(kSheet) : nullptr;
  if (!sheet) return nullptr;
  // Half the sheet each way, as it holds two by two. On a sheet of 1000 by 1000 the cell {1, 1} is
  // cut at {500, 570} with a size of {500, 330}: 14 percent is left off above and 20 below.
  const Vec2 cell = sheet->size() / 2;
  // Above and below, the neighbours reach into the cell.
  return region(kSheet, {cell * (place->cell + Vec2{0, 0.14f}), cell * Vec2{1, 0.66f}});
}
