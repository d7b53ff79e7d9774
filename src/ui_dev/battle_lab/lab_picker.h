#pragma once

#include <functional>
#include <string>

#include "engine/control/panel.h"
#include "ui_dev/battle_lab/battle_lab.h"

// Covers the laboratory with a list of all that could be chosen, to be searched by name. It closes
// itself before it tells what was chosen.
class LabPicker : public Chained<LabPicker, Panel> {
 public:
  struct Question {
    std::string title;
    std::string category;  // of the content
    std::function<bool(const Value& definition)> fits;
    std::function<void(const std::string& id)> choose;
    bool allows_nothing = false;  // which is the id ""
  };

  static void open(BattleLab& lab, Question question);
  LabPicker(BattleLab& lab, Question question);

 private:
  void list(const std::string& wanted);
  void add_entry(LabPage& page, const std::string& id, const std::string& name);
  void show_equipment(const std::string& id);
  void choose(const std::string& id);

  BattleLab& lab_;
  const Question question_;
  ScrollArea* scroll_;
};
