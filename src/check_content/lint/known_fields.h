#pragma once

#include <string>
#include <string_view>
#include <vector>

// The fields that the program reads in what authors write. A new one is named in the table of
// known_fields.cpp: until then it counts as misspelt.
struct KnownFields {
  // Those of a kind of thing, such as "rooms" for a definition or "rooms.options" for what stands
  // in its options; none where others hold the thing to its fields, or any name may stand.
  static const std::vector<std::string_view>& of(const std::string& kind);
  // Those without which such a thing would do nothing; also of a type of it, such as
  // "rooms.effects.set_flag".
  static const std::vector<std::string_view>& needed_by(const std::string& kind);
  // The one that somebody may have meant who wrote `name`, or "".
  static std::string_view closest(const std::vector<std::string_view>& fields,
                                  std::string_view name);
};
