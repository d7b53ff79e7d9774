/*
 * Keeps one loaded bundle of content and answers queries from it. `take` is where loading ends: it
 * stores the bundle and builds from it the indices of definitions and of dialogue nodes, which
 * must always change together with it. Queries for a single definition or node use the indices,
 * while lists, texts and the manifest are read from the bundle in its own order. Before loading,
 * both are empty objects, so queries need no test of their own.
 */
#include "services/content/content_db.h"

#include <algorithm>
#include <cmath>

#include "core/json.h"
#include "core/sha256.h"
#include "services/content/content_errors.h"
#include "services/content/content_normal_form.h"
#include "services/content/content_place.h"
#include "services/content/content_vocabulary.h"
#include "services/content/dialogue_copy.h"

namespace {

// Entries without an id cannot be asked for.
Value by_id(const Value& entries) {
  // If two entries have the same id, the later one replaces the earlier.
  Value index = Object{};
  for (const Value& entry : entries) {
    const std::string id = entry["id"].to_text();
    if (!id.empty()) index.set(id, entry);
  }
  return index;
}

// JSON has no way to write them.
void refuse_endless_numbers(const ContentPlace& place) {
  if (!std::isfinite(place->as_real())) {
    place.fault("non_finite_number", "NaN and Infinity are not legal JSON values.");
  }
  // Goes down into members and elements, so that a number deep inside is reported at its own
  // place.
  for (const ContentPlace& inner : place) refuse_endless_numbers(inner);
}

}  // namespace

void ContentDB::load_unchecked(const Value& raw_bundle) {
  const Value bundle = ContentNormalForm::of(raw_bundle);
  // The hash is taken from the normal form, so raw bundles that come to the same form share a
  // hash. `hash_before_settlement_service` has to write and hash in the same way, or its result
  // could not match.
  take(bundle, Sha256::hex(Json::write(bundle)));
}

Value ContentDB::canonical_json(const Value& value) {
  Value errors = Value::array();
  refuse_endless_numbers(ContentPlace("$", value, errors));
  ContentErrors::_sort_errors(errors);
  const bool ok = errors.empty();
  // One fault is enough to withhold the text altogether.
  return Object{{"ok", ok}, {"text", ok ? Json::write_sorted(value) : ""}, {"errors", errors}};
}

void ContentDB::take(const Value& bundle, const std::string& hash) {
  _bundle = bundle;
  _content_version = bundle["manifest"]["content_version"].to_text();
  _content_hash = hash;
  _definitions = Object{};
  // Only these categories are indexed. Definitions of another one can be listed with
  // `get_definitions` but are not found by `get_definition`.
  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    _definitions.set(category, by_id(bundle["catalogs"][category]["definitions"]));
  }
  _chapter_node_indices = Object{};
  for (const auto& [chapter, catalog] : bundle["chapter_dialogues"].members()) {
    _chapter_node_indices.set(chapter, by_id(catalog["definitions"]));
  }
  _loaded = true;
}

bool ContentDB::is_starting_draft_compatible(const std::string& saved_hash) const {
  // The test for an empty hash is needed because `hash_before_settlement_service` answers "" when
  // it does not apply, and a draft without a hash would match that.
  return !saved_hash.empty() &&
         (saved_hash == _content_hash || saved_hash == hash_before_settlement_service());
}

// The hash that this bundle had before the settlement's meal raised an attribute, or "" when its
// services are not those that the revision has left.
std::string ContentDB::hash_before_settlement_service() const {
  const Value meal = get_definition("services", "service_ch1_settlement_meal");
  const Value healing = get_definition("services", "service_ch1_settlement_healing");
  const Value attributes = Value::array({"might", "dexterity", "constitution", "willpower"});
  // The way back is known only from exactly these values. If one of them has changed since, no
  // earlier hash can be derived.
  if (meal["random_attribute_pool"] != attributes || meal["attribute_gain"] != 1 ||
      meal["prince_heal_bp"] != 0 || meal["gold_cost"] != 15 || healing["gold_cost"] != 10) {
    return "";
  }
  // A copy, so the loaded bundle stays as it is while the old values are put back.
  Value earlier = _bundle;
  for (size_t i = 0; i < get_definitions("services").size(); ++i) {
    Value service = earlier["catalogs"]["services"]["definitions"][i];
    // The meal loses its two attribute fields and its `prince_heal_bp` goes from 0 back to 1200.
    // The healing goes from 10 gold back to 35. Other services are written back unchanged, and the
    // order stays, since the hash depends on it.
    if (service == meal) {
      service.erase("random_attribute_pool");
      service.erase("attribute_gain");
      service.set("prince_heal_bp", 1200);
    } else if (service == healing) {
      service.set("gold_cost", 35);
    }
    earlier.set("catalogs", "services", "definitions", i, service);
  }
  return Sha256::hex(Json::write(earlier));
}

