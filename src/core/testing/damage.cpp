/*
 * Breaks documents and texts at random places. One function swaps a single value somewhere in a
 * document; the other spoils the text directly, or parses it, has the first swap a value and
 * writes the result. Chance comes only from the caller's generator, so the same seed repeats the
 * same damage.
 */
#include "core/testing/damage.h"

#include <vector>

#include "core/json.h"

namespace {

// Nested so deeply that little more could be read.
Value nested() {
  Value nested = "x";
  // Each round adds an object and an array around the last value, so "x" ends up 400 levels deep.
  for (int i = 0; i < 200; ++i) nested = Value::array({Object{{"members", nested}}});
  return nested;
}

}  // namespace

Value with_other_kind(const Value& document, std::mt19937& random) {
  static const std::vector<Value> kOthers = {nullptr,
                                             true,
                                             -1,
                                             0,
                                             INT64_MAX,
                                             0.5,
                                             1e300,
                                             "",
                                             "x",
                                             Value::array(),
                                             Object{},
                                             Value::array({nullptr}),
                                             Value::array({Object{}}),
                                             Object{{"", nullptr}},
                                             nested()};
  // The descent ends at an empty value, or at any level by a chance of 1 in 12, so whole branches
  // get replaced too. The pick may equal the old value.
  if (document.empty() || random() % 12 == 0) return kOthers[random() % kOthers.size()];
  Value changed = document;
  const size_t index = random() % document.size();
  if (document.is_array()) {
    changed.set(index, with_other_kind(document[index], random));
  } else {
    const std::string name = document.names()[index];
    changed.set(name, with_other_kind(document[name], random));
  }
  return changed;
}

std::string damaged(const std::string& text, std::mt19937& random) {
  std::string damaged = text;
  // The text must not be empty, as its size divides here. The place is below the size, so a cut
  // loses at least one byte.
  const size_t at = random() % text.size();
  switch (random() % 4) {
    case 0:
      return text.substr(0, at);
    case 1:
      damaged[at] = static_cast<char>(random());
      return damaged;
    case 2:
      return damaged.insert(at, std::string(1000, random() % 2 ? '[' : '{'));
    default:
      return Json::write(with_other_kind(Json::parse(text).value, random));
  }
}
