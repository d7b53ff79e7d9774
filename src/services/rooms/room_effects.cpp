/*
 * Carries out lists of room effects, each an object whose `type` picks a handler from one table.
 * `_apply_effects` puts the expedition into the chapter of an `Application` and runs the handlers
 * in list order, so each sees what the earlier ones changed. Handlers write their results,
 * feedback and any ambush into that `Application`; one that cannot go on sets `fault`, which ends
 * the list and is returned in place of the changed chapter. The healing, share and story helpers
 * at the end work on records or a chapter handed to them.
 */
#include "services/rooms/room_effects.h"

#include <algorithm>
#include <map>
#include <string_view>

#include "core/failure.h"
#include "core/is.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/level_up_service.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/stamina_rules.h"
#include "services/economy/artifact_acquisition_rules.h"
#include "services/rooms/dragon_exploration_bridge.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/rooms/room_resolver.h"
#include "sim/rules/bounded_integer.h"

namespace {

// An amount that is asked for; nothing is taken by giving less than nothing.
int64_t amount_of(const Value& effect, const char* field = "amount") {
  // A negative or missing amount counts as 0, so an effect that gives gold cannot be turned into
  // one that takes it.
  return std::max<int64_t>(0, effect.integer(field));
}

// One list of effects at work. The expedition is kept in the chapter.
struct Application {
  const ContentDB& content;
  RngService& rng;
  const Value& room;
  Value chapter;
  Value feedback = Value::array();
  std::string encounter_id = "";
  bool ambush = false;
  int64_t levels_gained = 0;
  bool is_without_loot = false;
  // A handler sets this and returns; `_apply_effects` looks at it after each effect. What the
  // handler changed before that is dropped with the rest of the work.
  Value fault = {};  // what went wrong; null while all is well

  void tell(const Value& effect, std::initializer_list<Member> members) {
    Value entry = Object{{"type", effect.text("type")}};
    entry.set_all(members);
    feedback.push(entry);
  }
  void add_pending_gold(int64_t amount) {
    const int64_t gold = chapter["exploration"]["pending_loot"].integer("gold");
    chapter.set("exploration", "pending_loot", "gold", BoundedInteger::add(gold, amount));
  }
  void lose_health(int64_t amount) {
    const int64_t health = chapter["prince"].integer("current_hp", 1);
    // Effects never kill: with 3 health, a loss of 5 leaves 1. This is why the answer of
    // `_apply_effects` can state `defeated` as false.
    chapter.set("prince", "current_hp", std::max<int64_t>(1, health - amount));
  }
  // His best health follows from what he wears and has become.
  void refresh_health() {
    const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, chapter);
    if (healthy.flag("ok")) {
      chapter = healthy["chapter1"];
    } else {
      fault = healthy;
    }
  }

  // Loot comes once for each room, whatever gives it first.
  void find_loot(const Value& profile) {
    const Value found = ExplorationLootService::generate_room_loot(
        content, rng, chapter, chapter["exploration"], room, profile);
    if (!found.flag("ok")) {
      fault = found;
      return;
    }
    // The loot service answers with a whole chapter, which takes the place of the working one, so
    // changes must be in the working chapter before the call to survive it.
    chapter = found["chapter1"];
    for (const Value& entry : found["generated"]) feedback.push(entry);
  }
  // The suffix tells the rolls of one room apart, as "ambush" and "equipment-or-ambush-encounter"
  // do.
  void roll_ambush(const Value& effect, const char* suffix, int64_t chance_bp) {
    const Value rolled =
        RoomResolver::_roll_encounter(rng, chapter["exploration"], room, effect, suffix, chance_bp);
    if (!rolled.flag("ok")) {
      fault = rolled;
      return;
    }
    encounter_id = rolled.text("encounter_id");
    // An empty encounter id means that nobody came. Each roll overwrites the one before, so of
    // several in a list the last one counts.
    ambush = !encounter_id.empty();
    feedback.push(rolled["feedback"]);
  }
};

// What the caller or the screen acts upon.
void tell_only(Application& work, const Value& effect) {
  work.tell(effect, {});
}

void recover_stamina(Application& work, const Value& effect) {
  // One handler serves both stamina types: `fill_stamina` passes the full flag to the stamina
  // rules. Both are reported as `recover_stamina`, with the amount really gained.
  const bool is_full = effect.text("type") == "fill_stamina";
  const int64_t gained = work.chapter.change("exploration", [&](Value& exploration) {
    return StaminaRules::recover(exploration, effect.integer("amount"), is_full);
  });
  work.feedback.push(Object{{"type", "recover_stamina"}, {"amount", gained}});
}

