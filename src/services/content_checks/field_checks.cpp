/*
 * Holds the building blocks from which the families of content checks are put together: kinds,
 * words, versions, shares, references, sets and rules. Most take a place, look at its value and
 * push a fault there, then return normally, so a caller can run several in a row and must not take
 * a return for success. Absence is judged separately from form: the kind and enum checks pass a
 * missing field, and require_presence reports one. Formulas and conditions go to the rule
 * interpreter, whose result is turned into a fault of the same sort.
 */
#include "services/content_checks/field_checks.h"

#include "services/content/content_errors.h"
#include "services/content/content_normal_form.h"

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
    // Kinds without a case of their own also end up here, so a new kind needs its own name above.
    default:
      return "Dictionary";
  }
}

}  // namespace

void FieldChecks::_validate_typed_fields(const ContentPlace& object, Words fields,
                                         Value::Kind kind) {
  for (const std::string_view name : fields) {
    // A missing field yields a null pointer and passes; a field that must be there needs another
    // check beside this one.
    const Value* value = object->find(name);
    if (!value || value->kind() == kind) continue;
    object[name].fault("invalid_structure", "Field '%s' must be %s.", {name, kind_name(kind)});
  }
}

void FieldChecks::_validate_enum_field(const ContentPlace& object, std::string_view field,
                                       Words words) {
  const Value* value = object->find(field);
  // A value that is not text fails like an unknown word, which is why the message uses to_text()
  // and not as_text().
  if (!value || (value->is_text() && words.contains(value->as_text()))) return;
  object[field].fault("illegal_enum", "Value '%s' is not legal for enum '%s'.",
                      {value->to_text(), field});
}

bool FieldChecks::is_snake_case(std::string_view id) {
  const auto is_letter = [](char c) { return c >= 'a' && c <= 'z'; };
  // Starting as if after an underscore makes a leading "_" fail by the same test that refuses
  // "a__b". The return then refuses a trailing "_" and a leading digit, so "tier_2" passes while
  // "2_tier" and "tier_" do not. The test for empty must come before id[0] is read.
  char previous = '_';
  for (const char c : id) {
    const bool digit = c >= '0' && c <= '9';
    if (!is_letter(c) && !digit && (c != '_' || previous == '_')) return false;
    previous = c;
  }
  return !id.empty() && is_letter(id[0]) && previous != '_';
}

void FieldChecks::check_versions(const ContentPlace& document, const Value& manifest,
                                 std::string_view schema_message,
                                 std::string_view content_message) {
  if (document->integer("schema_version") != CONTENT_SCHEMA_VERSION) {
    document["schema_version"].fault("unsupported_schema_version", schema_message);
  }
  // Both sides are compared in their text form, so this asks for agreement with the manifest and
  // not for a particular version.
  if ((*document)["content_version"].to_text() != manifest["content_version"].to_text()) {
    document["content_version"].fault("content_version_mismatch", content_message);
  }
}

void FieldChecks::require_presence(const ContentPlace& object, Words fields,
                                   std::string_view message) {
  for (const std::string_view name : fields) {
    if (!object->has(name)) object[name].fault("missing_required_field", message, {name});
  }
}

void FieldChecks::_validate_exact_dictionary_keys(const ContentPlace& object, Words allowed) {
  // This looks for surplus names and says nothing of allowed ones that are missing.
  for (const auto& [name, value] : object->members()) {
    if (allowed.contains(name)) continue;
    object[name].fault("invalid_structure", "Unknown field for frozen battle schema.");
  }
}

void FieldChecks::_validate_non_negative_int(const ContentPlace& object, std::string_view field) {
  object.require({field}, Is::not_negative, "invalid_value",
                 "Field must be a non-negative integer.");
}

void FieldChecks::_validate_bp(const ContentPlace& object, std::string_view field) {
  _validate_non_negative_int(object, field);
  // The lower bound was judged by the call above, so together they keep the field within 0 to
  // 10000, both ends included.
  if (object->integer(field) > RuleInterpreter::BASIS_POINTS) {
    object[field].fault("invalid_value", "Basis-point field cannot exceed 10000.");
  }
}

