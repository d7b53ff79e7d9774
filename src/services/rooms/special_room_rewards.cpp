/*
 * Draws the rewards of special rooms, names them for the player and hands them over. The drawing
 * functions filter the content by such things as chapter, floor and what is owned, then take one
 * id with a random stream and return a small object, empty when no candidate is left. `grant`
 * checks such an object again through `reason_against`, because the chapter may have changed since
 * the draw, and writes it to the pending loot or the prince. `can_grant` asks the same function,
 * so the two agree.
 */
#include "services/rooms/special_room_rewards.h"

#include <algorithm>

#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/documents/chapter_context.h"
#include "services/documents/receipt_lines.h"
#include "services/documents/stamina_rules.h"
#include "services/economy/artifact_acquisition_rules.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"
#include "sim/rules/bounded_integer.h"

namespace {

using namespace special_room_texts;

// Rarest first. `equipment` starts at the rarity asked for and moves to the right, so the order
// decides what replaces an exhausted rarity.
constexpr std::string_view kRarities[] = {"rare", "uncommon", "common"};

// Collects the ids of equipment that can turn up in this chapter at the current floor. An empty
// slot means any slot, and a piece without a minimum floor counts as floor 1. A piece is left out
// if `initial` is its sole pool; one listed in `initial` and another pool stays.
Value equipment_pool(const ContentDB& content, const Value& chapter, std::string_view rarity,
                     const std::string& slot) {
  const std::string home = "chapter_" + std::to_string(ChapterContext::chapter_for_state(chapter));
  const int64_t floor = chapter["exploration"].integer("current_floor", 1);
  const Value only_at_first = Value::array({"initial"});
  Value pool = Value::array();
  for (const Value& piece : content.get_definitions("equipment")) {
    if (piece.text("coverage") == "formal" && piece.flag("enabled") &&
        piece.text("rarity") == rarity && piece.text("chapter") == home &&
        (slot.empty() || piece.text("equipment_slot") == slot) && !piece.flag("endpoint_only") &&
        piece.integer("acquisition_minimum_floor", 1) <= floor &&
        piece["acquisition_pools"] != only_at_first) {
      pool.push(piece["id"]);
    }
  }
  return pool;
}

// Artifacts of tier `c` can be had again, while one of another tier drops out once it is owned.
// `reason_against` keeps the same rule when the artifact is handed over.
bool can_be_had(const Value& artifact, const Value& chapter) {
  const bool is_owned = ArtifactAcquisitionRules::owned_count(chapter, artifact.text("id")) > 0;
  return !artifact.flag("quest_only") && artifact.text("coverage") == "formal" &&
         artifact.flag("enabled") && artifact.text("acquisition_status") != "lab_only" &&
         ChapterContext::definition_available(artifact, chapter) &&
         (!is_owned || artifact.text("acquisition_tier") == "c");
}

// The passives that the dungeon's master guards, or all of that sort where it has none.
Value endpoint_pool(const ContentDB& content, const Value& chapter) {
  const Value pool = content.get_definition(
      "dungeons", StaminaRules::definition_id(chapter["exploration"]))["endpoint_passive_pool"];
  if (!pool.empty()) return pool;
  Value all = Value::array();
  for (const Value& upgrade : content.get_definitions("upgrades")) {
    if (upgrade.text("source_kind") == "endpoint_passive" && upgrade.text("coverage") == "formal" &&
        upgrade.flag("enabled") && ChapterContext::definition_available(upgrade, chapter)) {
      all.push(upgrade["id"]);
    }
  }
  return all;
}

// The check for an empty list comes before the draw, so the stream is not advanced then and the
// bound is at least 1.
Value draw_one(Xoshiro128SS& stream, const char* kind, const Value& ids) {
  if (ids.empty()) return Object{};
  return Object{{"kind", kind}, {"id", ids[stream.next_bounded(static_cast<int64_t>(ids.size()))]}};
}

// Why a reward cannot be given, as the key of a text, or null.
const char* reason_against(const ContentDB& content, const Value& chapter, const Value& reward) {
  const std::string kind = reward.text("kind");
  const std::string id = reward.text("id");
  if (reward.empty()) return kNoReward;
  if (kind == "gold") return nullptr;
  if (kind == "equipment") {
    return content.get_definition("equipment", id).empty() ? kNoSuchEquipment : nullptr;
  }
  if (kind == "artifact") {
    const Value artifact = content.get_definition("artifacts", id);
    const bool is_taken = artifact.text("acquisition_tier") != "c" &&
                          ArtifactAcquisitionRules::owned_count(chapter, id) > 0;
    return artifact.empty() || is_taken ? kNoSuchArtifact : nullptr;
  }
  // `healing` and `passive` end here as unknown; the menu applies those two itself and does not
  // send them to `grant`.
  if (kind != "endpoint") return kUnknownReward;
  return chapter["prince"]["endpoint_passive_ids"].contains(id) ? kPassiveKnown : nullptr;
}

Value instance_of(const ContentDB& content, const Value& reward, const std::string& token) {
  const Value definition = content.get_definition("equipment", reward.text("id"));
  Value instance = Object{{"instance_id", "equipment/special/" + token},
                          {"definition_id", reward["id"]},
                          {"equipment_slot", definition["equipment_slot"]},
                          {"rarity", definition["rarity"]},
                          {"pending", true}};
  // The field is written only for an enhancement above 0, so a plain piece has none.
  if (reward.integer("special_enhancement") > 0) {
    instance.set("special_enhancement", reward["special_enhancement"]);
  }
  return instance;
}

}  // namespace