void set_stamina_move_cost(Application& work, const Value& effect) {
  work.chapter.set("exploration", "stamina", "move_cost", effect["amount"]);
}

void grant_dry_ration(Application& work, const Value& effect) {
  work.chapter.set("dry_rations", work.chapter.integer("dry_rations") + effect.integer("amount"));
}

void add_pending_gold(Application& work, const Value& effect) {
  work.add_pending_gold(amount_of(effect));
  work.tell(effect, {{"amount", amount_of(effect)}});
}

void add_immediate_xp(Application& work, const Value& effect) {
  const Value granted = LevelUpService::grant_xp(work.chapter, amount_of(effect));
  if (!granted.flag("ok")) {
    work.fault = granted;
    return;
  }
  // The granted chapter has to be taken over before the progress is noted; the other way round, it
  // would overwrite the note.
  work.chapter = granted["chapter1"];
  const int64_t levels = granted.integer("levels_gained");
  work.chapter.change("exploration", "immediate_progress", [&](Value& progress) {
    progress.set("xp_gained", progress.integer("xp_gained") + amount_of(effect));
    // The levels are kept twice: here as a running total of the expedition, and in `levels_gained`
    // for this list alone.
    progress.set("levels_gained", progress.integer("levels_gained") + levels);
  });
  work.levels_gained += levels;
  work.tell(effect, {{"amount", amount_of(effect)}});
}

void lose_health(Application& work, const Value& effect) {
  // `lose_current_hp` names the loss itself, while the other type names a share of his best health
  // in `amount_bp`.
  const int64_t loss = effect.text("type") == "lose_current_hp"
                           ? amount_of(effect)
                           : RoomEffects::_basis_points(work.chapter["prince"].integer("max_hp", 1),
                                                        effect.integer("amount_bp"));
  work.lose_health(loss);
  work.tell(effect, {{"amount", loss}});
}

void heal_prince(Application& work, const Value& effect) {
  const Value healed =
      RoomEffects::_heal_record(work.chapter["prince"], effect.integer("amount_bp"));
  work.chapter.set("prince", healed["record"]);
  work.tell(effect, {{"amount", healed["amount"]}});
}

void heal_active_party(Application& work, const Value& effect) {
  const int64_t healed = RoomEffects::_heal_active_party(work.chapter, effect.integer("amount_bp"));
  work.tell(effect, {{"amount", healed}});
}

void set_next_battle_weakness(Application& work, const Value& effect) {
  // True for the type that sets the weakness and false for the one that clears it. It lies on the
  // prince himself, while the party's weakness below is a flag of the chapter.
  work.chapter.set("prince", "next_battle_weakness",
                   effect.text("type") == "set_next_battle_weakness");
}

void set_party_next_battle_weakness(Application& work, const Value&) {
  work.chapter.set("flags", "party_next_battle_weakness", true);
}

// The flag is named as the effect, without its "set_".
void set_next_battle_bonus(Application& work, const Value& effect) {
  // So `set_next_goblin_group_bonus_bp` writes the flag `next_goblin_group_bonus_bp`. The first
  // four letters are cut off unseen, so a type given to this handler in the table must begin with
  // "set_". A new bonus replaces the old one instead of adding to it.
  work.chapter.set("flags", effect.text("type").substr(4), amount_of(effect, "amount_bp"));
}

void grant_pending_equipment(Application& work, const Value& effect) {
  // Starts from the room's own reward profile, so whatever else it lists stays in force, and lays
  // the effect's wishes over it. The pool comes from the effect, else from the room, else it is
  // "wilderness".
  Value profile = work.room["definition_snapshot"]["reward_profile"].as_object();
  profile.set("equipment_count", 1);
  profile.set(
      "equipment_pool_tag",
      effect.text_or("equipment_pool_tag", profile.text_or("equipment_pool_tag", "wilderness")));
  for (const char* field : {"fixed_equipment_rarity", "equipment_quality_bp", "slot_filter"}) {
    if (effect.has(field)) profile.set(field, effect[field]);
  }
  work.find_loot(profile);
}

void grant_pending_artifact_pool(Application& work, const Value&) {
  const Value profile = work.room["definition_snapshot"]["reward_profile"];
  if (profile["artifact_pool"].empty()) {
    // A room without a pool is a fault and not an empty find, so the whole list is given up.
    work.fault = failure("artifact cache pool is empty");
  } else {
    work.find_loot(profile);
  }
}

