/*
 * Follows a dotted path into a document by recursion, changes a copy at its end and sets each
 * changed copy back into its parent.
 */
#include "core/testing/changed.h"

#include <algorithm>
#include <charconv>

Value changed(Value document, std::string way, const Value& value) {
  const bool removes = way.starts_with("-");
  if (removes) way.erase(0, 1);
  const size_t end = std::min(way.find('.'), way.size());
  const std::string step = way.substr(0, end);
  way.erase(0, end + 1);
  size_t index = 0;
  const bool is_index =
      document.is_array() &&
      std::from_chars(step.data(), step.data() + step.size(), index).ec == std::errc();
  if (way.empty() && removes) {
    is_index ? document.erase(index) : document.erase(step);
    return document;
  }
  const Value inner = is_index ? document[index] : document[step];
  // The "-" goes along to the last step: "-a.b" becomes "-b" within a, so only b is removed.
  const Value next = way.empty() ? value : changed(inner, (removes ? "-" : "") + way, value);
  is_index ? document.set(index, next) : document.set(step, next);
  return document;
}
