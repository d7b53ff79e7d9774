#pragma once

#include <string>
#include <string_view>

// What the prince's four attributes are called.
struct AttributeNames {
  static constexpr char kMight[] = "text_code_ui_phase7_ui_136474622e99";
  static constexpr char kDexterity[] = "text_code_ui_phase7_ui_ff1d8cb95582";
  static constexpr char kConstitution[] = "text_code_ui_phase7_ui_5f9727eea22a";
  static constexpr char kWillpower[] = "text_code_ui_phase7_ui_497da8a40b63";

  // The name of "might", "dexterity", "constitution" or "willpower"; nothing for anything else.
  static std::string of(std::string_view attribute);
};
