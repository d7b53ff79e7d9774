/*
 * Builds single fault records and sorts a list of them, leaving those with equal code, path and
 * message in the order they were reported.
 */
#include "services/content/content_errors.h"

#include <algorithm>
#include <utility>
#include <vector>

Value ContentErrors::_make_error(std::string_view code, std::string path, std::string message,
                                 std::string_view content_id) {
  Value error = Object{{"code", code}, {"path", std::move(path)}, {"message", std::move(message)}};
  if (!content_id.empty()) error.set("content_id", content_id);
  return error;
}

void ContentErrors::_sort_errors(Value& errors) {
  std::vector<std::pair<std::string, Value>> keyed;
  keyed.reserve(errors.size());
  for (const Value& error : errors) {
    // Each key goes with a copy of its fault, because the list is overwritten while the pairs are
    // read back.
    keyed.emplace_back(error.text("code") + "|" + error.text("path") + "|" + error.text("message"),
                       error);
  }
  std::stable_sort(keyed.begin(), keyed.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (size_t i = 0; i < keyed.size(); ++i) errors.set(i, std::move(keyed[i].second));
}
