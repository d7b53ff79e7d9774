/*
 * Keeps the accepted definitions twice: by category and id for lookup, and by id alone for the
 * position, which makes an id unique across the categories.
 */
#include "services/content_checks/definition_index.h"

namespace {

// Lookups answer with references, so a miss needs a null that outlives the call.
const Value kNothing = nullptr;

const Value& or_nothing(const Value* found) {
  return found ? *found : kNothing;
}

}  // namespace

bool DefinitionIndex::add(std::string_view category, const Value& definition, size_t position) {
  const std::string& id = definition.text("id");
  // Refused before anything is stored, so the first holder of an id keeps its entry and position.
  if (taken_.has(id)) return false;
  taken_.set(id, position);
  by_category_.set(category, id, definition);
  return true;
}

const Value& DefinitionIndex::find(std::string_view category, std::string_view id) const {
  return or_nothing(all(category).find(id));
}

const Value& DefinitionIndex::all(std::string_view category) const {
  return or_nothing(by_category_.find(category));
}

std::string DefinitionIndex::path(std::string_view category, std::string_view id) const {
  return "catalogs." + std::string(category) + ".definitions[" +
         std::to_string(taken_.integer(id)) + "]";
}
