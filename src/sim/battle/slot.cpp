/*
 * Turns written positions into cells of the formation, and cells into their one name. parse splits
 * the text or reads the object, then finds both names in the tables; key looks up a name built
 * from the same tables, so parsing a key gives the same cell again.
 */
#include "sim/battle/slot.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "core/text_format.h"

namespace battles {
namespace {

// A name's place in this table is its row number, so the order matters.
const std::array<Value, Slot::kRows>& row_names() {
  static const std::array<Value, Slot::kRows> kNames = {"front", "middle", "back"};
  return kNames;
}

const std::array<Value, Slot::kColumns>& column_names() {
  static const std::array<Value, Slot::kColumns> kNames = {"left", "center", "right"};
  return kNames;
}

// Gives -1 for an unknown name, which parse turns into no slot.
template <size_t N>
int place_of(const std::array<Value, N>& names, const std::string& name) {
  const auto found =
      std::find_if(names.begin(), names.end(), [&](const Value& v) { return v.as_text() == name; });
  return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

// The names in a position written as one text: "Front-Left" gives front and left.
std::vector<std::string> split_key(const std::string& text) {
  std::vector<std::string> parts(1);
  // A separator opens a new part only after a part with letters, so repeated and leading ones
  // vanish: "_Front--Left" gives front and left.
  for (const char c : TextFormat::lowercase(text)) {
    if (c != '_' && c != '-') {
      parts.back() += c;
    } else if (!parts.back().empty()) {
      parts.emplace_back();
    }
  }
  // A separator at the end, or an empty text, leaves an empty part behind.
  if (parts.back().empty()) parts.pop_back();
  return parts;
}

}  // namespace

std::optional<Slot> Slot::parse(const Value& position) {
  std::vector<std::string> names;
  if (position.is_text()) {
    names = split_key(position.as_text());
  } else if (position.is_object()) {
    names = {TextFormat::lowercase(position["row"].to_text()),
             TextFormat::lowercase(position["column"].to_text())};
  }
  // Refuses a lone "front", three names, and values that are neither text nor object, since these
  // leave the list empty.
  if (names.size() != 2) return std::nullopt;
  // "mid" serves for both directions: "mid_mid" is row 1, column 1.
  const Slot slot = {place_of(row_names(), names[0] == "mid" ? "middle" : names[0]),
                     place_of(column_names(), names[1] == "mid" ? "center" : names[1])};
  if (slot.row < 0 || slot.column < 0) return std::nullopt;
  return slot;
}

const Value& Slot::key() const {
  static const auto kKeys = [] {
    std::array<Value, kRows * kColumns> keys;
    // Counts row by row. Index 5 is row 5 / 3 = 1 and column 5 % 3 = 2, "middle_right", and key
    // finds it again as 1 * 3 + 2.
    for (size_t i = 0; i < keys.size(); ++i) {
      keys[i] = row_names()[i / kColumns].as_text() + "_" + column_names()[i % kColumns].as_text();
    }
    return keys;
  }();
  // Row and column must lie within the formation, as they do after parse.
  return kKeys[static_cast<size_t>(row * kColumns + column)];
}

const Value& Slot::row_name() const {
  return row_names()[static_cast<size_t>(row)];
}

}  // namespace battles
