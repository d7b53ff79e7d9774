/*
 * Runs the artifact shop of a black market room. `create` stocks a shelf for the room on the first
 * visit, `snapshot` shows its offers with their present availability, and `purchase` buys one of
 * them. Each step tests anew that the market is open and that a service backs it. The chapter
 * passed in is never changed: `create` and `purchase` work on a copy and hand it back as
 * `chapter1`, so the caller has to store it to make the result last.
 */
#include "services/rooms/special_room_shop.h"

#include <algorithm>

#include "core/failure.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/economy/artifact_shop.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/service_conditions.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/player_text.h"
#include "sim/rules/rule_interpreter.h"

namespace {

using namespace special_room_texts;

// All refusals made here share this one code, so only the message tells them apart.
Value _failure(const std::string& message) {
  return failure("special_shop_unavailable", message);
}

// Whether the world lets the prince do what he likes.
bool is_undisturbed(const Value& chapter) {
  // A single pending matter is enough to close the shop, be it feedback, a level-up, the end of
  // the day, an open resolution, an event, its battle or a milestone.
  return InteractionFeedback::pending(chapter).empty() && !chapter["world_level_up"].is_object() &&
         !chapter.flag("pending_day_end") && !chapter.flag("resolution_pending") &&
         !chapter.flag("arrival_resolution_pending") && !chapter["current_event"].is_object() &&
         !chapter["event_battle_context"].is_object() &&
         ActionGateRules::milestone_reason(chapter).empty();
}

// Services that name the same group share one daily count; a service without a group is counted
// under its own id.
std::string usage_group(const Value& service) {
  return service.text_or("usage_group", service.text("id"));
}

// Shelves are kept by room instance, so each market has its own stock.
Value shelf_of(const Value& chapter) {
  const Value exploration = chapter["exploration"];
  return exploration["special_rooms"]["shops"][exploration.text("current_room_instance_id")];
}

}  // namespace

// The room must be current and active at once, be a black market in the floor's graph, and have
// its menu waiting for a choice. Any battle, defeat, withdrawal or blocking choice closes it.
bool SpecialRoomShop::is_open(const Value& chapter) {
  const Value exploration = chapter["exploration"];
  const std::string room = exploration.text("current_room_instance_id");
  const Value menu = exploration["room_resolution"];
  return exploration.flag("exploration_active") && !room.empty() &&
         exploration["special_rooms"].text("active_node_id") == room &&
         exploration["current_floor_graph"]["nodes"][room].text("special_room_kind") ==
             "black_market" &&
         menu.flag("special_room") && menu.text("status") == "awaiting_choice" &&
         !exploration["blocking_choice"].is_object() &&
         exploration.text("active_battle_session_id").empty() &&
         !exploration.flag("defeat_pending") && !exploration.flag("withdrawal_pending") &&
         is_undisturbed(chapter);
}

Value SpecialRoomShop::create(const ContentDB& content, const Value& chapter) {
  if (!is_open(chapter)) return _failure(PlayerText::text(kMarketClosed));
  const Value service = _service(content, chapter);
  if (service.empty()) return _failure(PlayerText::text(kNoGoods));
  Value next = chapter;
  // Offers are made only when the room has no shelf yet, so opening the shop again shows the same
  // goods. Day and service are noted with them, because `snapshot` compares both.
  if (!shelf_of(chapter).is_object()) {
    next.set("exploration", "special_rooms", "shops",
             chapter["exploration"].text("current_room_instance_id"),
             Object{{"day", chapter["day"]},
                    {"service_id", service["id"]},
                    {"offers", BalanceRevisionRules::daily_offers(chapter, service, &content)}});
  }
  Value answer = snapshot(content, next);
  if (answer.flag("ok")) answer.set("chapter1", next);
  return answer;
}

