/*
 * Carries out one use of a service and answers with the changed chapter and what was charged.
 * LocationService::apply lets availability() judge first, then hands its price to a ServiceUse,
 * which works on its own chapter and domain. The service's kind picks a row of kKinds: its prepare
 * step, if there is one, can still refuse and may set the price, then time and gold are taken, and
 * its perform step makes the change. The choice, the growing attribute and the earlier stats pass
 * between these steps in the object's fields.
 */
#include <algorithm>
#include <utility>

#include "core/failure.h"
#include "core/is.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/formation.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/chapter_context.h"
#include "services/documents/fighters.h"
#include "services/economy/artifact_shop.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/day_time_service.h"
#include "services/economy/equipment_shop.h"
#include "services/rooms/event_resolver.h"
#include "services/text/refusal.h"
#include "services/world/cook_meal_rules.h"
#include "services/world/location_service.h"

namespace {

constexpr char kNotOffered[] = "text_code_service_location_service_3890f1fe4bdb";
constexpr char kNoStreams[] = "text_code_service_location_service_1e01dba41e38";
constexpr char kPrince[] = "unit_ch1_prince";

// One use of a service. Its functions answer a failure or {ok}; what they change counts only when
// all have gone well.
class ServiceUse {
 public:
  ServiceUse(const ContentDB& content, const Value& chapter, const std::string& service_id,
             const std::string& option_id, RngService& rng, const Value& domain)
      : content_(content),
        service_(content.get_definition("services", service_id)),
        option_id_(option_id),
        rng_(rng),
        chapter_(chapter),
        domain_(domain) {}

  // Takes the price that availability() has worked out. Each step may end the use with its own
  // failure, and the changed chapter reaches the caller only through answer().
  Value run(int64_t time, int64_t gold) {
    gold_ = gold;
    const Kind* const kind = std::ranges::find(kKinds, service_.text("service_kind"), &Kind::name);
    if (kind == std::end(kKinds)) {
      return failure("service_not_implemented", "service has no Phase 4 implementation");
    }
    // Runs before any payment, because the shops replace gold_ here and a refusal must cost
    // nothing.
    if (kind->prepare) {
      const Value prepared = (this->*kind->prepare)();
      if (!prepared.flag("ok")) return prepared;
    }
    const Value paid = DayTimeService::spend_time(chapter_, time);
    if (!paid.flag("ok")) return paid;
    // Spending time returns a new chapter, so later steps must build on this one or the time would
    // be lost.
    chapter_ = paid["chapter1"];
    // Uses gold_ and not the parameter, since a shop's prepare step may have changed it.
    chapter_.set("gold", chapter_.integer("gold") - gold_);
    const Value done = (this->*kind->perform)();
    if (!done.flag("ok")) return done;
    count();
    return answer(time);
  }

 private:
  // Ties a service_kind to its two steps. A null prepare means that nothing is left to check
  // before paying.
  struct Kind {
    std::string_view name;
    Value (ServiceUse::*prepare)();
    Value (ServiceUse::*perform)();
  };
  static const Kind kKinds[12];

  static Value done() { return Object{{"ok", true}}; }

  // What can still refuse before anything is paid.

