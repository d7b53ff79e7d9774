/*
 * Gathers steps as plain values, each with the group that was begun last. add() lists a step
 * untested; offer() first runs its rule on copies of the run and the random streams and passes it
 * on to add() only when the rule accepts it.
 */
#include "play_text/step_list.h"

#include "services/text/player_text.h"

namespace {

// The test that an option is, as in "dexterity, hard"; empty when there is none.
std::string test_of(const Value& option) {
  // A test comes in two shapes: an action of type attribute_check, with willpower when no
  // attribute is named, or a check_type on the option itself, where a missing one counts as
  // "none".
  const Value action = option["action"];
  if (action["type"] == "attribute_check") {
    return action.text_or("attribute", "willpower") + ", " + action.text("difficulty");
  }
  const std::string attribute = option.text_or("check_type", "none");
  return attribute == "none" ? "" : attribute + ", " + option.text("check_difficulty");
}

}  // namespace

StepList::StepList(const ContentDB& content, const Value& run)
    : content(content), run(run), chapter(run["chapter1"]) {
  rng_.import_state(run["rng_streams"]);
}

void StepList::add(const std::string& text, const char* call, const Value& args,
                   const Value& price) {
  steps_.push(Object{{"group", PlayerText::resolve(group_)},
                     {"text", PlayerText::resolve(text)},
                     {"time_cost", price.integer("time_cost")},
                     {"gold_cost", price.integer("gold_cost")},
                     {"test", test_of(price)},
                     {"call", call},
                     {"args", args}});
}

void StepList::offer(const std::string& text, const char* call, const Value& args,
                     const Value& price, const Rule& rule) {
  // Both copies are new for each step, so a rule may change them freely and no trial affects the
  // next.
  Value tried = run;
  RngService rng = rng_;
  const Value answer = rule(tried, rng);
  // A duplicate is answered with ok too, but taking it again would be no new step, so it is left
  // out.
  if (answer.flag("ok") && !answer.flag("duplicate")) add(text, call, args, price);
}

// The id of an owned piece is first exchanged for its definition's id, in the inventory or in the
// loot of a trip. A pursuer trait of that id is named before any definition, and an id without a
// text is returned as it is.
std::string StepList::name_of(const std::string& id) const {
  std::string definition_id = id;
  for (const Value& owner : {chapter["inventory"], chapter["exploration"]["pending_loot"]}) {
    for (const Value& piece : owner["equipment_instances"]) {
      if (piece.text("instance_id") == id) definition_id = piece.text("definition_id");
    }
  }
  for (const Value& trait : content.get_balance()["meta_cycle"]["pursuer_traits"]) {
    if (trait["id"] == id) return trait.text("name");
  }
  const std::string text = content.get_text(content.get_definition(definition_id).text("text_id"));
  return text.empty() ? id : text;
}
