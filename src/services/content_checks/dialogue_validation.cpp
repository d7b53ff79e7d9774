/*
 * Checks a dialogue catalog against the string table and the definition index, and gathers the
 * faults as plain messages. The overall form is settled first, then the entries of each part are
 * examined, and last come the rules that span several parts. Speakers, nodes and bindings are
 * picked out at construction, since most checks resolve ids through them. A part of the wrong form
 * ends the run, while a faulty entry only adds its message and lets the others be examined.
 */
#include "services/content_checks/dialogue_validation.h"

#include <set>

#include "sim/rules/rule_interpreter.h"

namespace {

bool is_condition(const Value& condition) {
  return RuleInterpreter::validate_condition(condition).ok;
}

// Whether a part that may be missing has the right form.
bool fits(const Value& dialogue, const char* part, Value::Kind kind) {
  return !dialogue.has(part) || dialogue[part].kind() == kind;
}

}  // namespace

// The catalog, the strings and the index are held by reference and must outlive this object.
// Speakers, nodes and bindings are read here before run() has looked at the form of anything, so
// their kinds can be relied on only once has_parts() has agreed.
DialogueValidation::DialogueValidation(const Value& dialogue, const Value& strings,
                                       const DefinitionIndex& index)
    : dialogue_(dialogue),
      strings_(strings),
      index_(index),
      speakers_(dialogue["speakers"]),
      nodes_(dialogue["nodes"]),
      bindings_(dialogue["bindings"]) {}

Value DialogueValidation::run() {
  if (!dialogue_.is_object()) return Value::array({"dialogue must be an object"});
  if (dialogue_.empty()) return messages_;
  // A wrong version does not stop the run, but its message is lost if has_parts() refuses
  // afterwards, because that replaces the whole list.
  if (dialogue_.integer("version") != 1) add("unsupported dialogue version");
  if (!has_parts()) return messages_;

  check_receipt_lines();
  for (const auto& [id, speaker] : speakers_.members()) check_speaker(id, speaker);
  for (const auto& [id, node] : nodes_.members()) check_node(id, node);
  check_bound_texts("event_lines", "invalid dialogue event line");
  // The event and receipt lines were vetted in has_parts(), these two parts only here. A fault in
  // them therefore keeps the messages gathered so far, but the journal, the distinct texts and the
  // bindings stay unexamined.
  if (!fits(dialogue_, "topic_texts", Value::Kind::kObject) ||
      !fits(dialogue_, "placements", Value::Kind::kArray)) {
    add("invalid dialogue topics/placements");
    return messages_;
  }
  check_bound_texts("topic_texts", "invalid dialogue topic text");
  for (const Value& placement : dialogue_["placements"]) check_placement(placement);
  if (!fits(dialogue_, "journal", Value::Kind::kArray)) {
    add("journal must be an array");
    return messages_;
  }
  for (const Value& entry : dialogue_["journal"]) check_journal_entry(entry);
  check_distinct_texts();
  check_bindings();
  return messages_;
}

bool DialogueValidation::has_parts() {
  // Assigns a new list instead of adding to the old one, so the refusal stands alone.
  const auto refuse = [this](std::string message) {
    messages_ = Value::array({std::move(message)});
    return false;
  };
  for (const char* part : {"speakers", "nodes", "bindings"}) {
    if (!dialogue_[part].is_object()) return refuse("dialogue requires " + std::string(part));
  }
  for (const char* part : {"event_lines", "receipt_lines"}) {
    if (fits(dialogue_, part, Value::Kind::kObject)) continue;
    return refuse("dialogue " + std::string(part) + " must be an object");
  }
  return true;
}

void DialogueValidation::check_receipt_lines() {
  const Value lines = dialogue_["receipt_lines"];
  for (const auto& [interaction, choices] : lines.members()) {
    // Receipts may only stand beside an interaction that the bindings give to a speaker.
    if (!bindings_.has(interaction) || !choices.is_object()) {
      add("invalid receipt interaction");
      continue;
    }
    for (const auto& [choice, outcomes] : choices.members()) {
      if (!outcomes.is_object()) add("invalid receipt outcomes");
      for (const auto& [outcome, text_id] : outcomes.members()) {
        // With the keys "success" and "partial", the first passes if its text exists, while the
        // second is reported even then.
        const bool known = outcome == "success" || outcome == "failure";
        if (!known || !is_text(text_id)) add("invalid receipt text");
      }
    }
  }
}

void DialogueValidation::check_speaker(const std::string& id, const Value& speaker) {
  if (!speaker.is_object()) return add("invalid speaker " + id);
  if (!is_text(speaker["name_text_id"]) || !is_text(speaker["intro_text_id"])) {
    add("missing speaker text " + id);
  }
  if (speaker.text("portrait_id") != "portrait_person_silhouette") add("unknown portrait " + id);
  // Tells a node that does not exist from one that exists but belongs to another speaker.
  if (!nodes_.has(speaker.text("entry_node"))) {
    add("missing entry node " + id);
  } else if (!is_node_of(id, speaker["entry_node"])) {
    add("entry node speaker mismatch " + id);
  }
  if (!fits(speaker, "entry_variants", Value::Kind::kArray)) {
    add("entry variants must be an array");
  }
  for (const Value& variant : speaker["entry_variants"]) {
    // The condition is judged first, so a variant with both faults gets only the message about its
    // condition.
    if (!is_condition(variant["condition"])) {
      add("invalid entry condition");
    } else if (!is_node_of(id, variant["node_id"])) {
      add("entry variant speaker mismatch");
    }
  }
}

