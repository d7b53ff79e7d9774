/*
 * Draws everything a special room can offer in one go and puts it into a record. draw opens a
 * random stream named after the room, lets Drawing fill in the rewards, the camp events and the
 * reward choices in that order, and then lets the dragon exchange artifacts that this kind of room
 * offers. The draws share one stream, so a draw added or moved changes all that follow it.
 * _encounter takes no draw: it picks from the floor or the dungeon by a fixed rule.
 */
#include "services/rooms/special_room_contents.h"

#include <algorithm>

#include "services/builds/level_up_service.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/dragon_exploration_bridge.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/special_room_rewards.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/refusal.h"

namespace {

using Rewards = SpecialRoomRewards;

constexpr const char* kRarities[] = {"common", "uncommon", "rare"};
// The danger of three camp events in turn, in basis points: 0, 35 and 65 percent.
constexpr int64_t kCampDangerBp[] = {0, 3500, 6500};
constexpr char kTreasureDiscernment[] = "upgrade_ch1_treasure_discernment";

Value gold(int64_t amount) {
  return Object{{"kind", "gold"}, {"amount", amount}};
}

// One room while it is drawn. The order of the draws never changes.
struct Drawing {
  const ContentDB& content;
  Xoshiro128SS& stream;
  Value& chapter;
  const Value& node;

  Value equipment(const char* rarity, const char* slot = "") {
    return Rewards::equipment(content, stream, chapter, rarity, slot);
  }
  Value artifact(std::initializer_list<Value> tiers) {
    return Rewards::artifact(content, stream, chapter, Value::array(tiers));
  }

  Value rewards() {
    Value named = Object{};
    named.set("artifact", artifact({"b"}));
    named.set("endpoint", Rewards::endpoint(content, stream, chapter));
    for (const char* slot : {"weapon", "armor", "necklace", "ring"}) {
      named.set(slot, equipment("rare", slot));
    }
    named.set("well_1", equipment("common"));
    named.set("well_2", equipment("uncommon"));
    named.set("well_3", artifact({"c", "b"}));
    named.set("merchant_equipment", equipment("common"));
    named.set("merchant_equipment_2", equipment("common"));
    named.set("merchant_time", equipment(kRarities[stream.next_bounded(3)]));
    named.set("merchant_blood", artifact({"a"}));
    // One toss decides for all three larger sacrifices: either 40, 80 and 120 gold, or a common,
    // an uncommon and a rare piece.
    const bool is_paid_in_gold = stream.next_bounded(2) == 0;
    named.set("sacrifice_0", gold(10));
    for (int64_t i = 1; i <= 3; ++i) {
      named.set("sacrifice_" + std::to_string(i),
                is_paid_in_gold ? gold(40 * i) : equipment(kRarities[i - 1]));
    }
    return named;
  }

  Value camp_events() {
    Value events = Value::array();
    for (const int64_t danger : kCampDangerBp) {
      if (!stream.chance_fixed(danger)) {
        events.push("safe");
      } else {
        // Danger is split evenly, so the third event is a trap in 32.5 percent of cases and a
        // battle in as many.
        events.push(stream.chance_fixed(5000) ? "trap" : "battle");
      }
    }
    return events;
  }

  Value first_choice() {
    // Drawn before the kind of room is looked at, so that every room takes this draw. It also
    // stands in when the room's own piece cannot be made.
    const Value choice = equipment("uncommon");
    if (node.text("room_kind") != "equipment") return choice;
    const Value own = ExplorationLootService::_generate_equipment(
        content, stream, chapter, chapter["exploration"], node,
        node["definition_snapshot"]["reward_profile"], 0);
    if (!own.flag("ok")) return choice;
    return Object{{"kind", "equipment"}, {"id", own["equipment"]["definition_id"]}};
  }
  Value passive_or_rest() {
    const Value passives = LevelUpService::bonus_passive_candidates(content, chapter)["candidates"];
    // With no passive left to learn there is nothing to draw from, and healing takes its place.
    if (passives.empty()) return Object{{"kind", "healing"}, {"amount_bp", 2500}};
    const int64_t drawn = stream.next_bounded(static_cast<int64_t>(passives.size()));
    return Object{{"kind", "passive"}, {"id", passives[drawn]["id"]}};
  }
  // Whoever knows treasures finds the room's own piece among others.
  Value reward_choices() {
    // Knowledge 0 gives one choice, 1 adds an artifact and 2 adds 30 gold.
    const int64_t knowledge = chapter["prince"]["upgrade_levels"].integer(kTreasureDiscernment);
    Value choices = Value::array({first_choice()});
    if (knowledge >= 1) choices.push(artifact({"c", "b"}));
    if (knowledge >= 2) choices.push(gold(30));
    // No artifact was to be had, so gold takes its place. A third choice would then be the same 30
    // gold again and becomes a passive or healing.
    if (choices.size() >= 2 && choices[1].empty()) {
      choices.set(1, gold(30));
      if (choices.size() == 3) choices.set(2, passive_or_rest());
    }
    return choices;
  }
};

// The others are only drawn, so that all kinds of rooms take the same draws.
void for_each_artifact(Value& record, const auto& use) {
  // Passes over rewards of another kind, such as the gold that stands in for a missing artifact,
  // and empty ones.
  const auto use_artifact = [&](Value& reward) {
    if (reward.text("kind") == "artifact") use(reward);
  };
  const std::string kind = record.text("kind");
  if (kind == "balance") record.change("rewards", "artifact", use_artifact);
  if (kind == "abyss_well") record.change("rewards", "well_3", use_artifact);
  if (kind != "reward_room") return;
  for (size_t i = 0; i < record["reward_choices"].size(); ++i) {
    record.change("reward_choices", i, use_artifact);
  }
}

// One of them may turn out to be the dragon's: {ok}.
Value let_dragon_swap(RngService& rng, Value& chapter, Value& record) {
  // The first walk gathers the ids and the second writes the answers back by position. This holds
  // only while both walks meet the same rewards in the same order, so a swap may change the id but
  // not the kind.
  Value ids = Value::array();
  for_each_artifact(record, [&](const Value& reward) { ids.push(reward["id"]); });
  if (ids.empty()) return Object{{"ok", true}};
  const Value offered = DragonExplorationBridge::artifact_options(
      chapter, chapter["exploration"], rng, record.text("token") + "/special-artifact", ids);
  if (!offered.flag("ok")) return offered;
  size_t place = 0;
  for_each_artifact(record,
                    [&](Value& reward) { reward.set("id", offered["artifact_ids"][place++]); });
  return offered;
}

}  // namespace

