/*
 * Works out how objects are written with sorted names, and remembers it for objects with the same
 * names in the same order. A look holds the text between the values and the order in which to
 * fetch them. `find` looks one up in a hash table or adds it; `forget` empties the table once it
 * is half full, which ends the life of the looks handed out, so it belongs between two writings.
 */
#include "core/json_look.h"

#include <algorithm>
#include <bit>
#include <numeric>

#include "core/json.h"

namespace Json {
namespace {

// Larger objects are mostly tables by id, of which no two look alike.
constexpr size_t kLargestKnown = 48;

}  // namespace

Look::Look(std::span<const Member> members) {
  std::vector<uint32_t> order(members.size());
  std::iota(order.begin(), order.end(), 0);
  std::sort(order.begin(), order.end(),
            [members](uint32_t a, uint32_t b) { return members[a].name() < members[b].name(); });
  fields.reserve(members.size());
  for (const uint32_t place : order) {
    const std::string& name = members[place].name();
    has_tag = has_tag || name == kInt64Tag;
    text += fields.empty() ? '{' : ',';
    append_quoted(text, name);
    text += ':';
    // For members b, a the text becomes `{"a":,"b":` and the fields {1, 5} and {0, 10}. The
    // closing brace is left to the writer.
    fields.push_back({place, static_cast<uint32_t>(text.size())});
  }
}

KnownLooks::Known::Known(std::span<const Member> members) : look(members) {
  for (const Member& member : members) names.push_back(member.with(nullptr));
}

// Most objects share their names, so that there is mostly nothing to compare.
bool KnownLooks::Known::fits(std::span<const Member> members) const {
  return std::equal(members.begin(), members.end(), names.begin(), names.end(),
                    [](const Member& member, const Member& known) {
                      return &member.name() == &known.name() || member.name() == known.name();
                    });
}

const Look* KnownLooks::find(std::span<const Member> members) {
  if (members.size() > kLargestKnown) return nullptr;
  uint64_t hash = 0;
  // The rotation makes the order count, as fields hold places: a, b and b, a need different looks.
  for (const Member& member : members) hash = std::rotl(hash, 5) ^ member.hash();
  size_t place = (hash * 0x9e3779b97f4a7c15u >> 32) % kPlaces;
  // This ends because at least half of the places stay empty.
  while (const Known* known = places_[place].get()) {
    if (known->fits(members)) return &known->look;
    place = (place + 1) % kPlaces;
  }
  if (count_ >= kPlaces / 2) return nullptr;
  ++count_;
  places_[place] = std::make_unique<Known>(members);
  return &places_[place]->look;
}

void KnownLooks::forget() {
  if (count_ < kPlaces / 2) return;
  for (std::unique_ptr<Known>& known : places_) known.reset();
  count_ = 0;
}

}  // namespace Json
