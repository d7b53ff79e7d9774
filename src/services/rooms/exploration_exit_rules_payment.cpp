/*
 * Takes the price of a side exit from the prince and writes the receipt for it. `pay` works on
 * copies of the chapter and the expedition: `obstacle` says whether he may leave at all, then
 * `take_price` and `take_offering` take stamina, health, gold or a piece of loot. A refusal at any
 * step answers only the refusal, so a price that is half taken never gets out. At a camp the loot
 * is cut down to the floor's baseline, and after that his equipment and health are put right.
 */
#include <algorithm>
#include <string>

#include "services/builds/runtime_build_resolver.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/exploration_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/rooms/exit_texts.h"
#include "services/rooms/exploration_exit_rules.h"

namespace {

using Rules = ExplorationExitRules;

// What an exit takes from the prince himself. The camp and the rune want his loot instead.
struct Price {
  std::string_view kind;
  int64_t stamina = 0;
  int64_t health_bp = 0;  // of his best health
  int64_t gold = 0;
};
// A kind without a row here costs nothing of his own, because `take_price` then falls back to an
// empty `Price`.
constexpr Price kPrices[] = {
    {.kind = "tunnel", .stamina = Rules::TUNNEL_STAMINA},
    {.kind = "stairs", .stamina = Rules::STAIRS_STAMINA, .health_bp = Rules::STAIRS_HP_BP},
    {.kind = "cliff", .health_bp = Rules::CLIFF_HP_BP},
    {.kind = "caravan", .gold = Rules::CARAVAN_GOLD},
};

// Whether the world waits for something else than the prince's way out.
bool is_world_busy(const Value& chapter) {
  for (const char* open : {"world_level_up", "current_event", "event_battle_context"}) {
    if (chapter[open].is_object()) return true;
  }
  for (const char* due : {"resolution_pending", "arrival_resolution_pending", "pending_day_end"}) {
    if (chapter.flag(due)) return true;
  }
  return !InteractionFeedback::pending(chapter).empty() ||
         chapter["flags"].flag("chapter3_action_lock") ||
         !ActionGateRules::milestone_reason(chapter).empty();
}

// Moves what the prince did not have yet when he came to the floor from one loot to another.
void split_loot(const Value& baseline, Value& kept, Value& lost) {
  // Gold is split by amount: 50 now against 30 at the baseline keeps 30 and loses 20, while 20 now
  // against 30 keeps all 20 and loses 0.
  const int64_t gold = kept.integer("gold");
  kept.set("gold", std::min(gold, baseline.integer("gold")));
  lost.set("gold", gold - kept.integer("gold"));
  const auto split = [&](const char* list, const char* id_field) {
    const auto id_of = [&](const Value& item) { return id_field ? item[id_field] : item; };
    // Each match uses up one entry of `had`, so duplicates are counted: a baseline with one "a"
    // and a loot with two keeps the first and loses the second.
    Value had = Value::array();
    for (const Value& item : baseline[list]) had.push(id_of(item));
    // Read out before the list is emptied, since the loop fills `kept` anew.
    const Value items = kept[list];
    kept.set(list, Value::array());
    for (const Value& item : items) {
      const int64_t place = had.index_of(id_of(item));
      if (place >= 0) had.erase(place);
      (place >= 0 ? kept : lost).push(list, item);
    }
  };
  // Pieces are matched by `instance_id` alone, so one whose other fields have changed since the
  // baseline still counts as the same.
  split("equipment_instances", "instance_id");
  for (const char* bucket : Rules::PENDING_ID_BUCKETS) split(bucket, nullptr);
}

// Whether the prince wears any of these pieces.
bool wears_any(const Value& chapter, const Value& instances) {
  return std::ranges::any_of(instances, [&](const Value& instance) {
    return EquipmentBatchPolicy::is_equipped(chapter, instance.text("instance_id"));
  });
}

// The one piece of loot with that id, which the prince may not wear; null when there is none.
Value find_offering(const Value& chapter, const Value& loot, const std::string& id) {
  // An id that occurs twice is refused like one that is missing, since it wouldn't say which piece
  // to give.
  Value found;
  int count = 0;
  for (const Value& instance : loot["equipment_instances"]) {
    if (instance.text("instance_id") != id) continue;
    found = instance;
    ++count;
  }
  return count == 1 && !EquipmentBatchPolicy::is_equipped(chapter, id) ? found : Value();
}

// Why the prince cannot leave by an exit at all; null when he can.
Value obstacle(const Value& chapter, const Value& exploration, const Value& exit) {
  // The order of the tests decides what the player reads: if he has already paid and an event is
  // open too, he is told that he has paid.
  if (exit.empty() || !ExplorationState::current_room_is_safe(exploration)) {
    return Rules::unavailable(exit_texts::kNoExitHere);
  }
  if (exploration.flag("defeat_pending") || exploration.flag("withdrawal_pending") ||
      exploration["stamina"].flag("exhausted")) {
    return Rules::unavailable(exit_texts::kAlreadyLeaving);
  }
  // This is what stops a second payment; `pay` fills the field in the same copy that holds the
  // reduced stamina and loot.
  if (!exploration["exit_points"].text("paid_node_id").empty()) {
    return Rules::unavailable(exit_texts::kAlreadyPaid);
  }
  if (is_world_busy(chapter)) return Rules::unavailable(exit_texts::kStillBusy);
  // Tested before any price is taken, because a kind without a row in `kPrices` would otherwise
  // pass as free.
  return Rules::is_kind(exit["kind"]) ? Value() : Rules::unavailable(exit_texts::kUnknownExit);
}

// Takes an exit's price from the prince: {ok, stamina, hp, gold}.
Value take_price(const ContentDB& content, const std::string& kind, Value& chapter,
                 Value& exploration) {
  const auto* const found = std::ranges::find(kPrices, kind, &Price::kind);
  const Price price = found == std::end(kPrices) ? Price() : *found;
  if (price.stamina > 0) {
    // Stamina may fall to exactly 0: with 6 left the tunnel can be paid, with 5 it can't.
    const int64_t left = exploration["stamina"].integer("current") - price.stamina;
    if (left < 0) return Rules::unavailable(exit_texts::kNeedsStamina, {price.stamina});
    exploration.set("stamina", "current", left);
  }
  int64_t health = 0;
  if (price.health_bp > 0) {
    const Value build = RuntimeBuildResolver::resolve_prince(content, chapter);
    if (!build.flag("ok")) return build;
    const int64_t full = build["profile"]["final_stats"].integer("max_hp");
    // Rounds up, and takes at least 1. With a best health of 85 the stairs cost (85 * 1000 + 9999)
    // / 10000 = 9, the cliff 17.
    health = std::max<int64_t>(1, (full * price.health_bp + 9999) / 10000);
    // Unlike stamina and gold, health may not reach 0: a price of 17 is refused at 17 health and
    // paid at 18.
    const int64_t left = chapter["prince"].integer("current_hp") - health;
    if (left <= 0) return Rules::unavailable(exit_texts::kNeedsHealth, {health});
    chapter.set("prince", "current_hp", left);
  }
  if (price.gold > 0) {
    // Paid from the chapter's own gold; the gold in `pending_loot` doesn't help here.
    const int64_t left = chapter.integer("gold") - price.gold;
    if (left < 0) return Rules::unavailable(exit_texts::kNeedsGold, {price.gold});
    chapter.set("gold", left);
  }
  return Object{{"ok", true}, {"stamina", price.stamina}, {"hp", health}, {"gold", price.gold}};
}

// Takes a piece of loot for the rune: {ok, offering}.
Value take_offering(const Value& chapter, Value& loot, const std::string& id) {
  if (id.empty()) return Rules::unavailable(exit_texts::kNeedsEquipment);
  const Value offering = find_offering(chapter, loot, id);
  if (offering.is_null()) return Rules::unavailable(exit_texts::kOnePieceNotWorn);
  loot.erase("equipment_instances", loot["equipment_instances"].index_of(offering));
  return Object{{"ok", true}, {"offering", offering}};
}

}  // namespace

