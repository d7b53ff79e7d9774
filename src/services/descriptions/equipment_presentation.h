#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/descriptions/effect_names.h"

// What equipment and skills do, in sentences that a player reads. They are Chinese, and translated
// when they are shown.
struct EquipmentPresentation : EffectNames {
  // All effects of a piece, a line each. An instance adds what it was enhanced by.
  static Value effect_lines(const Value& definition, const Value& instance = Object{});
  // When a skill is used, against whom, and what it does.
  static Value skill_lines(const Value& skill);
  // What it does besides for the own side: the shields that it gives, and what it cures.
  static Value support_lines(const Value& skill);

  // What would change in the prince's stats if he wore an instance that he owns. Empty for one that
  // he already wears.
  static Value instance_comparison(const ContentDB& content, const Value& chapter,
                                   const Value& instance, bool allow_lab = false);
  // The same for any piece, with the effects that he would gain and lose.
  static Value comparison(const ContentDB& content, const Value& chapter, const std::string& id,
                          bool allow_lab = false);

  // The number of a stat, a share in percent. A sign also stands before what is added.
  static std::string value_text(std::string_view stat, int64_t value, bool with_sign = false);
  // A line for each stat that the modifiers change. Exact ones show shares with two decimals where
  // one doesn't tell all.
  static Value integer_lines(const Value& modifiers, bool exact = false);
  // A formula of the rule language, such as "攻击×1.25"; "" for one that has no words.
  static std::string formula_text(const Value& formula);
  static std::string trigger_text(const Value& condition);
  // The sentence on a combat modifier; "" for one that is told elsewhere.
  static std::string modifier_text(const Value& modifier);

 private:
  static Value battle_effect_lines(const Value& skill, const Value& effect);
};
