/*
 * Brings about what a battle leaves beside its rewards, heals the party for a survivor's boon, and
 * draws ambushes. A battle's outcome is read from the record in `room_resolution`; its effects
 * come first, then the talk it may belong to, and last the transaction key that keeps it from
 * counting twice. Ambushes first roll whether anybody is there and only then who, both from one
 * stream. All of it works on copies, so a failure leaves the caller's chapter unchanged.
 */
#include <algorithm>
#include <vector>

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/rooms/room_effects.h"
#include "services/rooms/room_resolver.h"

namespace {

// In basis points, where 10000 is the whole: 25 percent for the prince and 20 for the party.
constexpr int64_t kSurvivorHealsPrinceBp = 2500;
constexpr int64_t kSurvivorHealsPartyBp = 2000;

// Under which name an outcome is remembered, so that it never counts twice.
std::string transaction_key(const Value& exploration, bool victory) {
  // For a victory in room "r3" of expedition "e1" this gives "battle-effects/e1/r3/victory".
  // Victory and defeat have keys of their own.
  std::string key = TextFormat::concat({"battle-effects/", exploration.text("exploration_id"), "/",
                                        exploration.text("current_room_instance_id"),
                                        victory ? "/victory" : "/defeat"});
  // A supply room lengthens the key, so that battles in one room instance that differ in it are
  // remembered apart.
  const std::string supply = exploration["room_resolution"].text("stamina_supply_room_id");
  return supply.empty() ? key : key + "/" + supply;
}

// Those of a battle's effects that its reward profile does not pay.
Value own_effects(const Value& effects) {
  // Entries that are not objects are dropped along with those the profile pays. Letting the latter
  // through would grant the same finds here as well.
  Value own = Value::array();
  for (const Value& effect : effects) {
    if (effect.is_object() &&
        !RoomResolver::REWARD_EFFECTS_HANDLED_BY_PROFILE.contains(effect.text("type"))) {
      own.push(effect);
    }
  }
  return own;
}

// Who may lie in wait, each {id, weight}, ordered by id.
std::vector<Value> candidates_of(const Value& effect, int64_t strength_stage) {
  std::vector<Value> candidates;
  const Value pool = effect["encounter_pool"].as_array();
  for (const Value& entry : pool) {
    // Both bounds are inclusive, and a missing one takes the current stage, so it never excludes.
    // An entry from 2 to 4 fits stages 2, 3 and 4, but not 5.
    if (entry.text("id").empty() ||
        entry.integer("stage_minimum", strength_stage) > strength_stage ||
        entry.integer("stage_maximum", strength_stage) < strength_stage) {
      continue;
    }
    // A missing weight counts as 100, and one of zero or less is raised to 1, so whoever is listed
    // can still turn up.
    candidates.push_back(Object{{"id", entry["id"]},
                                {"weight", std::max<int64_t>(1, entry.integer("weight", 100))}});
  }
  // The plain list of ids stands in only for an empty pool. If the stage rules out everyone in a
  // pool, the candidates stay empty.
  if (pool.empty()) {
    for (const Value& id : effect["encounter_ids"]) {
      if (!id.as_text().empty()) candidates.push_back(Object{{"id", id}, {"weight", 1}});
    }
  }
  // With a fixed order, the same draw finds the same foe even if the content lists its pool
  // differently.
  std::ranges::stable_sort(candidates, {}, [](const Value& entry) { return entry.text("id"); });
  return candidates;
}

}  // namespace

