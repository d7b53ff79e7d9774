/*
 * Checks that a manifest agrees with itself and with what was loaded. It goes through the
 * versions, the catalog map, the default locale, the entry points and the scope in turn, and a
 * fault in one does not keep the others from being judged. Categories are compared in both the
 * manifest and the loaded catalogs, while the scope is held against a fixed table with one row for
 * each supported last chapter.
 */
#include "services/content_checks/manifest_checks.h"

namespace {

// What a bundle offers when it reaches up to a chapter.
struct Scope {
  std::string_view chapter;
  WordList dungeon_ranks;
  std::string_view pursuer_tier;
  int64_t last_day;  // 0 when the manifest need not name it
};

// The first row doubles as the fallback for an unknown chapter. Ranks are compared in the order
// written here, so reordering a row changes which manifests pass.
constexpr Scope kScopes[] = {
    {"chapter_1", {"c"}, "first", 0},
    {"chapter_1_2", {"b", "c"}, "second", 14},
    {"chapter_1_2_3", {"a", "b", "c"}, "third", 21},
};

bool holds_exactly(const Value& array, const WordList& words) {
  // Length and order both count: against "b", "c" neither ["c", "b"] nor ["b"] passes. The array
  // test comes first, so other kinds fail before they are walked.
  return array.is_array() &&
         std::equal(array.begin(), array.end(), words.begin(), words.end(),
                    [](const Value& member, std::string_view word) { return member == word; });
}

// The last chapter decides what else the scope must say.
void check_scope(const ContentPlace& scope) {
  // Starting at the first row keeps the pointer valid when no chapter matches. Such a scope is
  // then judged as chapter_1 as well, so ranks "b", "c" would add a second fault to that of the
  // chapter.
  const Scope* promised = kScopes;
  bool known = false;
  for (const Scope& row : kScopes) {
    if (scope->text("chapter") != row.chapter) continue;
    promised = &row;
    known = true;
  }
  if (!known) scope["chapter"].fault("illegal_enum", "Unsupported chapter scope.");
  if (!holds_exactly((*scope)["dungeon_ranks"], promised->dungeon_ranks)) {
    scope["dungeon_ranks"].fault("illegal_enum",
                                 "Dungeon grades do not match the declared chapter scope.");
  }
  if (scope->text("pursuer_tier") != promised->pursuer_tier) {
    scope["pursuer_tier"].fault("illegal_enum",
                                "Pursuer tier does not match the declared chapter scope.");
  }
  // For chapter_1 the day is not looked at, whatever the scope says; chapter_1_2 must say 14.
  if (promised->last_day > 0 && scope->integer("available_through_day") != promised->last_day) {
    scope["available_through_day"].fault("invalid_value",
                                         "Campaign horizon must match chapter scope.");
  }
}

// There are exactly the known categories, each named and loaded.
void check_categories(const ContentPlace& named, const Value& loaded) {
  // This place pairs the loaded catalogs with the manifest's error list, so both loops report into
  // the same one.
  const ContentPlace root("catalogs", loaded, named.errors());
  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    // A category missing from either side, or from both, gives one fault.
    if (named->has(category) && loaded.has(category)) continue;
    root[category].fault("missing_category", "Required content category is missing.");
  }
  // Surplus names are sought in the manifest alone, not among the loaded catalogs.
  for (const ContentPlace& catalog : named) {
    if (ContentVocabulary::REQUIRED_CATEGORIES.contains(catalog.name())) continue;
    catalog.fault("illegal_enum", "Unknown content category '%s'.", {catalog.name()});
  }
}

}  // namespace

void ManifestChecks::_validate_manifest(const ContentPlace& manifest, const Value& catalogs,
                                        const Value& texts) {
  if (manifest->integer("content_schema_version") != CONTENT_SCHEMA_VERSION) {
    manifest["content_schema_version"].fault("unsupported_schema_version",
                                             "Expected content schema version %d.",
                                             {CONTENT_SCHEMA_VERSION});
  }
  manifest.require({"content_version"}, Is::filled_text, "invalid_structure",
                   "Content version must be a non-empty string.");
  const ContentPlace named = manifest["catalogs"];
  // A missing map also goes this way, so that each required category is reported instead of one
  // fault about structure.
  if (named->is_object() || !manifest->has("catalogs")) {
    check_categories(named, catalogs);
  } else {
    named.fault("invalid_structure", "Catalog map must be an object.");
  }
  const std::string& locale = manifest->text("default_locale");
  if (locale.empty() || !texts.has(locale)) {
    manifest["default_locale"].fault("dangling_reference",
                                     "Default locale does not resolve to a loaded text catalog.");
  }
  manifest.require({"entry_points"}, Is::filled_array, "invalid_structure",
                   "At least one explicit content entry point is required.");
  manifest.require({"scope"}, Is::object, "invalid_structure", "Demo scope must be an object.");
  const ContentPlace scope = manifest["scope"];
  // A scope of another kind was reported just above and has no fields to compare.
  if (scope->is_object()) check_scope(scope);
}
