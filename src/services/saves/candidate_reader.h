#pragma once

#include <string>

#include "core/value.h"
#include "services/saves/recent_texts.h"

// Reads the files of one kind of document and judges whether they can be trusted.
//
// What it finds is {status, path, readonly}, the status being
//   missing   there is no such file;
//   invalid   `error` tells why; a file that could not even be read has that `read_failure`;
//   future    a newer version of the game wrote it, so it must not be touched;
//   valid     with `generation`, `checksum`, `document` and its signed `canonical_text`. A document
//             of an older version is brought up to date, but only here and not in the file.
class CandidateReader {
 public:
  explicit CandidateReader(std::string kind) : kind_(std::move(kind)) {}

  // Whoever only needs the text and its generation does without the document, which may take time.
  Value read(const std::string& path, bool want_document = true);
  // Reads what should hold the text of a valid file or signed document.
  Value read_copy(const std::string& path, const Value& original);
  // Only finds out whether a newer version of the game wrote a file. A damaged one that says so but
  // has no valid checksum `claims_newer`.
  Value read_guard(const std::string& path);

  // The valid candidate of a document that was just signed.
  Value signed_candidate(const Value& signed_document);

  // Off, every file is examined anew.
  static inline bool _validation_memo_enabled = true;

 private:
  Value examine(const Value& text) const;
  Value recall(const Value& text, bool want_document);
  void remember(const Value& text, const Value& candidate);

  std::string kind_;
  // What was signed here shares its content with what the game has open. A document that was parsed
  // takes some four times the memory of its text, so the largest are kept as texts only.
  RecentTexts documents_{3, 8 << 20};
  RecentTexts proofs_{4, 8 << 20};
  RecentTexts guards_{2, 8 << 20};
};