void FieldChecks::check_shares(const ContentPlace& object, Words fields, int64_t whole,
                               std::string_view field_message, std::string_view total_message) {
  object.require(fields, Is::not_negative, "invalid_value", field_message);
  int64_t total = 0;
  for (const std::string_view field : fields) {
    // Negatives count as 0 so that they cannot hide an excess: with a whole of 100, shares of 110
    // and -10 add up to 110 and still fault the total. Shares of 100 and -10 fault the field
    // alone.
    total += std::max<int64_t>(object->integer(field), 0);
  }
  if (total != whole) object.fault("invalid_value", total_message);
}

void FieldChecks::_validate_position(const ContentPlace& position) {
  if (!position->is_object()) {
    position.fault("illegal_position", "Position must contain a row and column.");
  } else if (!POSITION_ROWS.contains(position->text("row")) ||
             !POSITION_COLUMNS.contains(position->text("column"))) {
    position.fault("illegal_position",
                   "Position must use front/middle/back and left/center/right.");
  }
}

void FieldChecks::_validate_reference_value(std::string_view field, const ContentPlace& value) {
  if (value->is_text()) {
    // An empty text means no reference and passes. For reward_id a filled one must have a prefix
    // that names a category; other fields get no such test here. Whether the id leads to a
    // definition is not judged in this method.
    if (field == "reward_id" && !value->as_text().empty() &&
        _category_for_id(value->as_text()).empty()) {
      value.fault("dangling_reference", "Reward ID has no known category prefix.");
    }
  } else if (!value->is_array()) {
    value.fault("dangling_reference", "Reference field must be an ID string or ID array.");
  } else {
    for (const ContentPlace& id : value) {
      // Inside a list an empty id is a fault, unlike the single empty text above.
      if (!id->as_text().empty()) continue;
      id.fault("dangling_reference", "Reference array values must be non-empty IDs.");
    }
  }
}

void FieldChecks::_validate_stable_set_unique(const ContentPlace& set, std::string_view set_name) {
  std::string last;  // sets are sorted, so equal members are neighbours
  for (const ContentPlace& member : set) {
    std::string identity = ContentNormalForm::identity(*member, set_name);
    // A member without an identity is skipped and leaves the last one standing, so equal members
    // on either side of it are still found. Three equal members give two faults, on the second and
    // the third.
    if (identity.empty()) continue;
    if (identity == last) {
      member.fault("duplicate_stable_candidate", "Stable candidate '%s' is duplicated.",
                   {identity});
    }
    last = std::move(identity);
  }
}

void FieldChecks::_append_rule_validation(const ContentPlace& place, const RuleResult& result) {
  if (result.ok) return;
  // The code hangs on the wording of the interpreter's error, so a change to that prefix would
  // turn these faults into invalid_rule.
  const bool unknown = result.error.starts_with("unknown effect:");
  place.errors().push(ContentErrors::_make_error(unknown ? "unknown_effect" : "invalid_rule",
                                                 place.path() + result.path, result.error));
}

void FieldChecks::check_formula(const ContentPlace& formula) {
  // The empty path makes the result's path relative, and it is then appended to that of the place.
  _append_rule_validation(formula, RuleInterpreter::validate_formula(*formula, ""));
}

void FieldChecks::check_condition(const ContentPlace& condition) {
  _append_rule_validation(condition, RuleInterpreter::validate_condition(*condition, ""));
}

std::optional<bool> FieldChecks::_constant_condition(const Value& condition) {
  const std::string& operation = condition.text("op");
  if (operation == "always") return true;
  if (operation == "not") {
    const std::optional<bool> inner = _constant_condition(condition["condition"]);
    // The opposite of an unknown truth is unknown too.
    return inner ? std::optional(!*inner) : std::nullopt;
  }
  const bool any = operation == "any";
  const Value conditions = condition["conditions"];
  if ((!any && operation != "all") || !conditions.is_array()) return std::nullopt;
  // With no members "all" is true and "any" is false.
  std::optional<bool> verdict = !any;  // of an empty list
  for (const Value& member : conditions) {
    const std::optional<bool> known = _constant_condition(member);
    if (known == any) return any;  // one true of "any", or one false of "all", settles it
    // The loop goes on after an unknown member because a later one may still settle the matter:
    // "any" of an unknown and "always" is true, while "all" of the same two stays unknown. Once
    // unknown, the verdict is not set back.
    if (!known) verdict = std::nullopt;
  }
  return verdict;
}
