/*
 * Runs one test over several fields of a record and reports a message for each that fails.
 */
#include "core/faults.h"

// Tests one field after the other.
bool Faults::require_each(const Value& record, std::initializer_list<std::string_view> fields,
                          Test holds, std::string_view message) const {
  static const Value kMissing = nullptr;
  bool sound = true;
  for (const std::string_view field : fields) {
    const Value* const value = record.find(field);
    // A missing field is tested as null, so the test itself decides whether it may be absent.
    if (holds(value ? *value : kMissing)) continue;
    sound = false;
    std::string told(message);
    if (const size_t place = told.find("%s"); place != std::string::npos) {
      told.replace(place, 2, field);
    }
    report(told);
  }
  return sound;
}
