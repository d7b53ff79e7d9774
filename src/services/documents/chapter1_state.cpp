/*
 * Builds the nested record with which a run begins, and tells what must be settled before the
 * player may act. `create` puts the record together from helpers for its larger parts, which draw
 * on the same constants and instance ids, so that worn pieces, owned pieces and skills agree from
 * the start. The profile's levels pass through `sane` before anything is reckoned from them.
 * `blocking_reason` later reads such a record, and the first thing in its fixed order that holds
 * the player up gives the answer. The keys are plain text, so writer and reader must spell them
 * alike.
 */
#include "services/documents/chapter1_state.h"

#include <algorithm>

#include "services/content/balance_settings.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/exploration_state.h"
#include "services/documents/fighters.h"
#include "services/documents/interaction_feedback.h"
#include "sim/battle/prince_stats.h"

namespace {

// Both the prince's worn slots and the inventory's instances use these ids. If the two differed, a
// slot would point at a piece that he doesn't own.
constexpr const char* kSwordId = "equipment/run-start/weapon";
constexpr const char* kLeatherId = "equipment/run-start/armor";

using Fighters::cell;

// Nobody grows so far; it keeps the numbers of a damaged profile within what can be reckoned with.
int64_t sane(int64_t level) {
  // Limits both directions: 5,000,000 becomes 1,000,000 and -5,000,000 becomes -1,000,000. The
  // sums and products made from a level then stay far from overflow, as long as the balance
  // setting is moderate.
  constexpr int64_t kHighest = 1'000'000;
  return std::clamp(level, -kHighest, kHighest);
}

// The hero as he wakes on the first morning.
Value create_prince(const Value& levels) {
  const auto attribute = [&](const char* name) {
    // Level 3 gives 7. A negative level counts as 0, so no attribute begins below 4.
    return 4 + std::max<int64_t>(0, sane(levels.integer(name)));
  };
  // Unlike the attributes, a negative potential isn't raised to 0 but goes into the health as it
  // is.
  const int64_t potential = sane(levels.integer("constitution_potential"));
  const int64_t max_hp = PrinceStats::health(attribute("constitution"), potential);
  // `permanent_growth` keeps the levels as they came, unclamped, while the attributes already
  // contain them. The other three growth records count what is gained apart from that and begin at
  // zero.
  return Object{
      {"permanent_growth", levels},
      {"level", 1},
      {"xp", 0},
      {"might", attribute("might")},
      {"dexterity", attribute("dexterity")},
      {"constitution", attribute("constitution")},
      {"willpower", attribute("willpower")},
      {"training_growth", Chapter1State::NO_GROWTH},
      {"meal_growth", Chapter1State::NO_GROWTH},
      {"legacy_growth", Chapter1State::NO_GROWTH},
      {"max_hp", max_hp},
      {"current_hp", max_hp},
      {"defense", 2},
      {"weapon_attack", 7},
      {"next_battle_weakness", false},
      {"equipment", Chapter1State::INITIAL_EQUIPMENT},
      {"equipped_instance_ids",
       Object{{"weapon", kSwordId}, {"armor", kLeatherId}, {"necklace", ""}, {"ring", ""}}},
      {"learned_skill_ids", Chapter1State::INITIAL_SKILLS},
      {"equipped_skill_ids", Chapter1State::INITIAL_SKILLS},
      {"upgrade_levels", Object{}},
      {"endpoint_passive_ids", Value::array()},
      {"demon_blessing_ids", Value::array()},
      {"demon_health_cost", 0},
      {"passive_charges_used", Object{}}};
}

// The companions, whom he has yet to meet.
Value create_party() {
  // Both partners have a record from the start, so it is `recruited` that tells whether one has
  // joined, not whether his key exists. An empty `active_partner_id` and a null `hireling` mean
  // that the prince fights alone.
  return Object{{"recruited_partners",
                 Object{{"unit_ch1_partner_hearn", Chapter1State::_partner_record(62)},
                        {"unit_ch1_partner_ailin", Chapter1State::_partner_record(56)}}},
                {"active_partner_id", ""},
                {"hireling", nullptr},
                {"hire_serial", 0},
                {"default_formation", Chapter1State::DEFAULT_FORMATION}};
}

// What he could save: a sword and a leather.
Value create_inventory() {
  // Read from the constant that also fills the prince's `equipment`, so that what he wears and
  // what he owns name the same definitions. Each piece is listed twice below: by definition in
  // `equipment_ids`, and as a single piece with its own id in `equipment_instances`.
  const Value sword = Chapter1State::INITIAL_EQUIPMENT["weapon"];
  const Value leather = Chapter1State::INITIAL_EQUIPMENT["armor"];
  return Object{
      {"equipment_ids", Value::array({sword, leather})},
      {"equipment_instances",
       Value::array({Chapter1State::_equipment_instance(kSwordId, sword.as_text(), "weapon"),
                     Chapter1State::_equipment_instance(kLeatherId, leather.as_text(), "armor")})},
      {"artifact_ids", Value::array()},
      {"story_item_ids", Value::array()},
      {"crystal_ids", Value::array()},
      {"herb_ids", Value::array()}};
}

// The dungeons of the first chapter, still locked.
Value create_dungeons() {
  return Object{{"goblin_unlocked", false},
                {"bone_unlocked", false},
                {"goblin_closed", false},
                {"bone_closed", false},
                {"goblin_endpoint_complete", false},
                {"bone_endpoint_complete", false},
                {"bone_unlock_guaranteed", false},
                {"survivor_first_room_boon_dungeon_id", ""}};
}

// The stories of the first chapter, not begun.
Value create_series() {
  // The magic disaster rests at "none", while the wolf's story rests at "inactive". Saves that
  // have "inactive" for the disaster are turned to "none" by the migration, so the two words can't
  // be exchanged freely.
  return Object{{"hearn", Object{{"state", 0}, {"scheduled_hook", false}, {"battle_wins", 0}}},
                {"ailin", Object{{"state", 0},
                                 {"d1_day", 0},
                                 {"scheduled_hook", false},
                                 {"effective_healing_seen", false},
                                 {"four_bleed_seen", false}}},
                {"gray_wolf", Object{{"status", "inactive"},
                                     {"scheduled_hook", false},
                                     {"abandoned_day", 0},
                                     {"ruins_state", "inactive"}}},
                {"magic_disaster", Object{{"status", "none"}, {"scheduled_hook", false}}}};
}

}  // namespace

