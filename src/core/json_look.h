#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "core/value.h"

namespace Json {

// How an object is written with its members sorted by name. Most objects of a document look like
// many others, so it is worked out once for each look.
struct Look {
  struct Field {
    uint32_t place;  // of the member in the object
    uint32_t end;    // of its name in the text
  };
  explicit Look(std::span<const Member> members);

  std::vector<Field> fields;  // sorted by name
  std::string text;           // all that stands between the values, as in `{"x":` and `,"y":`
  bool has_tag = false;       // whether a member is named as if it stood for a large integer
};

// The looks that were met lately.
class KnownLooks {
 public:
  // The look of an object, or null where it is not worth remembering. It stays until `forget`.
  const Look* find(std::span<const Member> members);
  // Makes room when too many are known.
  void forget();

 private:
  struct Known {
    explicit Known(std::span<const Member> members);
    bool fits(std::span<const Member> members) const;

    std::vector<Member> names;  // without values
    Look look;
  };

  static constexpr size_t kPlaces = 4096;

  std::vector<std::unique_ptr<Known>> places_ = std::vector<std::unique_ptr<Known>>(kPlaces);
  size_t count_ = 0;
};

}  // namespace Json
