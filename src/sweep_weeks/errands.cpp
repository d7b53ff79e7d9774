/*
 * Finds the one errand most worth doing now. The constructor does all the work: it passes the
 * trip, the services of the chapter, the sale of spare equipment and the rope to consider, which
 * keeps the worthiest that fits into the remaining time. The trip has to go first, because whether
 * it fits decides how much time the others must leave. Afterwards the object only answers from
 * best_, so a changed chapter needs a new object.
 */
#include "sweep_weeks/errands.h"

#include <algorithm>

#include "services/economy/artifact_shop.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/economy/equipment_selling.h"

namespace {

constexpr char kCrossroads[] = "map_ch1_wilderness_depths";  // where all trips begin
constexpr int64_t kTripTime = 10;
constexpr int64_t kTooHurt = 30;
constexpr int64_t kSleep = 15;
constexpr int64_t kRoad = 5;  // what each unit of time on the road takes from an errand's worth
constexpr int64_t kLastDay = 7;
constexpr int64_t kRecovery = 11;  // from a trip before the last evening

// The rope that trips the pursuers' horses.
constexpr char kRope[] = "event_ch1_base_last_jar";
constexpr char kBase[] = "map_ch1_temporary_base";
constexpr int64_t kRopeFromDay = 6;
constexpr int64_t kRopeTime = 10;

// The division rounds down, so the wound rounds up: 30 of 80 points give 100 - 37 = 63. A maximum
// of 0 counts as 1, which avoids a division by zero.
int64_t wounds_of(const Value& prince) {
  return 100 - 100 * prince.integer("current_hp") / std::max<int64_t>(1, prince.integer("max_hp"));
}

int64_t spare_of(const Value& chapter) {
  int64_t gold = 0;
  for (const Value& piece : chapter["inventory"]["equipment_instances"]) {
    const bool is_worn = EquipmentBatchPolicy::is_equipped(chapter, piece.text("instance_id"));
    gold += is_worn ? 0 : EquipmentSelling::sell_price(piece);
  }
  return gold;
}

}  // namespace

Errands::Errands(const ContentDB& content, const Value& chapter, const Habit& habit,
                 const Taste& taste)
    : content_(content),
      chapter_(chapter),
      prince_(chapter["prince"]),
      taste_(taste),
      here_(chapter.text("location_id")),
      spare_(spare_of(chapter)),
      wounds_(wounds_of(prince_)),
      trip_time_(chapter.integer("day") == kLastDay ? kTripTime + kRecovery : kTripTime),
      lacks_skill_(!taste.first_skill().empty() &&
                   !prince_["learned_skill_ids"].contains(taste.first_skill())),
      lacks_hireling_(habit.has_company && !chapter["party"]["hireling"].is_object()) {
  if (habit.travels && !chapter.flag("explored_today") && wounds_ <= kTooHurt) {
    consider({kCrossroads, "", "", trip_time_, 70});
  }
  // Only the trip has been considered so far, so a worth above 0 means that it fits into the day.
  // Otherwise the errands below need not leave time for it.
  will_travel_ = best_.worth > 0;
  for (const Value& service : content_.get_definitions("services")) {
    if (service["chapter"] == "chapter_1") consider_service(service);
  }
  if (spare_ > 0) consider({EquipmentSelling::sell_location(chapter), "sale", "", 0, 20});
  if (!chapter["flags"].flag("first_pursuer_prepared") && chapter.integer("day") >= kRopeFromDay) {
    consider({kBase, kRope, "", kRopeTime, 65});
  }
}

// What lies on his way comes first. Whatever he does before his trip leaves time for it.
void Errands::consider(Errand errand) {
  const int64_t on_the_road = way(here_, errand.place).time;
  int64_t time = on_the_road + errand.time;
  // With 3 units to a service, 5 in it, 4 on to the crossroads and 10 for the trip, an errand
  // needs 22.
  if (will_travel_) time += way(errand.place, kCrossroads).time + trip_time_;
  // The lower bound of 1 keeps a far errand above doing nothing: work worth 10 at a distance of 3
  // would come to 10 - 15, and counts as 1. A worth of 0 stays 0 and never replaces best_.
  if (errand.worth > 0) errand.worth = std::max<int64_t>(1, errand.worth - kRoad * on_the_road);
  // On a tie the errand that was considered first stays.
  if (time <= chapter_.integer("time_current") && errand.worth > best_.worth) best_ = errand;
}

