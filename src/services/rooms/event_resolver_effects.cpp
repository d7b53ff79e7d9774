#include <algorithm>

#include "core/dotted_path.h"
#include "core/failure.h"
#include "core/sorted_ids.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/chapter1_state.h"
#include "services/rooms/event_resolver.h"
#include "sim/rules/bounded_integer.h"
#include "sim/rules/rule_interpreter.h"

namespace {

// What somebody gets instead of an artifact that can be had only once.
constexpr int64_t kGoldForOwned = 15;

// Whether and how far an effect on a fact reaches the chapter.
enum class Reach { kNever, kThroughLedger, kAsItIs, kNotBelowZero };

// A fact that effects can change, and where the chapter keeps it.
struct Fact {
  std::string_view name;
  const char* place;
  Value missing;  // how a chapter without it reads
  Reach reach = Reach::kAsItIs;
};

const std::vector<Fact>& facts() {
  static const std::vector<Fact>& kFacts = *new std::vector<Fact>{
      {"current_day", "day", 1, Reach::kNever},
      {"time_current", "time_current", 0, Reach::kNotBelowZero},
      {"gold", "gold", 0, Reach::kThroughLedger},
      {"xp", "prince.xp", 0, Reach::kNotBelowZero},
      {"prince_max_hp", "prince.max_hp", 1, Reach::kNever},
      {"prince_hp", "prince.current_hp", 1},
      {"pending_day_end", "pending_day_end", false},
      {"hearn_state", "series.hearn.state", 0},
      {"ailin_state", "series.ailin.state", 0},
      {"ailin_d1_day", "series.ailin.d1_day", 0},
      {"fake_medicine", "flags.fake_medicine", false},
      {"helped_hungry_child", "flags.helped_hungry_child", false},
      {"ignored_hungry_child", "flags.ignored_hungry_child", false},
      {"first_pursuer_prepared", "flags.first_pursuer_prepared", false},
      {"read_the_name_on_the_jar", "flags.read_the_name_on_the_jar", false},
      {"sewed_on_the_button", "flags.sewed_on_the_button", false},
      {"goblin_unlocked", "dungeons.goblin_unlocked", false},
      {"bone_unlocked", "dungeons.bone_unlocked", false},
      {"next_hire_discount", "flags.next_hire_discount", 0, Reach::kNotBelowZero},
      {"hearn_scheduled_hook", "series.hearn.scheduled_hook", false},
      {"ailin_scheduled_hook", "series.ailin.scheduled_hook", false},
      {"gray_wolf_ruins_state", "series.gray_wolf.ruins_state", "inactive"},
      {"survivor_first_room_boon_dungeon_id", "dungeons.survivor_first_room_boon_dungeon_id", ""},
      {"learned_skill_ids", "prince.learned_skill_ids", Value::array()},
      {"artifact_ids", "inventory.artifact_ids", Value::array()}};
  return kFacts;
}

// The chapter as effects see it: one object of plain facts.
Value flat_state(const Value& chapter) {
  Value state = Object{{"party_forced_down", false}};
  for (const Fact& fact : facts()) {
    const Value found = DottedPath::get(chapter, fact.place);
    state.set(fact.name, found.kind() == fact.missing.kind() ? found : fact.missing);
  }
  Value recruited = Value::array();
  for (const auto& [id, partner] : chapter["party"]["recruited_partners"].members()) {
    if (partner.flag("recruited")) recruited.push(id);
  }
  state.set("recruited_partner_ids", recruited);
  return state;
}

// Takes the facts over into the chapter, as far as it can hold them.
void write_back(Value& chapter, const Value& state) {
  for (const Fact& fact : facts()) {
    if (fact.reach == Reach::kNever || fact.reach == Reach::kThroughLedger) continue;
    const Value value = state[fact.name];
    const bool is_bounded = fact.reach == Reach::kNotBelowZero;
    DottedPath::set(chapter, fact.place,
                    is_bounded ? Value(std::max<int64_t>(0, value.as_int())) : value);
  }
  chapter.set("time_current",
              std::min(chapter.integer("time_current"), chapter.integer("time_max", 30)));
  const Value prince = chapter["prince"];
  chapter.set("prince", "current_hp",
              std::clamp<int64_t>(prince.integer("current_hp"), 1,
                                  std::max<int64_t>(1, prince.integer("max_hp", 1))));
}

// Everybody who is with the prince gets up again, whoever joins him now included.
void recruit(Value& chapter, const Value& ids) {
  for (const Value& id : ids) {
    Value partner = chapter["party"]["recruited_partners"][id.as_text()];
    if (!partner.is_object()) partner = Chapter1State::_partner_record(1);
    partner.set("recruited", true);
    partner.set("current_hp", partner.integer("max_hp", 1));
    partner.set("down_today", false);
    chapter.set("party", "recruited_partners", id.as_text(), partner);
    if (chapter["party"].text("active_partner_id").empty()) {
      chapter.set("party", "active_partner_id", id);
    }
  }
}

// Nobody goes without an artifact because he has it already: he gets another one, or gold.
void give_again(const ContentDB& content, Value& chapter, const Value& owned,
                const Value& effects) {
  for (const Value& effect : effects) {
    const Value id = effect["value"];
    if (effect["key"] != "artifact_ids" || !owned.contains(id)) continue;
    if (content.get_definition("artifacts", id.as_text()).text("acquisition_tier") == "c") {
      chapter.change("inventory", "artifact_ids", [&](Value& ids) { SortedIds::add(ids, id); });
    } else {
      LegacyProgress::add_gold(chapter, kGoldForOwned);
    }
  }
}

// Leaves the prince without his companions for the rest of the day.
void strike_party_down(Value& chapter) {
  const auto strike_down = [](Value companion) {
    companion.set("down_today", true);
    companion.set("current_hp", 0);
    return companion;
  };
  const Value party = chapter["party"];
  const std::string& id = party.text("active_partner_id");
  const Value partner = party["recruited_partners"][id];
  if (partner.is_object()) {
    chapter.set("party", "recruited_partners", id, strike_down(partner));
  }
  if (party["hireling"].is_object()) {
    chapter.set("party", "hireling", strike_down(party["hireling"]));
  }
}

// All effects or none, on the facts of a chapter.
RuleResult change(const Value& state, const Value& effects) {
  return RuleInterpreter::apply_effects_atomically(state, effects, Object{{"stats", state}});
}

}  // namespace

