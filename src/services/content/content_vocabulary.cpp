#include "services/content/content_vocabulary.h"

#include <unordered_map>

namespace {

using Vocabulary = ContentVocabulary;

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
