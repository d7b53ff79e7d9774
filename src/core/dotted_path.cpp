/*
 * Reaches a value nested inside others by recursion, each call taking one name off the front of
 * the path.
 */
#include "core/dotted_path.h"

Value DottedPath::get(const Value& document, std::string_view path) {
  const size_t dot = path.find('.');
  // Without a dot, npos makes substr give the whole rest: "a.b" looks up "a", then "b".
  const Value part = document[path.substr(0, dot)];
  return dot == path.npos ? part : get(part, path.substr(dot + 1));
}

void DottedPath::set(Value& document, std::string_view path, const Value& value) {
  const size_t dot = path.find('.');
  const std::string_view name = path.substr(0, dot);
  if (dot == path.npos) {
    document.set(name, value);
  } else {
    document.change(name, [&](Value& part) { set(part, path.substr(dot + 1), value); });
  }
}
