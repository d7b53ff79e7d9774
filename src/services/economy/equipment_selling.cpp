/*
 * Sells the prince's equipment for gold, one piece or several. can_sell checks the place and the
 * moment, _sellable_instance checks a piece and prices it, and only then is it removed from a copy
 * of the chapter and the gold added. A refusal therefore never carries a half-changed chapter. The
 * inventory keeps single pieces and a list of their definition ids side by side, and
 * remove_equipment_instance keeps the two in step.
 */
#include "services/economy/equipment_selling.h"

#include <algorithm>
#include <string>
#include <tuple>
#include <vector>

#include "services/campaign/legacy_progress.h"
#include "services/content/balance_settings.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNotOwned[] = "text_code_service_balance_revision_rules_3a7b4bc7e712";
constexpr char kStillInDungeon[] = "text_code_service_balance_revision_rules_8c7f5ff503a1";
constexpr char kWorn[] = "text_code_service_balance_revision_rules_1600cf1b143d";
constexpr char kNotHereOrNow[] = "text_code_service_balance_revision_rules_4fea86b417ef";
constexpr char kNothingChosen[] = "text_code_service_balance_revision_rules_7617a87c0260";
constexpr char kListedTwice[] = "text_code_service_balance_revision_rules_1cc9f36bc728";
constexpr char kNothingSold[] = "text_code_service_balance_revision_rules_1756e2979f54";

// Paid for a rarity that the balance file does not price.
constexpr int64_t kUsualPrice = 3;
constexpr int64_t kHighestPrice = 9;
constexpr char kMarket[] = "map_ch3_market";

// Whether somebody buys here, and the player is free to sell.
bool can_sell(const Value& chapter) {
  const std::string& location = chapter.text("location_id");
  // In the third chapter this lets both the market and the guild buy; elsewhere the two names are
  // the same place.
  return (location == EquipmentSelling::sell_location(chapter) ||
          location == ChapterContext::guild_location(chapter)) &&
         Chapter1State::blocking_reason(chapter).empty();
}

}  // namespace

int64_t EquipmentSelling::sell_price(const Value& instance) {
  const Value prices = BalanceSettings::read()["equipment_sell_prices"];
  const int64_t price = prices.integer(instance.text_or("rarity", "common"), kUsualPrice);
  // Holds whatever the balance file says: a price of 0 becomes 1, one of 12 becomes 9.
  return std::clamp<int64_t>(price, 1, kHighestPrice);
}

std::string EquipmentSelling::sell_location(const Value& chapter) {
  return ChapterContext::chapter_for_state(chapter) == 3 ? kMarket
                                                         : ChapterContext::guild_location(chapter);
}

Value EquipmentSelling::_sellable_instance(const Value& chapter, const std::string& instance_id) {
  const Value instances = chapter["inventory"]["equipment_instances"];
  const auto is_it = [&](const Value& item) { return item.text("instance_id") == instance_id; };
  // An id that occurs twice is refused like a missing one, because a removal by id could not tell
  // which piece was meant.
  if (std::ranges::count_if(instances, is_it) != 1) return refusal(kNotOwned);
  // The count above makes sure that there is a match to dereference.
  const Value item = *std::ranges::find_if(instances, is_it);
  if (item.flag("pending")) return refusal(kStillInDungeon);
  if (EquipmentBatchPolicy::is_equipped(chapter, instance_id)) return refusal(kWorn);
  return Object{{"ok", true}, {"item", item}, {"price", sell_price(item)}};
}

Value EquipmentSelling::sell_equipment(const Value& chapter, const std::string& instance_id) {
  if (!can_sell(chapter)) return refusal(kNotHereOrNow);
  const Value found = _sellable_instance(chapter, instance_id);
  if (!found.flag("ok")) return found;
  Value next = chapter;
  // The removed piece is not needed, as the check has already delivered its price and definition.
  std::ignore = remove_equipment_instance(next, instance_id);
  LegacyProgress::add_gold(next, found.integer("price"));
  return Object{{"ok", true},
                {"chapter1", next},
                {"gold", found["price"]},
                {"definition_id", found["item"]["definition_id"]}};
}

Value EquipmentSelling::sell_equipment_batch(const Value& chapter, const Value& instance_ids) {
  // Every refusal of a batch carries a skipped list, even when no piece was looked at.
  const auto refuse = [](const char* text_key, const Value& skipped) {
    Value refused = refusal(text_key);
    refused.set("skipped", skipped);
    return refused;
  };
  if (!can_sell(chapter)) return refuse(kNotHereOrNow, Value::array());
  if (instance_ids.empty()) return refuse(kNothingChosen, Value::array());
  Value sold = Value::array();
  Value skipped = Value::array();
  std::vector<std::string> taken;
  for (const Value& value : instance_ids) {
    const std::string id = value.to_text();
    // Each id is checked against the unchanged chapter, so without this the list a, b, a would pay
    // for a twice. Asked before the id is noted, or the first mention would count as a repeat.
    const bool is_repeated = std::ranges::count(taken, id) > 0;
    taken.push_back(id);
    const Value found = is_repeated ? refusal(kListedTwice) : _sellable_instance(chapter, id);
    if (!found.flag("ok")) {
      skipped.push(Object{{"id", id}, {"reason", found["error"]}});
      continue;
    }
    sold.push(Object{{"instance_id", id},
                     {"definition_id", found["item"]["definition_id"]},
                     {"rarity", found["item"].text("rarity")},
                     {"price", found["price"]}});
  }
  // The loop goes on after a bad piece so that the player learns of all of them. A single one
  // still stops the whole sale.
  if (!skipped.empty()) return refuse(kNothingSold, skipped);
  Value next = chapter;
  int64_t total = 0;
  // Nothing can be refused from here on: the ids are distinct and each was found exactly once.
  for (const Value& item : sold) {
    std::ignore = remove_equipment_instance(next, item.text("instance_id"));
    total += item.integer("price");
  }
  // Paid as one sum: pieces at 3, 3 and 5 bring a single payment of 11.
  LegacyProgress::add_gold(next, total);
  return Object{{"ok", true},
                {"chapter1", next},
                {"sold", sold},
                {"total_gold", total},
                {"skipped", skipped}};
}

Value EquipmentSelling::remove_equipment_instance(Value& chapter, const std::string& instance_id) {
  // Keeps the list as it was before the erase, so the position and the count below still include
  // the removed piece.
  const Value instances = chapter["inventory"]["equipment_instances"];
  const auto* found = std::ranges::find(instances, instance_id,
                                        [](const Value& item) { return item.text("instance_id"); });
  if (found == instances.end()) return Object{};
  const Value removed = *found;
  chapter.erase("inventory", "equipment_instances", found - instances.begin());
  const Value id = removed["definition_id"];
  // A count of 1 means that only the removed piece was of this kind. With two alike the count is
  // 2, and the definition id stays for the other.
  const bool is_last = std::ranges::count(instances, id, [](const Value& item) {
                         return item["definition_id"];
                       }) == 1;
  const int64_t known_as = chapter["inventory"]["equipment_ids"].index_of(id);
  // The id may be absent from the list, which gives a negative index that must not be erased.
  if (is_last && known_as >= 0) chapter.erase("inventory", "equipment_ids", known_as);
  return removed;
}
