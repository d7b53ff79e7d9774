#pragma once

#include <algorithm>
#include <string_view>

// Every kind of special room. Whoever has to know them asks here: the content's checks, the rules,
// the validator of saved runs and the pictures.
struct SpecialRoomKinds {
  struct Kind {
    std::string_view name;
    std::string_view group;    // an expedition's schedule has each group once at most
    std::string_view picture;  // what its dialog shows
  };
  // Looks like an abyss well and is entered as one, so no room keeps a record of this kind.
  static constexpr std::string_view DISGUISED = "disguised_room";
  static constexpr Kind KIND_GROUPS[] = {
      {"balance", "trade", "scene-special-balance.png"},
      {"black_market", "trade", "scene-special-black-market.png"},
      {"mysterious_merchant", "trade", "scene-special-mysterious-merchant.png"},
      {"abyss_well", "gamble", "scene-special-abyss-well.png"},
      {DISGUISED, "gamble", ""},
      {"unfinished_sacrifice", "encounter", "scene-special-unfinished-sacrifice.png"},
      {"tampered_camp", "encounter", "scene-special-tampered-camp.png"},
      {"reward_room", "reward", "scene-hidden-chamber.png"},
  };

  // The row of a kind, or an empty one when there is no such kind.
  static constexpr Kind kind_of(std::string_view name) {
    const auto* const found = std::ranges::find(KIND_GROUPS, name, &Kind::name);
    return found == std::end(KIND_GROUPS) ? Kind{} : *found;
  }
  // The group of a kind, or "".
  static constexpr std::string_view group_of(std::string_view name) { return kind_of(name).group; }
  // Whether the prince can stand in a room of that kind.
  static constexpr bool can_be_entered(std::string_view name) {
    return name != DISGUISED && !group_of(name).empty();
  }
};
