/*
 * Checks the text catalogs themselves, then walks through the definitions of the required
 * categories and looks up each text they refer to. References are compared with the strings of the
 * default locale alone, which are fetched once and handed down through the recursion. Faults of
 * both passes are gathered by way of the places.
 */
#include "services/content_checks/text_checks.h"

namespace {

// A catalog's head, its ids and its texts.
void check_catalog(const ContentPlace& catalog, const Value& manifest) {
  if (!catalog.must_be_object("invalid_structure", "Text catalog must be an object.")) return;
  FieldChecks::check_versions(catalog, manifest, "Text catalog schema version is unsupported.",
                              "Text catalog content version must match the manifest.");
  if ((*catalog)["locale"].to_text() != catalog.name()) {
    catalog["locale"].fault("illegal_enum", "Text locale must match its manifest key.");
  }
  catalog.require({"strings"}, Is::object, "invalid_structure", "Text strings must be an object.");
  const ContentPlace strings = catalog["strings"];
  if (!strings->is_object()) return;
  // The ID and its text are judged apart, so one entry can earn both faults.
  for (const auto& [id, text] : strings->members()) {
    if (!id.starts_with("text_") || !FieldChecks::is_snake_case(id)) {
      strings[id].fault("illegal_id", "Text ID must be ASCII snake_case with prefix 'text_'.", {},
                        id);
    }
    if (!text.is_text()) {
      strings[id].fault("invalid_structure", "Localized text must be a string.");
    }
  }
}

}  // namespace

void TextChecks::_validate_texts(const Value& manifest, const ContentPlace& texts,
                                 const DefinitionIndex& index) {
  for (const ContentPlace& catalog : texts) check_catalog(catalog, manifest);
  const Value strings = default_strings(manifest, *texts);
  const std::string locale = manifest["default_locale"].to_text();
  for (const std::string_view category : REQUIRED_CATEGORIES) {
    // The index yields plain values, so each definition is wrapped in a place of its own. Its path
    // makes a fault point into the definition, and the errors of `texts` take that fault in.
    for (const auto& [id, definition] : index.all(category).members()) {
      const std::string path = index.path(category, id);
      _validate_text_references_recursive(ContentPlace(path, definition, texts.errors()), strings,
                                          locale);
    }
  }
}

void TextChecks::_validate_text_references_recursive(const ContentPlace& place,
                                                     const Value& strings,
                                                     const std::string& locale) {
  const std::string_view name = place.name();
  // The underscore matters: "intro_text_id" is a reference, while "context_id" merely happens to
  // end in "text_id" and is left alone. An empty reference is a fault even before any lookup.
  if ((name == "text_id" || name.ends_with("_text_id")) &&
      (place->as_text().empty() || !strings.has(place->as_text()))) {
    const std::string id = place->to_text();
    place.fault("dangling_reference", "Text reference '%s' is missing from default locale '%s'.",
                {id, locale}, id);
  }
  // The descent goes on below a place whatever its own result was, and ends where there is nothing
  // inside.
  for (const ContentPlace& inner : place) {
    _validate_text_references_recursive(inner, strings, locale);
  }
}

Value TextChecks::default_strings(const Value& manifest, const Value& texts) {
  return texts[manifest.text("default_locale")]["strings"];
}
