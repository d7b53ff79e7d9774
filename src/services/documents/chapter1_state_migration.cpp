/*
 * Brings a saved chapter to the current schema version. `migrate_legacy` works on a copy, which
 * the helpers change in place, and the version read at the outset decides which of them run. The
 * event and equipment converters turn old entries into today's form one by one. A record whose
 * version is missing or out of range isn't repaired but replaced by a new first morning.
 */
#include "core/text_format.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/exploration_state.h"
#include "services/documents/stamina_rules.h"

namespace {

// Trained and eaten growth used to be one with what was brought along.
void reset_growth(Value& chapter, const Value& legacy_growth) {
  chapter.set("prince", "training_growth", Chapter1State::NO_GROWTH);
  chapter.set("prince", "meal_growth", Chapter1State::NO_GROWTH);
  chapter.set("prince", "legacy_growth", legacy_growth);
}

// Puts something into a record where there is nothing of that kind.
void give(Value& chapter, const char* part, const char* field, const Value& value) {
  // Compares the kind and not merely the presence: a null or a text where a list belongs is
  // replaced, while a value of the right kind stays, even if it is empty. A `goblin_closed` that
  // is already true stays true.
  if (chapter[part][field].kind() != value.kind()) chapter.set(part, field, value);
}

// What came with the current version.
void complete(Value& chapter) {
  // A chapter without this field comes from a run that is already under way, so the intro counts
  // as seen. `create` sets it to false for new runs. Chapters of the current version pass through
  // here too, so each step must leave an up-to-date record as it is.
  if (!chapter.has("intro_seen")) chapter.set("intro_seen", true);
  chapter.set("exploration", ExplorationState::migrate_legacy(chapter["exploration"]));
  if (chapter["series"]["magic_disaster"].text("status") == "inactive") {
    chapter.set("series", "magic_disaster", "status", "none");
  }
  const Value prince = chapter["prince"];
  if (prince.is_object() && !prince.has("passive_charges_used")) {
    chapter.set("prince", "passive_charges_used", Object{});
  }
}

// The second version kept the events of each place in a list of its own.
Value event_at_location(const Value& chapter) {
  // Searches only the place where the party stands and takes the first random or conditional
  // event. With none found the result is null, and the caller leaves `current_event` alone.
  for (const Value& event : chapter["location_events"][chapter.text("location_id")]) {
    const std::string& kind = event.text("event_kind");
    if (kind != "random" && kind != "conditional") continue;
    Value presented = Chapter1State::_migrate_event_instance(event);
    presented.set("status", "presented");
    return presented;
  }
  return {};
}

// Gives the first five versions what had no place in them yet.
void migrate_first_versions(Value& chapter, int64_t version) {
  reset_growth(chapter, Chapter1State::NO_GROWTH);
  chapter.set("location_panel_open", false);
  const Value event = chapter["current_event"];
  if (event.is_object()) {
    chapter.set("current_event", Chapter1State::_migrate_event_instance(event));
  } else if (version == 2) {
    const Value found = event_at_location(chapter);
    if (!found.is_null()) chapter.set("current_event", found);
  }
  // Must come after `event_at_location`, which still reads this list.
  chapter.erase("location_events");
  if (!chapter["consumed_room_ids"].is_array()) chapter.set("consumed_room_ids", Value::array());
  // Sets only ids that are already there, so the history gains no entries. Entries that aren't
  // objects stay as they are.
  for (const auto& [id, past] : chapter["event_history"].members()) {
    if (past.is_object()) {
      chapter.set("event_history", id, Chapter1State::_migrate_event_instance(past));
    }
  }
  if (!chapter["exploration_serial"].is_int()) chapter.set("exploration_serial", 0);

  give(chapter, "prince", "upgrade_levels", Object{});
  give(chapter, "prince", "endpoint_passive_ids", Value::array());
  // The slots stay empty because the old pieces receive their ids only in the next step.
  give(chapter, "prince", "equipped_instance_ids",
       Object{{"weapon", ""}, {"armor", ""}, {"necklace", ""}, {"ring", ""}});
  give(chapter, "inventory", "equipment_instances",
       Chapter1State::_legacy_equipment_instances(chapter["inventory"]["equipment_ids"]));
  for (const char* items : {"story_item_ids", "crystal_ids", "herb_ids"}) {
    give(chapter, "inventory", items, Value::array());
  }
  for (const char* flag :
       {"goblin_closed", "bone_closed", "goblin_endpoint_complete", "bone_endpoint_complete"}) {
    give(chapter, "dungeons", flag, false);
  }
  chapter.set("exploration", ExplorationState::migrate_legacy(chapter["exploration"]));
}

}  // namespace

// Each version enters where it lacks something.
Value Chapter1State::migrate_legacy(const Value& value) {
  const int64_t version = value.integer("schema_version", -1);
  // A missing version reads as -1 and ends here, as does one above the current version. The new
  // morning is made without the profile's growth, so its day has the basic 30.
  if (version < 1 || version > SCHEMA_VERSION) return create();
  Value chapter = value;
  StaminaRules::migrate_chapter(chapter);
  chapter.set("schema_version", SCHEMA_VERSION);
  if (version <= 5) {
    migrate_first_versions(chapter, version);
  } else if (version == 6) {
    reset_growth(chapter, NO_GROWTH);
  } else {
    if (version == 7) {
      // Has to be read before `reset_growth` sets the training to zero. Two points of trained
      // might become two points of legacy might, and training starts again from 0.
      const Value trained = chapter["prince"]["training_growth"];
      reset_growth(chapter, trained.is_null() ? NO_GROWTH : trained);
    }
    complete(chapter);
  }
  return chapter;
}

// Numbers the pieces, which were only known by their kind.
Value Chapter1State::_legacy_equipment_instances(const Value& definition_ids) {
  constexpr std::string_view kPrefix = "equipment_ch1_";
  Value instances = Value::array();
  Value serials = Object{};
  for (const Value& id : definition_ids) {
    const std::string& definition_id = id.as_text();
    if (definition_id.empty()) continue;
    // Counts each definition for itself, starting at 1. Two pieces of
    // "equipment_ch1_shadow_guard_leather" become "equipment/legacy/shadow_guard_leather/001" and
    // "equipment/legacy/shadow_guard_leather/002". Empty ids are skipped before this and use up no
    // number.
    const int64_t serial = serials.integer(definition_id) + 1;
    serials.set(definition_id, serial);
    const std::string name =
        definition_id.starts_with(kPrefix) ? definition_id.substr(kPrefix.size()) : definition_id;
    instances.push(_equipment_instance(TextFormat::fill("equipment/legacy/%s/%03d", {name, serial}),
                                       definition_id, ""));
  }
  return instances;
}

// Gives an event the name that its kind has today.
Value Chapter1State::_migrate_event_instance(const Value& event) {
  const std::string& type = event.text("interaction_type");
  const std::string kind = event.text_or("event_kind", "random");
  // The kind gives a first answer, which a known type then overrides: a "series" event of type
  // "arrival_event" ends as "arrival_random". An event with neither counts as random. Today's
  // names map to themselves, so converting an event twice does no harm.
  std::string current = kind == "fixed" || kind == "series" ? "side_quest" : "arrival_random";
  if (type == "sidequest") current = "side_quest";
  if (type == "arrival_event") current = "arrival_random";
  if (type == "arrival_random" || type == "side_quest" || type == "mandatory") current = type;
  Value migrated = event;
  migrated.set("interaction_type", current);
  migrated.erase("mandatory");
  return migrated;
}