// The empty texts keep all four slots present. Like the other constants here, this is built at
// program start, in no fixed order towards other source files, so a static initializer elsewhere
// mustn't call `create`.
const Value Chapter1State::INITIAL_EQUIPMENT =
    Object{{"weapon", "equipment_ch1_broken_royal_sword"},
           {"armor", "equipment_ch1_shadow_guard_leather"},
           {"necklace", ""},
           {"ring", ""}};

// Serves as both the learned and the equipped list of a new prince, so whatever is added here is
// also equipped from the first day.
const Value Chapter1State::INITIAL_SKILLS =
    Value::array({"skill_ch1_prince_deflect_counter", "skill_ch1_prince_royal_thrust"});

// One partner and one hireling fight at a time, so they may share a cell.
const Value Chapter1State::DEFAULT_FORMATION =
    Object{{"unit_ch1_prince", cell("middle", "center")},
           {"unit_ch1_partner_hearn", cell("back", "left")},
           {"unit_ch1_partner_ailin", cell("back", "left")},
           {"unit_ch1_hireling_swordsman", cell("front", "center")},
           {"unit_ch1_hireling_spearman", cell("front", "center")},
           {"unit_ch1_hireling_archer", cell("back", "right")}};

// The migration resets growth to this record as well, so a new attribute added here reaches both
// new and old runs.
const Value Chapter1State::NO_GROWTH =
    Object{{"might", 0}, {"dexterity", 0}, {"constitution", 0}, {"willpower", 0}};

