/*
 * Carries an answer through from its price to where it leads. `choose` makes sure that the
 * conversation belongs to this day and place, deals with leaving, and gives the rest to an
 * `Answer` made for this one call. That finds the choice, takes gold and time, makes the check,
 * and then either settles the effects or describes a battle that has to decide them. It works on
 * its own chapter and domain and returns them only on success, so a refusal halfway costs the
 * player nothing. After a battle, `continue_after_battle` places the talk at the node for its
 * outcome.
 */
#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/documents/chapter_context.h"
#include "services/economy/day_time_service.h"
#include "services/rooms/event_resolver.h"
#include "services/text/refusal.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/cook_meal_rules.h"

namespace {

constexpr char kDoneBefore[] = "text_code_service_chapter2_world_dialogue_runtime_a0e3f402aa4e";
constexpr char kStay[] = "text_code_service_chapter2_world_dialogue_runtime_2bcc20dacd67";
constexpr char kNoGold[] = "text_code_service_chapter2_world_dialogue_runtime_e55f88c1ebbc";
constexpr char kNobodyToFight[] = "text_code_service_chapter2_world_dialogue_runtime_baea1479495c";

// What the screen opens after an answer, by the type of its action, and what it is told in which
// member of the action.
struct ScreenAction {
  // An "exploration_entry" with a `dungeon_id` becomes {type: "entry", entry_id: that id}: the
  // screen's name for the id can differ from the action's.
  std::string_view action;
  const char* type;
  const char* id;
  const char* source;
};
constexpr ScreenAction kScreenActions[] = {
    {"service", "service", "service_id", "service_id"},
    {"exploration_entry", "entry", "entry_id", "dungeon_id"},
    {"legacy_partner_upgrade_topic", "legacy_event", "event_id", "event_id"}};

// Where a person's topics begin, to which every one of them leads back.
bool is_persons_root(const std::string& root_id) {
  return root_id.starts_with("C2-N-") || root_id.starts_with("dialogue_npc_ch3_");
}

bool is_task(const std::string& root_id) {
  return root_id.starts_with("C2-E") || root_id.starts_with("dialogue_event_ch3_");
}

bool is_reward(const Value& effect) {
  const auto* const kind = Chapter2WorldDialogueRuntime::effect_kind(effect.text("type"));
  // An effect without an amount counts as 1. One that gives nothing or takes something away is no
  // help.
  return kind && kind->is_reward && effect.integer("amount", 1) > 0;
}

Value screen_action(const Value& action) {
  for (const ScreenAction& known : kScreenActions) {
    if (known.action != action.text("type")) continue;
    return Object{{"type", known.type}, {known.id, action[known.source].to_text()}};
  }
  // Empty means that no screen opens, and `settle` then follows the choice's own target.
  return Object{};
}

// An answer of the player, from its price to where it leads.
class Answer {
 public:
  Answer(const ContentDB& content, RngService& rng, const Value& chapter, const Value& domain)
      : content_(content), rng_(rng), chapter_(chapter), domain_(domain) {}

  Value give(const std::string& choice_id) {
    // Each step runs only if the one before refused nothing. The price comes before the check, so
    // a check that goes badly is paid for as well, and a prince who can't pay causes no roll.
    Value refusal = find(choice_id);
    if (refusal.is_null()) refusal = pay();
    if (refusal.is_null()) refusal = check();
    if (!refusal.is_null()) return refusal;
    return Is::one_of(action()["type"], {"battle", "daily_commission"}) ? hand_over() : settle();
  }

 private:
  Value context() const { return domain_["world_dialogue"]; }
  Value action() const { return choice_["action"]; }

  // These change the chapter, and answer a failure or null.

  Value find(const std::string& choice_id) {
    node_ = Chapter2WorldDialogueRuntime::find_node(content_, chapter_, context().text("node_id"));
    for (const Value& choice : node_["choices"]) {
      // If two choices share an id, the last one counts.
      if (choice.text("choice_id") == choice_id) choice_ = choice;
    }
    if (choice_.empty() || !Chapter2WorldDialogueRuntime::conditions_match(
                               content_, choice_["conditions"], chapter_, domain_)) {
      return failure("dialogue_choice_unavailable", "this response is unavailable");
    }
    const std::string& claim = choice_.text("source_claim_id");
    // The claim is looked up by its own id, so answers that share it can be given once between
    // them.
    if (!claim.empty() && domain_["source_claims"].has(claim)) {
      return refusal("dialogue_consumed", kDoneBefore);
    }
    return {};
  }

  Value pay() {
    // Spending everything is allowed: 50 gold and a price of 50 leave 0.
    const int64_t gold = chapter_.integer("gold") - choice_.integer("gold_cost");
    if (gold < 0) return refusal("insufficient_gold", kNoGold);
    const Value spent = DayTimeService::spend_time(chapter_, choice_.integer("time_cost"));
    if (!spent.flag("ok")) return spent;
    chapter_ = spent["chapter1"];
    // Set after the time is spent, since the chapter that comes back replaces the whole of this
    // one.
    chapter_.set("gold", gold);
    return {};
  }