// The expedition exists twice, by itself and inside the chapter, so it is put into the chapter
// once before the tests and again after the last change to it.
Value ExplorationExitRules::pay(const ContentDB& content, const Value& chapter_before,
                                const Value& exploration_before, const std::string& offering_id) {
  Value exploration = exploration_before;
  Value chapter = chapter_before;
  chapter.set("exploration", exploration);
  const Value exit = current_exit(exploration);
  const Value refused = obstacle(chapter, exploration, exit);
  if (!refused.is_null()) return refused;
  const std::string kind = exit.text("kind");
  // Changes both copies in place; when it refuses, they are simply dropped.
  const Value price = take_price(content, kind, chapter, exploration);
  if (!price.flag("ok")) return price;
  Value loot = exploration["pending_loot"];
  // Exits other than the rune keep this empty offering, so the receipt has the same fields for
  // every kind.
  Value offered = Object{{"ok", true}, {"offering", Object{}}};
  if (kind == "rune") offered = take_offering(chapter, loot, offering_id);
  if (!offered.flag("ok")) return offered;
  Value lost = ExplorationState::empty_pending_loot();
  if (kind == "camp") split_loot(exploration["exit_points"]["pending_baseline"], loot, lost);

  const Value receipt =
      Object{{"node_id", exit["node_id"]},      {"kind", kind},      {"title", exit["title"]},
             {"stamina", price["stamina"]},     {"hp", price["hp"]}, {"gold", price["gold"]},
             {"offering", offered["offering"]}, {"lost_loot", lost}};
  exploration.set("pending_loot", loot);
  exploration.set("exit_points", "paid_node_id", exit["node_id"]);
  exploration.set("exit_points", "receipt", receipt);
  // Has to come before the camp's steps, because the health rule gets nothing but the chapter and
  // must see the loot as it is now.
  chapter.set("exploration", exploration);
  if (kind == "camp") {
    // Pending pieces can be worn, so a camp may take away something that he has on.
    if (wears_any(chapter, lost["equipment_instances"])) {
      _restore_formal_equipment(chapter, exploration);
    }
    const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, chapter);
    if (!healthy.flag("ok")) return healthy;
    chapter = healthy["chapter1"];
  }
  return Object{
      {"ok", true}, {"chapter1", chapter}, {"exploration", exploration}, {"receipt", receipt}};
}
