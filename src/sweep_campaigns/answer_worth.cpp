/*
 * Puts one number on each answer to a room, an event or a talk, so that answers of quite different
 * kinds can be compared. `of` adds up what success and failure would bring, weighs both by the
 * chance of the check, and takes off battle, time and gold. `of_talk` is a plainer sum that knows
 * neither prince nor habit. Effects that depend on the prince's state, his company or the player's
 * taste are worked out in `of_effect` and `of_fact`, and other effects are looked up in the
 * tables.
 */
#include "sweep_campaigns/answer_worth.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "core/is.h"

namespace {

// `kExperience` sets the scale for the rest: at 10 for a point of experience, a piece of gold at 7
// is worth 0.7 points and a unit of stamina 2.5.
constexpr int64_t kTime = 25;
constexpr int64_t kTimeAtHome = 5;
constexpr int64_t kGold = 7;
constexpr int64_t kHealth = 6;
constexpr int64_t kStamina = 25;
constexpr int64_t kExperience = 10;
constexpr int64_t kBattle = 40;
constexpr int64_t kFriend = 500;
constexpr int64_t kBasisPoints = 10000;

// How often the prince passes a check, in hundredths.
struct Check {
  std::string_view difficulty;
  int64_t chance;
};
// A hard check lowers an answer only through its chance: a success worth 250 counts 200 when it is
// easy and 50 when it is extreme, if failure brings nothing.
constexpr Check kChecks[] = {{"easy", 80}, {"normal", 60}, {"hard", 40}, {"extreme", 20}};

// What an effect is worth: a sum, and so much for each of its amount.
struct Effect {
  std::string_view type;
  int64_t worth;
  int64_t of_each = 0;
};
// A row of zeros still matters, because it marks a type as known and worth nothing, while a type
// without a row makes `find` return no value. With 20 as its amount, `add_pending_gold` is worth
// 140, but `grant_pending_herb` is worth 50 whatever its amount.
constexpr Effect kEffects[] = {{"add_immediate_xp", 0, kExperience},
                               {"add_pending_gold", 0, kGold},
                               {"lose_current_hp", 0, -kHealth},
                               {"grant_dry_ration", 0, 3 * kStamina},
                               {"grant_immediate_stat", 250},
                               {"grant_pending_equipment", 150},
                               {"roll_equipment_or_ambush", 150},
                               {"grant_pending_artifact", 250},
                               {"grant_pending_artifact_pool", 250},
                               {"grant_pending_herb", 50},
                               {"set_stamina_move_cost", -75},
                               {"set_next_battle_weakness", -100},
                               {"set_party_next_battle_weakness", -100},
                               {"set_next_battle_status_resistance_bonus_bp", 10},
                               {"set_next_goblin_group_bonus_bp", 0},
                               {"clear_next_battle_weakness", 0},
                               {"heal_active_party_bp", 0},
                               {"open_preparation", 0},
                               {"continue_deeper", 0},
                               {"generate_endpoint_choices", 0},
                               {"no_op", 0}};

// The same for the facts that events change.
constexpr Effect kFacts[] = {
    {"xp", 0, kExperience},     {"gold", 0, kGold},         {"first_pursuer_prepared", 500},
    {"artifact_ids", 250},      {"learned_skill_ids", 200}, {"time_current", 0, kTime},
    {"next_hire_discount", 50}, {"ailin_state", 0},         {"ailin_d1_day", 0}};

// The same for what talks change. Whatever isn't here may lead on to something.
constexpr Effect kTalkEffects[] = {{"xp", 0, kExperience},
                                   {"gold", 0, kGold},
                                   {"hp_delta_nonlethal", 0, 3},
                                   {"recruit_partner", kFriend},
                                   {"partner_profile_upgrade", kFriend},
                                   {"grant_item_once", 250},
                                   {"next_hire_discount", 50}};
constexpr int64_t kAnswer = 60;
constexpr int64_t kPrepared = 500;
constexpr int64_t kDeclined = -100;
constexpr int64_t kTurnsUp = 20;
constexpr int64_t kCommission = 300;  // instead of a trip

template <size_t kCount>
std::optional<int64_t> find(const Effect (&table)[kCount], const std::string& name,
                            int64_t amount) {
  // The tables are short and searched from the front, so of two rows with the same type only the
  // first would count.
  const Effect* const found = std::ranges::find(table, name, &Effect::type);
  if (found == std::end(table)) return {};
  return found->worth + found->of_each * amount;
}

int64_t chance_of(const Value& option) {
  if (option.text_or("check_type", "none") == "none") return 100;
  const Check* const found =
      std::ranges::find(kChecks, option.text("check_difficulty"), &Check::difficulty);
  // A difficulty that has no row counts as a check that is always passed, just like no check at
  // all.
  return found == std::end(kChecks) ? 100 : found->chance;
}

int64_t of_talk_effect(const Value& effect) {
  const Effect* const known = std::ranges::find(kTalkEffects, effect.text("type"), &Effect::type);
  if (known != std::end(kTalkEffects)) {
    // The number may stand under either name, so both are added; an effect that had both would be
    // counted with their sum.
    return known->worth + known->of_each * (effect.integer("amount") + effect.integer("value"));
  }
  // Unlisted effects are judged by their path first, so one whose path has "prepared" in it is
  // worth 500 even if its value is "declined".
  if (effect.text("path").find("prepared") != std::string::npos) return kPrepared;
  return effect["value"] == "declined" ? kDeclined : kTurnsUp;
}

}  // namespace