  Value check() {
    // Without a check the answer counts as a success, which is how `has_succeeded_` starts.
    if (action().text("type") != "attribute_check") return {};
    const Value talk =
        Object{{"instance_id",
                TextFormat::fill("dialogue/%s/day-%02d",
                                 {TextFormat::lowercase(node_.text("id")), chapter_["day"]})}};
    const Value option = Object{{"id", TextFormat::lowercase(choice_.text("choice_id"))},
                                {"check_type", action()["attribute"]},
                                {"check_difficulty", action()["difficulty"]}};
    const Value checked = EventResolver::perform_check(rng_, chapter_, talk, option, &content_);
    if (!checked.flag("ok")) return checked;
    // A lost check is a valid outcome and no refusal; it selects the failure effects and the way
    // on.
    has_succeeded_ = checked.flag("success");
    return {};
  }

  Value apply(const char* effects) {
    const Value applied = Chapter2WorldDialogueRuntime::apply_effects(content_, chapter_, domain_,
                                                                      choice_[effects].as_array());
    // Chapter and domain are taken over together, or neither when an effect is refused.
    if (!applied.flag("ok")) return applied;
    chapter_ = applied["chapter1"];
    domain_ = applied["chapter2"];
    return {};
  }

  // Lets a battle decide. Whatever could go wrong after it is refused now: a battle that can't be
  // settled would never end.
  Value hand_over() {
    const Value encounter =
        Chapter2WorldDialogueRuntime::find_opponent(chapter_, domain_, action());
    // An opponent comes back as {id} alone; the member `ok` is there only in a failure.
    if (encounter.has("ok")) return encounter;
    if (content_.get_definition("encounters", encounter.text("id")).empty()) {
      return refusal("dialogue_opponent_missing", kNobodyToFight);
    }
    if (action().text("type") == "daily_commission" &&
        choice_.flag("reserve_exploration_daily_slot")) {
      // Taking the commission uses up the day's exploration, however the battle ends.
      chapter_.set("explored_today", true);
    }
    for (const char* const outcome : {"effects", "failure_effects"}) {
      // Each outcome is tried on a copy that is thrown away, both from the same state after the
      // price. The real effects travel in the battle below and have not been applied here.
      const Value refusal = Answer(*this).apply(outcome);
      if (!refusal.is_null()) return refusal;
    }
    // The effects and nodes of both outcomes are copied in, so that the battle can be settled
    // without looking up the choice again.
    Value battle = Object{{"encounter_id", encounter["id"]},
                          {"choice_id", choice_["choice_id"]},
                          {"success_effects", choice_["effects"].as_array()},
                          {"failure_effects", choice_["failure_effects"].as_array()},
                          {"success_node_id", choice_.text("on_success")},
                          {"failure_node_id", choice_.text("on_failure")},
                          {"root_id", context()["root_id"]}};
    if (ChapterContext::chapter_for_state(chapter_) == 3) {
      battle.set("battle_mode", action().text_or("battle_mode", "standard"));
      battle.set("defeat_policy", action().text_or("defeat_policy", "CURRENT_WORLD_EVENT_DEFEAT"));
    }
    return Object{{"ok", true}, {"chapter1", chapter_}, {"chapter2", domain_}, {"battle", battle}};
  }

  Value settle() {
    const char* const outcome = has_succeeded_ ? "effects" : "failure_effects";
    Value refusal = apply(outcome);
    if (!refusal.is_null()) return refusal;
    const std::string& claim = choice_.text("source_claim_id");
    // Noted after a lost check as well, so such an answer gives one try.
    if (!claim.empty()) domain_.set("source_claims", claim, true);
    // Thanks need both a success and at least one effect that gives something.
    if (has_succeeded_ && std::ranges::any_of(choice_["effects"], is_reward)) note_completion();
    const Value next = screen_action(action());
    // This comes before `go_on`, because the dish is written into the open conversation, which
    // `go_on` may close or move.
    refusal = preview_meal();
    // An answer that opens a screen ends the talk, whatever target the choice names.
    if (refusal.is_null()) refusal = go_on(next.empty() ? find_target() : "$close");
    if (!refusal.is_null()) return refusal;
    return Object{{"ok", true},
                  {"chapter1", chapter_},
                  {"chapter2", domain_},
                  {"ui_action", next},
                  {"check_succeeded", has_succeeded_}};
  }

  // Whoever was helped remembers it.
  void note_completion() {
    const std::string& thanks = node_.text("completion_text_id");
    if (!thanks.empty()) domain_.set("completion_feedback", node_.text("speaker"), thanks);
    const std::string root = context().text("root_id");
    // `thanks_of` in the other half of this type reads these flags when no thanks were noted for
    // the speaker.
    if (is_task(root)) chapter_.set("flags", "completed_task/" + root, true);
  }

  Value preview_meal() {
    if (action().text("type") != "meal_preview") return {};
    const Value service = content_.get_definition("services", action().text("service_id"));
    const Value preview = CookMealRules::preview(service, chapter_, rng_);
    if (!preview.flag("ok")) return preview;
    domain_.set("world_dialogue", "meal_text_id", preview["dish_text_id"]);
    return {};
  }

