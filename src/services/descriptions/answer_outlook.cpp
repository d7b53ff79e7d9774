#include "services/descriptions/answer_outlook.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "core/is.h"
#include "core/text_format.h"
#include "services/descriptions/companion_outlook.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/room_effects.h"
#include "services/text/player_text.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

// How both outcomes begin: of a test, and of a battle.
struct Outcomes {
  const char* success;
  const char* failure;
};
constexpr Outcomes kTest{"text_answer_if_it_works", "text_answer_if_not"};
constexpr Outcomes kBattle{"text_answer_if_won", "text_answer_if_lost"};
constexpr char kFewerEnemies[] = "text_answer_hinders_pursuer";
constexpr char kRelic[] = "text_answer_brings_relic";
constexpr char kUnhurt[] = "text_answer_heals_nothing";

// What a room gives by lot, and what no receipt tells of.
struct Said {
  std::string_view effect;
  const char* text;
};
constexpr Said kSaid[] = {{"grant_pending_equipment", "text_answer_brings_equipment"},
                          {"roll_equipment_or_ambush", "text_answer_brings_equipment"},
                          {"grant_pending_artifact", kRelic},
                          {"grant_pending_artifact_pool", kRelic},
                          {"grant_dry_ration", "text_code_service_stamina_rules_27a6658157dd"},
                          {"continue_deeper", "text_answer_goes_deeper"},
                          {"set_stamina_move_cost", "text_code_service_stamina_rules_ad2a5233dbd0"},
                          {"set_party_next_battle_weakness", "text_answer_weakens_party"}};

std::string joined(const Value& parts) {
  return TextFormat::joined(parts, "  ");
}

// Events name the fact that they change, everything else the kind of change.
bool heals(const Value& effect) {
  return effect["type"] == "heal_prince_bp" ||
         (effect["type"] == "hp_delta_nonlethal" && effect.integer("amount") > 0) ||
         (effect["key"] == "prince_hp" && effect["value"].integer("value") > 0);
}

// Whether the pursuer at the end of the week will have less help.
bool hinders_pursuer(const Value& effect) {
  return effect["path"] == "Q.pursuer.prepared" || effect["key"] == "first_pursuer_prepared";
}

// What the effects make of the chapter: all that a receipt would tell, and what shows only later.
Value changes(const ContentDB& content, const Value& before, const Value& after,
              const Value& effects) {
  Value earlier = InteractionFeedback::capture(before);
  Value later = InteractionFeedback::capture(after);
  // Whether gold still has to be carried home doesn't matter to the choice.
  const int64_t found =
      later["pending_loot"].integer("gold") - earlier["pending_loot"].integer("gold");
  later.set("gold", later.integer("gold") + found);
  later.set("pending_loot", "gold", earlier["pending_loot"]["gold"]);
  Value parts = Value::array();
  for (const Value& line :
       ReceiptLines::typed_lines(Object{{"before", earlier}, {"after", later}}, content)) {
    // Which relic it is, is half of the present.
    parts.push(PlayerText::resolve(line["kind"] == "artifact" ? PlayerText::text(kRelic)
                                                              : line.text("text")));
  }
  if (earlier["hp"] == later["hp"] && std::ranges::any_of(effects, heals)) {
    parts.push(PlayerText::resolve(PlayerText::text(kUnhurt)));
  }
  if (std::ranges::any_of(effects, hinders_pursuer)) {
    const int64_t evening = (before.integer("day") + 6) / 7 * 7;
    parts.push(PlayerText::resolve(TextFormat::fill(PlayerText::text(kFewerEnemies), {evening})));
  }
  for (const Value& line : CompanionOutlook::lines(content, effects)) parts.push(line);
  return parts;
}

// What comes of each outcome, a line for each. Whatever comes of both alike is told before.
std::string both(const Outcomes& outcomes, const Value& success, const Value& failure) {
  Value always = Value::array();
  for (const Value& part : success) {
    if (failure.contains(part)) always.push(part);
  }
  Value lines = Value::array();
  if (!always.empty()) lines.push(joined(always));
  for (const auto& [text, outcome] :
       {std::pair{outcomes.success, success}, {outcomes.failure, failure}}) {
    Value own = Value::array();
    for (const Value& part : outcome) {
      if (!always.contains(part)) own.push(part);
    }
    if (own.empty()) continue;
    lines.push(TextFormat::fill(PlayerText::resolve(PlayerText::text(text)), {joined(own)}));
  }
  return TextFormat::joined(lines, "\n");
}

bool is_tested(const Value& option) {
  return option.text_or("check_type", "none") != "none";
}

}  // namespace

std::string AnswerOutlook::of_talk(const ContentDB& content, const Value& run,
                                   const Value& choice) {
  const Value chapter = run["chapter1"];
  const auto outcome = [&](const char* field) {
    Value effects = Value::array();  // a talk in a room can also give what only a room has
    for (const Value& effect : choice[field]) {
      if (Chapter2WorldDialogueRuntime::effect_kind(effect.text("type"))) effects.push(effect);
    }
    const Value applied = Chapter2WorldDialogueRuntime::apply_effects(
        content, chapter, ChapterContext::domain(run), effects);
    if (!applied.flag("ok")) return Value::array();
    return changes(content, chapter, applied["chapter1"], effects);
  };
  const Value action = choice["action"]["type"];
  const bool is_battle = Is::one_of(action, {"battle", "daily_commission"});
  if (!is_battle && action != "attribute_check") return joined(outcome("effects"));
  return both(is_battle ? kBattle : kTest, outcome("effects"), outcome("failure_effects"));
}

std::string AnswerOutlook::of_event(const ContentDB& content, const Value& chapter,
                                    const Value& option) {
  const auto outcome = [&](const char* field) {
    const Value effects = option[field].as_array();
    const Value applied = EventResolver::apply_effects(content, chapter, effects);
    if (!applied.flag("ok")) return Value::array();
    return changes(content, chapter, applied["chapter1"], effects);
  };
  const bool is_battle = !option.text("battle_encounter_id").empty();
  if (!is_battle && !is_tested(option)) return joined(outcome("success_effects"));
  return both(is_battle ? kBattle : kTest, outcome("success_effects"), outcome("failure_effects"));
}

std::string AnswerOutlook::of_room(const ContentDB& content, const Value& chapter,
                                   const Value& option) {
  const auto outcome = [&](const char* field) {
    Value certain = Value::array();
    Value said = Value::array();
    for (const Value& effect : option[field]) {
      const Said* const found = std::ranges::find(kSaid, effect.text("type"), &Said::effect);
      if (found == std::end(kSaid)) {
        certain.push(effect);
      } else {
        said.push(PlayerText::resolve(
            TextFormat::fill(PlayerText::text(found->text), {effect["amount"]})));
      }
    }
    RngService no_dice;
    const Value applied = RoomEffects::_apply_effects(content, no_dice, chapter,
                                                      chapter["exploration"], Object{}, certain);
    Value parts = Value::array();
    if (applied.flag("ok")) parts = changes(content, chapter, applied["chapter1"], certain);
    for (const Value& part : said) parts.push(part);
    return parts;
  };
  const Value success = outcome("room_success_effects");
  return is_tested(option) ? both(kTest, success, outcome("room_failure_effects"))
                           : joined(success);
}
