#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

// The definitions of the bundle under examination by category and id, as the catalog check has
// accepted them. Definitions stand in normalised order.
class DefinitionIndex {
 public:
  // Takes a definition up; false when its id is taken, in whatever category.
  bool add(std::string_view category, const Value& definition, size_t position);

  // A definition, or null.
  const Value& find(std::string_view category, std::string_view id) const;
  // All of a category, id to definition.
  const Value& all(std::string_view category) const;
  // Where a definition stands, as in "catalogs.rooms.definitions[3]".
  std::string path(std::string_view category, std::string_view id) const;
  int64_t count() const { return static_cast<int64_t>(taken_.size()); }

 private:
  Value by_category_ = Object{};
  Value taken_ = Object{};  // id to its position within its category
};
