#pragma once

#include <string>
#include <vector>

#include "services/content/content_db.h"

// What somebody wants to know of a thing to wear. Everything is finished text.
struct EquipmentDetail {
  std::string id;                    // of its picture
  std::string name;                  // with its enhancement, such as "旧王的长剑 +2"
  std::string kind;                  // quality and slot
  std::string state;                 // where it is or what it costs; may be empty
  std::string story;                 // what one sees
  std::vector<std::string> changes;  // what wearing it would change, if that is asked
  std::vector<std::string> effects;

  // Tells all but the state and the changes. Without an instance the piece is as it was made.
  static EquipmentDetail of(const ContentDB& content, const std::string& definition_id,
                            const Value& instance = Object{});
  // Tells what would change if the prince wore an instance that he owns.
  void compare(const ContentDB& content, const Value& chapter, const Value& instance,
               bool allow_lab = false);

  // Quality and slot of a definition.
  static std::string kind_of(const Value& definition);
};