void Errands::consider_service(const Value& service) {
  // Services of one group share their count of uses, and one without a group counts under its own
  // id. A limit of 0 means no limit.
  const int64_t limit = service.integer("usage_limit");
  const std::string group = service.text_or("usage_group", service.text("id"));
  if (limit > 0 && chapter_["daily_service_usage"].integer(group) >= limit) return;
  if (service["service_kind"] == "artifact_shop") return consider_shop(service);
  const int64_t discount =
      service["service_kind"] == "hire" ? chapter_["flags"].integer("next_hire_discount") : 0;
  if (service.integer("gold_cost") - discount > gold_at(service["location_id"])) return;
  consider({service.text("location_id"), service.text("id"), "", service.integer("time_cost"),
            worth_of(service)});
}

void Errands::consider_shop(const Value& service) {
  if (lacks_skill_ || lacks_hireling_) return;
  // The offers of a shop all have the same worth, so the first that is enabled and that he can pay
  // for stays.
  for (const Value& offer : BalanceRevisionRules::daily_offers(chapter_, service, &content_)) {
    if (offer.integer("gold_cost") <= gold_at(service["location_id"]) &&
        ArtifactShop::artifact_offer_availability(content_, chapter_, offer).flag("enabled")) {
      consider({service.text("location_id"), service.text("id"), offer.text("id"), 0, 60});
    }
  }
}

// What he has on him when he gets there.
int64_t Errands::gold_at(const Value& place) const {
  return chapter_.integer("gold") +
         (place == EquipmentSelling::sell_location(chapter_) ? spare_ : 0);
}

// He saves up for what he needs most.
int64_t Errands::worth_of(const Value& service) const {
  const std::string& kind = service.text("service_kind");
  if (kind == "skill_training") {
    return lacks_skill_ && service["learn_skill_id"] == taste_.first_skill() ? 90 : 0;
  }
  if (kind == "hire") return lacks_hireling_ && !lacks_skill_ ? 80 : 0;
  if (kind == "meal") return lacks_hireling_ || lacks_skill_ ? 0 : 45;
  if (kind == "temporary_work") return 10;
  if (kind == "attribute_training") {
    return service["training_attribute"] == taste_.attribute() ? 60 : 0;
  }
  if (kind != "rest" && kind != "healing") return 0;
  const bool is_last_day = chapter_.integer("day") == kLastDay;
  // Above 45 wounds, or above 2 on the last day, recovery beats the 70 of a trip before the road
  // is taken off, and rest beats healing by one.
  if (wounds_ > kTooHurt + kSleep || (is_last_day && wounds_ > 2)) return kind == "rest" ? 76 : 75;
  return kind == "rest" && wounds_ > 10 ? 40 : 0;
}

// Nowhere is further than two roads.
Errands::Way Errands::way(const std::string& from, const std::string& to) const {
  if (from == to) return {to, 0};
  // Longer than the whole of time_max, so no errand fits at a place out of reach while
  // time_current stays within time_max.
  Way shortest = {"", chapter_.integer("time_max") + 1};
  for (const Value& road : content_.get_definition("maps", from)["travel_edges"]) {
    const int64_t time = road.integer("time_cost");
    // A direct road is taken even where a detour would be shorter.
    if (road["map_id"] == to) return {to, time};
    for (const Value& next : content_.get_definition("maps", road.text("map_id"))["travel_edges"]) {
      const int64_t both = time + next.integer("time_cost");
      if (next["map_id"] == to && both < shortest.time) shortest = {road.text("map_id"), both};
    }
  }
  return shortest;
}
