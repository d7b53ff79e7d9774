#include "services/descriptions/attribute_help.h"

#include <algorithm>
#include <iterator>

namespace {

struct Help {
  std::string_view key;
  const char* text;
};
constexpr Help kTexts[] = {
    {"might", "text_code_ui_attribute_help_89432d72c68f"},
    {"dexterity", "text_code_ui_attribute_help_8a71c11e99df"},
    {"constitution", "text_code_ui_attribute_help_633e06c9e205"},
    {"willpower", "text_code_ui_attribute_help_f4264c9a0293"},
    {"weapon_attack", "text_code_ui_attribute_help_dc9aa9b24616"},
    {"attack", "text_code_ui_attribute_help_ce472f2e8a43"},
    {"defense", "text_code_ui_attribute_help_50e7973691bf"},
    {"extra_speed_bp", "text_code_ui_attribute_help_44aa818fbb2b"},
    {"critical_rate_bp", "text_code_ui_attribute_help_d72d1e8cb840"},
    {"critical_damage_bp", "text_code_ui_attribute_help_30ee6d514a28"},
    {"status_resistance_bp", "text_code_ui_attribute_help_b5880373213c"},
    {"physical_damage_bonus_bp", "text_code_ui_attribute_help_d874e70ad831"},
    {"magic_damage_bonus_bp", "text_code_ui_attribute_help_47a6016ded8b"},
    {"bleed_damage_bonus_bp", "text_code_ui_attribute_help_464978bf1706"},
    {"healing_bonus_bp", "text_code_ui_attribute_help_be0e33bf6742"},
    {"summon_damage_bonus_bp", "text_code_ui_attribute_help_8d1be2f4d7c5"},
    {"summon_health_bonus_bp", "text_code_ui_attribute_help_a40357223c4b"},
    {"", "text_code_ui_attribute_help_a46c7bedd5d5"},
};

}  // namespace

const char* AttributeHelp::describe(std::string_view key) {
  const auto* const last = std::end(kTexts) - 1;
  return std::find_if(std::begin(kTexts), last, [&](const Help& help) { return help.key == key; })
      ->text;
}