Value SpecialRoomRewards::equipment(const ContentDB& content, Xoshiro128SS& stream,
                                    const Value& chapter, const std::string& rarity,
                                    const std::string& slot) {
  // Asked for `rare` when no rare piece fits, this tries `uncommon` and then `common`; it does not
  // climb to a rarer grade. A rarity that is not in the list leaves the pool empty, and the result
  // is an empty object.
  const auto* grade = std::ranges::find(kRarities, rarity);
  Value pool;
  while (pool.empty() && grade != std::end(kRarities)) {
    pool = equipment_pool(content, chapter, *grade++, slot);
  }
  return draw_one(stream, "equipment", pool);
}

Value SpecialRoomRewards::artifact(const ContentDB& content, Xoshiro128SS& stream,
                                   const Value& chapter, const Value& tiers) {
  // Ids and weights must grow in step, since the index drawn from the weights is used on the ids.
  Value ids = Value::array();
  Value weights = Value::array();
  for (const Value& artifact : content.get_definitions("artifacts")) {
    if (!tiers.contains(artifact["acquisition_tier"]) || !can_be_had(artifact, chapter)) continue;
    ids.push(artifact["id"]);
    weights.push(ArtifactAcquisitionRules::weight_for_definition(
        artifact, ArtifactAcquisitionRules::owned_count(chapter, artifact.text("id"))));
  }
  if (ids.empty()) return Object{};
  return Object{{"kind", "artifact"}, {"id", ids[stream.weighted_index(weights)]}};
}

Value SpecialRoomRewards::endpoint(const ContentDB& content, Xoshiro128SS& stream,
                                   const Value& chapter) {
  const Value known = chapter["prince"]["endpoint_passive_ids"];
  Value ids = Value::array();
  for (const Value& id : endpoint_pool(content, chapter)) {
    const Value upgrade = content.get_definition("upgrades", id.as_text());
    if (!known.contains(id) && !upgrade.flag("quest_only")) ids.push(id);
  }
  // Sorting fixes the order before the draw, so the same stream state gives the same passive
  // however the pool was listed.
  SortedIds::sort(ids);
  return draw_one(stream, "endpoint", ids);
}

