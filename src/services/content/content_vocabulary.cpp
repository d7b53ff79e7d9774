#include "services/content/content_vocabulary.h"

#include <algorithm>
#include <unordered_map>

namespace {

using Vocabulary = ContentVocabulary;

// How a path into the game's own files or the player's would begin.
constexpr std::string_view kFilePrefixes[] = {"resources://", "user_files://"};

// Gathers what every table says about each name.
std::unordered_map<std::string_view, Vocabulary::Field> collect_fields() {
  std::unordered_map<std::string_view, Vocabulary::Field> fields;
  for (const auto& row : Vocabulary::ENUM_VALUES) fields[row.name].enum_values = &row;
  for (const auto& [category, names] : Vocabulary::REFERENCE_FIELD_CATEGORIES) {
    for (const std::string_view name : names) fields[name].refers_to = category;
  }
  for (const auto& [category, names] : Vocabulary::IMPLICIT_ARRAY_REFERENCE_CATEGORIES) {
    for (const std::string_view name : names) fields[name].lists = category;
  }
  for (const std::string_view name : Vocabulary::STABLE_SET_ARRAY_FIELDS) {
    fields[name].is_set = true;
  }
  return fields;
}

}  // namespace

const ContentVocabulary::Field& ContentVocabulary::field(std::string_view name) {
  static const auto& fields = *new auto(collect_fields());
  static constexpr Field kPlain;
  const auto found = fields.find(name);
  return found == fields.end() ? kPlain : found->second;
}

std::string_view ContentVocabulary::category_prefix(std::string_view category) {
  for (const auto& [name, prefix] : CATEGORY_PREFIXES) {
    if (name == category) return prefix;
  }
  return "";
}

std::string_view ContentVocabulary::_category_for_id(std::string_view id) {
  for (const auto& [category, prefix] : CATEGORY_PREFIXES) {
    if (id.starts_with(prefix)) return category;
  }
  return "";
}

bool ContentVocabulary::names_executable(std::string_view field) {
  return EXECUTABLE_FIELD_NAMES.contains(field) || field.ends_with("_script") ||
         field.ends_with("_method");
}

bool ContentVocabulary::is_file_path(std::string_view text) {
  return std::ranges::any_of(
      kFilePrefixes, [&](const std::string_view prefix) { return text.starts_with(prefix); });
}
