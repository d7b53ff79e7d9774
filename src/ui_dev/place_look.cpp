/*
 * Holds a constant table of the places on the maps and looks them up by id. A row gives the id,
 * picture, ambience, sign and shift for English, in the order of the struct's fields. The last two
 * rows have an empty sign, which makes is_hidden() true for them; the temporary base has a sign
 * but no picture, so check the two separately.
 */
#include "ui_dev/place_look.h"

#include <algorithm>
#include <iterator>

namespace {

// The signs are in the pixels of the paintings.
constexpr PlaceLook kPlaces[] = {
    {"map_ch1_wilderness_depths",
     "scene-wilderness-source.png",
     "amb_forest",
     {{497, 265}, {254, 102}},
     {}},
    {"map_ch1_temporary_base", "", "amb_fire", {{497, 646}, {254, 106}}, {}},
    {"map_ch1_refugee_settlement",
     "scene-refugee-settlement-source.png",
     "amb_town",
     {{140, 1068}, {270, 104}},
     {}},
    {"map_ch1_adventurer_guild",
     "scene-guild-source.png",
     "amb_hall",
     {{844, 1068}, {274, 104}},
     {}},
    {"map_ch2_pass", "scene-ch2-pass.png", "amb_wind", {{432, 263}, {258, 78}}, {}},
    {"map_ch2_relay", "scene-ch2-relay.png", "amb_fire", {{91, 804}, {265, 75}}, {}},
    {"map_ch2_guild", "scene-ch2-guild.png", "amb_hall", {{432, 665}, {258, 76}}, {0, -32}},
    {"map_ch2_warehouse", "scene-ch2-warehouse.png", "amb_yard", {{764, 804}, {269, 75}}, {}},
    {"map_ch2_town", "scene-ch2-town.png", "amb_town", {{429, 1149}, {266, 77}}, {}},
    {"map_ch3_hideout", "scene-ch3-hideout.png", "amb_refuge", {{438, 319}, {250, 67}}, {}},
    {"map_ch3_market", "scene-ch3-market.png", "amb_town", {{97, 632}, {244, 66}}, {}},
    {"map_ch3_guild", "scene-ch3-guild.png", "amb_hall", {{766, 632}, {265, 66}}, {}},
    {"map_ch3_depot", "scene-ch3-depot.png", "amb_yard", {{81, 953}, {273, 68}}, {-24, 0}},
    {"map_ch3_orphanage",
     "scene-ch3-orphanage.png",
     "amb_refuge",
     {{435, 943}, {258, 68}},
     {16, 0}},
    {"map_ch3_gate", "scene-ch3-gate.png", "amb_wind", {{602, 1205}, {241, 71}}, {}},
    {"map_ch3_dragon_valley", "scene-ch3-dragon-valley.png", "amb_forest", {}, {}},
    {"map_ch3_final_throne", "scene-ch3-final-throne.png", "amb_throne", {}, {}},
};

}  // namespace

// Goes through the table row by row, comparing whole ids. The pointer leads into the constant
// table, so it stays valid while the program runs and nobody has to free it. The end of the table
// is turned into null, which the caller must check for.
const PlaceLook* PlaceLook::find(std::string_view map_id) {
  const PlaceLook* const found = std::ranges::find(kPlaces, map_id, &PlaceLook::map_id);
  return found == std::end(kPlaces) ? nullptr : found;
}
