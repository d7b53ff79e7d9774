/*
 * Makes, resolves and updates the presets of the battle lab. Each preset carries the versions of
 * the content and of the lab, which metadata() gives in one place. Stamping and comparing both go
 * by that list, so a version added there is covered by both. Resolving is left to PresetResolver.
 */
#include "lab/battle_lab_service.h"

#include "core/text_format.h"
#include "lab/preset_resolver.h"
#include "services/documents/chapter1_state.h"

// Takes from the chapter state what a run begins with.
Value BattleLabService::default_preset() const {
  Value preset = Object{{"schema_version", 1},
                        {"mode", "formal"},
                        {"level", 1},
                        {"day", 1},
                        {"equipment", Chapter1State::INITIAL_EQUIPMENT},
                        {"learned_skill_ids", Chapter1State::INITIAL_SKILLS},
                        {"equipped_skill_ids", Chapter1State::INITIAL_SKILLS},
                        {"upgrade_levels", Object{}},
                        {"artifact_ids", Value::array()},
                        {"endpoint_passive_ids", Value::array()},
                        {"partner_id", ""},
                        {"partner_enhanced", false},
                        {"hireling_id", ""},
                        {"formation", Chapter1State::DEFAULT_FORMATION},
                        {"training", Value::array()},
                        {"current_hp", -1},
                        {"free_attributes", Object{}},
                        {"first_pursuer_prepared", false},
                        {"seed", SEED}};
  // Filled from the list of attributes rather than written out above, so that each of them begins
  // with 4.
  for (const std::string_view name : ATTRIBUTES) preset.set("free_attributes", name, 4);
  // Stamped last, so a fresh preset has no mismatches.
  return with_metadata(preset);
}

Value BattleLabService::resolve(const Value& preset) const {
  return PresetResolver(*this, content_, preset).resolve();
}

// Takes a version that is missing for an old one.
Value BattleLabService::metadata_mismatches(const Value& preset) const {
  Value names = Value::array();
  for (const auto& [name, current] : metadata().members()) {
    // The preset's value goes through to_text, so one of another type can be compared as well.
    if (preset[name].to_text() != current.as_text()) names.push(name);
  }
  return names;
}

// Changes nothing but the versions.
Value BattleLabService::migrate_preset(const Value& preset) const {
  const Value migrated = with_metadata(preset);
  // Resolved before it is handed out: a preset that no longer fits the content returns the
  // resolver's failure instead of a migrated preset.
  const Value resolved = resolve(migrated);
  if (!resolved.flag("ok")) return resolved;
  // Compares the preset as it was given, since the migrated one already has the current versions
  // and would show no change.
  return Object{
      {"ok", true}, {"preset", migrated}, {"changed_metadata", metadata_mismatches(preset)}};
}

Value BattleLabService::metadata() const {
  return Object{{"content_version", content_.get_content_version()},
                {"content_hash", content_.get_content_hash()},
                {"lab_version", VERSION}};
}

// Takes the preset by value, so stamping it leaves the caller's own untouched.
Value BattleLabService::with_metadata(Value preset) const {
  for (const auto& [name, current] : metadata().members()) preset.set(name, current);
  return preset;
}

// Tells the messages one by one and in one line.
Value BattleLabService::_failure(const Value& errors) {
  return Object{{"ok", false}, {"errors", errors}, {"error", TextFormat::joined(errors, "；")}};
}
