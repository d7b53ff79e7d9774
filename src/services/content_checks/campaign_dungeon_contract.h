#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

#include "core/value.h"
#include "services/content/word_list.h"

// What the dungeons of a later chapter have in common. No bundle may change it.
struct CampaignDungeonContract {
  // What is said of the faults of one chapter's dungeons.
  struct Messages {
    std::string_view unknown_dungeon;
    std::string_view no_object;
    std::string_view wrong_frame;
    std::string_view wrong_pools;
    std::string_view empty_pool;
    std::string_view wrong_entry;
    std::string_view wrong_unlock;
    std::string_view missing_role;
    std::string_view wrong_budget;
    std::string_view wrong_scaling;
    std::string_view wrong_endpoint;
    std::string_view wrong_reward;
  };

  std::pair<std::string_view, int64_t> dungeons[2];  // id and the day from which it can be entered
  WordList objects;  // the fields that must be objects, in this order
  std::string_view grade;
  int64_t entry_time;
  std::string_view guild;
  Value graph_rules;
  Value scaling;
  size_t fewest_artifacts;
  size_t most_artifacts;
  Value reward_rules;
  bool blames_fields;  // for their contents, and not the dungeon as a whole
  Messages messages;

  static const CampaignDungeonContract& second_chapter();
  static const CampaignDungeonContract& third_chapter();
};
