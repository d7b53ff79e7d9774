#pragma once

#include "core/json.h"
#include "core/value.h"

// The one text form of persistent documents and of everything that is hashed: equal values give
// equal text, however they were built, so the SHA-256 of that text identifies a value.
//
// Only whole numbers are persistent. A failure is {ok: false, path, error}, "$" being the root.
struct CanonicalJson {
  static constexpr int64_t JSON_SAFE_INTEGER_MAX = Json::kSafeIntegerMax;
  static constexpr int64_t JSON_SAFE_INTEGER_MIN = Json::kSafeIntegerMin;
  static constexpr const char* INT64_TAG = Json::kInt64Tag;

  // {ok, text}
  static Value encode(const Value& value);
  // {ok, requires_rewrite}: the latter when an integer will be written as a tag object. What the
  // value shares with one that was accepted without a rewrite is not looked at again.
  static Value validate_value(const Value& value, const Value& accepted = {});
  // {ok, text, hash}
  static Value sha256(const Value& value);
  // The hash alone, for who has no use for the text; empty when the value cannot be persisted.
  static std::string hash(const Value& value);
  // {ok, text, hash} of a document without its own checksum.
  static Value checksum_document(const Value& document);
  // {ok, document, text, checksum}: the document signed anew. Validation may be skipped right after
  // `validate_value` has accepted the document without a rewrite.
  static Value with_checksum(const Value& document, bool skip_revalidation = false);
  // {ok, checksum, requires_rewrite}
  static Value verify_document(const Value& document);
  // {ok, document, canonical_text} of a stored text whose checksum fits its content.
  static Value parse_document(std::string_view text);

  // Turns whole reals and tag objects of a parsed text into integers.
  static Value _normalize_parsed_numbers(const Value& value);
  static void _normalize_owned_parsed_numbers(Value& value);
};
