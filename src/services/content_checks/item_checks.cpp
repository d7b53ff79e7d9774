/*
 * Checks the definitions of equipment, artifacts and upgrades, each through one entry point that
 * combines shared field checks with those for tags and weights. The steps report independently and
 * none stops the next, so one definition can gather several faults. Equipment and upgrades share a
 * rarity check that artifacts do without, and artifacts are handed to their own schema first.
 */
#include "services/content_checks/item_checks.h"

#include "services/builds/artifact_schema.h"
#include "services/content_checks/tag_checks.h"
#include "services/content_checks/weight_checks.h"

void ItemChecks::check_equipment(const ContentPlace& equipment) {
  equipment.require_if_given({"acquisition_band"}, {"starter", "routine", "advanced", "core"},
                             "illegal_enum", "Unknown equipment acquisition band.");
  _validate_typed_fields(equipment, {"selection_weight"}, Value::Kind::kInt);
  _validate_typed_fields(equipment, {"integer_modifiers"}, Value::Kind::kObject);
  _validate_typed_fields(equipment, {"unique_per_run"}, Value::Kind::kBool);
  // Like the kind checks above, this passes a missing field, so the field stays optional here.
  _validate_typed_fields(equipment, {"effects"}, Value::Kind::kArray);
  _validate_rarity_without_miracle(equipment);
  WeightChecks::_validate_rng_weight_field(equipment, "selection_weight");
  // Needs no guard: a value that is no object is passed over there, its kind having been judged
  // above.
  _validate_integer_dictionary(equipment["integer_modifiers"]);
  TagChecks::_validate_content_tags(equipment);
}

void ItemChecks::check_artifact(const ContentPlace& artifact) {
  for (const std::string& message : ArtifactSchema::validate(*artifact)) {
    // Schema messages are all reported on the artifact as a whole under one code, not on the field
    // concerned.
    artifact.fault("invalid_artifact", message);
  }
  TagChecks::_validate_content_tags(artifact);
  _validate_typed_fields(artifact, {"selection_weight"}, Value::Kind::kInt);
  _validate_typed_fields(artifact, {"effects"}, Value::Kind::kArray);
  WeightChecks::_validate_rng_weight_field(artifact, "selection_weight");
}

void ItemChecks::check_upgrade(const ContentPlace& upgrade) {
  _validate_typed_fields(upgrade, {"selection_weight", "max_level"}, Value::Kind::kInt);
  _validate_typed_fields(upgrade, {"unique_per_run"}, Value::Kind::kBool);
  _validate_typed_fields(upgrade, {"eligibility_conditions", "effects"}, Value::Kind::kArray);
  _validate_rarity_without_miracle(upgrade);
  WeightChecks::_validate_rng_weight_field(upgrade, "selection_weight");
  // The kind check above lets a missing max_level pass; this one demands it, with 1 as the lowest
  // legal value.
  upgrade.require({"max_level"}, Is::not_below_one, "invalid_value",
                  "Upgrade max_level must be at least 1.");
  // The flag is true for the source kind "level_upgrade" alone; another kind passes false.
  TagChecks::_validate_content_tags(upgrade, upgrade->text("source_kind") == "level_upgrade");
}

void ItemChecks::_validate_rarity_without_miracle(const ContentPlace& definition) {
  definition.require_if_given({"rarity"}, {"common", "uncommon", "rare"}, "illegal_enum",
                              "Only artifacts may use miracle rarity.");
}

void ItemChecks::_validate_integer_dictionary(const ContentPlace& modifiers) {
  if (!modifiers->is_object()) return;
  for (const ContentPlace& modifier : modifiers) {
    // An entry with an empty key has no name to point to, so the fault goes to the dictionary, and
    // its value is not judged. Zero and negative integers are legal modifiers.
    if (modifier.name().empty()) {
      modifiers.fault("invalid_structure", "Integer modifier keys must be non-empty strings.");
    } else if (!modifier->is_int()) {
      modifier.fault("invalid_structure", "Integer modifiers must contain only integer values.");
    }
  }
}