// The prince, the stamina and the flag are taken once, so a new object is needed after a step that
// changes them. The taste is held by reference and must outlive this object.
AnswerWorth::AnswerWorth(const Value& chapter, const Habit& habit, const Taste& taste)
    : prince_(chapter["prince"]),
      stamina_(chapter["exploration"]["stamina"]),
      is_prepared_(chapter["flags"].flag("first_pursuer_prepared")),
      has_company_(habit.has_company),
      time_worth_(habit.travels ? kTime : kTimeAtHome),
      taste_(taste) {}

// Expected worth in whole numbers. A normal check that gives 20 gold or else costs 5 health comes
// to (140 * 60 - 30 * 40) / 100 = 72, and one unit of time takes a traveller's 25 off, which
// leaves 47. Battle, time and gold are paid in full, whatever the chance.
int64_t AnswerWorth::of(const Value& option) const {
  const int64_t chance = chance_of(option);
  const int64_t success = of_effects(option["success_effects"]) +
                          of_effects(option["room_success_effects"]) +
                          of_effects(option["victory_effects"]);
  const int64_t failure =
      of_effects(option["failure_effects"]) + of_effects(option["room_failure_effects"]);
  const int64_t battle = option.text("battle_encounter_id").empty() ? 0 : kBattle;
  return (success * chance + failure * (100 - chance)) / 100 - battle -
         option.integer("time_cost") * time_worth_ - option.integer("gold_cost") * kGold;
}

// Begins above zero, so that a free answer without effects is still worth 60. One that takes a
// unit of time and 10 gold comes to 60 - 25 - 70 = -35, and to 25 if it also has an action. Time
// counts as for a traveller, since no habit is known here.
int64_t AnswerWorth::of_talk(const Value& choice) {
  int64_t worth =
      kAnswer - kTime * choice.integer("time_cost") - kGold * choice.integer("gold_cost");
  if (!choice["action"].is_null()) worth += kAnswer;
  if (!choice["reserve_exploration_daily_slot"].is_null()) worth += kCommission;
  for (const Value& effect : choice["effects"]) worth += of_talk_effect(effect);
  return worth;
}

int64_t AnswerWorth::of_effects(const Value& effects) const {
  int64_t worth = 0;
  // An effect without a known worth adds nothing to the sum; only a caller of `of_effect` itself
  // can tell it from one that is worth zero.
  for (const Value& effect : effects) worth += of_effect(effect).value_or(0);
  return worth;
}

// The order of the cases matters: types that depend on the prince come first, then whatever has a
// key is treated as a fact, and `kEffects` sees only the rest.
std::optional<int64_t> AnswerWorth::of_effect(const Value& effect) const {
  const std::string& type = effect.text("type");
  const int64_t missing = stamina_.integer("maximum") - stamina_.integer("current");
  if (type == "heal_prince_bp") {
    // Basis points of the full health, not of what is missing: 2500 of a maximum of 120 heal 30,
    // before `healed` cuts that down to what he lacks.
    return healed(prince_.integer("max_hp") * effect.integer("amount_bp") / kBasisPoints);
  }
  if (type == "recover_stamina") return kStamina * std::min(missing, effect.integer("amount"));
  if (type == "fill_stamina") return kStamina * missing;
  if (type == "grant_immediate_skill") return taste_.of(effect.text("skill_id"));
  if (type == "set_series_state") return has_company_ ? kFriend : -kFriend;
  if (effect.has("key")) return of_fact(effect);
  return find(kEffects, type, effect.integer("amount"));
}

std::optional<int64_t> AnswerWorth::of_fact(const Value& effect) const {
  const std::string& name = effect.text("key");
  const int64_t amount = effect["value"].integer("value");
  // Must come before the table, which would give 500 for being prepared a second time.
  if (name == "first_pursuer_prepared" && is_prepared_) return 0;
  // Only a gain is limited by what he lacks; a loss of 5 always counts -30.
  if (name == "prince_hp") return amount > 0 ? healed(amount) : kHealth * amount;
  if (name == "hearn_state" || name == "recruited_partner_ids") {
    return has_company_ ? kFriend : -kFriend;
  }
  const std::optional<int64_t> worth = find(kFacts, name, amount);
  const bool is_note = Is::one_of(effect["type"], {"set_flag", "set_string"});
  return worth || !is_note ? worth : 0;  // what is only noted gives him nothing
}

// Health beyond the maximum is worth nothing: at 90 of 100, healing 30 counts as 10 and gives 60.
int64_t AnswerWorth::healed(int64_t health) const {
  return kHealth * std::min(health, prince_.integer("max_hp") - prince_.integer("current_hp"));
}
