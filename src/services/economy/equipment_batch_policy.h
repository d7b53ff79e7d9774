#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Which equipment the player may sell by the heap without parting from what he would miss.
struct EquipmentBatchPolicy {
  // Neither the piece nor its kind may be rare, and nobody may wear it.
  static bool allowed(const ContentDB& content, const Value& chapter, const Value& instance);

  // The tags of what the prince wears and has learned.
  static Value build_tags(const ContentDB& content, const Value& chapter);
  // Whether a piece has one of the tags.
  static bool matches_build(const ContentDB& content, const Value& instance, const Value& tags);

  static bool is_equipped(const Value& chapter, const std::string& instance_id);
};