Value SpecialRoomShop::snapshot(const ContentDB& content, const Value& chapter) {
  if (!is_open(chapter)) return _failure(PlayerText::text(kMarketClosed));
  const Value service = _service(content, chapter);
  const Value shelf = shelf_of(chapter);
  // A shelf holds only for the day and the service it was stocked for. One from the day before is
  // refused, even if the market itself is open.
  if (service.empty() || shelf["service_id"] != service["id"] || shelf["day"] != chapter["day"]) {
    return _failure(PlayerText::text(kNoGoods));
  }
  Value offers = Value::array();
  for (Value offer : shelf["offers"]) {
    // Availability is worked out against the present chapter on each call and put on copies of the
    // offers. The stored shelf stays as it was stocked.
    const Value state = ArtifactShop::artifact_offer_availability(content, chapter, offer);
    offer.set_all({{"enabled", state["enabled"]}, {"reason", state["reason"]}});
    offers.push(offer);
  }
  return Object{{"ok", true}, {"shop", shelf}, {"offers", offers}};
}

Value SpecialRoomShop::purchase(const ContentDB& content, const Value& chapter,
                                const std::string& offer_id) {
  // Going through `snapshot` repeats the tests for market, shelf and availability, so an offer
  // that was shown earlier is judged by the chapter as it is now.
  const Value shown = snapshot(content, chapter);
  if (!shown.flag("ok")) return shown;
  Value offer;
  for (const Value& candidate : shown["offers"]) {
    if (candidate.text("id") == offer_id) offer = candidate;
  }
  if (offer.is_null()) return _failure(PlayerText::text(kNoSuchOffer));
  if (!offer.flag("enabled")) return _failure(offer.text("reason"));
  Value next = chapter;
  // The price is taken from the copy before the purchase is committed. If the commit fails, the
  // copy is dropped and the caller's chapter keeps its gold.
  next.set("gold", chapter.integer("gold") - offer.integer("gold_cost"));
  const Value bought = ArtifactShop::commit_artifact_purchase(content, next, offer, true);
  if (!bought.flag("ok")) return bought;
  next = bought["chapter1"];
  // Looked up in the chapter from before the purchase, while the count goes into the new one. With
  // a limit of 1 the count rises from 0 to 1, and the next lookup then finds no service. Services
  // without a limit are not counted.
  const Value service = _service(content, chapter);
  if (service.integer("usage_limit") > 0) {
    const std::string group = usage_group(service);
    next.set("daily_service_usage", group, next["daily_service_usage"].integer(group) + 1);
  }
  next.set("diagnostic", "last_operation", service["id"]);
  return Object{{"ok", true},
                {"chapter1", next},
                {"artifact_id", offer["artifact_id"]},
                {"charged_gold", offer["gold_cost"]},
                {"charged_time", 0}};
}

// The id follows the chapter number: chapter 1 has a name of its own, and chapter 2 gives
// "service_ch2_artifact_shop". An empty object means that no service can be used now.
Value SpecialRoomShop::_service(const ContentDB& content, const Value& chapter) {
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  const Value service = content.get_definition(
      "services", number == 1 ? "service_ch1_guild_artifact_shop"
                              : "service_ch" + std::to_string(number) + "_artifact_shop");
  const int64_t limit = service.integer("usage_limit");
  // The service itself must cost neither time nor gold, as `purchase` charges only the offer's
  // price and reports zero time.
  if (service.text("coverage") != "formal" || service.text("service_kind") != "artifact_shop" ||
      !ChapterContext::definition_available(service, chapter) ||
      service.integer("time_cost") != 0 || service.integer("gold_cost") != 0 ||
      (limit > 0 && chapter["daily_service_usage"].integer(usage_group(service)) >= limit)) {
    return Object{};
  }
  const Value context = ServiceConditions::context(chapter);
  const bool is_willing =
      std::ranges::all_of(service["availability_conditions"], [&](const Value& condition) {
        // A condition that cannot be evaluated counts as not met. An empty list of conditions lets
        // the service through.
        const RuleResult result = RuleInterpreter::evaluate_condition(condition, context);
        return result.ok && result.value.as_bool();
      });
  return is_willing ? service : Object{};
}