  Value choose_equipment() {
    // The offer is checked by its id alone; buy_equipment() uses the same id, so choice_ stays
    // empty here.
    const Value offer =
        EquipmentShop::equipment_offer_availability(content_, chapter_, domain_, option_id_);
    if (!offer.flag("enabled")) return failure("shop_offer_unavailable", offer.text("reason"));
    // From here on the offer's price is what run() takes and answer() reports.
    gold_ = offer.integer("gold_cost");
    return done();
  }
  Value choose_artifact() {
    const Value offers = BalanceRevisionRules::daily_offers(chapter_, service_, &content_);
    // Kept for buy_artifact(), which needs the whole offer and not just its id.
    choice_ = find(offers);
    if (choice_.empty()) return refusal("invalid_shop_offer", kNotOffered);
    const Value offer = ArtifactShop::artifact_offer_availability(content_, chapter_, choice_);
    if (!offer.flag("enabled")) return failure("shop_offer_unavailable", offer.text("reason"));
    gold_ = choice_.integer("gold_cost");
    return done();
  }
  Value choose_purification() {
    // The option decides the crystal's fate, its reward and the artifact, so it must be known
    // before the costs are taken.
    choice_ = find(service_["options"]);
    if (choice_.empty()) {
      return failure("choice_required",
                     "select a saved purification outcome before charging its costs");
    }
    const Value option = LocationService::option_availability(chapter_, choice_);
    return option.flag("enabled") ? done()
                                  : failure("artifact_already_owned", option.text("reason"));
  }
  Value order_meal() {
    // A meal without a pool draws nothing and leaves attribute_ empty; eat() then heals, and
    // answer() adds no receipt.
    if (service_["random_attribute_pool"].empty()) return done();
    const Value meal = CookMealRules::preview(service_, chapter_, rng_);
    if (!meal.flag("ok")) return meal;
    // Moves the generator on to the state after this draw, so that the next draw doesn't repeat
    // it.
    if (rng_.import_state(meal["rng_after"]) != RngService::Status::kOk) {
      return refusal("rng_unavailable", kNoStreams);
    }
    return begin_growth(meal.text("attribute"));
  }
  Value begin_training() {
    const std::string& attribute = service_.text("training_attribute");
    // Only the known attribute keys may pass, because grow() uses the name as a key in the
    // prince's record.
    return Is::one_of(attribute, EventResolver::ATTRIBUTE_KEYS)
               ? begin_growth(attribute)
               : failure("invalid_training", "unknown training attribute");
  }
  // Remembers what the prince was like before.
  Value begin_growth(const std::string& attribute) {
    attribute_ = attribute;
    // Must happen in the prepare step: once train() or eat() has run, the old stats can't be had
    // for the receipt. The result also serves as the step's answer, so a prince who can't be
    // resolved ends the use unpaid.
    const Value resolved = RuntimeBuildResolver::resolve_prince(content_, chapter_);
    before_ = resolved["profile"]["final_stats"];
    return resolved;
  }

  // What the services do.

  Value heal() {
    // The share is in ten-thousandths of max_hp, rounded down and capped at max_hp. With max_hp 90
    // and a share of 2500 it adds 22, so 50 becomes 72 and 80 becomes 90.
    const auto healed = [](Value one, int64_t share) {
      const int64_t max_hp = one.integer("max_hp");
      one.set("current_hp", std::min(max_hp, one.integer("current_hp") + max_hp * share / 10000));
      return one;
    };
    chapter_.set("prince", healed(chapter_["prince"], service_.integer("prince_heal_bp")));
    const int64_t share = service_.integer("active_party_heal_bp");
    const Value party = chapter_["party"];
    const std::string& id = party.text("active_partner_id");
    const Value partner = party["recruited_partners"][id];
    // Whoever is down today gets no healing; neither does an empty place in the party.
    if (partner.is_object() && !partner.flag("down_today")) {
      chapter_.set("party", "recruited_partners", id, healed(partner, share));
    }
    const Value hireling = party["hireling"];
    if (hireling.is_object() && !hireling.flag("down_today")) {
      chapter_.set("party", "hireling", healed(hireling, share));
    }
    if (service_.flag("clear_next_battle_weakness")) {
      chapter_.set("prince", "next_battle_weakness", false);
    }
    return done();
  }
  Value eat() {
    // A meal does one or the other: with a drawn attribute it raises that and heals nobody.
    return attribute_.empty() ? heal() : grow("meal_growth", service_.integer("attribute_gain"));
  }
  // The gain of 1 is also written out as fixed_gain in answer(); the two must change together.
  Value train() { return grow("training_growth", 1); }
  Value grow(const char* source, int64_t gain) {
    // Growth from meals and from lessons is kept in separate records, each adding to what is
    // there.
    const int64_t before = chapter_["prince"][source].integer(attribute_);
    chapter_.set("prince", source, attribute_, before + gain);
    return apply_health_rule();
  }
  Value apply_health_rule() {
    // The rule returns a new chapter, taken over only if it is ok. Its failure becomes that of the
    // perform step, so the growth before it is dropped too.
    const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content_, chapter_);
    if (healthy.flag("ok")) chapter_ = healthy["chapter1"];
    return healthy;
  }

