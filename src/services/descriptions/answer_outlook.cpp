#include "services/descriptions/answer_outlook.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "core/is.h"
#include "core/text_format.h"
#include "services/builds/encounter_scaling.h"
#include "services/descriptions/effect_names.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/descriptions/promises.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/documents/receipt_texts.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/room_effects.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

// How both outcomes begin: of a test, and of a battle.
struct Outcomes {
  const char* success;
  const char* failure;
};
constexpr Outcomes kTest{"text_answer_if_it_works", "text_answer_if_not"};
constexpr Outcomes kBattle{"text_answer_if_won", "text_answer_if_lost"};
constexpr char kEquipment[] = "text_answer_brings_equipment";
constexpr char kRelic[] = "text_answer_brings_relic";
constexpr char kLesson[] = "text_answer_lesson";
constexpr char kLessonWhen[] = "text_answer_lesson_when";
constexpr char kSavesTime[] = "text_answer_saves_time";
constexpr char kUnhurt[] = "text_answer_heals_nothing";
constexpr char kPromisedAlready[] = "text_answer_promised_already";
constexpr char kPromisedMore[] = "text_answer_promised_more";
constexpr char kMattersLater[] = "text_answer_matters_later";
constexpr char kMoreToChoose[] = "text_answer_more_to_choose";
constexpr char kNothing[] = "text_answer_nothing";
constexpr char kOfQuality[] = "text_answer_of_quality";
constexpr char kOrAmbush[] = "text_answer_or_ambush";

constexpr int64_t kSure = 10000;  // a chance in basis points

// What a room gives by lot, and what no receipt tells of.
struct Said {
  std::string_view effect;
  const char* text;
};
constexpr Said kSaid[] = {{"grant_pending_equipment", kEquipment},
                          {"roll_equipment_or_ambush", kEquipment},
                          {"grant_pending_artifact", kRelic},
                          {"grant_pending_artifact_pool", kRelic},
                          {"grant_dry_ration", "text_code_service_stamina_rules_27a6658157dd"},
                          {"continue_deeper", "text_answer_goes_deeper"},
                          {"set_stamina_move_cost", "text_code_service_stamina_rules_ad2a5233dbd0"},
                          {"set_party_next_battle_weakness", "text_answer_weakens_party"}};

// What the effect gives, of what quality where that is certain, and what may come instead.
std::string gift_of(const Said& said, const Value& effect) {
  std::string gift =
      PlayerText::resolve(TextFormat::fill(PlayerText::text(said.text), {effect["amount"]}));
  if (const std::string& quality = effect.text("fixed_equipment_rarity"); !quality.empty()) {
    gift = TextFormat::fill(
        PlayerText::resolve(PlayerText::text(kOfQuality)),
        {gift, PlayerText::resolve(EffectNames::find(EffectNames::QUALITIES, quality))});
  }
  const bool is_sure = effect["type"] != "roll_equipment_or_ambush" ||
                       effect.integer("equipment_chance_bp") >= kSure;
  return is_sure ? gift
                 : TextFormat::fill(PlayerText::resolve(PlayerText::text(kOrAmbush)), {gift});
}

std::string joined(const Value& parts) {
  return TextFormat::joined(parts, "  ");
}

// Events name the fact that they change, everything else the kind of change.
bool heals(const Value& effect) {
  return effect["type"] == "heal_prince_bp" ||
         (effect["type"] == "hp_delta_nonlethal" && effect.integer("amount") > 0) ||
         (effect["key"] == "prince_hp" && effect["value"].integer("value") > 0);
}

// Help that waits for its moment. Two of a kind don't add up.
struct Help {
  std::string_view effect;  // its type, or the fact that it changes
  const char* captured;
  const char* text;
  int64_t unit = 1;  // in which the text counts
};
constexpr Help kHelp[] = {
    {"next_hire_discount", "hire_discount", receipt_texts::kHireDiscount},
    {"next_battle_modifier", "resistance", receipt_texts::kResistance, 100},
    {"set_next_battle_status_resistance_bonus_bp", "resistance", receipt_texts::kResistance, 100}};

// How much help the effect promises. Each kind of answer has its own field for it.
int64_t help_of(const Value& effect) {
  for (const char* const field : {"status_resistance_bp", "amount_bp", "amount"}) {
    if (effect.has(field)) return effect.integer(field);
  }
  return effect["value"].integer("value");
}