void DialogueValidation::check_node(const std::string& id, const Value& node) {
  if (!node.is_object()) return add("invalid dialogue node " + id);
  if (!is_speaker(node["speaker_id"]) || !is_text(node["text_id"])) {
    add("missing dialogue speaker/text " + id);
  }
  // The array may be empty: a node without choices passes, one without the array does not.
  if (!node["choices"].is_array()) return add("missing dialogue choices " + id);
  // Filled anew for each node, so choices of different nodes may share an id.
  std::set<std::string> choice_ids;
  for (const Value& choice : node["choices"]) {
    if (!choice.is_object()) {
      add("invalid dialogue choice");
      continue;
    }
    const std::string choice_id = choice["choice_id"].to_text();
    if (choice_id.empty() || !choice_ids.insert(choice_id).second) {
      add("duplicate/empty dialogue choice");
    }
    check_choice(choice, node["speaker_id"]);
  }
}

void DialogueValidation::check_choice(const Value& choice, const Value& speaker_id) {
  if (!is_text(choice["choice_text_id"])) add("missing dialogue choice text");
  // The effect is compared as a whole, so a further field beside the type is refused just like
  // another type.
  if (!is_condition(choice["condition"]) || choice["effect"] != Object{{"type", "noop"}}) {
    add("dialogue requires a valid read-only condition/noop; gameplay uses existing service "
        "commands");
  }
  if (!choice["close_dialogue"].is_bool()) add("close_dialogue must be boolean");
  // A choice that keeps the conversation open must lead to a node of the same speaker. Where it
  // closes, next_dialogue_id is not looked at.
  if (!choice.flag("close_dialogue") && !is_node_of(speaker_id, choice["next_dialogue_id"])) {
    add("invalid dialogue continuation");
  }
}

// Texts that stand beside an interaction: somebody must offer it.
void DialogueValidation::check_bound_texts(const char* part, const char* message) {
  for (const auto& [interaction, text_id] : dialogue_[part].members()) {
    if (!bindings_.has(interaction) || !is_text(text_id)) add(message);
  }
}

void DialogueValidation::check_placement(const Value& placement) {
  if (!placement.is_object()) return add("invalid speaker placement");
  // The location must be a definition that the index holds under "maps"; an id of another category
  // does not count.
  if (!is_speaker(placement["speaker_id"]) ||
      index_.find("maps", placement.text("location_id")).is_null()) {
    add("invalid placed speaker/location");
  }
  if (!is_condition(placement["condition"])) add("invalid speaker placement condition");
}

void DialogueValidation::check_journal_entry(const Value& entry) {
  if (!is_text(entry["title_text_id"]) || !entry["stages"].is_array()) {
    return add("invalid journal entry");
  }
  if (!is_condition(entry["condition"])) add("invalid journal condition");
  for (const Value& stage : entry["stages"]) {
    if (!is_text(stage["text_id"]) || !is_condition(stage["condition"])) {
      add("invalid journal stage");
    }
  }
}

// What people say and what the player answers are different texts everywhere.
void DialogueValidation::check_distinct_texts() {
  // Collected over all nodes before any comparison, so an answer in one node also clashes with the
  // prose of another. If node "a" says "t_hello" and node "b" offers "t_hello" as a choice, node
  // "a" is reported.
  std::set<std::string> answers;
  for (const auto& [id, node] : nodes_.members()) {
    for (const Value& choice : node["choices"]) answers.insert(choice.text("choice_text_id"));
  }
  // A choice without a text id is left to check_choice(). Kept in the set, the empty id would
  // match each node that lacks a text and blame it for a clash.
  answers.erase("");
  for (const auto& [id, node] : nodes_.members()) {
    if (answers.contains(node.text("text_id"))) {
      add("dialogue prose and player choices require distinct text ids: " + id);
    }
  }
}

void DialogueValidation::check_bindings() {
  for (const auto& [interaction, speaker_id] : bindings_.members()) {
    if (!is_speaker(speaker_id)) add("missing bound speaker " + interaction);
    // One match among the three categories is enough. The index has to be filled before this runs,
    // or sound interactions would be reported as missing.
    bool exists = false;
    for (const char* category : {"events", "services", "rooms"}) {
      exists = exists || !index_.find(category, interaction).is_null();
    }
    if (!exists) add("missing bound interaction " + interaction);
  }
}

// An id without a node ends in a value that is no object, so it is answered with false and callers
// need not look for the node first.
bool DialogueValidation::is_node_of(const Value& speaker_id, const Value& node_id) const {
  const Value node = nodes_[node_id.as_text()];
  return node.is_object() && node["speaker_id"] == speaker_id;
}