  // Whoever is hired takes the place of the last one, and a cell that nobody else stands in.
  Value hire() {
    const Value party = chapter_["party"];
    const std::string& unit_id = service_.text("hire_unit_id");
    const Value unit = content_.get_definition("units", unit_id);
    const Value formation = party["default_formation"];
    // A cell saved in the formation goes before the default one.
    const auto cell_of = [&](const std::string& id, const Value& otherwise) {
      return formation[id].is_object() ? formation[id] : otherwise;
    };
    const Value slot = unit["default_slot"];
    // The prince's cell and that of an active partner are closed to the newcomer. The old
    // hireling's is not, since he is leaving.
    Value occupied = Value::array(
        {Formation::_position_key(cell_of(kPrince, Fighters::cell("middle", "center")))});
    const std::string& partner = party.text("active_partner_id");
    if (!partner.empty()) {
      occupied.push(Formation::_position_key(cell_of(partner, Fighters::cell("back", "left"))));
    }
    // The wish is the unit's saved cell, else its default slot, else the front center. If someone
    // stands there, the allocation looks for the nearest one.
    const Value wish =
        cell_of(unit_id, slot.is_object() ? slot : Fighters::cell("front", "center"));
    // Grows with each hire, so the same unit hired again gets a new instance_id.
    const int64_t serial = party.integer("hire_serial") + 1;
    const int64_t max_hp = std::max<int64_t>(1, unit.integer("max_hp"));
    constexpr std::string_view kHireling = "unit_ch1_hireling_";
    // Drops the common prefix if there is one: unit_ch1_hireling_guard with serial 7 becomes
    // hire/guard/0007.
    const std::string name =
        unit_id.starts_with(kHireling) ? unit_id.substr(kHireling.size()) : unit_id;
    chapter_.set("party", "hire_serial", serial);
    chapter_.set("party", "hireling",
                 Object{{"unit_id", unit_id},
                        {"instance_id", TextFormat::fill("hire/%s/%04d", {name, serial})},
                        {"max_hp", max_hp},
                        {"current_hp", max_hp},
                        {"down_today", false},
                        {"position", Formation::allocate_nearest_position(wish, occupied)}});
    // The discount is already in the price that has been paid, so it is used up with this hire.
    chapter_.set("flags", "next_hire_discount", 0);
    return done();
  }
  Value learn_skill() {
    Value learned = chapter_["prince"]["learned_skill_ids"].as_array();
    // availability() looks for this id to refuse a second lesson in the same skill.
    SortedIds::add_once(learned, service_["learn_skill_id"]);
    chapter_.set("prince", "learned_skill_ids", learned);
    chapter_.push("trained_skill_ids", service_["id"]);
    return done();
  }
  Value work() {
    // The wage is added after the price was taken; charged_gold shows the price alone, not the
    // balance of the two.
    LegacyProgress::add_gold(chapter_, service_.integer("reward_gold"));
    return done();
  }
  Value unlock_dungeon() {
    // The service names the entry to open, while the guarantee ends whichever dungeon it is.
    chapter_.set("dungeons", service_.text("unlock_state_key"), true);
    chapter_.set("dungeons", "bone_unlock_guaranteed", false);
    return done();
  }

  Value purify() {
    for (const char* const owned : {"crystal_ids", "story_item_ids"}) {
      // The crystal may be in either list, so both are searched, and a list without it is left
      // alone.
      const int64_t at = chapter_["inventory"][owned].index_of(service_["required_crystal_id"]);
      if (at >= 0) chapter_.erase("inventory", owned, at);
    }
    const std::string& status = choice_.text("magic_disaster_status");
    chapter_.set("series", "magic_disaster", "status", status);
    chapter_.set("series", "magic_disaster", "scheduled_hook", false);
    // The domain changes only in chapter 2, only for a crystal handed to the guild, and only from
    // these two states, so magic that has moved on to another state is not set back.
    if (ChapterContext::chapter_for_state(chapter_) == 2 && status == "handed_to_guild" &&
        Is::one_of(domain_["magic"]["state"], {"unavailable", "derive_from_handed_to_guild"})) {
      domain_.set("magic", "state", "available");
    }
    LegacyProgress::add_gold(chapter_, choice_.integer("gold_reward"));
    const std::string& artifact = choice_.text("grant_artifact_id");
    // The list must not hold an artifact twice.
    if (!artifact.empty() && !chapter_["inventory"]["artifact_ids"].contains(artifact)) {
      chapter_.push("inventory", "artifact_ids", artifact);
    }
    chapter_.set("diagnostic", "last_player_text_id", choice_.text("result_text_id"));
    return apply_health_rule();
  }
  Value upgrade_partner() {
    const Value profile = service_["partner_profile"];
    const std::string& id = profile.text("unit_id");
    Value partner = chapter_["party"]["recruited_partners"][id];
    const int64_t max_hp =
        partner.integer("max_hp") + profile["integer_additions"].integer("max_hp");
    // Only the maximum rises; the partner isn't healed. At 60 of 80 with an addition of 10 he
    // stands at 60 of 90.
    partner.set("max_hp", max_hp);
    partner.set("current_hp", std::min(max_hp, partner.integer("current_hp")));
    chapter_.set("party", "recruited_partners", id, partner);
    // Marks the lesson as taken, which availability() then reports as run_limit.
    domain_.push("partner_profile_ids", profile["id"]);
    return done();
  }
  Value buy_equipment() {
    EquipmentShop::commit_purchase(content_, chapter_, domain_, option_id_);
    return done();
  }
  Value buy_artifact() {
    const Value bought = ArtifactShop::commit_artifact_purchase(content_, chapter_, choice_);
    if (bought.flag("ok")) chapter_ = bought["chapter1"];
    return bought;
  }

