#pragma once

#include <string>

#include "core/json.h"
#include "services/state_checks/state_validator.h"

// What is wrong with a run or a profile; "[]" when it is sound.
inline std::string errors_of(const std::string& kind, const Value& document) {
  return Json::write(StateValidator::validate(kind, document)["errors"]);
}
