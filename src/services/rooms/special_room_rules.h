#pragma once

#include <string_view>
#include <utility>

// The special rooms, which a schedule places beside a floor's ordinary ones.
class SpecialRoomRules {
 public:
  // Every kind with the group that it belongs to.
  static constexpr std::pair<std::string_view, std::string_view> KIND_GROUPS[] = {
      {"balance", "trade"},
      {"black_market", "trade"},
      {"mysterious_merchant", "trade"},
      {"abyss_well", "gamble"},
      {"disguised_room", "gamble"},
      {"unfinished_sacrifice", "encounter"},
      {"tampered_camp", "encounter"},
      {"reward_room", "reward"},
  };
  // The group of a kind, or "" when there is no such kind.
  static constexpr std::string_view group_of(std::string_view kind) {
    for (const auto& [name, group] : KIND_GROUPS) {
      if (name == kind) return group;
    }
    return "";
  }
};