// What the effects promise although the prince has as much already, or more: he would look for it
// in vain.
void add_help_at_hand(Value& parts, const Value& earlier, const Value& later,
                      const Value& effects) {
  for (const Help& help : kHelp) {
    const int64_t at_hand = later[help.captured].as_int();
    if (at_hand == 0 || earlier[help.captured] != at_hand) continue;
    for (const Value& effect : effects) {
      if (effect["type"] != help.effect && effect["key"] != help.effect) continue;
      const int64_t promised = help_of(effect);
      const std::string told =
          TextFormat::fill(PlayerText::text(help.text), {promised / help.unit});
      const char* const why = promised < at_hand ? kPromisedMore : kPromisedAlready;
      parts.push(TextFormat::fill(PlayerText::resolve(PlayerText::text(why)),
                                  {PlayerText::resolve(told)}));
    }
  }
}

// Whether a skill waits for something that a player has to know before he pays for it. How many
// summons there may be is told with what the skill calls.
bool waits_for_something(const Value& skill) {
  const Value trigger = skill["trigger_rule"];
  return trigger["op"] != "always" && trigger["key"] != "legal_empty_slot_and_below_summon_limit";
}

// A skill that he would learn, and what it does: its name alone is no reason to pay for it.
std::string lesson(const ContentDB& content, std::string told, const Value& skill_id) {
  constexpr size_t kWhenAndWhom = 2;  // lines for whoever puts his skills in order
  const Value skill = content.get_definition("skills", skill_id.as_text());
  if (waits_for_something(skill)) {
    const std::string when = EquipmentPresentation::trigger_text(skill["trigger_rule"]);
    told = TextFormat::fill(PlayerText::resolve(PlayerText::text(kLessonWhen)),
                            {told, PlayerText::resolve(TextTools::short_shares(when))});
  }
  const Value lines = EquipmentPresentation::skill_lines(skill);
  Value uses = Value::array();
  for (size_t i = kWhenAndWhom; i < lines.size(); ++i) {
    uses.push(PlayerText::resolve(TextTools::short_shares(lines[i].as_text())));
  }
  return uses.empty() ? told
                      : TextFormat::fill(PlayerText::resolve(PlayerText::text(kLesson)),
                                         {told, DisplayLocale::paragraph(uses)});
}

// What the effects make of the chapter: all that a receipt would tell.
Value changes(const ContentDB& content, Value earlier, Value later, const Value& effects) {
  // Whether gold still has to be carried home doesn't matter to the choice.
  const int64_t found =
      later["pending_loot"].integer("gold") - earlier["pending_loot"].integer("gold");
  later.set("gold", later.integer("gold") + found);
  later.set("pending_loot", "gold", earlier["pending_loot"]["gold"]);
  Value parts = Value::array();
  // Beside an answer that costs time, "Time +3" would read as a price.
  if (const int64_t saved = later.integer("time") - earlier.integer("time"); saved > 0) {
    parts.push(PlayerText::resolve(TextFormat::fill(PlayerText::text(kSavesTime), {saved})));
    later.set("time", earlier["time"]);
  }
  Value learned = Value::array();
  for (const Value& id : later["skills"]) {
    if (!earlier["skills"].contains(id)) learned.push(id);
  }
  size_t lessons = 0;
  for (const Value& line :
       ReceiptLines::typed_lines(Object{{"before", earlier}, {"after", later}}, content)) {
    // Which relic it is, is half of the present.
    const std::string told = PlayerText::resolve(
        line["kind"] == "artifact" ? PlayerText::text(kRelic) : line.text("text"));
    parts.push(line["kind"] == "skill" ? lesson(content, told, learned[lessons++]) : told);
  }
  if (earlier["hp"] == later["hp"] && std::ranges::any_of(effects, heals)) {
    parts.push(PlayerText::resolve(PlayerText::text(kUnhurt)));
  }
  add_help_at_hand(parts, earlier, later, effects);
  for (const Value& line : Promises::lines(content, earlier, later)) parts.push(line);
  return parts;
}

// The effects of an answer, wherever it is given.
Value effects_of(const Value& answer) {
  for (const char* const field : {"effects", "success_effects"}) {
    if (answer.has(field)) return answer[field];
  }
  return answer["room_success_effects"];
}

