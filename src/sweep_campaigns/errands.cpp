#include "sweep_campaigns/errands.h"

#include "services/documents/chapter_context.h"
#include "services/economy/artifact_shop.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/economy/equipment_selling.h"
#include "services/economy/equipment_shop.h"

namespace {

constexpr int64_t kTooHurt = 30;
constexpr int64_t kSleep = 15;
constexpr int64_t kRoad = 5;  // what each unit of time on the road takes from an errand's worth
constexpr int64_t kRecovery = 11;  // from a trip before a pursuer's evening
constexpr int64_t kMostRoads = 3;  // between two places

// What makes a thing worth its price: it belongs to his way, or it is that much better than what he
// wears.
constexpr int64_t kOwnWay = 400;
constexpr int64_t kMuchBetter = 300;

// The rope that trips the pursuers' horses.
constexpr char kBase[] = "map_ch1_temporary_base";
constexpr int64_t kRopeFromDay = 6;
constexpr int64_t kRopeTime = 10;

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

std::string name_of(int64_t chapter) {
  return "chapter_" + std::to_string(chapter);
}

}  // namespace

Errands::Errands(const ContentDB& content, const Value& run, const Habit& habit, const Taste& taste)
    : content_(content),
      chapter_(run["chapter1"]),
      domain_(ChapterContext::domain(run)),
      prince_(chapter_["prince"]),
      taste_(taste),
      chapter_number_(ChapterContext::chapter_for_state(chapter_)),
      spare_(spare_of(chapter_)),
      wounds_(wounds_of(prince_)),
      is_last_day_(chapter_.integer("day") % 7 == 0),
      lacks_skill_(!taste.first_skill().empty() &&
                   !prince_["learned_skill_ids"].contains(taste.first_skill())),
      lacks_hireling_(habit.has_company && !chapter_["party"]["hireling"].is_object()),
      crossroads_(crossroads_of(content, chapter_number_)),
      from_here_(ways_from(chapter_.text("location_id"))),
      from_crossroads_(ways_from(crossroads_.place)) {
  if (habit.travels && !chapter_.flag("explored_today") && wounds_ <= kTooHurt) {
    consider({crossroads_.place, "", "", crossroads_.time + (is_last_day_ ? kRecovery : 0), 70});
  }
  will_travel_ = best_.worth > 0;
  for (const Value& service : content_.get_definitions("services")) {
    if (service["chapter"] == name_of(chapter_number_)) consider_service(service);
  }
  if (spare_ > 0) consider({EquipmentSelling::sell_location(chapter_), "sale", "", 0, 20});
  if (chapter_number_ == 1 && !chapter_["flags"].flag("first_pursuer_prepared") &&
      chapter_.integer("day") >= kRopeFromDay) {
    consider({kBase, "rope", "", kRopeTime, 65});
  }
}

Errands::Crossroads Errands::crossroads_of(const ContentDB& content, int64_t chapter) {
  for (const Value& dungeon : content.get_definitions("dungeons")) {
    if (dungeon["chapter"] != name_of(chapter)) continue;
    return {dungeon.text("entry_location_id"), dungeon.integer("entry_time_cost")};
  }
  return {"", 0};
}

// What lies on his way comes first. Whatever he does before his trip leaves time for it.
void Errands::consider(Errand errand) {
  const int64_t on_the_road = way(from_here_, errand.place).time;
  int64_t time = on_the_road + errand.time;
  if (will_travel_) {
    time += way(from_crossroads_, errand.place).time + crossroads_.time +
            (is_last_day_ ? kRecovery : 0);
  }
  if (errand.worth > 0) errand.worth = std::max<int64_t>(1, errand.worth - kRoad * on_the_road);
  if (time <= chapter_.integer("time_current") && errand.worth > best_.worth) best_ = errand;
}

