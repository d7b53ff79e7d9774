#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/control/control.h"

// What somebody wants to know of a thing to wear. Everything is finished text.
struct EquipmentDetail {
  std::string id;                    // of its picture
  std::string name;                  // with its enhancement, such as "旧王的长剑 +2"
  std::string kind;                  // quality and slot
  std::string state;                 // where it is or what it costs; may be empty
  std::vector<std::string> changes;  // what wearing it would change, if that is asked
  std::vector<std::string> effects;
};

// A dialog on one thing, with a button to close it and one for what can be done with it.
class EquipmentDetailPanel {
 public:
  static Control& open(Control& parent, const EquipmentDetail& detail,
                       const std::string& action_text = "", std::function<void()> action = {});
};