Value RoomResolver::apply_battle_outcome(const ContentDB& content, RngService& rng,
                                         const Value& chapter, const Value& exploration,
                                         bool victory, const Value& chapter2) {
  const Value record = exploration["room_resolution"];
  if (record.text("type") != "battle") {
    return failure("current room has no battle outcome to resolve");
  }
  const std::string key = transaction_key(exploration, victory);
  // A repeated outcome applies nothing and draws nothing. This answer has no chapter2, so a caller
  // goes on with the domain it already has.
  if (exploration["transaction_ids"].contains(key)) {
    return Object{{"ok", true},
                  {"chapter1", chapter},
                  {"exploration", exploration},
                  {"idempotent", true},
                  {"levels_gained", 0}};
  }
  const Value room = _current_room(exploration);
  const Value effects = own_effects(record[victory ? "victory_effects" : "defeat_effects"]);
  const Value applied =
      RoomEffects::_apply_effects(content, rng, chapter, exploration, room, effects);
  if (!applied.flag("ok")) return applied;
  Value next = applied["chapter1"];
  Value after = applied["exploration"];
  Value domain = chapter2;
  Value feedback = applied["feedback"];
  if (record.flag("chapter2_dialogue")) {
    // The talk continues from what the effects have left, not from the chapter that was passed in,
    // or their results would be lost.
    const Value told = Chapter2DialogueRuntime::complete_battle(next, domain, after, victory);
    if (!told.flag("ok")) return told;
    next = told["chapter1"];
    domain = told["chapter2"];
    after = told["exploration"];
    for (const Value& entry : told["feedback"]) feedback.push(entry);
  }
  const std::string text_id = record.text(victory ? "victory_text_id" : "defeat_text_id");
  after.set("last_player_text_id", text_id);
  // Noted only after effects and talk have both succeeded, so that an outcome that failed can be
  // tried again. The list is read from `after` to keep whatever it holds by now.
  Value transactions = after["transaction_ids"].as_array();
  SortedIds::add(transactions, key);
  after.set("transaction_ids", transactions);
  // Won or lost, the battle uses up its room now. This may change both copies, hence before the
  // expedition goes into the chapter.
  _mark_consumption(next, after, room);
  next.set("exploration", after);
  return Object{{"ok", true},
                {"chapter1", next},
                {"chapter2", domain},
                {"exploration", after},
                {"levels_gained", applied["levels_gained"]},
                {"feedback", feedback},
                {"player_text_id", text_id}};
}

Value RoomResolver::apply_survivor_boon_recovery(const Value& chapter) {
  Value next = chapter;
  const Value prince = RoomEffects::_heal_record(chapter["prince"], kSurvivorHealsPrinceBp);
  next.set("prince", prince["record"]);
  // Heals the members within `next` itself and answers only the amount, which the feedback
  // reports.
  const int64_t party = RoomEffects::_heal_active_party(next, kSurvivorHealsPartyBp);
  return Object{
      {"ok", true},
      {"chapter1", next},
      {"feedback", Value::array({Object{{"type", "heal_prince_bp"}, {"amount", prince["amount"]}},
                                 Object{{"type", "heal_active_party_bp"}, {"amount", party}}})}};
}

Value RoomResolver::_roll_encounter(RngService& rng, const Value& exploration, const Value& room,
                                    const Value& effect, const std::string& suffix,
                                    int64_t chance_bp) {
  // Expedition, room and suffix name the stream, so rolls in other rooms do not shift this one,
  // and several rolls in one room differ by their suffix.
  Xoshiro128SS* const stream =
      rng.get_stream(RngService::STREAM_EXPLORATION_ENCOUNTER,
                     TextFormat::concat({exploration.text("exploration_id"), "/",
                                         room.text("instance_id"), "/", suffix}));
  if (!stream) return failure("room encounter RNG stream is unavailable");
  // A chance outside the range is cut to it, 12000 to 10000. Finding nobody is a good answer with
  // an empty encounter_id, not a failure.
  if (!stream->chance_fixed(std::clamp<int64_t>(chance_bp, 0, 10000))) {
    return Object{{"ok", true},
                  {"encounter_id", ""},
                  {"feedback", Object{{"type", "ambush_roll"}, {"triggered", false}}}};
  }
  const std::vector<Value> candidates =
      candidates_of(effect, exploration.integer("strength_stage"));
  // Reached only once the chance has come up, so a pool that fits nobody goes unnoticed as long as
  // no ambush is rolled.
  if (candidates.empty()) {
    return failure("ambush has no encounter candidates for the current strength stage");
  }
  Value weights = Value::array();
  // The weights keep the order of the candidates, because the index drawn from them is used on
  // that list.
  for (const Value& candidate : candidates) weights.push(candidate["weight"]);
  const Value id = candidates[stream->weighted_index(weights)]["id"];
  return Object{
      {"ok", true},
      {"encounter_id", id},
      {"feedback", Object{{"type", "ambush_roll"}, {"triggered", true}, {"encounter_id", id}}}};
}