Value SpecialRoomRewards::for_sacrifice(const Value& record, int64_t gold) {
  constexpr int64_t kStep = 20;  // from one gift to the next
  // Whole division turns the gold into a place: 0, 20, 40 and 60 give `sacrifice_0` to
  // `sacrifice_3`, and 50 would give `sacrifice_2`.
  return record["rewards"]["sacrifice_" + std::to_string(gold / kStep)];
}

std::string SpecialRoomRewards::label(const ContentDB& content, const Value& reward) {
  const std::string kind = reward.text("kind");
  if (reward.empty()) return PlayerText::text(kNothing);
  if (kind == "gold") return TextFormat::fill(PlayerText::text(kSomeGold), {reward["amount"]});
  if (kind == "healing") return PlayerText::text(kHealing);
  // A kind that is not named here is looked up as equipment, so a new kind of reward needs its own
  // branch.
  const char* const category = kind == "artifact"                        ? "artifacts"
                               : kind == "endpoint" || kind == "passive" ? "upgrades"
                                                                         : "equipment";
  const std::string name = ReceiptLines::definition_name(content, category, reward.text("id"));
  const int64_t enhancement = reward.integer("special_enhancement");
  return enhancement > 0 ? name + " +" + std::to_string(enhancement) : name;
}

Value SpecialRoomRewards::grant(const ContentDB& content, Value& chapter, const Value& reward,
                                const std::string& token) {
  // Nothing is written before this check passes, so a refused reward leaves the chapter as it was.
  if (const char* refused = reason_against(content, chapter, reward)) {
    return refusal(refused);
  }
  const std::string kind = reward.text("kind");
  const Value id = reward["id"];
  const auto add_id = [&](Value& ids) { SortedIds::add(ids, id); };
  // An endpoint passive is the prince's at once, and its feedback has `pending` false. Gold,
  // equipment and artifacts wait in the pending loot. The token is used for equipment alone.
  if (kind == "endpoint") {
    chapter.change("prince", "endpoint_passive_ids", add_id);
  } else {
    chapter.change("exploration", "pending_loot", [&](Value& loot) {
      if (kind == "gold") {
        loot.set("gold", BoundedInteger::add(loot.integer("gold"), reward.integer("amount")));
      } else if (kind == "equipment") {
        loot.push("equipment_instances", instance_of(content, reward, token));
      } else {
        loot.change("artifact_ids", add_id);
      }
    });
  }
  chapter.push("exploration", "reward_feedback",
               Object{{"kind", kind},
                      {"id", id.as_text()},
                      {"amount", reward.integer("amount")},
                      {"source", "special_room"},
                      {"pending", kind != "endpoint"}});
  return Object{{"ok", true}};
}

bool SpecialRoomRewards::can_grant(const ContentDB& content, const Value& chapter,
                                   const Value& reward) {
  return reason_against(content, chapter, reward) == nullptr;
}

Value SpecialRoomRewards::passive_dependencies(const ContentDB& content, const Value& chapter,
                                               const Value& upgrade_ids) {
  Value ids = upgrade_ids;
  const std::vector<std::string> owned = chapter["prince"]["upgrade_levels"].names();
  // Repeats until a pass adds nothing, because an upgrade may come up before the one it rests on.
  // Say `a` is given, `c` requires `b` and `b` requires `a`, and the prince's list runs `c`, `b`:
  // the first pass adds `b`, the second adds `c`, and the third finds nothing and ends the loop.
  // An empty input ends it at once.
  for (size_t before = 0; before != ids.size();) {
    before = ids.size();
    for (const std::string& id : owned) {
      const Value required = content.get_definition("upgrades", id)["required_upgrade_id"];
      if (!ids.contains(id) && !required.as_text().empty() && ids.contains(required)) ids.push(id);
    }
  }
  SortedIds::sort(ids);
  return ids;
}
