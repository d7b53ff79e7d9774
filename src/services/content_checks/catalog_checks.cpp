/*
 * Walks the catalogs in the order of REQUIRED_CATEGORIES and gathers the definitions that can be
 * used into the index that is returned. Each catalog's head is judged first, then each
 * definition's id and chapter; only a definition that the index takes up has its fields checked
 * and is handed on to CategoryChecks. Faults are recorded on the place they concern and the walk
 * goes on, so one pass can report many of them. Only a shape that cannot be read further, or an
 * empty id, cuts the examination short.
 */
#include "services/content_checks/catalog_checks.h"

#include "services/content_checks/category_checks.h"

namespace {

// Judges a catalog's own fields; false when it has no definitions to go on with.
bool check_head(const ContentPlace& catalog, const Value& manifest) {
  if (!catalog.must_be_object("invalid_structure", "Catalog must be an object.")) return false;
  if (catalog->text("category") != catalog.name()) {
    catalog["category"].fault("illegal_enum", "Catalog category must match its manifest key.");
  }
  FieldChecks::check_versions(catalog, manifest, "Catalog schema version is unsupported.",
                              "Catalog content version must match the manifest.");
  // A wrong category or version is recorded above but does not hold back the definitions; only the
  // shape of this array decides the answer.
  catalog.require({"definitions"}, Is::array, "invalid_structure", "Definitions must be an array.");
  return (*catalog)["definitions"].is_array();
}

// Formal definitions belong to chapters that the manifest's scope reaches.
void check_chapter(const ContentPlace& definition, const std::string& scope) {
  const std::string& chapter = definition->text("chapter");
  // With any other coverage a definition may name a later chapter whatever the scope is.
  if (definition->text("coverage") != "formal") return;
  // The wider scope includes the narrower one: under "chapter_1_2" a formal chapter_2 definition
  // passes and a chapter_3 one is faulted, while "chapter_1_2_3" lets both through.
  if (chapter == "chapter_2" && scope != "chapter_1_2" && scope != "chapter_1_2_3") {
    definition["chapter"].fault("illegal_enum",
                                "Chapter2 requires explicit campaign content scope.");
  }
  if (chapter == "chapter_3" && scope != "chapter_1_2_3") {
    definition["chapter"].fault("illegal_enum",
                                "Chapter3 requires explicit campaign content scope.");
  }
}

// An id tells its category and chapter.
void check_id(const ContentPlace& definition, std::string_view category) {
  const std::string& id = definition->text("id");
  const std::string prefix(ContentVocabulary::category_prefix(category));
  const ContentPlace place = definition["id"];
  // An id without the category's prefix also fails the chapter test below when the chapter has the
  // form chapter_N, since that longer prefix begins with this one.
  if (!FieldChecks::is_snake_case(id) || !id.starts_with(prefix)) {
    place.fault("illegal_id", "Definition ID '%s' must be ASCII snake_case with prefix '%s'.",
                {id, prefix}, id);
  }
  constexpr std::string_view kChapter = "chapter_";
  const std::string& chapter = definition->text("chapter");
  // Without this form there is no chapter prefix to compare with. CategoryChecks faults the
  // chapter itself.
  if (!chapter.starts_with(kChapter)) return;
  // With the prefix "x_" and "chapter_2" the id must begin with "x_ch2_". The closing underscore
  // matters: without it "x_ch21_a" would pass as an id of chapter 2.
  const std::string chapter_prefix = prefix + "ch" + chapter.substr(kChapter.size()) + "_";
  if (!id.starts_with(chapter_prefix)) {
    place.fault("illegal_id", "Definition ID '%s' must match chapter prefix '%s'.",
                {id, chapter_prefix}, id);
  }
}

// What takes part in a run must say how it repeats exactly.
void check_determinism(const ContentPlace& determinism, std::string_view category) {
  // The vocabulary decides which fields a category needs, and no default steps in for one that is
  // missing.
  for (const std::string_view field : ContentVocabulary::determinism_fields(category)) {
    const Value* value = determinism->find(field);
    if (!value) {
      determinism[field].fault("missing_deterministic_field",
                               "Determinism field '%s' must be explicit.", {field});
    } else if (const WordList* words = ContentVocabulary::field(field).enum_values) {
      FieldChecks::_validate_enum_field(determinism, field, *words);
    } else if (field == "initial_action_bar_bp") {
      determinism.require({field}, Is::integer, "invalid_structure",
                          "Determinism field '%s' must be an integer.");
    } else {
      // Whatever has no word list and is not the integer field named above ends up here, so a new
      // determinism field of another type needs a branch of its own.
      determinism.require({field}, Is::truth, "invalid_structure",
                          "Determinism field '%s' must be Boolean.");
    }
  }
}

}  // namespace

