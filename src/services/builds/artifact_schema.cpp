/*
 * Checks the definition of an artifact and gathers a message for each fault instead of stopping at
 * the first. It works in two stages that write to the same list: check_structure looks at the
 * kinds of the fields and at how the artifact is acquired, and a single message from it ends the
 * work. Only then are the modifiers and the scaling gone through, as their checks count on objects
 * and arrays.
 */
#include "services/builds/artifact_schema.h"

#include <algorithm>

#include "core/json.h"
#include "services/builds/modifier_checks.h"
#include "services/builds/runtime_build_resolver.h"

using std::string_view;

namespace {

using Messages = std::vector<std::string>;
using Words = std::vector<string_view>;

const Words kTiers = {"c", "b", "a", "s"};
const Words kStatuses = {"available", "lab_only"};

// A way in which an artifact raises the prince before battles, with the fields that it may and must
// have.
struct Scaling {
  // Empty in the last entry of the table, which ends the search and serves for unknown kinds.
  string_view kind;
  Words allowed;
  Words required;
};
// The entry with the empty kind must stay last: the search in check_scaling has no other end.
// per_count is allowed for both kinds of stat bonus but required only for the first.
const Scaling kScalings[] = {
    {"all_stats_per_passive",
     {"kind", "per_count", "bonus_bp", "max_bonus_bp"},
     {"bonus_bp", "max_bonus_bp", "per_count"}},
    {"all_stats_per_endpoint_passive",
     {"kind", "per_count", "bonus_bp", "max_bonus_bp"},
     {"bonus_bp", "max_bonus_bp"}},
    {"daily_heal_bonus_bp", {"kind", "bonus_bp"}, {"bonus_bp"}},
    // What an unknown kind is held to.
    {"", {"kind", "per_count", "bonus_bp", "max_bonus_bp"}, {"bonus_bp", "max_bonus_bp"}},
};

// Whether a word is one of a few.
template <class List>
bool is_among(const List& words, string_view word) {
  return std::ranges::find(words, word) != std::end(words);
}

// How the artifact can be had, and what it is good for.
void check_acquisition(const Value& definition, Messages& messages) {
  if (!is_among(kTiers, definition.text("acquisition_tier"))) {
    messages.push_back("invalid acquisition tier");
  }
  const Value tags = definition["mechanism_tags"];
  if (!tags.is_array()) messages.push_back("mechanism tags must be an array");
  for (const Value& tag : tags) {
    // Looks only at the tags before this one, so of a pair the second is reported: "magic",
    // "bleed", "magic" gives one message, for the third tag.
    const bool repeated = std::find(tags.begin(), &tag, tag) != &tag;
    if (repeated || !is_among(ArtifactSchema::TAGS, tag.as_text())) {
      messages.push_back("unknown/duplicate mechanism tag");
    }
  }
  if (!is_among(kStatuses, definition.text("acquisition_status"))) {
    messages.push_back("invalid acquisition status");
  }
}

// Whether every field is of its kind, so that the contents can be looked at.
void check_structure(const Value& definition, Messages& messages) {
  const auto check_kind = [&](const std::string& field, Value::Kind kind, const char* fault) {
    // A field that is absent passes; only one that is there must have the right kind.
    if (definition.has(field) && definition[field].kind() != kind)
      messages.push_back(field + fault);
  };
  check_kind("starting_pool_enabled", Value::Kind::kBool, " must be a boolean");
  check_kind("quest_only", Value::Kind::kBool, " must be a boolean");
  if (definition.has("minimum_chapter") && definition.integer("minimum_chapter") < 1) {
    messages.push_back("minimum_chapter must be a positive integer");
  }
  // The tier decides whether acquisition is looked at: without that field, tags and status are not
  // checked either.
  if (definition.has("acquisition_tier")) check_acquisition(definition, messages);
  check_kind("integer_modifiers", Value::Kind::kObject, " must be an object");
  check_kind("precombat_scaling", Value::Kind::kObject, " must be an object");
  check_kind("combat_modifiers", Value::Kind::kArray, " must be an array");
}

// What it adds to the stats, and what it does in battles.
void check_modifiers(const Value& definition, Messages& messages) {
  for (const auto& [stat, value] : definition["integer_modifiers"].members()) {
    const bool known = is_among(RuntimeBuildResolver::CANONICAL_STATS, stat) ||
                       is_among(ArtifactSchema::EXTRA_STATS, stat);
    // is_int is asked before the range, so the bounds are only compared with a real integer. Both
    // bounds themselves are allowed.
    if (!known || !value.is_int() || value.as_int() > Json::kSafeIntegerMax ||
        value.as_int() < Json::kSafeIntegerMin) {
      messages.push_back("invalid integer modifier " + stat);
    }
  }
  for (Value modifier : definition["combat_modifiers"]) {
    if (!modifier.is_object()) {
      messages.push_back("invalid combat modifier");
      continue;
    }
    // Both ids are filled in before the shared check, in place of whatever the modifier brings.
    // Each modifier adds one message at most.
    modifier.set("instance_id", "artifact/schema/modifier");
    modifier.set("source_id", definition.text("id"));
    const RuleResult checked =
        ModifierChecks::_validate_modifier(modifier, "artifact.combat_modifiers");
    if (!checked.ok) messages.push_back(checked.error);
  }
}

// By what it raises all attributes.
void check_scaling(const Value& scaling, Messages& messages) {
  const Scaling* known = kScalings;
  while (!known->kind.empty() && known->kind != scaling.text("kind")) ++known;
  // An unknown kind is still held to the last entry, so {"kind": "x", "bonus_bp": 5} gives two
  // messages: the unknown scaling and the missing max_bonus_bp.
  if (known->kind.empty()) messages.push_back("unknown precombat scaling");
  for (const string_view field : known->required) {
    if (!scaling.has(field)) messages.push_back("missing scaling field " + std::string(field));
  }
  for (const auto& [field, value] : scaling.members()) {
    if (!is_among(known->allowed, field)) {
      // The kind is a word and so exempt from the test for numbers. For the others -1 stands in
      // for what is no integer, which makes it fail like a negative number.
      messages.push_back("unknown scaling field " + field);
    } else if (field != "kind" && value.as_int(-1) < 0) {
      messages.push_back("invalid scaling value");
    }
  }
  // An absent per_count counts as 1 and passes. A 0 gets through the test above and is caught
  // here; a -2 is reported by both.
  if (scaling.integer("per_count", 1) < 1) {
    messages.push_back("per_count must be positive");
  }
}

}  // namespace

std::vector<std::string> ArtifactSchema::validate(const Value& definition) {
  Messages messages;
  check_structure(definition, messages);
  if (!messages.empty()) return messages;
  check_modifiers(definition, messages);
  // An absent or empty scaling means that the artifact has none, and is no fault.
  if (!definition["precombat_scaling"].empty()) {
    check_scaling(definition["precombat_scaling"], messages);
  }
  return messages;
}
