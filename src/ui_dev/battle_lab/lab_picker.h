#pragma once

#include <functional>
#include <string>

#include "engine/control/panel.h"
#include "ui_dev/battle_lab/battle_lab.h"

// Covers the laboratory with a list of all that could be chosen, to be searched by name. It closes
// itself before it tells what was chosen.
class LabPicker : public Chained<LabPicker, Panel> {
 public:
  using Filter = std::function<bool(const Value& definition)>;
  using Choice = std::function<void(const std::string& id)>;

  // Offers what fits of a category of the content.
  static void open(BattleLab& lab, const std::string& title, const char* category, Filter fits,
                   Choice choose);
  // The same, but one can choose nothing, which is the id "".
  static void open_with_nothing(BattleLab& lab, const std::string& title, const char* category,
                                Filter fits, Choice choose);

  LabPicker(BattleLab& lab, const std::string& title, const char* category, Filter fits,
            Choice choose, bool offers_nothing);

 private:
  void list(const std::string& wanted);
  void add_entry(LabPage& page, const std::string& id, const std::string& name);
  void show_equipment(const std::string& id);
  void take(const std::string& id);

  BattleLab& lab_;
  const std::string category_;
  const Filter fits_;
  const Choice choose_;
  const bool offers_nothing_;
  ScrollArea* scroll_;
};
