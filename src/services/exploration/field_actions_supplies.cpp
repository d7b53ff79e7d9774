/*
 * Opens a stamina supply as a blocking choice and then uses it or leaves it. open_stamina_supply
 * stores the choice; choose_stamina_supply checks that the answer still fits it, and on acceptance
 * has use pay the price, apply the effects and set up a battle or finish the feedback. The helpers
 * report a refusal as a value, where null means that nothing stands in the way. The run receives
 * the new chapter after the whole use has succeeded.
 */
#include "core/text_format.h"
#include "services/documents/exploration_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/stamina_rules.h"
#include "services/economy/day_time_service.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/field_actions.h"
#include "services/exploration/level_choice.h"
#include "services/exploration/stamina_supplies.h"
#include "services/rooms/room_effects.h"
#include "services/rooms/room_resolver.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

using namespace exploration_texts;

namespace {

Value refuse_choice(const Value& exploration, const std::string& choice_id) {
  const Value choice = exploration["blocking_choice"];
  if (!StaminaRules::enabled(exploration)) return refusal("supply_unavailable", kNoUseForSupplies);
  // The id carries expedition, floor and room, so an answer meant for an earlier choice does not
  // match a later one.
  if (choice.text("type") != "stamina_supply" || choice.text("choice_id") != choice_id) {
    return refusal("stale_choice", kStaleSupplies);
  }
  // The room is checked again although opening did so too, because the supply may have been used
  // since.
  return StaminaSupplies::available_supplies(exploration).contains(choice["room_id"])
             ? Value()
             : refusal("supply_used", kSuppliesUsed);
}

Value refuse_price(const Value& chapter, const Value& supply, const Value& option) {
  const Value stamina = chapter["exploration"]["stamina"];
  // A vendor takes a price for stamina, so he is refused when there is nothing to recover.
  if (supply.text("stamina_kind") == "vendor" &&
      stamina.integer("current") >= stamina.integer("maximum")) {
    return refusal("stamina_full", kWideAwake);
  }
  // Having exactly the cost is enough: with 2 left and a cost of 2 this passes.
  if (chapter.integer("time_current") < option.integer("time_cost")) {
    return refusal("insufficient_time", kNoTime);
  }
  return chapter.integer("gold") < option.integer("gold_cost")
             ? refusal("insufficient_gold", kNoGold)
             : Value();
}

// Whoever guards a supply is fought once it is used.
Value guard_battle(const ContentDB& content, const Value& exploration, const Value& supply,
                   const Value& option) {
  // The supply stands in for the room definition here, while the node is the room where the prince
  // is.
  Value battle =
      RoomResolver::_battle_resolution(RoomResolver::_current_room(exploration), supply, option,
                                       option.text("battle_encounter_id"), false);
  // Ties the battle to its supply, as the prince need not stand in the room with that id.
  battle.set("stamina_supply_room_id", supply["id"]);
  // An option without its own result text falls back to the description of the supply.
  battle.set("player_text", content.get_text(option.text_or("result_text_id",
                                                            supply.text("description_text_id"))));
  // For expedition e1, floor 3 and supply s1 this gives battle/e1/floor-3/supply/s1.
  battle.set("battle_id", TextFormat::fill("battle/%s/floor-%d/supply/%s",
                                           {exploration["exploration_id"],
                                            exploration["current_floor"], supply["id"]}));
  return battle;
}

// Uses the supply: {ok, chapter1}.
Value use(const ContentDB& content, RngService& rng, Value chapter, const Value& supply) {
  // A supply has one way of being used, so the first option holds its price, effects and battle.
  const Value option = supply["options"][0];
  // Both prices are checked before either is paid.
  const Value unpaid = refuse_price(chapter, supply, option);
  if (!unpaid.is_null()) return unpaid;
  InteractionFeedback::begin(chapter, content.get_text(supply.text("text_id")), "stamina_supply");
  const Value spent = DayTimeService::spend_time(chapter, option.integer("time_cost"));
  if (!spent.flag("ok")) return spent;
  // spend_time returns its own chapter, so gold has to be taken from that one; taking it earlier
  // would be lost or need repeating.
  chapter = spent["chapter1"];
  chapter.set("gold", chapter.integer("gold") - option.integer("gold_cost"));
  // The choice is cleared before effects and level choices, so that a choice they open is not
  // wiped out.
  chapter.set("exploration", "blocking_choice", nullptr);
  // Recorded before the effects are applied, so these already see the supply as used.
  chapter.push("exploration", "stamina", "used", supply["id"]);

  const Value applied = RoomEffects::_apply_effects(
      content, rng, chapter, chapter["exploration"],
      RoomResolver::_current_room(chapter["exploration"]), option["room_success_effects"]);
  if (!applied.flag("ok")) return applied;
  // Effects return chapter and exploration apart; both have to be taken over, and the exploration
  // is put back into the chapter below.
  chapter = applied["chapter1"];
  Value exploration = applied["exploration"];
  // With a battle ahead the feedback is left open here, and the room resolution becomes that
  // battle.
  if (!option.text("battle_encounter_id").empty()) {
    exploration.set("room_resolution", guard_battle(content, exploration, supply, option));
  } else {
    InteractionFeedback::finish(chapter, option.text("result_text_id"), PlayerText::text(kRested));
  }
  chapter.set("exploration", exploration);
  // Comes after the exploration is back in the chapter, since level choices are opened on the
  // chapter as a whole.
  const Value raised = LevelChoice::open(content, rng, chapter, applied.integer("levels_gained"),
                                         LevelChoice::NOTHING);
  return raised.flag("ok") ? Object{{"ok", true}, {"chapter1", chapter}} : raised;
}

}  // namespace

Value FieldActions::open_stamina_supply(Value& run, const std::string& room_id) {
  const Value exploration = run["chapter1"]["exploration"];
  if (!ExplorationState::current_room_is_safe(exploration) ||
      !StaminaSupplies::available_supplies(exploration).contains(room_id)) {
    return refusal("supply_unavailable", kNoSuppliesHere);
  }
  // Replaces whatever choice the exploration held. For expedition e1, floor 3 and room r1 the id
  // is choice/e1/3/r1.
  run.set("chapter1", "exploration", "blocking_choice",
          Object{{"schema_version", 1},
                 {"type", "stamina_supply"},
                 {"choice_id",
                  TextFormat::fill("choice/%s/%d/%s", {exploration["exploration_id"],
                                                       exploration["current_floor"], room_id})},
                 {"candidate_ids", Value::array({"use", "leave"})},
                 {"room_id", room_id},
                 {"selected_id", ""}});
  return Object{{"ok", true}};
}

Value FieldActions::choose_stamina_supply(const ContentDB& content, RngService& rng, Value& run,
                                          const std::string& choice_id, bool accept) {
  const Value chapter = run["chapter1"];
  const Value exploration = chapter["exploration"];
  const Value stale = refuse_choice(exploration, choice_id);
  if (!stale.is_null()) return stale;
  // Leaving costs nothing and does not mark the supply as used, so it can be opened again.
  if (!accept) {
    run.set("chapter1", "exploration", "blocking_choice", nullptr);
    return Object{{"ok", true}};
  }
  const Value supply =
      content.get_definition("rooms", exploration["blocking_choice"].text("room_id"));
  const Value used = use(content, rng, chapter, supply);
  // use worked on its own chapter, so a failure halfway leaves the chapter of the run unpaid and
  // unchanged.
  if (used.flag("ok")) run.set("chapter1", used["chapter1"]);
  return used.flag("ok") ? Object{{"ok", true}} : used;
}
