/*
 * Judges whether a won battle was flawless, draws up the offer of blessings, and settles the
 * prince's answer. An offer is only returned, while accept reads it back from the exploration's
 * "blocking_choice", so it has to be stored there in between. The chapter that comes in is never
 * changed: accept works on a copy and hands that back.
 */
#include "services/rooms/demon_contract_rules.h"

#include <algorithm>

#include "core/is.h"
#include "core/sorted_ids.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/text/refusal.h"

namespace {

constexpr size_t kBlessings = 3;
constexpr char kGone[] = "text_code_service_demon_contract_rules_8a057e992a30";
constexpr char kNotOffered[] = "text_code_service_demon_contract_rules_5e12258a2dc9";
constexpr char kTooWeak[] = "text_code_service_demon_contract_rules_9200cb07dfba";

// The prince's best health as he is now; 0 when nobody can tell.
int64_t best_health(const ContentDB& content, const Value& chapter) {
  const Value resolved = RuntimeBuildResolver::resolve_prince(content, chapter);
  return resolved.flag("ok") ? resolved["profile"]["final_stats"].integer("max_hp") : 0;
}

// Either sign is enough. An event of a damage type with 5 "hp_damage" counts even if it carries no
// health before and after, and a fall from 20 to 19 counts whatever the event's type.
bool hurts(const Value& event) {
  const bool is_lower = event.has("hp_before") && event.has("hp_after") &&
                        event.integer("hp_after") < event.integer("hp_before");
  const bool is_damage =
      Is::one_of(event["type"], {"damage", "status_damage", "self_damage", "shared_damage"}) &&
      event.integer("hp_damage") > 0;
  return is_lower || is_damage;
}

// Pays for a blessing: {ok, chapter1}.
Value bless(const ContentDB& content, const Value& chapter, const Value& choice,
            const std::string& id) {
  const Value prince = chapter["prince"];
  const Value upgrade = content.get_definition("upgrades", id);
  // The id comes from the caller, so it must be among the candidates, be a demon blessing by its
  // definition, and not be owned yet.
  if (!choice["candidate_ids"].contains(id) || upgrade.text("source_kind") != "demon_blessing" ||
      prince["demon_blessing_ids"].contains(id)) {
    return refusal("demon_choice_invalid", kNotOffered);
  }
  const int64_t cost = choice.integer("max_hp_cost");
  // At least one point must remain: with a best health of 10, a cost of 9 passes and a cost of 10
  // is refused. Health is worked out anew here, as it may have changed since the offer; a build
  // that fails to resolve reads as 0 and is refused too.
  if (cost <= 0 || best_health(content, chapter) <= cost) {
    return refusal("demon_health_insufficient", kTooWeak);
  }
  Value next = chapter;
  // Costs add up over several contracts: 12 paid before and 9 now make 21.
  next.set("prince", "demon_health_cost", prince.integer("demon_health_cost") + cost);
  Value blessings = prince["demon_blessing_ids"].as_array();
  SortedIds::add(blessings, id);
  next.set("prince", "demon_blessing_ids", blessings);
  return RuntimeBuildResolver::apply_equipment_health_rule(content, next);
}

}  // namespace

bool DemonContractRules::prince_unhurt(const Value& record) {
  const Value events = record["events"];
  // The emptiness test must stay ahead of the first and last event, which are read by index. A
  // record without both the start and the end of the battle proves nothing, so it counts as not
  // flawless.
  if (record.text("status") != "resolved" || record["result"].text("code") != "victory" ||
      events.empty() || events[0].text("type") != "battle_started" ||
      events[events.size() - 1].text("type") != "battle_finished") {
    return false;
  }
  Value prince;
  // Events name their target by instance, so the prince's instance is looked up by his definition
  // first. If he isn't among the units, the answer is false.
  for (const Value& unit : record["input_snapshot"]["units"]) {
    if (unit.text("definition_id") == "unit_ch1_prince") prince = unit["instance_id"];
  }
  return !prince.is_null() && std::ranges::none_of(events, [&](const Value& event) {
    return event["target_unit"] == prince && hurts(event);
  });
}

Value DemonContractRules::offer(const ContentDB& content, RngService& rng, const Value& chapter,
                                const Value& exploration) {
  if (!exploration.flag("demon_flawless_boss") || exploration.flag("demon_contract_closed")) {
    return Object{};
  }
  const Value dungeon = content.get_definition("dungeons", exploration.text("dungeon_id"));
  Value pool = Value::array();
  for (const Value& id : dungeon["demon_blessing_pool"]) {
    if (!chapter["prince"]["demon_blessing_ids"].contains(id)) pool.push(Object{{"id", id}});
  }
  if (pool.empty()) return Object{};
  const std::string exploration_id = exploration.text("exploration_id");
  // The whole pool is shuffled under a context made from the exploration's id, and the first three
  // are kept. With only two blessings left to learn, both are offered.
  const Value shuffled = rng.shuffle_stable_candidates(RngService::STREAM_EXPLORATION_REWARD,
                                                       exploration_id + "/demon-contract", pool);
  const int64_t health = best_health(content, chapter);
  if (!shuffled.flag("ok") || health <= 0) return Object{};
  Value ids = Value::array();
  for (const Value& candidate : shuffled["candidates"]) {
    if (ids.size() < kBlessings) ids.push(candidate["id"]);
  }
  // The price is a tenth rounded up: a health of 95 gives (95000 + 9999) / 10000 = 10, and 101
  // gives 11.
  return Object{{"schema_version", 1},
                {"type", "demon_contract"},
                {"choice_id", exploration_id + "/demon"},
                {"candidate_ids", ids},
                {"max_hp_cost", std::max<int64_t>(1, (health * COST_BP + 9999) / 10000)},
                {"entry_max_hp", health}};
}

Value DemonContractRules::accept(const ContentDB& content, const Value& chapter,
                                 const std::string& choice_id, const std::string& selected_id) {
  const Value exploration = chapter["exploration"];
  const Value choice = exploration["blocking_choice"];
  if (choice.text("type") != "demon_contract" || choice.text("choice_id") != choice_id ||
      exploration.flag("demon_contract_closed")) {
    return refusal("demon_choice_expired", kGone);
  }
  Value next = chapter;
  // A refused blessing returns before anything is closed, so the choice stays open for another
  // answer. "leave" costs nothing but closes the contract like a purchase.
  if (selected_id != "leave") {
    const Value blessed = bless(content, chapter, choice, selected_id);
    if (!blessed.flag("ok")) return blessed;
    next = blessed["chapter1"];
  }
  next.set("exploration", "demon_contract_closed", true);
  next.set("exploration", "blocking_choice", nullptr);
  return Object{{"ok", true}, {"chapter1", next}};
}