// Begins with what the profile has grown, and nothing else.
Value Chapter1State::create(int64_t meta_time_level, const Value& meta_attribute_levels) {
  // With a setting of 5, level 3 gives 30 + 3 * 5 = 45, and level -2 gives the bare 30. The day
  // begins with the full amount.
  const int64_t time_max = 30 + std::max<int64_t>(0, sane(meta_time_level)) *
                                    BalanceSettings::read().integer("meta_time_per_level");
  // Null stands for "none" in `current_event`, `event_battle_context`, `world_level_up` and
  // `exploration`. Readers such as `blocking_reason` test for an object, so an empty object put
  // there instead of null would count as something pending.
  return Object{{"schema_version", SCHEMA_VERSION},
                {"intro_seen", false},
                {"day", 1},
                {"time_max", time_max},
                {"time_current", time_max},
                {"location_id", BASE_LOCATION_ID},
                {"arrival_counter", 0},
                {"exploration_serial", 0},
                {"pending_day_end", false},
                {"arrival_resolution_pending", false},
                {"resolution_pending", false},
                {"interaction_feedback", InteractionFeedback::empty()},
                {"location_panel_open", false},
                {"explored_today", false},
                {"current_event", nullptr},
                {"event_history", Object{}},
                {"consumed_event_ids", Value::array()},
                {"consumed_room_ids", Value::array()},
                {"event_battle_context", nullptr},
                {"day7_pursuer_state", "inactive"},
                {"day7_pursuer_battle_id", ""},
                {"gold", 40},
                {"prince", create_prince(meta_attribute_levels)},
                {"party", create_party()},
                {"daily_service_usage", Object{}},
                {"trained_skill_ids", Value::array()},
                {"inventory", create_inventory()},
                {"dungeons", create_dungeons()},
                {"exploration", nullptr},
                {"dry_rations", 0},
                {"world_level_up", nullptr},
                {"series", create_series()},
                {"flags", Object{{"first_guild_arrival_done", false},
                                 {"first_settlement_arrival_done", false},
                                 {"first_pursuer_prepared", false},
                                 {"fake_medicine", false},
                                 {"helped_hungry_child", false},
                                 {"ignored_hungry_child", false},
                                 {"next_hire_discount", 0}}},
                {"diagnostic", Object{{"last_operation", "new_run"}, {"last_error", ""}}}};
}

// A partner who has not joined yet.
Value Chapter1State::_partner_record(int64_t max_hp) {
  // Starts at full health. The position is the same cell that `DEFAULT_FORMATION` gives to either
  // partner, so the two should be changed together.
  return Object{{"recruited", false},
                {"max_hp", max_hp},
                {"current_hp", max_hp},
                {"down_today", false},
                {"position", cell("back", "left")}};
}

Value Chapter1State::_equipment_instance(const std::string& instance_id,
                                         const std::string& definition_id,
                                         const std::string& slot) {
  // The migration passes an empty slot for old pieces, so `equipment_slot` may be "" and can't be
  // relied on alone to tell where a piece belongs.
  return Object{{"instance_id", instance_id},
                {"definition_id", definition_id},
                {"equipment_slot", slot},
                {"pending", false}};
}

// Names what must be settled first.
std::string Chapter1State::blocking_reason(const Value& chapter) {
  // The order matters when several things are open, since only the first is named. No domain is
  // passed here, so the gate is judged by what the chapter itself has noted.
  const std::string gate = ActionGateRules::milestone_reason(chapter);
  if (!gate.empty()) return gate;
  if (!InteractionFeedback::pending(chapter).empty()) return "result_confirmation";
  if (chapter["world_level_up"].is_object()) return "pending_level_up";
  const std::string exploration = ExplorationState::blocking_reason(chapter["exploration"]);
  if (!exploration.empty()) return exploration;
  // The key of the flag is also the reason returned. If both `resolution_pending` and
  // `pending_day_end` are set, the answer is "resolution_pending", and the end of the day waits.
  for (const char* pending :
       {"resolution_pending", "arrival_resolution_pending", "pending_day_end"}) {
    if (chapter.flag(pending)) return pending;
  }
  if (chapter["event_battle_context"].is_object()) return "event_battle_pending";
  const Value event = chapter["current_event"];
  // The kind of the event is the reason, for example "side_quest", or "event" if it has none.
  // Callers must therefore expect more answers than the fixed ones above.
  if (event.is_object()) return event.text_or("interaction_type", "event");
  // Being in the valley holds the player up even when nothing is pending. Anywhere else the empty
  // text says that he is free.
  return chapter.text("location_id") == "map_ch3_dragon_valley" ? "dragon_valley" : "";
}

bool Chapter1State::has_unresolved_event(const Value& chapter) {
  // Looks at the event alone. A chapter can be without one and still be held up for another reason
  // in `blocking_reason`.
  return chapter["current_event"].is_object();
}
