#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/control/box.h"
#include "engine/control/button.h"
#include "engine/control/label.h"
#include "engine/control/option_list.h"
#include "ui_dev/ui_design.h"

// What the laboratory's pages are made of: a column of headings, lines, and fields to change things
// by. Texts may be keys of player texts.
class LabPage : public Chained<LabPage, Column> {
 public:
  LabPage() : Chained(18.0f) {}

  void add_heading(const std::string& text) { add(UiDesign::section_heading(text)); }
  Label& add_text(const std::string& text, const Color& tint = UiDesign::INK);
  Button& add_button(const std::string& caption, std::function<void()> call, bool enabled = true);
  // The same within a row or another container of the page.
  static Button& add_button(Control& parent, const std::string& caption, std::function<void()> call,
                            bool enabled = true);
  // A button beside the picture of a thing or a fighter, if there is one.
  Button& add_content(const std::string& id, const std::string& caption,
                      std::function<void()> call);
  void add_number(const std::string& label, int64_t least, int64_t most, int64_t value,
                  std::function<void(int64_t value)> change);
  OptionList& add_choice(const std::string& label, const std::vector<std::string>& options,
                         int chosen, std::function<void(int index)> choose);
  void add_check(const std::string& caption, bool on, std::function<void(bool on)> change);
};