void Errands::consider_service(const Value& service) {
  const int64_t limit = service.integer("usage_limit");
  const std::string group = service.text_or("usage_group", service.text("id"));
  if (limit > 0 && chapter_["daily_service_usage"].integer(group) >= limit) return;
  if (service["service_kind"] == "artifact_shop") return consider_artifacts(service);
  if (service["service_kind"] == "equipment_shop") return consider_equipment(service);
  const int64_t discount =
      service["service_kind"] == "hire" ? chapter_["flags"].integer("next_hire_discount") : 0;
  if (service.integer("gold_cost") - discount > gold_at(service.text("location_id"))) return;
  consider({service.text("location_id"), service.text("id"), "", service.integer("time_cost"),
            worth_of(service)});
}

void Errands::consider_artifacts(const Value& service) {
  if (lacks_skill_ || lacks_hireling_) return;
  const std::string& place = service.text("location_id");
  for (const Value& offer : BalanceRevisionRules::daily_offers(chapter_, service, &content_)) {
    if (offer.integer("gold_cost") > gold_at(place) ||
        !ArtifactShop::artifact_offer_availability(content_, chapter_, offer).flag("enabled")) {
      continue;
    }
    const bool is_his = taste_.of(offer.text("artifact_id")) >= kOwnWay;
    consider({place, service.text("id"), offer.text("id"), 0, is_his ? 62 : 60});
  }
}

void Errands::consider_equipment(const Value& service) {
  if (lacks_skill_ || lacks_hireling_) return;
  for (const Value& offer : EquipmentShop::daily_equipment_offers(content_, chapter_)) {
    const std::string& id = offer.text("id");
    if (!EquipmentShop::equipment_offer_availability(content_, chapter_, domain_, id)
             .flag("enabled")) {
      continue;
    }
    const std::string slot = content_.get_definition("equipment", id).text("equipment_slot");
    const std::string worn = prince_["equipment"].text(slot);
    const int64_t worth_of_worn = worn.empty() ? 0 : taste_.of_equipment(worn);
    if (taste_.of_equipment(id) > worth_of_worn + kMuchBetter) {
      consider({service.text("location_id"), service.text("id"), id, 0, 61});
    }
  }
}

// What he has on him when he gets there.
int64_t Errands::gold_at(const std::string& place) const {
  return chapter_.integer("gold") +
         (place == EquipmentSelling::sell_location(chapter_) ? spare_ : 0);
}

// He saves up for what he needs most. In the later weeks he works for it, too.
int64_t Errands::worth_of(const Value& service) const {
  const std::string& kind = service.text("service_kind");
  if (kind == "skill_training") {
    return lacks_skill_ && service["learn_skill_id"] == taste_.first_skill() ? 90 : 0;
  }
  if (kind == "hire") return lacks_hireling_ && !lacks_skill_ ? 80 : 0;
  if (kind == "meal") return lacks_hireling_ || lacks_skill_ ? 0 : 45;
  if (kind == "temporary_work") return lacks_hireling_ && chapter_number_ > 1 ? 40 : 10;
  if (kind == "attribute_training") {
    return service["training_attribute"] == taste_.attribute() ? 60 : 0;
  }
  if (kind != "rest" && kind != "healing") return 0;
  if (wounds_ > kTooHurt + kSleep || (is_last_day_ && wounds_ > 2)) return kind == "rest" ? 76 : 75;
  return kind == "rest" && wounds_ > 10 ? 40 : 0;
}

// Each round knows the places that are one road further.
Errands::Ways Errands::ways_from(const std::string& place) const {
  Ways ways = {{place, {place, 0}}};
  for (int64_t roads = 0; roads < kMostRoads; ++roads) {
    for (const auto& [from, way] : Ways(ways)) {
      for (const Value& road : content_.get_definition("maps", from)["travel_edges"]) {
        const std::string& to = road.text("map_id");
        const int64_t time = way.time + road.integer("time_cost");
        const auto known = ways.find(to);
        if (known != ways.end() && known->second.time <= time) continue;
        ways[to] = {from == place ? to : way.first_place, time};
      }
    }
  }
  return ways;
}

Errands::Way Errands::way(const Ways& ways, const std::string& to) {
  constexpr int64_t kNever = 999;
  const auto known = ways.find(to);
  return known == ways.end() ? Way{"", kNever} : known->second;
}