void grant_pending_artifact(Application& work, const Value& effect) {
  const std::string id = effect.text("artifact_id");
  const bool is_repeatable =
      work.content.get_definition("artifacts", id).text("acquisition_tier") == "c";
  const bool is_owned = ArtifactAcquisitionRules::owned_count(work.chapter, id) > 0;
  // With no id, or with an owned artifact that is not of tier "c", he gets the fallback gold. That
  // is 0 if the effect names none, and it is still told.
  if (id.empty() || (is_owned && !is_repeatable)) {
    const int64_t gold = amount_of(effect, "fallback_pending_gold");
    work.add_pending_gold(gold);
    work.feedback.push(Object{{"type", "artifact_fallback_gold"}, {"amount", gold}});
    return;
  }
  // The bridge is asked even for a single fixed artifact, and its answer decides: the first id it
  // returns is stored and told, which need not be the one asked for. The key joins the room's
  // instance id and the artifact, so different artifacts in one room have different keys.
  const Value offered = DragonExplorationBridge::artifact_options(
      work.chapter, work.chapter["exploration"], work.rng,
      TextFormat::concat({work.room.text("instance_id"), "/direct/", id}), Value::array({id}));
  if (!offered.flag("ok")) {
    work.fault = offered;
    return;
  }
  const Value given = offered["artifact_ids"][0];
  work.chapter.change("exploration", "pending_loot", "artifact_ids",
                      [&](Value& ids) { SortedIds::add(ids, given); });
  work.tell(effect, {{"id", given}});
  // Must follow the change of the loot above, so that the health rule sees the new artifact.
  work.refresh_health();
}

void grant_pending_item(Application& work, const Value& effect) {
  // Herbs and story items share this handler and differ in the list they go to. The id may stand
  // in either of two fields, with `item_id` first.
  const std::string id = effect.text_or("item_id", effect.text("story_item_id"));
  const char* const list =
      effect.text("type") == "grant_pending_herb" ? "herb_ids" : "story_item_ids";
  // An item already in the loot is passed over without feedback, and the list of effects goes on.
  if (id.empty() || work.chapter["exploration"]["pending_loot"][list].contains(id)) return;
  work.chapter.change("exploration", "pending_loot", list,
                      [&](Value& ids) { SortedIds::add(ids, id); });
  work.tell(effect, {{"id", id}});
}

// Whoever cannot tear a wound open yet learns that before he learns to tear it deeper.
void grant_immediate_skill(Application& work, const Value& effect) {
  constexpr char kFirstCut[] = "skill_ch1_prince_lacerate";
  const Value learned = work.chapter["prince"]["learned_skill_ids"].as_array();
  std::string id = effect.text("skill_id");
  // The id is exchanged before the check for known skills, so the check applies to the fallback
  // too. Without the first cut, a skill ending in "deep_cut" becomes the fallback; if that is
  // already learned, nothing is given.
  if (id.ends_with("deep_cut") && !learned.contains(kFirstCut)) {
    id = effect.text_or("fallback_skill_id", kFirstCut);
  }
  if (id.empty() || learned.contains(id)) return;
  Value now = learned;
  SortedIds::add(now, id);
  work.chapter.set("prince", "learned_skill_ids", now);
  // Noted in the progress of the expedition as well, beside the experience and levels gained
  // there.
  work.chapter.push("exploration", "immediate_progress", "skill_ids", id);
  work.tell(effect, {{"id", id}});
}

void grant_immediate_stat(Application& work, const Value& effect) {
  const std::string stat = effect.text("stat");
  // A name outside the attribute keys is passed over, so an effect cannot write to some other
  // field of the prince, such as his health.
  if (!Is::one_of(stat, EventResolver::ATTRIBUTE_KEYS)) return;
  // Read without `amount_of`, so a negative amount lowers the attribute.
  const int64_t amount = effect.integer("amount");
  work.chapter.set("prince", stat,
                   BoundedInteger::add(work.chapter["prince"].integer(stat), amount));
  work.refresh_health();
  work.tell(effect, {{"stat", stat}, {"amount", amount}});
}

void set_flag(Application& work, const Value& effect) {
  const std::string key = effect.text("key");
  // Without a `value` the flag becomes true; a `value` that is given, even false, is written as it
  // stands.
  if (!key.empty()) work.chapter.set("flags", key, effect.has("value") ? effect["value"] : true);
}

void mark_once_per_run(Application& work, const Value& effect) {
  const std::string key = effect.text("key");
  if (!key.empty()) work.chapter.set("flags", key, true);
}

void mark_once_per_exploration(Application& work, const Value& effect) {
  const std::string key = effect.text("key");
  // Kept inside the expedition, unlike the mark for the run, which goes into the flags of the
  // chapter.
  if (!key.empty()) work.chapter.set("exploration", "effect_flags", key, true);
}

