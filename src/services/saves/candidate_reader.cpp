#include "services/saves/candidate_reader.h"

#include <cmath>

#include "core/canonical_json.h"
#include "core/file_error.h"
#include "core/text_format.h"
#include "services/saves/save_failure.h"
#include "services/saves/save_files.h"
#include "services/saves/save_migrations.h"
#include "services/state_checks/state_validator.h"

namespace {

constexpr int64_t kNewest = SaveMigrations::CURRENT_SCHEMA_VERSION;

// What is said of a file that cannot be used.
Value invalid(const std::string& error) {
  return Object{{"status", "invalid"}, {"readonly", false}, {"error", error}};
}

// What is said of a file that a newer version of the game wrote.
Value future(int64_t version) {
  return Object{{"status", "future"},
                {"readonly", true},
                {"schema_version", version},
                {"error", TextFormat::fill("save schema %d is newer than supported schema %d",
                                           {version, kNewest})}};
}

// Finds the version in a text that need not be a valid save; -1 for none.
int64_t version_in(const Value& text) {
  const Value version = Json::parse(text.as_text()).value["schema_version"];
  const double real = version.as_real();
  const bool is_huge =
      version.is_real() && std::isfinite(real) && real > 0 && real == std::floor(real);
  return is_huge ? Json::kSafeIntegerMax : version.as_int(-1);
}

// Tells a newer version's file, which has its checksum, from a damaged one that only looks like it.
Value guard_of(const Value& text) {
  const int64_t version = version_in(text);
  const bool claims_newer = version > kNewest;
  if (claims_newer && CanonicalJson::parse_document(text.as_text()).flag("ok")) {
    return future(version);
  }
  return Object{{"status", "unchecked"}, {"readonly", false}, {"claims_newer", claims_newer}};
}

// Judges a file that gave no text.
Value unread(const Value& failure) {
  if (failure.integer("error_code") == static_cast<int>(FileError::kNotFound)) {
    return Object{{"status", "missing"}, {"readonly", false}};
  }
  Value candidate = invalid(failure.text_or("error", "read failed"));
  candidate.set("read_failure", failure);
  return candidate;
}

}  // namespace

// Reads a file and examines its text, unless that is known already.
Value CandidateReader::read(const std::string& path, bool want_document) {
  const Value file = SaveFiles::read(path);
  Value candidate;
  if (!file.flag("ok")) {
    candidate = unread(file);
  } else {
    candidate = recall(file["text"], want_document);
    if (candidate.is_null()) {
      candidate = examine(file["text"]);
      remember(file["text"], candidate);
    }
  }
  candidate.set("path", path);
  return candidate;
}

Value CandidateReader::read_copy(const std::string& path, const Value& original) {
  const Value file = SaveFiles::read(path);
  if (file["text"] != original["canonical_text"]) return read(path);
  Value copy = original;
  copy.set("path", path);
  return copy;
}

// Looks at nothing but the version, unless that is a newer one.
Value CandidateReader::read_guard(const std::string& path) {
  const Value file = SaveFiles::read(path);
  if (!file.flag("ok")) return unread(file);
  const Value text = file["text"];
  if (!recall(text, false).is_null()) return Object{{"status", "unchecked"}, {"readonly", false}};
  Value guard = _validation_memo_enabled ? guards_.find(text) : Value();
  if (guard.is_null()) {
    guard = guard_of(text);
    guards_.remember(text, guard);
  }
  return guard;
}

// Takes a document for valid that was examined before it was signed.
Value CandidateReader::signed_candidate(const Value& signed_document) {
  const Value document = signed_document["document"];
  const Value candidate = Object{{"status", "valid"},
                                 {"readonly", false},
                                 {"generation", document.integer("save_generation")},
                                 {"checksum", document["checksum"]},
                                 {"document", document},
                                 {"canonical_text", signed_document["text"]},
                                 {"migrated_in_memory", false}};
  remember(signed_document["text"], candidate);
  return candidate;
}

// Verifies, migrates and validates the text of a file.
Value CandidateReader::examine(const Value& text) const {
  const Value parsed = CanonicalJson::parse_document(text.as_text());
  if (!parsed.flag("ok")) return invalid(parsed.text_or("error", "checksum failed"));
  const int64_t version = parsed["document"].integer("schema_version", -1);
  if (version > kNewest) return future(version);

  Value document = parsed["document"];
  Value canonical_text = parsed["canonical_text"];
  const Value migration = SaveMigrations::migrate(kind_, document);
  if (!migration.flag("ok")) {
    Value refused = invalid(migration.text_or("error", "migration failed"));
    if (migration.flag("readonly")) refused.set("status", "future");
    refused.set("readonly", migration.flag("readonly"));
    return refused;
  }
  const bool migrated = migration.flag("migrated");
  if (migrated) {
    const Value signed_anew = CanonicalJson::with_checksum(migration["document"]);
    if (!signed_anew.flag("ok")) return invalid("migration serialization failed");
    document = signed_anew["document"];
    canonical_text = signed_anew["text"];
  }
  const Value validation = StateValidator::validate(kind_, document);
  if (!validation.flag("ok")) return invalid(TextFormat::joined(validation["errors"]));
  return Object{{"status", "valid"},
                {"readonly", false},
                {"generation", document.integer("save_generation")},
                {"checksum", document["checksum"]},
                {"document", document},
                {"canonical_text", canonical_text},
                {"migrated_in_memory", migrated}};
}

// Finds what is already known of a text; null for nothing.
Value CandidateReader::recall(const Value& text, bool want_document) {
  if (!_validation_memo_enabled) return {};
  Value known = documents_.find(text);
  if (!known.is_null()) return known;
  known = proofs_.find(text);
  if (known.is_null() || !want_document) return known;
  Value document = Json::parse(text.as_text()).value;
  CanonicalJson::_normalize_owned_parsed_numbers(document);
  known.set("document", document);
  return known;
}

void CandidateReader::remember(const Value& text, const Value& candidate) {
  if (!_validation_memo_enabled || candidate.text("status") != "valid") return;
  documents_.remember(text, candidate);
  if (candidate.flag("migrated_in_memory")) return;
  Value proof = candidate;
  proof.erase("document");
  proofs_.remember(text, proof);
}