  // The rest.

  Value find(const Value& options) const {
    // An id that matches nothing gives an empty object, which the callers turn into a refusal.
    const auto* const found = std::ranges::find(
        options, option_id_, [](const Value& option) { return option.text("id"); });
    return found == options.end() ? Object{} : *found;
  }
  void count() {
    // Services without a limit keep no counter. The key must be the one that is_used_up() reads:
    // with a limit of 2, the second use brings the counter to 2 and closes the service.
    if (service_.integer("usage_limit") <= 0) return;
    const std::string key = service_.text_or("usage_group", service_.text("id"));
    chapter_.set("daily_service_usage", key, chapter_["daily_service_usage"].integer(key) + 1);
  }
  Value answer(int64_t time) {
    chapter_.set("diagnostic", "last_operation", service_["id"]);
    Value answer = Object{
        {"ok", true}, {"chapter1", chapter_}, {"charged_time", time}, {"charged_gold", gold_}};
    // A use that was given no domain gets no chapter2 back, so the caller must not count on it.
    if (!domain_.empty()) answer.set("chapter2", domain_);
    // Only meals with a drawn attribute and lessons set it, and only they carry a receipt.
    if (attribute_.empty()) return answer;
    // Resolved again after the change, to set the new stats beside before_. A failure here takes
    // the place of the whole answer.
    const Value resolved = RuntimeBuildResolver::resolve_prince(content_, chapter_);
    if (!resolved.flag("ok")) return resolved;
    const bool is_meal = service_.text("service_kind") == "meal";
    answer.set(
        is_meal ? "meal_receipt" : "training_receipt",
        Object{{"day", chapter_["day"]},
               {"service_id", service_["id"]},
               {"attribute", attribute_},
               {is_meal ? "gain" : "fixed_gain", is_meal ? service_["attribute_gain"] : Value(1)},
               {"before", before_},
               {"after", resolved["profile"]["final_stats"]}});
    return answer;
  }

  const ContentDB& content_;
  const Value service_;
  // Refers to the caller's string, so the object must not outlive the call that made it.
  const std::string& option_id_;
  // The caller's own generator, not a copy: a state imported here stays with the caller.
  RngService& rng_;
  Value chapter_;
  Value domain_;
  // What will be charged: the price from availability() until a shop's prepare step replaces it.
  int64_t gold_ = 0;
  Value choice_;           // the offer or option that the player has named
  std::string attribute_;  // the one that grows
  Value before_;
};

// The names must match service_kind letter for letter, or run() answers service_not_implemented. A
// new row also needs the array size in the class raised.
const ServiceUse::Kind ServiceUse::kKinds[] = {
    {"rest", nullptr, &ServiceUse::heal},
    {"healing", nullptr, &ServiceUse::heal},
    {"meal", &ServiceUse::order_meal, &ServiceUse::eat},
    {"attribute_training", &ServiceUse::begin_training, &ServiceUse::train},
    {"hire", nullptr, &ServiceUse::hire},
    {"skill_training", nullptr, &ServiceUse::learn_skill},
    {"temporary_work", nullptr, &ServiceUse::work},
    {"dungeon_unlock", nullptr, &ServiceUse::unlock_dungeon},
    {"crystal_purification", &ServiceUse::choose_purification, &ServiceUse::purify},
    {"partner_profile_upgrade", nullptr, &ServiceUse::upgrade_partner},
    {"equipment_shop", &ServiceUse::choose_equipment, &ServiceUse::buy_equipment},
    {"artifact_shop", &ServiceUse::choose_artifact, &ServiceUse::buy_artifact}};

}  // namespace

Value LocationService::apply(const ContentDB& content, const Value& chapter,
                             const std::string& service_id, const std::string& option_id,
                             RngService& rng, const Value& domain) {
  const Value available = availability(content, chapter, service_id, domain);
  // A failure from availability() has no enabled flag and is turned away here as well. Several
  // reasons arrive in one text, such as insufficient_time,insufficient_gold.
  if (!available.flag("enabled")) {
    return failure("service_unavailable", TextFormat::joined(available["reasons"], ","));
  }
  return ServiceUse(content, chapter, service_id, option_id, rng, domain)
      .run(available.integer("time_cost"), available.integer("gold_cost"));
}
