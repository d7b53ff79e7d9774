/*
 * Judges whether a service can be used now and what it would cost, without changing anything. The
 * general checks on place, time, gold and daily use come first, then those of the service's kind,
 * its skills and its conditions, and each obstacle adds a code to one list. LocationService::apply
 * asks here before it charges, and takes the time and gold to charge from the answer.
 */
#include "services/world/location_service.h"

#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/economy/service_conditions.h"
#include "services/text/player_text.h"
#include "sim/rules/rule_interpreter.h"

namespace {

constexpr char kOwned[] = "text_code_service_location_service_60a14f528847";

// The price in gold; whoever has been promised a cheaper hireling pays less.
int64_t gold_cost(const Value& service, const Value& chapter) {
  // The discount can't push the price below zero: a hireling for 30 with a discount of 50 costs 0,
  // not -20.
  const int64_t cost = service.integer("gold_cost");
  return service.text("service_kind") == "hire"
             ? std::max<int64_t>(0, cost - chapter["flags"].integer("next_hire_discount"))
             : cost;
}

bool is_used_up(const Value& service, const Value& chapter) {
  // A limit of zero or less means no limit. Services with the same usage_group share one counter,
  // and ServiceUse::count() must build the same key or the limit would never be reached.
  const int64_t limit = service.integer("usage_limit");
  const std::string key = service.text_or("usage_group", service.text("id"));
  return limit > 0 && chapter["daily_service_usage"].integer(key) >= limit;
}

// What is in the way of a partner's next lesson.
void add_profile_reasons(const Value& service, const Value& chapter, const Value& domain,
                         Value& reasons) {
  const Value profile = service["partner_profile"];
  // The domain is empty unless the caller passes one, so without it no partner can be upgraded.
  if (domain.empty() || profile.empty()) reasons.push("profile_unavailable");
  const Value partner = chapter["party"]["recruited_partners"][profile.text("unit_id")];
  if (!partner.flag("recruited")) reasons.push("partner_not_recruited");
  // ServiceUse::upgrade_partner() enters the profile in this list, which makes each lesson a
  // single one.
  if (domain["partner_profile_ids"].contains(profile["id"])) reasons.push("run_limit");
}

void add_purification_reasons(const Value& service, const Value& chapter, Value& reasons) {
  const Value crystal = service["required_crystal_id"];
  const Value inventory = chapter["inventory"];
  // The crystal may lie in either list; purify() looks through both as well.
  if (!inventory["crystal_ids"].contains(crystal) &&
      !inventory["story_item_ids"].contains(crystal)) {
    reasons.push("crystal_required");
  }
  // purify() writes the status of the chosen option here, so either of these two closes the
  // service for good.
  if (Is::one_of(chapter["series"]["magic_disaster"]["status"],
                 {"purified_kept", "handed_to_guild"})) {
    reasons.push("already_processed");
  }
}

// What is in the way of this kind of service only.
void add_reasons_of_kind(const Value& service, const Value& chapter, const Value& domain,
                         Value& reasons) {
  const std::string& kind = service.text("service_kind");
  if (kind == "partner_profile_upgrade") add_profile_reasons(service, chapter, domain, reasons);
  // Lessons ask for no exploration entry at all, on top of the general blocking reason that
  // availability() checks.
  if (kind == "attribute_training" && !chapter["exploration"].is_null()) {
    reasons.push("flow_blocked");
  }
  if (kind == "crystal_purification") add_purification_reasons(service, chapter, reasons);
}

}  // namespace

// Tells everything that is in the way, so that the player need not find out one by one.
Value LocationService::availability(const ContentDB& content, const Value& chapter,
                                    const std::string& service_id, const Value& domain) {
  const Value service = content.get_definition("services", service_id);
  // An unknown service is a failure, not one more reason, since there is nothing to judge.
  if (service.empty()) return failure("unknown_service", "service does not exist");
  const int64_t time = service.integer("time_cost");
  // For the two shops this is only the service's own price; ServiceUse later puts the price of the
  // offer in its place.
  const int64_t gold = gold_cost(service, chapter);
  // Shortfalls stop at zero: a cost of 3 with 2 left lacks 1, and with 5 left lacks 0.
  const int64_t time_shortfall = std::max<int64_t>(0, time - chapter.integer("time_current"));
  const int64_t gold_shortfall = std::max<int64_t>(0, gold - chapter.integer("gold"));
  Value reasons = Value::array();
  // Collects instead of returning early. The order of the calls is the order of the reasons, which
  // apply() joins into its error text.
  const auto forbid = [&](bool applies, const char* reason) {
    if (applies) reasons.push(reason);
  };
  forbid(!ChapterContext::definition_available(service, chapter), "inactive_chapter");
  forbid(service["location_id"] != chapter["location_id"], "wrong_location");
  forbid(!Chapter1State::blocking_reason(chapter).empty(), "flow_blocked");
  forbid(time_shortfall > 0, "insufficient_time");
  forbid(gold_shortfall > 0, "insufficient_gold");
  forbid(is_used_up(service, chapter), "daily_limit");
  add_reasons_of_kind(service, chapter, domain, reasons);
  const Value learned = chapter["prince"]["learned_skill_ids"];
  // An empty id means that no skill is required.
  const std::string& required = service.text("required_skill_id");
  forbid(!required.empty() && !learned.contains(required), "required_skill");
  // A skill can be learned only once, whichever service has taught it.
  forbid(service.text("service_kind") == "skill_training" &&
             learned.contains(service["learn_skill_id"]),
         "run_limit");
  const Value context = ServiceConditions::context(chapter);
  for (const Value& condition : service["availability_conditions"]) {
    const RuleResult result = RuleInterpreter::evaluate_condition(condition, context);
    // A condition that can't be evaluated fails the whole query, while one that is merely false
    // adds a reason. Two false conditions add the same code twice.
    if (!result.ok) {
      return failure("invalid_service_condition",
                     result.error.empty() ? "service condition failed" : result.error);
    }
    forbid(!result.value.as_bool(), "availability_condition");
  }
  const std::string& hireling = service.text("hire_unit_id");
  forbid(!hireling.empty() && chapter["party"]["hireling"].text("unit_id") == hireling,
         "same_hireling");
  // The ok flag stays true even when something is in the way; whether the service can be used is
  // in enabled.
  return Object{{"ok", true},
                {"enabled", reasons.empty()},
                {"reasons", reasons},
                {"service_id", service_id},
                {"service_kind", service["service_kind"]},
                {"time_cost", time},
                {"gold_cost", gold},
                {"time_shortfall", time_shortfall},
                {"gold_shortfall", gold_shortfall}};
}

Value LocationService::option_availability(const Value& chapter, const Value& option) {
  // An option that grants no artifact is always open; one that does is closed as soon as the
  // prince owns it.
  const std::string& artifact = option.text("grant_artifact_id");
  const bool is_owned =
      !artifact.empty() && chapter["inventory"]["artifact_ids"].contains(artifact);
  return Object{{"enabled", !is_owned}, {"reason", is_owned ? PlayerText::text(kOwned) : ""}};
}
