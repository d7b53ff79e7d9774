/*
 * Checks a dungeon of the second or third chapter against the contract of that chapter. Both entry
 * points run the same steps and differ only in the contract they pass, which brings the expected
 * values, the messages and the choice of where some faults are placed. The shape of the nested
 * objects is tested first, because the later steps read inside them. After that the steps are
 * independent, so one run can report faults from several of them.
 */
#include "services/content_checks/campaign_dungeon_checks.h"

#include "services/content_checks/campaign_dungeon_contract.h"
#include "services/content_checks/expedition_checks.h"
#include "services/floors/floor_rules.h"

namespace {

using std::string_view;
using Contract = CampaignDungeonContract;

// The boss floor is the last one, so its index is also the number of floors and of room pools.
constexpr int64_t kFloors = FloorRules::BOSS_FLOOR_INDEX;
constexpr int64_t kBenefitRooms = 2;  // on one floor
constexpr size_t kEndpointPassives = 6;
constexpr WordList kRoomRoles = {"entry_room_id", "exit_room_id", "preparation_room_id",
                                 "boss_room_id", "early_growth_room_id"};

// True when the object has every frozen member with an equal value. Members that only the object
// has are ignored, so content may carry more than the contract names. The caller gets one answer
// for the whole set, while check_frozen reports member by member.
bool holds(const Value& object, const Value& frozen) {
  const Members members = frozen.members();
  return std::all_of(members.begin(), members.end(),
                     [&](const Member& member) { return object[member.name()] == member.value(); });
}

// Reports each member that is not exactly as it is frozen.
void check_frozen(const ContentPlace& object, const Value& frozen, string_view code,
                  string_view message) {
  for (const auto& [name, value] : frozen.members()) {
    if ((*object)[name] != value) object[name].fault(code, message);
  }
}

// Six floors, each with rooms to draw from and a size that the generator accepts.
void check_floors(const ContentPlace& dungeon, const Contract& chapter) {
  const ContentPlace graph_rules = dungeon["graph_rules"];
  const Value pools = (*dungeon)["room_pools_by_depth"];
  if (pools.size() != kFloors || dungeon->has("infinite_room_pool")) {
    dungeon.fault("invalid_depth_pool", chapter.messages.wrong_pools);
  }
  // Floors count from 1 and the pools are keyed by the number as text, "1" for the first floor.
  // The pool count alone would not show that a floor is missing, since another key could make up
  // the number.
  for (int64_t floor = 1; floor <= kFloors; ++floor) {
    if (pools[std::to_string(floor)].empty()) {
      dungeon.fault("missing_depth_pool", chapter.messages.empty_pool);
    }
    // The bounds come from the floor rules themselves, so content is held to the same limits as
    // they apply. When they refuse a floor, their own error text becomes the message.
    const Value bounds =
        FloorRules::_node_count_bounds("dungeon", dungeon->text("id"), floor, *graph_rules);
    if (bounds.flag("ok")) continue;
    (chapter.blames_fields ? graph_rules : dungeon)
        .fault("invalid_graph_range", bounds.text_or("error", "Invalid floor range."));
  }
}

// The guild lets in from a certain day on, once a day, and even when that ends the day.
void check_entry(const ContentPlace& dungeon, const Contract& chapter) {
  const ContentPlace entry = dungeon["entry"];
  const Value frozen = Object{{"location_id", chapter.guild},
                              {"minimum_time", chapter.entry_time},
                              {"shared_daily_flag", "explored_today"},
                              {"pending_day_end_continues", true}};
  // The guild is named twice in a dungeon, inside the entry and beside it, and both must agree
  // with the contract.
  if (!holds(*entry, frozen) || dungeon->text("entry_location_id") != chapter.guild) {
    (chapter.blames_fields ? entry : dungeon).fault("invalid_entry", chapter.messages.wrong_entry);
  }
  const auto& [first, second] = chapter.dungeons;
  // An id that is not the first dungeon's is measured against the second one's day. In the second
  // chapter that is day 8 for the first dungeon and day 9 otherwise.
  const int64_t day = dungeon->text("id") == first.first ? first.second : second.second;
  if ((*dungeon)["unlock"]["minimum_day"] != day) {
    dungeon.fault("invalid_unlock", chapter.messages.wrong_unlock);
  }
}

void check_rooms(const ContentPlace& dungeon, const Contract& chapter) {
  const ContentPlace graph_rules = dungeon["graph_rules"];
  const Value budget = (*dungeon)["floor_budget_v2"];
  for (const string_view role : kRoomRoles) {
    graph_rules.require({role}, Is::filled_text, "missing_room_role",
                        chapter.messages.missing_role);
  }
  // The degree and any battle limits come from the contract, while the number of benefit rooms is
  // the same for both chapters. Either mismatch gives the same single fault.
  if (!holds(*graph_rules, chapter.graph_rules) ||
      budget["maximum_benefit_rooms"] != kBenefitRooms) {
    dungeon.fault("invalid_graph_budget", chapter.messages.wrong_budget);
  }
  for (const string_view room : {"standard_recovery_room_id", "neutral_room_id"}) {
    if (!budget.text(room).empty()) continue;
    dungeon.fault("missing_budget_room", "Recovery and neutral rooms must be explicit.");
  }
  ExpeditionChecks::_validate_phase5_special_rooms(dungeon["special_rooms"], "dungeon");
}

void check_endpoint(const ContentPlace& dungeon, const Contract& chapter) {
  const size_t artifacts = (*dungeon)["artifact_end_pool"].size();
  // Both artifact limits are inclusive. The second chapter takes six or more, the third exactly
  // four because its two limits are equal.
  if (dungeon->text("boss_encounter_id").empty() ||
      (*dungeon)["endpoint_passive_pool"].size() != kEndpointPassives ||
      artifacts < chapter.fewest_artifacts || artifacts > chapter.most_artifacts) {
    dungeon.fault("invalid_endpoint", chapter.messages.wrong_endpoint);
  }
}

void check_dungeon(const ContentPlace& dungeon, const Contract& chapter) {
  const std::string& id = dungeon->text("id");
  // An unknown id is reported but does not end the check, so its other faults still show up.
  if (id != chapter.dungeons[0].first && id != chapter.dungeons[1].first) {
    dungeon.fault("invalid_dungeon", chapter.messages.unknown_dungeon);
  }
  // Stops at the first field that is not an object, since the steps below would otherwise report
  // many faults with that one cause.
  for (const string_view field : chapter.objects) {
    if ((*dungeon)[field].is_object()) continue;
    dungeon[field].fault("invalid_structure", chapter.messages.no_object);
    return;
  }
  // The entry time is expected here as the cost and again in check_entry as the minimum time, so
  // the two cannot drift apart: 8 and 8 in the second chapter, 10 and 10 in the third.
  const Value frame = Object{{"grade", chapter.grade},
                             {"exploration_type", "dungeon"},
                             {"allow_infinite", false},
                             {"endpoint_depth", kFloors},
                             {"entry_time_cost", chapter.entry_time}};
  if (!holds(*dungeon, frame)) dungeon.fault("invalid_dungeon", chapter.messages.wrong_frame);
  check_floors(dungeon, chapter);
  check_entry(dungeon, chapter);
  check_rooms(dungeon, chapter);
  check_frozen(dungeon["scaling"], chapter.scaling, "invalid_scaling",
               chapter.messages.wrong_scaling);
  check_endpoint(dungeon, chapter);
  check_frozen(dungeon["reward_rules"], chapter.reward_rules, "invalid_reward",
               chapter.messages.wrong_reward);
}

}  // namespace

void CampaignDungeonChecks::_validate_chapter2_dungeon(const ContentPlace& dungeon) {
  check_dungeon(dungeon, Contract::second_chapter());
}

void CampaignDungeonChecks::_validate_chapter3_dungeon(const ContentPlace& dungeon) {
  check_dungeon(dungeon, Contract::third_chapter());
}
