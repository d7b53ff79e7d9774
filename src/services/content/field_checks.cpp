/*
 * Reports fields whose value is of the wrong kind or not in a word list, at the field itself, and
 * tests the form of ids.
 */
#include "services/content/field_checks.h"

namespace {

// How messages call the kinds.
const char* kind_name(Value::Kind kind) {
  switch (kind) {
    case Value::Kind::kText:
      return "String";
    case Value::Kind::kInt:
      return "int";
    case Value::Kind::kBool:
      return "bool";
    case Value::Kind::kArray:
      return "Array";
    // Objects end up here, with any kind not named above.
    default:
      return "Dictionary";
  }
}

}  // namespace

void FieldChecks::_validate_typed_fields(const ContentPlace& object, ContentPlace::Fields fields,
                                         Value::Kind kind) {
  for (const std::string_view name : fields) {
    const Value* value = object->find(name);
    if (!value || value->kind() == kind) continue;
    object[name].fault("invalid_structure", "Field '%s' must be %s.", {name, kind_name(kind)});
  }
}

void FieldChecks::_validate_enum_field(const ContentPlace& object, std::string_view field,
                                       const WordList& words) {
  const Value* value = object->find(field);
  // A missing field passes, but one that holds no text is a fault.
  if (!value || (value->is_text() && words.contains(value->as_text()))) return;
  object[field].fault(ERROR_ILLEGAL_ENUM, "Value '%s' is not legal for enum '%s'.",
                      {value->to_text(), field});
}

bool FieldChecks::is_snake_case(std::string_view id) {
  const auto is_letter = [](char c) { return c >= 'a' && c <= 'z'; };
  // Starting as if after "_" makes a leading "_" fail like a doubled one.
  char previous = '_';
  for (const char c : id) {
    const bool digit = c >= '0' && c <= '9';
    if (!is_letter(c) && !digit && (c != '_' || previous == '_')) return false;
    previous = c;
  }
  // Emptiness comes first, so that id[0] exists; "1a" and "a_" fail here, "a__b" in the loop.
  return !id.empty() && is_letter(id[0]) && previous != '_';
}