Value SpecialRoomContents::draw(const ContentDB& content, RngService& rng, Value& chapter) {
  const Value exploration = chapter["exploration"];
  const Value node = RoomResolver::_current_room(exploration);
  const std::string token = exploration.text("current_room_instance_id");
  Xoshiro128SS* const stream =
      rng.get_stream(RngService::STREAM_EXPLORATION_ROOM_CONTENT, token + "/special-runtime/v1");
  if (!stream) {
    return refusal("special_room", special_room_texts::kCannotEnter);
  }
  Value record = Object{{"token", token},
                        {"kind", node.text_or("special_room_kind", "reward_room")},
                        {"closed", false},
                        {"mode", ""},
                        {"selected", Value::array()},
                        {"used", Value::array()},
                        {"revision", 0},
                        {"invested", 0},
                        {"taken", 0},
                        {"encounter_id", _encounter(content, exploration)},
                        {"rng_before", stream->snapshot()}};
  // Holds references to the stream and the chapter, so its draws move the one and may change the
  // other.
  Drawing drawing{content, *stream, chapter, node};
  record.set("rewards", drawing.rewards());
  record.set("camp_events", drawing.camp_events());
  // Stays last: how much it draws depends on the room's kind and the prince's knowledge, and
  // earlier on it would shift the other draws.
  record.set("reward_choices", drawing.reward_choices());
  // Taken before the dragon's turn, so the two snapshots enclose just the draws made by Drawing.
  record.set("rng_after", stream->snapshot());
  const Value swapped = let_dragon_swap(rng, chapter, record);
  return swapped.flag("ok") ? Object{{"ok", true}, {"record", record}} : swapped;
}

std::string SpecialRoomContents::_encounter(const ContentDB& content, const Value& exploration) {
  std::vector<std::string> ids;
  for (const auto& [id, node] : exploration["current_floor_graph"]["nodes"].members()) {
    // The dragon's kobold only ever fights in its own room.
    if (node.text("room_kind") == "combat" && !node.has("dragon_floor_key")) {
      ids.push_back(node.text("encounter_id"));
    }
  }
  // Rooms that name no encounter must go first: an empty id would sort before all others and also
  // keep the search of the dungeon below from running.
  std::erase(ids, "");
  const Value dungeon =
      content.get_definition("dungeons", StaminaRules::definition_id(exploration));
  // Only a floor without any encounter looks through the whole dungeon; otherwise the loop has
  // nothing to walk over.
  for (const Value& room_id : ids.empty() ? dungeon["room_ids"] : Value()) {
    const Value room = content.get_definition("rooms", room_id.as_text());
    if (room.text("room_kind") != "combat") continue;
    for (const Value& entry : room["encounter_pool"]) {
      const std::string id = entry.is_text() ? entry.as_text() : entry.text("encounter_id");
      // An entry that is plain text counts as it is; one with fields counts only if its encounter
      // is enabled.
      if (entry.is_text() || content.get_definition("encounters", id).flag("enabled")) {
        ids.push_back(id);
      }
    }
  }
  // The first id in the order of the alphabet, so the answer does not depend on the order in which
  // the rooms are walked.
  return ids.empty() ? "encounter_ch1_wild_wolf_pack_two" : *std::ranges::min_element(ids);
}
