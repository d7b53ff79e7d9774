#pragma once

#include <optional>
#include <string_view>

#include "core/value.h"

namespace Json {

// The persistent text of an object, as `write_persistent` gives it, and where in it a member would
// stand that the object doesn't have.
struct Gapped {
  std::string_view text;
  size_t gap = 0;
};
std::optional<Gapped> write_with_gap(const Value& object, std::string_view missing_member);

}  // namespace Json