// Judges catalog after catalog and fills the index on the way. Definitions with an empty id, with
// an id that the index refuses, or that are no objects are left out of it; all others are in it
// even when they have faults.
DefinitionIndex CatalogChecks::_validate_catalogs(const Value& manifest,
                                                  const ContentPlace& catalogs) {
  DefinitionIndex index;
  const std::string scope = manifest["scope"].text("chapter");
  for (const std::string_view category : REQUIRED_CATEGORIES) {
    const ContentPlace catalog = catalogs[category];
    // An absent catalog is passed over without a fault from here. The test for it stands first, or
    // check_head would report it as something that is not an object.
    if (!catalogs->has(category) || !check_head(catalog, manifest)) continue;
    const ContentPlace definitions = catalog["definitions"];
    size_t position = 0;
    for (const ContentPlace& definition : definitions) {
      // Counted before anything can skip the definition, so it stays the position in the array:
      // when the first entry is no object, the second still gets 1.
      const size_t own_position = position++;
      if (!definition.must_be_object("invalid_structure", "Definition must be an object."))
        continue;
      const std::string& id = definition->text("id");
      // An empty id can be neither compared with a prefix nor looked up, so the rest of the
      // definition goes unexamined.
      if (id.empty()) {
        definition["id"].fault("illegal_id",
                               "Definition ID must be a non-empty ASCII snake_case string.");
        continue;
      }
      // Faults in the id's form or the chapter do not keep the definition out of the index, so
      // references to it do not fail for that reason too.
      check_id(definition, category);
      check_chapter(definition, scope);
      // A refused duplicate gets the fault below, but its fields are not examined.
      if (index.add(category, *definition, own_position)) {
        _validate_required_definition_fields(category, definition);
      } else {
        definition["id"].fault("duplicate_id", "Duplicate definition ID '%s'.", {id}, id);
      }
    }
  }
  return index;
}

// Reports missing fields first, those of all definitions and then those of the category, and
// judges the shape of shared fields afterwards. The shape tests look only at what is given, so an
// absent field is not also blamed for its type.
void CatalogChecks::_validate_required_definition_fields(std::string_view category,
                                                         const ContentPlace& definition) {
  for (const std::string_view field : COMMON_FIELDS) {
    if (definition->has(field)) continue;
    // An exploration's references all stand in fields of their own.
    if (field == "references" && definition->has("exploration_type")) continue;
    definition[field].fault("missing_required_field", "Required explicit field '%s' is missing.",
                            {field});
  }
  for (const std::string_view field : required_fields(category)) {
    if (definition->has(field)) continue;
    definition[field].fault("missing_required_field", "Required %s field '%s' is missing.",
                            {category, field});
  }
  definition.require_if_given({"enabled"}, Is::truth, "invalid_structure",
                              "Enabled must be Boolean.");
  definition.require_if_given({"sort_order"}, Is::integer, "invalid_structure",
                              "Sort order must be an integer.");
  definition.require_if_given({"determinism"}, Is::object, "invalid_structure",
                              "Determinism settings must be an object.");
  const ContentPlace determinism = definition["determinism"];
  // The single settings are asked for only inside an object; otherwise each of them would be
  // reported as missing on top of the wrong shape.
  if (determinism->is_object()) check_determinism(determinism, category);
  definition.require_if_given({"references"}, Is::array, "invalid_structure",
                              "References must be an array.");
  // Reached whatever was found above, so the category's check must cope with fields that are
  // missing or have the wrong type.
  CategoryChecks::_validate_category_schema(category, definition);
}
