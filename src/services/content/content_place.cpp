/*
 * Steps through a bundle's values while keeping the path to each, and reports faults where they
 * are found. Places reached from one another share a single list of faults. They point to values
 * that they do not own, so the bundle must outlive them.
 */
#include "services/content/content_place.h"

#include "core/text_format.h"
#include "services/content/content_errors.h"

namespace {

// Lives as long as the program, since places for missing values keep its address.
const Value kNothing = nullptr;

}  // namespace

ContentPlace ContentPlace::operator[](std::string_view name) const& {
  const Value* found = value_->find(name);
  return {*this, name, found ? *found : kNothing};
}

ContentPlace ContentPlace::at(size_t index) const& {
  if (value_->is_object()) {
    // `index` must be below the size here, as the iterators keep it; an array gives null instead.
    const Member& member = value_->members().begin()[index];
    return {*this, member.name(), member.value()};
  }
  const Value* found = value_->find_at(index);
  return {*this, index, found ? *found : kNothing};
}

void ContentPlace::fault(std::string_view code, std::string_view message,
                         const std::vector<Value>& words, std::string_view content_id) const {
  // Without words the message is taken as it stands, so a "%" in it is no placeholder.
  errors_.push(ContentErrors::_make_error(
      code, path(), words.empty() ? std::string(message) : TextFormat::fill(message, words),
      content_id));
}

bool ContentPlace::must_be_object(std::string_view code, std::string_view message) const {
  if (!value_->is_object()) fault(code, message);
  return value_->is_object();
}

void ContentPlace::require(Words fields, const Test& holds, std::string_view code,
                           std::string_view message) const {
  for (const std::string_view field : fields) {
    const ContentPlace place = (*this)[field];
    if (!holds(*place)) place.fault(code, message, {field});
  }
}

void ContentPlace::require_if_given(Words fields, const Test& holds, std::string_view code,
                                    std::string_view message) const {
  for (const std::string_view field : fields) {
    if (value_->has(field)) require({field}, holds, code, message);
  }
}