void set_series_state(Application& work, const Value& effect) {
  RoomEffects::_apply_series_state(work.chapter, effect.text("state_key"), effect["value"]);
}

void roll_ambush(Application& work, const Value& effect) {
  // Without `chance_bp` the full 10000 is used, which in basis points is certainty.
  work.roll_ambush(effect, "ambush", effect.integer("chance_bp", 10000));
}

void roll_equipment_or_ambush(Application& work, const Value& effect) {
  // The stream's name joins the expedition, the room and a fixed ending, so this roll has a stream
  // apart from those of other rooms and expeditions.
  Xoshiro128SS* const stream = work.rng.get_stream(
      RngService::STREAM_EXPLORATION_ENCOUNTER,
      TextFormat::concat({work.chapter["exploration"].text("exploration_id"), "/",
                          work.room.text("instance_id"), "/equipment-or-ambush"}));
  if (!stream) {
    work.fault = failure("room encounter RNG stream is unavailable");
    return;
  }
  // By default 6000 of 10000, or 60 in 100, go to equipment. Otherwise the encounter is rolled at
  // 10000, since the chance has already been decided here.
  if (!stream->chance_fixed(effect.integer("equipment_chance_bp", 6000))) {
    work.roll_ambush(effect, "equipment-or-ambush-encounter", 10000);
    // Makes `_apply_effects` add an empty reward profile to its answer, which takes the place of
    // the battle's own.
    work.is_without_loot = true;
    return;
  }
  // Built from nothing but the effect, so unlike `grant_pending_equipment` it brings along none of
  // the room's other rewards.
  Value profile =
      Object{{"equipment_count", 1},
             {"equipment_pool_tag", effect.text_or("equipment_pool_tag", "wilderness")},
             {"fixed_equipment_rarity", effect.text_or("fixed_equipment_rarity", "common")}};
  if (effect["slot_filter"].is_array()) profile.set("slot_filter", effect["slot_filter"]);
  work.find_loot(profile);
}

using Effect = void (*)(Application&, const Value&);

const std::map<std::string_view, Effect>& effects_by_type() {
  // Made on the first call and never destroyed, so it can still be used while the program shuts
  // down. The keys are views of literals, which live as long as the program.
  static const std::map<std::string_view, Effect>& kEffects =
      *new std::map<std::string_view, Effect>{
          {"", tell_only},
          {"no_op", tell_only},
          {"noop", tell_only},
          {"advance_floor", tell_only},
          {"continue_deeper", tell_only},
          {"open_preparation", tell_only},
          {"generate_endpoint_choices", tell_only},
          {"complete_endpoint", tell_only},
          {"recover_stamina", recover_stamina},
          {"fill_stamina", recover_stamina},
          {"set_stamina_move_cost", set_stamina_move_cost},
          {"grant_dry_ration", grant_dry_ration},
          {"add_pending_gold", add_pending_gold},
          {"add_immediate_xp", add_immediate_xp},
          {"lose_current_hp", lose_health},
          {"lose_current_hp_max_bp", lose_health},
          {"heal_prince_bp", heal_prince},
          {"heal_active_party_bp", heal_active_party},
          {"set_party_next_battle_weakness", set_party_next_battle_weakness},
          {"clear_next_battle_weakness", set_next_battle_weakness},
          {"set_next_battle_weakness", set_next_battle_weakness},
          {"set_next_battle_status_resistance_bonus_bp", set_next_battle_bonus},
          {"set_next_goblin_group_bonus_bp", set_next_battle_bonus},
          {"grant_pending_equipment", grant_pending_equipment},
          {"grant_pending_artifact_pool", grant_pending_artifact_pool},
          {"grant_pending_artifact", grant_pending_artifact},
          {"grant_pending_story_item", grant_pending_item},
          {"grant_pending_herb", grant_pending_item},
          {"grant_immediate_skill", grant_immediate_skill},
          {"grant_immediate_stat", grant_immediate_stat},
          {"set_flag", set_flag},
          {"set_series_state", set_series_state},
          {"mark_once_per_run", mark_once_per_run},
          {"mark_once_per_exploration", mark_once_per_exploration},
          {"roll_ambush", roll_ambush},
          {"roll_equipment_or_ambush", roll_equipment_or_ambush},
      };
  return kEffects;
}

}  // namespace

bool RoomEffects::is_known(std::string_view type) {
  // The table has an entry for the empty type, so an effect without one does no harm when applied,
  // but it is not a known type here.
  return !type.empty() && effects_by_type().contains(type);
}

