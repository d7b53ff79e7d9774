/*
 * Proves that a story can go on by playing a visit through in thought. Visit holds the chapter as
 * it would be after the trip, and every condition, price and item is judged against that state,
 * not against the present one. prove_dialogue first asks whether the words can be reached, then
 * looks for an answer that the prince can give. Any step that fails yields an empty object.
 */
#include "services/journal/dialogue_proof.h"

#include <algorithm>

#include "core/is.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/map_service.h"

namespace {

// The prince at another place than he is, with what the way there has left of his day.
class Visit {
 public:
  // after_travel gives an object only for a trip that can be made, so is_possible must be asked
  // before the other answers mean anything.
  Visit(const JournalReader& reader, const std::string& location_id)
      : content_(reader.content),
        dialogue_("chapter_" + std::to_string(reader.number)),
        chapter_(MapService::after_travel(reader.content, reader.chapter, location_id)),
        domain_(reader.domain()) {}

  bool is_possible() const { return chapter_.is_object(); }

  const std::string& dialogue() const { return dialogue_; }
  Value node(const std::string& id) const {
    return content_.get_chapter_dialogue_node(dialogue_, id);
  }
  bool allows(const Value& part) const {
    return Chapter2WorldDialogueRuntime::conditions_match(content_, part["conditions"], chapter_,
                                                          domain_);
  }

  // Whether an event of that id waits here. There may be several, and all must agree.
  bool has_event(const std::string& id) const {
    // The list is gathered first because all_of also holds for an empty one; an unknown id must
    // count as no event.
    Value named = Value::array();
    for (const Value& event : events()) {
      if (event.text("id") == id) named.push(event);
    }
    return !named.empty() &&
           std::ranges::all_of(named, [this](const Value& event) { return waits(event); });
  }

  // Whether somebody whom the prince can address here says these words, at once or as an answer.
  bool leads_to(const std::string& node_id) const {
    // Looks one answer deep: the words are the root of a waiting event, or a choice of that root
    // leads straight to them. The second way also needs the conditions of the root and of the
    // choice. Events that start by themselves don't count.
    return std::ranges::any_of(events(), [&](const Value& event) {
      if (event.text("trigger") != "manual" || !waits(event)) return false;
      const Value root = node(event.text("dialogue_root"));
      return event.text("dialogue_root") == node_id ||
             (!root.empty() && allows(root) &&
              std::ranges::any_of(root["choices"], [&](const Value& choice) {
                return choice.text("next") == node_id && allows(choice);
              }));
    });
  }

  // Whether the prince can give an answer and pay for it.
  bool can_choose(const Value& choice) const {
    // Gold and time are what is left after the way. If 3 units of time remain and the way takes 2,
    // an answer that costs 2 is refused. A claim that was already made can't be made again.
    const std::string claim = choice.text("source_claim_id");
    return allows(choice) && choice.integer("gold_cost") <= chapter_.integer("gold") &&
           choice.integer("time_cost") <= chapter_.integer("time_current") &&
           (claim.empty() || !domain_["source_claims"].has(claim));
  }

  // Whether he holds all that the answer hands over.
  bool has_items_for(const Value& choice) const {
    // Whether an item is there is found out by trying the effect that consumes it. The visit's
    // state is const here, so the trial leaves it as it was. Other effects pass untried.
    return std::ranges::all_of(choice["effects"], [this](const Value& effect) {
      return effect.text("type") != "consume_story_item" ||
             Chapter2WorldDialogueRuntime::apply_effects(content_, chapter_, domain_,
                                                         Value::array({effect}))
                 .flag("ok");
    });
  }

 private:
  Value events() const { return content_.get_chapter_dialogue_events(dialogue_); }
  // The place is compared with the one after the trip, so only events at the target can wait.
  bool waits(const Value& event) const {
    const bool is_over =
        event.flag("once_per_chapter") && domain_["consumed_events"].contains(event["id"]);
    return event["location_id"] == chapter_["location_id"] && !is_over && allows(event);
  }

  const ContentDB& content_;
  std::string dialogue_;
  Value chapter_;
  Value domain_;
};

// Looks for an effect that sets a path such as "Q.name.state" to the given state. Other effects,
// and other paths below "Q.", don't count.
bool brings_into(const Value& choice, const std::string& state) {
  return std::ranges::any_of(choice["effects"], [&](const Value& effect) {
    const std::string path = effect.text("path");
    return effect.text("type") == "set" && path.starts_with("Q.") && path.ends_with(".state") &&
           effect["value"] == state;
  });
}

}  // namespace

Value prove_dialogue(const JournalReader& reader, const Value& definition,
                     const std::string& state_to_reach) {
  const std::string target = definition.text("target_id");
  const std::string event = definition.text("source_event");
  const Visit visit(reader, target);
  const Value node = visit.node(definition.text("source_node"));
  if (!visit.is_possible() || node.empty() || !visit.allows(node)) return Object{};
  // Without a source event any manual event at the place may lead to the words. With one, that
  // event has to wait there itself.
  if (event.empty() ? !visit.leads_to(node.text("id")) : !visit.has_event(event)) return Object{};

  // The list wins when a definition has both; a single choice is wrapped so that the search below
  // knows only one form.
  const Value allowed = definition.has("source_choices")
                            ? definition["source_choices"]
                            : Value::array({definition["source_choice"]});
  // Needs a name of its own, since the pointer found below leads into it.
  const Value choices = node["choices"];
  // Takes the first fitting answer in the order of the node. An empty state lets every allowed
  // answer through.
  const auto* const choice = std::ranges::find_if(choices, [&](const Value& candidate) {
    return allowed.contains(candidate["choice_id"]) && visit.can_choose(candidate) &&
           (state_to_reach.empty() || brings_into(candidate, state_to_reach));
  });
  if (choice == choices.end() || !visit.has_items_for(*choice)) return Object{};
  // The evidence names the node as "chapter_2/" and its id, then the answer and the event, which
  // is empty when none was asked for.
  return Object{{"choice", *choice},
                {"evidence", Value::array({visit.dialogue() + "/" + node.text("id"),
                                           (*choice)["choice_id"], event})}};
}
