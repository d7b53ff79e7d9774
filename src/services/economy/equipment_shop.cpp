/*
 * Offers common and uncommon equipment from the second chapter on. daily_equipment_offers filters
 * the content and lets BalanceRevisionRules::daily_offers choose for the day;
 * equipment_offer_availability holds one piece against that choice, earlier sales and the prince's
 * gold. commit_purchase hands the piece over and records the sale, but neither checks anything nor
 * takes gold. The availability has to be asked first, and charging gold_cost is left to the
 * caller.
 */
#include "services/economy/equipment_shop.h"

#include <algorithm>

#include "core/is.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/economy/balance_revision_rules.h"
#include "services/text/player_text.h"

namespace {

constexpr char kNotSoldHere[] = "text_code_service_location_service_13b936f9d785";
constexpr char kNotToday[] = "text_code_service_location_service_0c60f8e8598d";
constexpr char kSold[] = "text_code_service_location_service_f1b00bacda30";
constexpr char kTooExpensive[] = "text_code_service_location_service_e55f88c1ebbc";

constexpr int64_t kFriendsPay = 9000;  // basis points, once the gray wolves owe the prince

// A piece without a positive price is left out, so nothing can be had for free.
bool is_sold_in(const Value& item, int64_t chapter) {
  return chapter >= 2 && item.text("chapter") == "chapter_" + std::to_string(chapter) &&
         item.flag("enabled") && Is::one_of(item["rarity"], {"common", "uncommon"}) &&
         item.integer("shop_price") > 0;
}

// From which day on a piece can be there.
int64_t minimum_day(const Value& item, int64_t chapter) {
  // The third chapter reads the day from the piece, the others go by rarity. On day 9 a common
  // piece of the second chapter can appear, an uncommon one not before day 10.
  if (chapter == 3) return item.integer("shop_minimum_day", 15);
  return item.text("rarity") == "uncommon" ? 10 : 8;
}

// Reading and writing a sale both go through this key; if they differed, sold pieces could be
// bought again.
std::string claim_of(const std::string& equipment_id) {
  return "shop/" + equipment_id;
}

Value not_on_offer(const char* reason) {
  return Object{{"enabled", false}, {"reason", PlayerText::text(reason)}};
}

}  // namespace

Value EquipmentShop::daily_equipment_offers(const ContentDB& content, const Value& chapter) {
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  Value offers = Value::array();
  for (const Value& item : content.get_definitions("equipment")) {
    if (!is_sold_in(item, number)) continue;
    offers.push(Object{{"id", item["id"]}, {"minimum_day", minimum_day(item, number)}});
  }
  // The id is part of the roll, so changing it changes what is there on every day.
  const std::string shop_id = "service_ch" + std::to_string(number) + "_equipment_shop";
  return BalanceRevisionRules::daily_offers(chapter, Object{{"id", shop_id}, {"offers", offers}});
}

Value EquipmentShop::equipment_offer_availability(const ContentDB& content, const Value& chapter,
                                                  const Value& domain,
                                                  const std::string& equipment_id) {
  const Value item = content.get_definition("equipment", equipment_id);
  if (domain.empty() || !is_sold_in(item, ChapterContext::chapter_for_state(chapter))) {
    return not_on_offer(kNotSoldHere);
  }
  // Worked out again instead of stored; the stable rolls give the same list the player was shown.
  // Sold pieces keep their place in it, so no other piece moves up.
  const Value offers = daily_equipment_offers(content, chapter);
  if (std::ranges::none_of(offers,
                           [&](const Value& offer) { return offer.text("id") == equipment_id; })) {
    return not_on_offer(kNotToday);
  }
  if (domain["source_claims"].flag(claim_of(equipment_id))) return not_on_offer(kSold);
  const bool is_friend = chapter["series"]["gray_wolf"].text("status") == "rescued";
  // Rounded down in the friend's favour: 45 becomes 405000 / 10000, which is 40.
  const int64_t price = item.integer("shop_price") * (is_friend ? kFriendsPay : 10000) / 10000;
  const bool can_pay = chapter.integer("gold") >= price;
  // A piece that is merely too expensive still tells its price, unlike the refusals above.
  return Object{{"enabled", can_pay},
                {"reason", can_pay ? "" : PlayerText::text(kTooExpensive)},
                {"gold_cost", price},
                {"equipment_id", equipment_id}};
}

void EquipmentShop::commit_purchase(const ContentDB& content, Value& chapter, Value& domain,
                                    const std::string& equipment_id) {
  const Value item = content.get_definition("equipment", equipment_id);
  Value piece = Chapter1State::_equipment_instance("equipment/shop/" + equipment_id, equipment_id,
                                                   item.text("equipment_slot"));
  // Selling needs the rarity on the piece itself: sell_price and EquipmentBatchPolicy::allowed
  // read it there.
  piece.set("rarity", item["rarity"]);
  chapter.push("inventory", "equipment_instances", piece);
  // Each definition id is listed once, however many pieces there are.
  // EquipmentSelling::remove_equipment_instance relies on this when the last piece goes.
  if (!chapter["inventory"]["equipment_ids"].contains(equipment_id)) {
    chapter.push("inventory", "equipment_ids", equipment_id);
  }
  domain.set("source_claims", claim_of(equipment_id), true);
}