Value RoomEffects::_apply_effects(const ContentDB& content, RngService& rng, const Value& chapter,
                                  const Value& exploration, const Value& room,
                                  const Value& effects) {
  Application work{content, rng, room, chapter};
  // The expedition handed in replaces whatever the chapter held, and the handlers read and change
  // it there.
  work.chapter.set("exploration", exploration);
  for (const Value& effect : effects) {
    if (!effect.is_object()) continue;
    const std::string& type = effect.text("type");
    const auto found = effects_by_type().find(type);
    // Entries that are no objects were skipped above, but an unknown type fails the whole list,
    // even if effects before it had already worked.
    if (found == effects_by_type().end()) {
      return failure("unsupported exploration effect: " + type);
    }
    found->second(work, effect);
    if (!work.fault.is_null()) return work.fault;
  }
  Value answer = Object{{"ok", true},
                        {"chapter1", work.chapter},
                        {"exploration", work.chapter["exploration"]},
                        {"feedback", work.feedback},
                        {"encounter_id", work.encounter_id},
                        {"ambush", work.ambush},
                        {"levels_gained", work.levels_gained},
                        {"defeated", false}};
  if (work.is_without_loot) answer.set("battle_reward_profile_override", Object{});
  return answer;
}

Value RoomEffects::_heal_record(const Value& record, int64_t amount_bp) {
  const int64_t most = std::max<int64_t>(1, record.integer("max_hp", 1));
  // A record without `current_hp` counts as unhurt and gains nothing.
  const int64_t before = record.integer("current_hp", most);
  const int64_t after = std::min(most, before + _basis_points(most, amount_bp));
  Value healed = record;
  healed.set("current_hp", after);
  // The amount is what was really gained: 35 of 40 health with a share of 10 ends at 40 and
  // answers 5.
  return Object{{"record", healed}, {"amount", after - before}};
}

int64_t RoomEffects::_heal_active_party(Value& chapter, int64_t amount_bp) {
  int64_t total = 0;
  const auto heal = [&](Value& companion) {
    // Whoever is down for the day or has no health left gets nothing, so this healing cannot raise
    // the fallen.
    if (!companion.is_object() || companion.flag("down_today") ||
        companion.integer("current_hp", 1) <= 0) {
      return;
    }
    const Value healed = _heal_record(companion, amount_bp);
    companion = healed["record"];
    total += healed.integer("amount");
  };
  const Value party = chapter["party"];
  const std::string& partner = party.text("active_partner_id");
  // The active partner must also be among the recruited ones; otherwise the change would be made
  // on a record that isn't there.
  if (party["recruited_partners"].has(partner)) {
    chapter.change("party", "recruited_partners", partner, heal);
  }
  if (party["hireling"].is_object()) chapter.change("party", "hireling", heal);
  return total;
}

int64_t RoomEffects::_basis_points(int64_t base, int64_t amount_bp) {
  // Negative bases and shares count as 0, so neither a loss nor a healing can change its
  // direction.
  return BoundedInteger::share(std::max<int64_t>(0, base), std::max<int64_t>(0, amount_bp),
                               BoundedInteger::kWhole);
}

void RoomEffects::_apply_series_state(Value& chapter, const std::string& state_key,
                                      const Value& value) {
  const Value series = chapter["series"];
  if (state_key == "hunter_state") {
    chapter.set("series", "hearn", "state", value.as_int());
    chapter.set("series", "hearn", "scheduled_hook", false);
    // State 2 goes with at least one battle won: 0 wins become 1, while 3 stay 3.
    if (value == 2) {
      chapter.set("series", "hearn", "battle_wins",
                  std::max<int64_t>(1, series["hearn"].integer("battle_wins")));
    }
  } else if (state_key == "doctor_state") {
    chapter.set("series", "ailin", "state", value.as_int());
    chapter.set("series", "ailin", "scheduled_hook", false);
  } else if (state_key == "merchant_state") {
    // This story keeps its state as text in `status`, where the two above keep a number in
    // `state`.
    chapter.set("series", "gray_wolf", "status", value.to_text());
    chapter.set("series", "gray_wolf", "scheduled_hook", false);
    if (value == "abandoned") {
      // The day is written down together with the ruins being scheduled; a chapter without a day
      // counts as day 1.
      chapter.set("series", "gray_wolf", "abandoned_day", chapter.integer("day", 1));
      chapter.set("series", "gray_wolf", "ruins_state", "scheduled");
    }
  } else if (state_key == "magic_disaster_state" || state_key == "magic_disaster_status") {
    // Two keys lead to the same field. A key that matches no branch changes nothing and reports
    // nothing.
    chapter.set("series", "magic_disaster", "status", value.to_text());
  }
}
