/*
 * Decides whether the conditions of a dialogue choice hold, and reads and writes the dotted paths
 * that conditions and effects name. A caller first passes the chapter through `with_build`, which
 * adds the resolved stats when a condition needs them, and then gives the result to
 * `_conditions_match`. That looks up each path in the chapter, the domain or the build and
 * compares what it finds.
 */
#include "services/rooms/chapter2_dialogue_runtime.h"

#include <algorithm>

#include "core/dotted_path.h"
#include "services/builds/runtime_build_resolver.h"

namespace {

// Whether a value stands in a relation to another. Only numbers are greater or smaller.
bool is_related(const Value& value, std::string_view op, const Value& other) {
  if (op == "eq") return value == other;
  if (op == "neq") return value != other;
  // "in" and "has" are mirror images: the first looks for the found value in the condition's list,
  // the second for the condition's value in the found list.
  if (op == "in") return other.contains(value);
  if (op == "has") return value.contains(other);  // such as a thing in his bag
  if (op == "lacks") return !value.contains(other);
  if (!value.is_int() || !other.is_int()) return false;
  const int64_t left = value.as_int();
  const int64_t right = other.as_int();
  // An operator that is not known ends here as false, so its condition fails and the choice stays
  // closed.
  return (op == "gt" && left > right) || (op == "gte" && left >= right) ||
         (op == "lt" && left < right) || (op == "lte" && left <= right);
}

bool asks_for_build(const Value& conditions) {
  return std::ranges::any_of(conditions, [](const Value& condition) {
    // Only "gt_path" has a path as its value; for other operators a text that begins with "BUILD."
    // is plain data.
    const bool compares_paths = condition.text("op") == "gt_path";
    return condition.text("path").starts_with("BUILD.") ||
           (compares_paths && condition.text("value").starts_with("BUILD."));
  });
}

}  // namespace

Value Chapter2DialogueRuntime::with_build(const ContentDB& content, const Value& conditions,
                                          const Value& chapter) {
  Value asked = chapter;
  if (asks_for_build(conditions)) {
    const Value resolved = RuntimeBuildResolver::resolve_prince(content, chapter);
    // If the build can't be resolved, the chapter goes on without it and `_path_value` reads the
    // stored prince.
    if (resolved.flag("ok")) asked.set("dialogue_build", resolved["profile"]["final_stats"]);
  }
  return asked;
}

bool Chapter2DialogueRuntime::_conditions_match(const Value& conditions, const Value& chapter,
                                                const Value& domain) {
  // An empty list of conditions holds.
  return std::ranges::all_of(conditions, [&](const Value& condition) {
    const Value found = _path_value(chapter, domain, condition.text("path"));
    const Value value = condition["value"];
    const std::string& op = condition.text("op");
    return op == "gt_path" ? is_related(found, "gt", _path_value(chapter, domain, value.as_text()))
                           : is_related(found, op, value);
  });
}

Value Chapter2DialogueRuntime::_path_value(const Value& chapter, const Value& domain,
                                           std::string_view path) {
  // Splits at the first dot only: "R.prince.current_hp" asks the chapter for "prince.current_hp".
  // A path without a dot or with an unknown source gives null.
  const size_t dot = path.find('.');
  if (dot == path.npos) return {};
  const std::string_view source = path.substr(0, dot);
  const std::string_view place = path.substr(dot + 1);
  if (source == "R") return DottedPath::get(chapter, place);
  if (source == "Q") return DottedPath::get(domain, place);
  if (source != "BUILD") return {};
  const Value build = chapter["dialogue_build"];
  return DottedPath::get(build.is_object() ? build : chapter["prince"], place);
}

bool Chapter2DialogueRuntime::_set_path(Value& target, std::string_view path, const Value& value) {
  const size_t last = path.rfind('.');
  // Only the parent is tested: for "pursuer.prepared", `pursuer` must be an object, while
  // `prepared` may be new. A path without a dot has no parent to test.
  if (last != path.npos && !DottedPath::get(target, path.substr(0, last)).is_object()) return false;
  DottedPath::set(target, path, value);
  return true;
}