  std::string find_target() const {
    const std::string next = choice_.text("next").empty() ? "$close" : choice_.text("next");
    const std::string& otherwise = choice_.text("on_failure");
    // A lost check without a way of its own goes on like a success, and a choice without `next`
    // closes the talk.
    return has_succeeded_ || otherwise.empty() ? next : otherwise;
  }

  Value go_on(std::string target) {
    const std::string root = context().text("root_id");
    // Only a person's root has topics to return to; a task or event closes instead.
    if (target == "$topics") target = is_persons_root(root) ? root : "$close";
    if (Is::one_of(Value(target), {"$close", "$day_end", "$exploration_defeat"})) {
      domain_.set("world_dialogue", nullptr);
      // Whoever was carried home has paid for it already.
      const bool is_rescued = target != "$close" && chapter_.erase("flags", "rescue_pending_ack");
      // "$day_end" leaves the day to be ended later through this flag, unless a rescue was
      // waiting. "$exploration_defeat" clears that rescue too but asks for no end of the day, and
      // "$close" touches neither.
      if (target == "$day_end" && !is_rescued) chapter_.set("pending_day_end", true);
      return {};
    }
    // Looked up before the conversation is moved, so a target that is not in the catalog is
    // refused instead of becoming the open node.
    if (Chapter2WorldDialogueRuntime::find_node(content_, chapter_, target).empty()) {
      return failure("chapter2_dialogue_missing", "dialogue continuation is unavailable");
    }
    // The answer may have taken the prince elsewhere, and the talk goes on there.
    domain_.change("world_dialogue", [&](Value& context) {
      // With the old day or place the next answer would be refused as stale.
      context.set_all({{"node_id", target},
                       {"day", chapter_["day"]},
                       {"location_id", chapter_["location_id"]}});
    });
    return {};
  }

  const ContentDB& content_;
  RngService& rng_;
  Value chapter_;
  Value domain_;
  Value node_;
  Value choice_;
  bool has_succeeded_ = true;
};

}  // namespace

Value Chapter2WorldDialogueRuntime::choose(const ContentDB& content, RngService& rng,
                                           const Value& chapter, const Value& domain,
                                           const std::string& choice_id) {
  const Value context = domain["world_dialogue"];
  if (!context.is_object()) {
    return failure("chapter2_dialogue_unavailable", "no Chapter 2 conversation is open");
  }
  // An answer given after the prince has moved on or the day has changed belongs to a talk that is
  // over.
  if (context["day"] != chapter["day"] || context["location_id"] != chapter["location_id"]) {
    return failure("stale_dialogue", "the conversation location has changed");
  }
  // Nobody has to introduce himself twice.
  Value next = domain;
  const std::string& root = context.text("root_id");
  // Noted for "__leave" too, but it reaches the caller only if the answer goes through.
  if (is_persons_root(root)) next.set("last_talks", root, chapter["day"]);
  if (choice_id != "__leave") return Answer(content, rng, chapter, next).give(choice_id);
  if (context.flag("mandatory")) return refusal("dialogue_mandatory", kStay);
  next.set("world_dialogue", nullptr);
  return Object{{"ok", true}, {"chapter1", chapter}, {"chapter2", next}, {"ui_action", Object{}}};
}

void Chapter2WorldDialogueRuntime::continue_after_battle(const Value& chapter, Value& domain,
                                                         const Value& battle, bool won) {
  const std::string node = battle.text(won ? "success_node_id" : "failure_node_id");
  // An empty node or a "$" target ends the talk. Otherwise it is built anew with the chapter's
  // present day and place, so a mandatory mark or a saved opponent is not carried over. Without a
  // root the node serves as its own.
  domain.set("world_dialogue", node.empty() || node.starts_with("$")
                                   ? Value()
                                   : context_at(chapter, battle.text_or("root_id", node), node));
}

Value Chapter2WorldDialogueRuntime::find_opponent(const Value& chapter, const Value& domain,
                                                  const Value& action) {
  if (action.text("type") == "daily_commission") {
    const Value cycle = action["encounter_cycle"];
    const auto length = static_cast<int64_t>(cycle.size());
    if (length == 0) return failure("chapter2_commission", "commission encounter cycle is empty");
    const int64_t first_day = ChapterContext::chapter_for_state(chapter) == 3 ? 15 : 8;
    const int64_t days = chapter.integer("day") - action.integer("cycle_origin_day", first_day);
    // With three opponents and day 8 as the origin, day 10 takes index 2 and day 11 index 0.
    // Before the origin the remainder is negative, and adding the length mends that: day 7 gives
    // -1, then 2.
    return Object{{"id", cycle[(days % length + length) % length]}};
  }
  if (!action.flag("use_saved_opponent")) return Object{{"id", action["encounter_id"]}};
  const Value saved = domain["world_dialogue"]["selected_encounter_id"];
  // The opponent was drawn when the event opened the talk. It counts only if this action lists it
  // too.
  if (!action["encounter_choices"].contains(saved)) {
    return refusal("dialogue_opponent_missing", kNobodyToFight);
  }
  return Object{{"id", saved}};
}
