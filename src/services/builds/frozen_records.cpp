/*
 * Checks parts of a record and reports the first thing wrong as a RuleResult with the path of the
 * faulty place and a message. An untouched RuleResult stands for success, so a check returns {}
 * when it finds nothing, and callers go on only while ok is set. The failures are all built by
 * fault, and element_of borrows its path, so that places are written alike everywhere.
 */
#include "services/builds/frozen_records.h"

#include <algorithm>
#include <string>
#include <utility>

#include "services/content/content_vocabulary.h"
#include "services/content/fighter_words.h"

using std::string_view;

RuleResult FrozenRecords::fault(string_view path, string_view field, string_view message) {
  std::string place(path);
  if (!field.empty()) place.append(".").append(field);
  return {false, {}, std::move(place), std::string(message)};
}

std::string FrozenRecords::element_of(string_view path, string_view field, size_t index) {
  // Path "p", field "bleed" and index 2 give "p.bleed[2]"; without a field it is "p[2]".
  return fault(path, field, {}).path.append("[").append(std::to_string(index)).append("]");
}

Value FrozenRecords::field_or(const Value& record, string_view field, const Value& otherwise) {
  const Value* found = record.find(field);
  return found ? *found : otherwise;
}

bool FrozenRecords::are_distinct_texts(const Value& list) {
  return std::ranges::all_of(list, [&](const Value& text) {
    // The search stops at the first equal element, so an element that does not find itself has a
    // twin before it. In ["a", "b", "a"] the third finds the first, and the list fails. An empty
    // list passes.
    return !text.as_text().empty() && &text == std::find(list.begin(), list.end(), text);
  });
}

bool FrozenRecords::_is_position(const Value& value) {
  return FighterWords::POSITION_ROWS.contains(value.text("row")) &&
         FighterWords::POSITION_COLUMNS.contains(value.text("column"));
}

// No field may be there that is not known.
RuleResult FrozenRecords::_validate_exact_keys(const Value& value, const Words& allowed,
                                               string_view path) {
  for (const auto& [name, content] : value.members()) {
    if (allowed.contains(name)) continue;
    return fault(path, name, "Unknown field in frozen combat profile schema.");
  }
  return {};
}

RuleResult FrozenRecords::require_fields(const Value& value, const Words& required,
                                         string_view path, string_view message) {
  // Only presence counts here, not the kind of value. Of several missing fields, the first in the
  // order of the required list is told.
  for (const string_view field : required) {
    if (!value.has(field)) return fault(path, field, message);
  }
  return {};
}

RuleResult FrozenRecords::_validate_unique_enum_array(const Value& value, const Words& allowed,
                                                      string_view path) {
  if (!value.is_array()) return fault(path, {}, "Field must be an array.");
  // An empty list would pass both tests below, so it has to be refused here.
  if (value.empty()) return fault(path, {}, "Present enum arrays cannot be empty.");
  const auto is_allowed = [&](const Value& word) { return allowed.contains(word.as_text()); };
  if (std::ranges::all_of(value, is_allowed) && are_distinct_texts(value)) return {};
  return fault(path, {}, "Array values must be unique frozen enum strings.");
}

// Goes depth first through the value: its own text, then its named fields, then its elements. The
// path grows with each step down, so that a fault names the innermost place.
RuleResult FrozenRecords::_validate_no_executable_value(const Value& value, const RulePath& path) {
  if (ContentVocabulary::is_file_path(value.as_text())) {
    return fault(path.text(), {}, "Combat profile cannot contain executable resource paths.");
  }
  for (const auto& [name, content] : value.members()) {
    // The name is judged before the content, so a forbidden name is a fault whatever stands under
    // it.
    if (ContentVocabulary::names_executable(name)) {
      return fault(path.text(), name,
                   "Combat profile cannot name executable resources or methods.");
    }
    RuleResult inner = _validate_no_executable_value(content, {path, name});
    if (!inner.ok) return inner;
  }
  size_t index = 0;
  for (const Value& element : value) {
    RuleResult inner = _validate_no_executable_value(element, {path, index++});
    if (!inner.ok) return inner;
  }
  return {};
}
