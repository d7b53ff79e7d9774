#pragma once

#include <functional>
#include <string>

#include "engine/control/control.h"
#include "ui_dev/inventory/equipment_detail.h"

// A dialog on one thing, with a button to close it and one for what can be done with it.
struct EquipmentDetailPanel {
  static Control& open(Control& parent, const EquipmentDetail& detail,
                       const std::string& action_text = "", std::function<void()> action = {});
};