Value ContentDB::get_definition(std::string_view category_or_id,
                                std::string_view definition_id) const {
  // With one argument, that argument is the id, and the category is worked out from it.
  const bool by_id_alone = definition_id.empty();
  const std::string_view id = by_id_alone ? category_or_id : definition_id;
  const Value* category =
      _definitions.find(by_id_alone ? ContentVocabulary::_category_for_id(id) : category_or_id);
  const Value* found = category ? category->find(id) : nullptr;
  return found ? *found : Object{};
}

Value ContentDB::get_definitions(std::string_view category) const {
  return _bundle["catalogs"][category]["definitions"].as_array();
}

std::string ContentDB::get_text(std::string_view text_id, std::string_view locale) const {
  const Value manifest = _bundle["manifest"];
  const std::string chosen(locale.empty() ? manifest.text("default_locale") : locale);
  return DialogueCopy::text(std::string(text_id), _bundle["texts"][chosen]["strings"].text(text_id),
                            chosen);
}

Value ContentDB::get_balance() const {
  return _bundle["balance"].as_object();
}

Value ContentDB::get_manifest() const {
  return _bundle["manifest"].as_object();
}

Value ContentDB::get_known_effect_types() {
  Value types = Value::array();
  for (const std::string_view type : ContentVocabulary::KNOWN_EFFECT_TYPES) types.push(type);
  return types;
}

Value ContentDB::get_dialogue_catalog() const {
  return _bundle["manifest"]["dialogue"].as_object();
}

Value ContentDB::get_dialogue_item(std::string_view section, std::string_view id,
                                   const Value& fallback) const {
  const Value members = _bundle["manifest"]["dialogue"][section];
  const Value* found = members.find(id);
  // The fallback stands in for a missing member only. One that is there is answered whatever it
  // holds.
  return found ? *found : fallback;
}

Value ContentDB::get_chapter_dialogue_nodes(std::string_view chapter_id) const {
  return _chapter_node_indices[chapter_id].as_object();
}

Value ContentDB::get_chapter_dialogue_node(std::string_view chapter_id,
                                           std::string_view node_id) const {
  return _chapter_node_indices[chapter_id][node_id].as_object();
}

Value ContentDB::get_chapter_dialogue_events(std::string_view chapter_id) const {
  return _bundle["chapter_dialogues"][chapter_id]["world_events"].as_array();
}

Value ContentDB::get_chapter_objects(std::string_view chapter_id) const {
  return _bundle["chapter_dialogues"][chapter_id]["objects"].as_array();
}

Value ContentDB::get_partner_profiles() const {
  const auto of_chapter = [this](std::string_view chapter) {
    return _bundle["chapter_dialogues"][chapter]["partner_profiles"].as_array();
  };
  Value profiles = of_chapter("chapter_2");
  for (const Value& service : get_definitions("services")) {
    // Added without looking for duplicates, unlike the profiles of chapter 3 below.
    if (service["partner_profile"].is_object()) profiles.push(service["partner_profile"]);
  }
  for (const Value& profile : of_chapter("chapter_3")) {
    const std::string id = profile["id"].to_text();
    // Compares with all that have been gathered so far, including those just added from chapter 3.
    // A partner known to chapters 2 and 3 therefore keeps the profile of chapter 2.
    const bool known = std::any_of(profiles.begin(), profiles.end(),
                                   [&](const Value& other) { return other["id"].to_text() == id; });
    if (!known) profiles.push(profile);
  }
  return profiles;
}
