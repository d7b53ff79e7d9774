/*
 * Turns the record of a special room into the menu that the player sees. `of` looks up the kind in
 * `kMenus`, lets the function listed there build the rows from a `Room`, adds the way out and then
 * gives each row its id and time cost. A row carries the action, amount, value or reward that
 * `SpecialRoomMenu` later acts on, so its keys are shared with that code and have to be changed in
 * both places. `scene` uses the same lookup for the text.
 */
#include "services/rooms/special_room_rows.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "core/text_format.h"
#include "services/documents/receipt_lines.h"
#include "services/documents/special_room_kinds.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/special_room_exchange.h"
#include "services/rooms/special_room_rewards.h"
#include "services/rooms/special_room_shop.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/player_text.h"

namespace {

using namespace special_room_texts;

constexpr char kGain[] = "text_code_equipment_gained";

std::string text(const char* key, const std::vector<Value>& words = {}) {
  return TextFormat::fill(PlayerText::text(key), words);
}

// Whose menu is written.
struct Room {
  // These are references, so a `Room` must not outlive the values it was made from; `of` builds
  // one for a single call.
  const ContentDB& content;
  const Value& chapter;
  const Value& record;

  std::string label(const Value& reward) const {
    return SpecialRoomRewards::label(content, reward);
  }
  std::string artifact_name(const Value& id) const {
    return ReceiptLines::definition_name(content, "artifacts", id.as_text());
  }
  bool can_pay(int64_t amount) const { return chapter.integer("gold") >= amount; }
};

Value rows_of_well(const Room& room) {
  Value rows = Value::array();
  // An amount that the prince cannot pay keeps its row but is disabled, and
  // `SpecialRoomMenu::choose` refuses a disabled row.
  for (const int64_t amount : {10, 30, 60}) {
    rows.push(Object{{"label", text(kThrowIn, {amount})},
                     {"action", "well_add"},
                     {"amount", amount},
                     {"enabled", room.can_pay(amount)}});
  }
  rows.push(Object{{"label", text(kHaulUp)}, {"action", "well_finish"}});
  return rows;
}

Value rows_of_merchant(const Room& room) {
  Value rows = Value::array();
  // After the barter there is nothing more on offer, and the menu comes down to leaving.
  if (room.record["used"].contains("artifact")) return rows;
  const Value rewards = room.record["rewards"];
  const std::string offer = text(kMerchantOffers, {room.label(rewards["merchant_equipment"]),
                                                   room.label(rewards["merchant_equipment_2"])});
  // An artifact held twice gets one row: the ids `a`, `a`, `b` give two rows. Choosing `a` then
  // takes one copy of it.
  Value seen = Value::array();
  for (const Value& id : room.chapter["inventory"]["artifact_ids"]) {
    if (seen.contains(id)) continue;
    seen.push(id);
    rows.push(Object{{"label", text(kExchange) + room.artifact_name(id)},
                     {"detail", offer},
                     {"action", "merchant"},
                     {"value", "artifact"},
                     {"artifact_id", id}});
  }
  return rows;
}

Value rows_of_sacrifice(const Room& room) {
  Value rows = Value::array();
  for (const int64_t amount : {0, 20, 40, 60}) {
    // The same lookup is used when the gift is granted, so the row names what the amount will
    // bring.
    const Value reward = SpecialRoomRewards::for_sacrifice(room.record, amount);
    rows.push(Object{{"label", amount == 0 ? text(kGiveNothing) : text(kGive, {amount})},
                     {"detail", text(kGain) + room.label(reward)},
                     {"action", "sacrifice"},
                     {"amount", amount},
                     {"enabled", room.can_pay(amount)}});
  }
  return rows;
}

Value rows_of_camp(const Room& room) {
  constexpr const char* kLabels[] = {kFirstTake, kSecondTake, kThirdTake};
  constexpr const char* kWarnings[] = {kFirstWarning, kSecondWarning, kThirdWarning};
  const int64_t taken = room.record.integer("taken");
  // `taken` is an index into the lists used below, so the range has to be checked first. After the
  // third take there is no row.
  if (taken < 0 || taken >= 3) return Value::array();
  return Value::array({Object{
      {"label", text(kLabels[taken])},
      {"detail", text(kTakeDetail, {SpecialRoomRows::CAMP_GOLD[taken], text(kWarnings[taken])})},
      {"action", "camp_take"}}});
}

Value rows_of_chest(const Room& room) {
  Value rows = Value::array();
  for (const Value& reward : room.record["reward_choices"]) {
    // The whole reward travels in the row, and taking it reads it from there. The size is read
    // before the push, so `index` starts at 0.
    rows.push(Object{{"label", text(kChoose) + room.label(reward)},
                     {"action", "reward"},
                     {"index", rows.size()},
                     {"reward", reward}});
  }
  return rows;
}

Value rows_of_market(const Room& room) {
  Value rows = Value::array();
  for (const Value& offer : SpecialRoomShop::snapshot(room.content, room.chapter)["offers"]) {
    // The reason follows the price only where the offer cannot be bought.
    const std::string reason = offer.flag("enabled") ? "" : "；" + offer.text("reason");
    rows.push(Object{{"label", room.artifact_name(offer["artifact_id"])},
                     {"detail", text(kPrice, {offer["gold_cost"], reason})},
                     {"action", "buy"},
                     {"value", offer["id"]},
                     {"artifact_id", offer["artifact_id"]},
                     {"enabled", offer["enabled"]}});
  }
  return rows;
}

Value rows_of_balance(const Room& room) {
  return SpecialRoomExchange::options(room.content, room.chapter, room.record);
}

// What a kind of room says to whoever enters, and what he can do there.
struct Menu {
  std::string_view kind;
  const char* scene;
  Value (*rows)(const Room& room);
};
constexpr Menu kMenus[] = {
    {"balance", kBalance, rows_of_balance},
    {"abyss_well", kWell, rows_of_well},
    {"mysterious_merchant", kMerchant, rows_of_merchant},
    {"unfinished_sacrifice", kSacrifice, rows_of_sacrifice},
    {"tampered_camp", kCamp, rows_of_camp},
    {"black_market", kBlackMarket, rows_of_market},
    {"reward_room", kRewardRoom, rows_of_chest},
};

// Stops the build when a kind that can be entered has no menu or has two. A new kind of that sort
// therefore needs its entry in `kMenus`; one that cannot be entered may be absent.
static_assert(std::ranges::all_of(SpecialRoomKinds::KIND_GROUPS,
                                  [](const SpecialRoomKinds::Kind& kind) {
                                    return !SpecialRoomKinds::can_be_entered(kind.name) ||
                                           std::ranges::count(kMenus, kind.name, &Menu::kind) == 1;
                                  }),
              "every kind of special room that can be entered needs its menu");

const Menu& menu_of(const Value& record) {
  // A kind without a menu gets no rows of its own, so leaving remains as the one choice. The entry
  // is static because a reference to it is returned.
  static constexpr Menu kNone = {"", kStrangeRoom, [](const Room&) { return Value::array(); }};
  const Menu* const found = std::ranges::find(kMenus, record.text("kind"), &Menu::kind);
  return found == std::end(kMenus) ? kNone : *found;
}

// Lets the screen show what a row is about.
void add_item(Value& row) {
  static constexpr std::pair<std::string_view, const char*> kCategories[] = {
      {"equipment", "equipment"}, {"artifact", "artifacts"}, {"passive", "upgrades"}};
  if (row.has("artifact_id")) {
    row.set_all({{"item_category", "artifacts"}, {"item_id", row["artifact_id"]}});
  }
  if (row.text("action") != "reward") return;
  // A reward of a kind not listed, such as `healing`, gets neither an item nor the detail text.
  for (const auto& [kind, category] : kCategories) {
    if (row["reward"].text("kind") != kind) continue;
    row.set_all({{"item_category", category},
                 {"item_id", row["reward"]["id"]},
                 {"detail", text(kOnlyOne)}});
  }
}

}  // namespace

Value SpecialRoomRows::of(const ContentDB& content, const Value& chapter, const Value& record) {
  Value rows = menu_of(record).rows(Room{content, chapter, record});
  // Added before the loop so that leaving gets an id as well; `choose` finds rows by id.
  rows.push(Object{{"label", text(kLeave)}, {"action", "leave"}});
  for (size_t i = 0; i < rows.size(); ++i) {
    Value row = rows[i];
    add_item(row);
    // At revision 4 the third row is `special_4_2`. The next step raises the revision to 5, so ids
    // from the old menu no longer match.
    row.set("id", TextFormat::fill("special_%d_%d", {record["revision"], i}));
    row.set("time_cost", 0);
    // An empty reward means that the draw found nothing. Its row stays in the list but cannot be
    // taken.
    if (row.has("reward") && row["reward"].empty()) row.set("enabled", false);
    rows.set(i, row);
  }
  return rows;
}

std::string SpecialRoomRows::scene(const ContentDB& content, const Value& exploration,
                                   const Value& record) {
  const std::string dungeon =
      ReceiptLines::definition_name(content, "dungeons", StaminaRules::definition_id(exploration));
  return text(kScene, {dungeon, text(menu_of(record).scene)});
}