// Whether an answer leaves something behind that no other does. What only keeps it from being given
// twice doesn't count.
bool matters_later(const Value& answer, const Value& answers) {
  return std::ranges::any_of(effects_of(answer), [&](const Value& effect) {
    if (!effect.text("type").starts_with("set")) return false;
    const auto is_asked_for = [&](const Value& condition) {
      return condition["path"] == effect["path"] && condition["op"] == "neq" &&
             condition["value"] == effect["value"];
    };
    return std::ranges::none_of(answer["conditions"], is_asked_for) &&
           std::ranges::none_of(answers, [&](const Value& other) {
             return other != answer && effects_of(other).contains(effect);
           });
  });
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

// What a victory teaches by itself, whatever else is promised for it.
int64_t experience_of(const ContentDB& content, const Value& chapter,
                      const std::string& encounter_id, const char* kind) {
  const Value dungeon =
      content.get_definition("dungeons", chapter["exploration"].text("dungeon_id"));
  const int64_t xp = content.get_definition("encounters", encounter_id).integer("victory_xp");
  return EncounterScaling::victory_xp(dungeon, xp, kind, false);
}

// The same of the fight that an answer in a talk leads to. In a dungeon it counts as an elite.
Value lesson_of(const ContentDB& content, const Value& chapter, const Value& domain,
                const Value& action) {
  const Value opponent = Chapter2WorldDialogueRuntime::find_opponent(chapter, domain, action);
  return Object{{"type", "xp"},
                {"amount", experience_of(content, chapter, opponent.text("id"), "elite")}};
}

// What a fight in a room brings to the victor himself.
Value effects_of_victory(const ContentDB& content, const Value& chapter, const Value& option) {
  const int64_t xp = experience_of(content, chapter, option.text("battle_encounter_id"), "combat");
  Value effects = Value::array({Object{{"type", "add_immediate_xp"}, {"amount", xp}}});
  for (const Value& effect : option["victory_effects"]) effects.push(effect);
  return effects;
}

// What whoever waits in the room guards for certain. An ordinary fight leaves gold only by luck.
void add_spoils(Value& parts, const ContentDB& content, const Value& chapter) {
  const Value room = chapter["exploration"]["room_resolution"];
  const Value guarded = content.get_definition("rooms", room.text("room_id"))["reward_profile"];
  const bool has_gold = guarded.integer("gold_max") > 0 && room["room_kind"] != "combat";
  for (const auto& [is_guarded, text] :
       {std::pair{has_gold, receipt_texts::kGold},
        {guarded.integer("equipment_count") > 0, kEquipment},
        {guarded.integer("artifact_chance_bp") >= kSure, kRelic}}) {
    if (is_guarded) parts.push(PlayerText::resolve(PlayerText::text(text)));
  }
}

// His companions get up again at every event, so that is no answer's doing.
void leave_out_rest(Value& earlier, const Value& later, const Value& rested) {
  for (const auto& [id, partner] : rested["party"]["recruited_partners"].members()) {
    if (later["party"]["recruited_partners"][id] == partner) {
      earlier.set("party", "recruited_partners", id, partner);
    }
  }
}

}  // namespace

std::string AnswerOutlook::of_talk(const ContentDB& content, const Value& run,
                                   const Value& choice) {
  const Value chapter = run["chapter1"];
  const Value domain = ChapterContext::domain(run);
  const Value action = choice["action"]["type"];
  const bool is_battle = Is::one_of(action, {"battle", "daily_commission"});
  const auto outcome = [&](const char* field) {
    Value effects = Value::array();  // a talk in a room can also give what only a room has
    for (const Value& effect : choice[field]) {
      if (Chapter2WorldDialogueRuntime::effect_kind(effect.text("type"))) effects.push(effect);
    }
    if (is_battle && std::string_view(field) == "effects") {
      effects.push(lesson_of(content, chapter, domain, choice["action"]));
    }
    const Value applied =
        Chapter2WorldDialogueRuntime::apply_effects(content, chapter, domain, effects);
    if (!applied.flag("ok")) return Value::array();
    return changes(content, InteractionFeedback::capture(chapter, domain),
                   InteractionFeedback::capture(applied["chapter1"], applied["chapter2"]), effects);
  };
  if (!is_battle && action != "attribute_check") return joined(outcome("effects"));
  return both(is_battle ? kBattle : kTest, outcome("effects"), outcome("failure_effects"));
}

