#include "ui_dev/art/special_room_art.h"

#include "ui_dev/art/art_table.h"
#include "ui_dev/art/phase8_art.h"

namespace {

constexpr ArtName kRooms[] = {
    {"balance", "scene-special-balance.png"},
    {"abyss_well", "scene-special-abyss-well.png"},
    {"mysterious_merchant", "scene-special-mysterious-merchant.png"},
    {"unfinished_sacrifice", "scene-special-unfinished-sacrifice.png"},
    {"tampered_camp", "scene-special-tampered-camp.png"},
    {"black_market", "scene-special-black-market.png"},
    {"reward_room", "scene-hidden-chamber.png"},
};

}  // namespace

std::shared_ptr<Picture> SpecialRoomArt::texture_for_kind(const std::string& kind) {
  const std::string file = name_of(kRooms, kind);
  return file.empty() ? nullptr : Phase8Art::texture(file);
}
