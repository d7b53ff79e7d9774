/*
 * Turns a raw bundle into either a sorted list of faults or a normalized bundle with its hash. The
 * numbers and the shape of the main parts are judged first, on the raw input, and any fault there
 * ends the run, because the later checks read those parts without asking whether they exist. The
 * content checks then work on the normal form and all add to one list, so a single run reports
 * faults from many areas. The index that the catalog checks build feeds the checks of offers,
 * dialogues, texts and references.
 */
#include "services/content_checks/content_validator.h"

#include <cmath>

#include "core/json.h"
#include "core/sha256.h"
#include "services/content/content_errors.h"
#include "services/content/content_normal_form.h"
#include "services/content/content_vocabulary.h"
#include "services/content_checks/balance_checks.h"
#include "services/content_checks/catalog_checks.h"
#include "services/content_checks/chapter_dialogue_checks.h"
#include "services/content_checks/dialogue_validation.h"
#include "services/content_checks/manifest_checks.h"
#include "services/content_checks/offer_checks.h"
#include "services/content_checks/reference_graph.h"
#include "services/content_checks/room_pool_checks.h"
#include "services/content_checks/rule_payload_checks.h"
#include "services/content_checks/text_checks.h"
#include "services/content_checks/weight_checks.h"

namespace {

// Refuses numbers that are no integers, or that other readers of JSON would not keep exactly.
void check_numbers(const ContentPlace& place) {
  const double real = place->as_real();
  // This test must stand first: an infinity equals its own truncation and would otherwise be
  // reported as out of range, and a NaN as a fraction.
  if (place->is_real() && !std::isfinite(real)) {
    place.fault("non_finite_number", "NaN and Infinity are forbidden.");
  } else if (place->is_real() && std::trunc(real) != real) {
    // A real without a fraction counts as an integer, so 2.0 passes here and 2.5 does not.
    place.fault("invalid_numeric_type",
                "Content gameplay numbers must be integers or basis points.");
  } else if (std::fabs(real) > static_cast<double>(Json::kSafeIntegerMax)) {
    place.fault("integer_out_of_json_range",
                "Content integers must fit the interoperable JSON integer range.");
  }
  // Descends to every depth, so a number is judged wherever it stands in the bundle.
  for (const ContentPlace& inner : place) check_numbers(inner);
}

// The parts that every bundle has, and the one that it may have.
void check_structure(const Value& bundle, Value& errors) {
  static constexpr struct {
    const char* part;
    const char* message;
  } kParts[] = {{"manifest", "Manifest must be an object."},
                {"catalogs", "Catalogs must be an object."},
                {"texts", "Texts must be an object."},
                {"balance", "Balance must be an object."},
                {"chapter_dialogues", "Chapter dialogues must be an object."}};
  for (const auto& [part, message] : kParts) {
    if (bundle[part].is_object()) continue;
    // The dialogues of the chapters may be absent, but if given they must be an object like the
    // rest. The other four parts are faulted in both cases.
    if (bundle.has(part) || part != std::string_view("chapter_dialogues")) {
      errors.push(ContentErrors::_make_error("invalid_structure", part, message));
    }
  }
}

// Faults in what rooms, dungeons and shops hand out are known by their ids alone.
void check_offers(const DefinitionIndex& index, Value& errors) {
  for (const auto& [id, room] : index.all("rooms").members()) {
    OfferChecks::check_room(ContentPlace(id, room, errors), index);
  }
  const ContentPlace dungeons("dungeons", index.all("dungeons"), errors);
  for (const ContentPlace& dungeon : dungeons) {
    RoomPoolChecks::_validate_special_room_pool(dungeon, index.all("rooms"));
    // The same dungeon is judged under two places: the pool check reports below "dungeons", and
    // this one under the bare id.
    OfferChecks::check_dungeon(ContentPlace(dungeon.name(), *dungeon, errors), index);
  }
  for (const auto& [id, service] : index.all("services").members()) {
    OfferChecks::check_shop(ContentPlace(id, service, errors), index);
  }
}

// Runs every check of the content itself.
void check_content(const Value& bundle, DefinitionIndex& index, Value& errors) {
  // The results of find are used without a test for null here and below. That holds only because
  // check_structure has already refused bundles that lack one of these four parts.
  const ContentPlace manifest("manifest", *bundle.find("manifest"), errors);
  const ContentPlace catalogs("catalogs", *bundle.find("catalogs"), errors);
  ManifestChecks::_validate_manifest(manifest, *catalogs, bundle["texts"]);
  // Must run before everything below that takes the index, which is empty until now.
  index = CatalogChecks::_validate_catalogs(*manifest, catalogs);
  check_offers(index, errors);
  WeightChecks::_validate_catalog_weight_totals(catalogs);
  BalanceChecks::_validate_balance(*manifest,
                                   ContentPlace("balance", *bundle.find("balance"), errors));
  const ContentPlace root("$", bundle, errors);
  RulePayloadChecks::_validate_catalog_rule_payloads(root["catalogs"]);

  const ContentPlace texts("texts", *bundle.find("texts"), errors);
  const Value strings = TextChecks::default_strings(*manifest, *texts);
  const ContentPlace dialogue = manifest["dialogue"];
  // Without a dialogue in the manifest an empty object is validated instead, so the check runs in
  // either case and decides itself what is missing.
  for (const Value& message :
       DialogueValidation(manifest->has("dialogue") ? *dialogue : Object{}, strings, index).run()) {
    dialogue.fault("invalid_dialogue", message.as_text());
  }
  TextChecks::_validate_texts(*manifest, texts, index);
  // May be absent from the bundle; each chapter that the manifest declares is then reported as not
  // loaded.
  const Value chapters = bundle["chapter_dialogues"];
  ChapterDialogueChecks::_validate_chapter_dialogues(
      manifest, ContentPlace("chapter_dialogues", chapters, errors), strings, index);
  ReferenceGraph::check(manifest, index);
}

}  // namespace

Value ContentValidator::validate_bundle(const Value& raw_bundle) {
  Value errors = Value::array();
  check_numbers(ContentPlace("$", raw_bundle, errors));
  check_structure(raw_bundle, errors);
  // The normal form and the content checks rely on the shape tested so far, so its faults are
  // reported alone.
  if (!errors.empty()) return failed_with(std::move(errors));

  const Value bundle = ContentNormalForm::of(raw_bundle);
  DefinitionIndex index;
  check_content(bundle, index, errors);
  if (!errors.empty()) return failed_with(std::move(errors));

  // In normal form members are sorted already, so this is the canonical text.
  return Object{{"ok", true},
                {"status", "PASS"},
                {"errors", Value::array()},
                {"content_schema_version", bundle["manifest"]["content_schema_version"]},
                {"content_version", bundle["manifest"]["content_version"]},
                {"content_hash", Sha256::hex(Json::write(bundle))},
                {"definition_count", index.count()},
                {"normalized_bundle", bundle}};
}

// Also used by ContentLoader for errors in reading, so both kinds of refusal look alike. The
// schema version is the vocabulary's own and not the bundle's, and there is no normalized_bundle,
// so callers must test "ok" before they ask for it.
Value ContentValidator::failed_with(Value errors) {
  ContentErrors::_sort_errors(errors);
  return Object{{"ok", false},
                {"status", "FAIL"},
                {"errors", std::move(errors)},
                {"content_schema_version", ContentVocabulary::CONTENT_SCHEMA_VERSION},
                {"content_version", ""},
                {"content_hash", ""},
                {"definition_count", 0}};
}