std::string AnswerOutlook::of_event(const ContentDB& content, const Value& chapter,
                                    const Value& option) {
  const Value rested = EventResolver::apply_effects(content, chapter, Value::array())["chapter1"];
  const auto outcome = [&](const char* field) {
    const Value effects = option[field].as_array();
    const Value applied = EventResolver::apply_effects(content, chapter, effects);
    if (!applied.flag("ok")) return Value::array();
    Value earlier = InteractionFeedback::capture(chapter);
    leave_out_rest(earlier, applied["chapter1"], rested);
    return changes(content, earlier, InteractionFeedback::capture(applied["chapter1"]), effects);
  };
  const bool is_battle = !option.text("battle_encounter_id").empty();
  if (!is_battle && !is_tested(option)) return joined(outcome("success_effects"));
  return both(is_battle ? kBattle : kTest, outcome("success_effects"), outcome("failure_effects"));
}

std::string AnswerOutlook::of_room(const ContentDB& content, const Value& chapter,
                                   const Value& option) {
  const auto outcome = [&](const Value& effects) {
    Value certain = Value::array();
    Value said = Value::array();
    for (const Value& effect : effects) {
      const Said* const found = std::ranges::find(kSaid, effect.text("type"), &Said::effect);
      if (found == std::end(kSaid)) {
        certain.push(effect);
      } else {
        said.push(gift_of(*found, effect));
      }
    }
    RngService no_dice;
    const Value applied = RoomEffects::_apply_effects(content, no_dice, chapter,
                                                      chapter["exploration"], Object{}, certain);
    Value parts = Value::array();
    if (applied.flag("ok")) {
      // Somebody who has paid with time would wonder about the time that a level brings.
      const int64_t time = applied["chapter1"].integer("time_max") - chapter.integer("time_max");
      Value later = InteractionFeedback::capture(applied["chapter1"]);
      later.set_all({{"time", later.integer("time") - time}, {"time_max", chapter["time_max"]}});
      parts = changes(content, InteractionFeedback::capture(chapter), later, certain);
    }
    for (const Value& part : said) parts.push(part);
    return parts;
  };
  const Value success = outcome(option["room_success_effects"]);
  const std::string told = is_tested(option)
                               ? both(kTest, success, outcome(option["room_failure_effects"]))
                               : joined(success);
  if (option.text("battle_encounter_id").empty()) return told;

  Value won = outcome(effects_of_victory(content, chapter, option));
  add_spoils(won, content, chapter);
  const std::string fight = both(kBattle, won, outcome(option["defeat_effects"]));
  return told.empty() ? fight : told + "\n" + fight;
}

std::string AnswerOutlook::of_later(const ContentDB& content, const Value& run, const Value& answer,
                                    const Value& answers) {
  if (matters_later(answer, answers)) return PlayerText::resolve(PlayerText::text(kMattersLater));
  const std::string& next = answer.text("next");
  if (next.empty() || next.starts_with("$")) return "";
  const Value chapter = run["chapter1"];
  const Value domain = ChapterContext::domain(run);
  const Value node = Chapter2WorldDialogueRuntime::find_node(content, chapter, next);
  const auto is_offered = [&](const Value& choice) {
    return Chapter2WorldDialogueRuntime::conditions_match(content, choice["conditions"], chapter,
                                                          domain);
  };
  const bool has_more = std::ranges::any_of(node["choices"], [](const Value& choice) {
    return !choice["effects"].empty() || !choice["action"].empty() ||
           !choice.text("next").starts_with("$");
  });
  return has_more && std::ranges::count_if(node["choices"], is_offered) > 1
             ? PlayerText::resolve(PlayerText::text(kMoreToChoose))
             : "";
}

void AnswerOutlook::fill_gaps(Value& details) {
  const auto is_said = [](const Value& detail) { return !detail.as_text().empty(); };
  if (std::ranges::none_of(details, is_said)) return;
  const std::string nothing = PlayerText::resolve(PlayerText::text(kNothing));
  Value filled = Value::array();
  for (const Value& detail : details) filled.push(is_said(detail) ? detail : Value(nothing));
  details = filled;
}
