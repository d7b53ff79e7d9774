#pragma once

#include "core/value.h"

// Lists of ids whose order means nothing: documents keep them sorted, so that the same things make
// the same document.
namespace SortedIds {

inline void sort(Value& ids) {
  ids.sort([](const Value& left, const Value& right) { return left.as_text() < right.as_text(); });
}

// Adds an id, also one that is there already.
inline void add(Value& ids, const Value& id) {
  ids.push(id);
  sort(ids);
}

inline void add_once(Value& ids, const Value& id) {
  if (!ids.contains(id)) add(ids, id);
}

}  // namespace SortedIds
