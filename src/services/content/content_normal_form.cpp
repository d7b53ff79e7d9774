/*
 * Rewrites a value so that bundles which differ only in member order, set order or the writing of
 * whole numbers become alike. `of` goes down through arrays and objects and brings each child into
 * this form before its parent is ordered, so the sort of a set compares members that are already
 * normal. The name of a field travels down with its value, because only the name tells whether an
 * array is a set. Members of a set are ordered by identity first, and by canonical text where the
 * identities leave a tie.
 */
#include "services/content/content_normal_form.h"

#include <algorithm>
#include <vector>

#include "core/json.h"
#include "core/text_format.h"
#include "services/content/content_vocabulary.h"
#include "services/content/word_list.h"

namespace {

// By which members an object is known within a set, for those sets that differ from the others.
constexpr NamedWords kKeyFields[] = {{"references", {"category", "id"}},
                                     {"entry_points", {"category", "id"}},
                                     {"members", {"stable_instance_id"}},
                                     {"reward_pool", {"reward_id"}},
                                     {"encounter_pool", {"encounter_id"}}};
// All of these that a member has go into its identity together, not just the first one found.
constexpr WordList kUsualKeyFields = {
    "id", "stable_instance_id", "reward_id", "encounter_id", "unit_id", "map_id"};

const WordList& key_fields(std::string_view set_name) {
  for (const NamedWords& row : kKeyFields) {
    if (row.name == set_name) return row.words;
  }
  return kUsualKeyFields;
}

// A member of a set with the text that gives it its place: identity, "|", canonical text. The
// latter is only written when the identities leave the order open.
class Candidate {
 public:
  Candidate(Value member, std::string_view set_name)
      : member_(std::move(member)),
        key_(ContentNormalForm::identity(member_, set_name) + "|"),
        identity_length_(key_.size()) {}

  // Whether it stands before the other.
  bool before(Candidate& other) {
    const size_t shared = std::min(identity_length_, other.identity_length_);
    const int order = key_.compare(0, shared, other.key_, 0, shared);
    if (order != 0) return order < 0;
    // The identities agree as far as the shorter one goes, so the canonical texts must decide.
    // Appending them cannot upset earlier comparisons that were settled within the identities.
    complete();
    other.complete();
    return key_ < other.key_;
  }
  const Value& member() const { return member_; }

 private:
  void complete() {
    if (key_.size() == identity_length_) key_ += Json::write_sorted(member_);
  }

  // The order of these three matters: `key_` is built from `member_`, and `identity_length_`
  // measures `key_` before any canonical text is added.
  Value member_;
  std::string key_;
  size_t identity_length_;
};

// Sorts a set. Sets of plain texts are by far the most, so they get by without keys: there, a text
// stands behind the longer ones that begin with it, since "|" follows letters and "_".
void sort_set(std::vector<Value>& members, std::string_view set_name) {
  const bool plain = std::all_of(members.begin(), members.end(), [](const Value& member) {
    const std::string& text = member.as_text();
    return member.is_text() &&
           std::all_of(text.begin(), text.end(), [](unsigned char c) { return c < '|'; });
  });
  if (plain) {
    const auto before = [](const Value& left, const Value& right) {
      const std::string& a = left.as_text();
      const std::string& b = right.as_text();
      const size_t shared = std::min(a.size(), b.size());
      const int order = a.compare(0, shared, b, 0, shared);
      // The shorter text goes last: "room_a2" stands before "room_a", just as the keys
      // "s:room_a2|" and "s:room_a|" would, since "2" is below "|".
      return order != 0 ? order < 0 : a.size() > b.size();
    };
    if (!std::is_sorted(members.begin(), members.end(), before)) {
      std::sort(members.begin(), members.end(), before);
    }
    return;
  }
  std::vector<Candidate> candidates;
  candidates.reserve(members.size());
  for (Value& member : members) candidates.emplace_back(std::move(member), set_name);
  // Pointers are sorted so that members and keys stay put; `candidates` must not grow from here
  // on.
  std::vector<Candidate*> order;
  for (Candidate& candidate : candidates) order.push_back(&candidate);
  std::sort(order.begin(), order.end(), [](Candidate* a, Candidate* b) { return a->before(*b); });
  for (size_t i = 0; i < order.size(); ++i) members[i] = order[i]->member();
}

Value normal_array(const Value& array, std::string_view name) {
  std::vector<Value> elements;
  elements.reserve(array.size());
  // Elements get the array's own name, so an array directly inside a set is sorted as that set
  // too.
  for (const Value& element : array) elements.push_back(ContentNormalForm::of(element, name));
  if (name == "definitions" || ContentVocabulary::field(name).is_set) sort_set(elements, name);
  const bool unchanged = std::equal(elements.begin(), elements.end(), array.begin(),
                                    [](const Value& a, const Value& b) { return a.same(b); });
  return unchanged ? array : Value::array(std::move(elements));
}

Value normal_object(const Value& object, std::string_view name) {
  std::vector<Member> members;
  members.reserve(object.size());
  bool unchanged = true;
  for (const Member& member : object.members()) {
    // The lists of rooms for each depth are sets, whatever the depth is called.
    std::string_view inner = member.name();
    // In {"1": ["room_b", "room_a"]} the list under "1" is thus treated as `room_pool`, which is a
    // set, and becomes ["room_a", "room_b"]. The name "1" itself would leave it unsorted.
    if (name == "room_pools_by_depth") inner = "room_pool";
    // Looks at the preceding member, so it has to come before the push.
    unchanged = unchanged && (members.empty() || members.back().name() < member.name());
    members.push_back(member);
    Value normal = ContentNormalForm::of(member.value(), inner);
    if (normal.same(member.value())) continue;
    unchanged = false;
    members.back() = Member(member.name(), std::move(normal));
  }
  if (unchanged) return object;
  std::sort(members.begin(), members.end(),
            [](const Member& a, const Member& b) { return a.name() < b.name(); });
  Value sorted = Object{};
  sorted.reserve(members.size());
  for (const Member& member : members) sorted.set(member.name(), member.value());
  return sorted;
}

}  // namespace

Value ContentNormalForm::of(const Value& value, std::string_view name) {
  if (value.is_array()) return normal_array(value, name);
  if (value.is_object()) return normal_object(value, name);
  return value.is_real() ? Json::whole_number(value.as_real()) : value;
}

std::string ContentNormalForm::identity(const Value& member, std::string_view set_name) {
  if (member.is_text()) return "s:" + member.as_text();
  // The padding puts 9 before 10, which their bare digits compared as text would not.
  if (member.is_int()) return TextFormat::fill("i:%020d", {member});
  std::string identity;
  if (!member.is_object()) return identity;
  // In `references`, {"id": "unit_a", "category": "units"} gives d:category="units"|id="unit_a":
  // the key fields set the order, and those that are absent are skipped.
  for (const std::string_view field : key_fields(set_name)) {
    const Value* value = member.find(field);
    if (!value) continue;
    identity += identity.empty() ? "d:" : "|";
    identity += field;
    identity += '=';
    identity += Json::write_sorted(*value);
  }
  return identity;
}