bool EventResolver::can_change(const Value& effect) {
  const auto fact = std::ranges::find(facts(), effect.text("key"), &Fact::name);
  if (fact != facts().end() && fact->reach == Reach::kNever) return false;
  Value alone = effect;
  alone.set("sequence", 0);
  return change(flat_state(Chapter1State::create()), Value::array({alone})).ok;
}

Value EventResolver::apply_effects(const ContentDB& content, const Value& chapter,
                                   const Value& effects) {
  const Value before = flat_state(chapter);
  const RuleResult applied = change(before, effects);
  if (!applied.ok) {
    return failure("effect_failure",
                   applied.error.empty() ? "event effects failed" : applied.error);
  }
  Value next = chapter;
  write_back(next, applied.value);
  recruit(next, applied.value["recruited_partner_ids"]);
  if (applied.value.flag("party_forced_down")) strike_party_down(next);
  LegacyProgress::add_gold(
      next, BoundedInteger::add(applied.value.integer("gold"), -chapter.integer("gold")));
  give_again(content, next, before["artifact_ids"], effects);
  // A day that is given time again goes on, unless it was to end all the same.
  const bool decides_on_day = std::ranges::any_of(
      effects, [](const Value& effect) { return effect["key"] == "pending_day_end"; });
  if (next.integer("time_current") > chapter.integer("time_current") && !decides_on_day) {
    next.set("pending_day_end", false);
  }
  return Object{{"ok", true}, {"chapter1", next}};
}
