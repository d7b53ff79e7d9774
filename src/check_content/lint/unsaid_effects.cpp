#include <algorithm>
#include <string>

#include "check_content/lint/content_lint.h"
#include "core/log.h"
#include "services/descriptions/artifact_presentation.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/descriptions/upgrade_presentation.h"
#include "services/text/display_locale.h"
#include "services/text/text_pattern.h"

namespace {

// Enough for everything that a level can change in a sentence.
constexpr int64_t kLevels = 3;

bool has_open_placeholder(const std::string& line) {
  return std::ranges::any_of(TextPattern::split(line), [](const TextPattern::Piece& piece) {
    return piece.next != TextPattern::Kind::kEnd && piece.next != TextPattern::Kind::kPercent;
  });
}

void check_lines(const ContentPlace& definition, const Value& lines) {
  for (const Value& line : lines) {
    const std::string english = DisplayLocale::translate(line.as_text());
    if (!ContentLint::is_all_english(english)) {
      definition.fault("no_english", "'%s' reads '%s' in English.", {line, english});
    }
    if (has_open_placeholder(line.as_text())) {
      definition.fault("wrong_placeholders", "Nothing fills the placeholders of '%s'.", {line});
    }
  }
}

// Every modifier has to be told to whoever gains it.
template <class Describe>
void check_described(const ContentPlace& definition, Describe describe) {
  check_lines(definition, describe(*definition));
  const Value id = (*definition)["id"];
  for (const Value& modifier : (*definition)["combat_modifiers"]) {
    const Value alone = Object{{"id", id}, {"combat_modifiers", Value::array({modifier})}};
    if (!describe(alone).empty()) continue;
    definition.fault("unsaid_effect", "No sentence tells what '%s' does.", {modifier["type"]});
  }
}

void check_equipment(const ContentPlace& definition) {
  check_described(definition,
                  [&](const Value& part) { return EquipmentPresentation::effect_lines(part); });
  const Value enhanced =
      Object{{"definition_id", definition->text("id")}, {"special_enhancement", 1}};
  check_lines(definition, EquipmentPresentation::effect_lines(*definition, enhanced));
}

Value skill_lines(const Value& skill) {
  Value lines = EquipmentPresentation::skill_lines(skill);
  for (const Value& line : EquipmentPresentation::support_lines(skill)) lines.push(line);
  return lines;
}

void check_skill(const ContentPlace& definition) {
  check_lines(definition, skill_lines(*definition));
  const Value idle = Object{{"trigger_rule", Object{{"op", "always"}}}, {"target_rule", "self"}};
  for (const ContentPlace& effect : definition["battle_effects"]) {
    Value alone = idle;
    alone.set("battle_effects", Value::array({*effect}));
    if (skill_lines(alone).size() > skill_lines(idle).size()) continue;
    effect.fault("unsaid_effect", "No sentence tells what '%s' does.", {(*effect)["type"]});
  }
}

}  // namespace

void ContentLint::find_unsaid_effects(const ContentDB& content, Value& errors) {
  const std::string language = DisplayLocale::language();
  DisplayLocale::set_language("en");
  const ContentPlace* described = nullptr;
  // A word without a name is told there.
  const Log::Sink log = Log::redirect([&](Log::Level, const std::string& message) {
    if (message.starts_with("Untranslated")) return;
    described->fault("unsaid_effect", "%s.", {message});
  });
  const auto check = [&](const char* category, auto describe) {
    for_each(content, category, errors, [&](const ContentPlace& definition) {
      described = &definition;
      describe(definition);
    });
  };
  check("equipment", check_equipment);
  check("artifacts", [&](const ContentPlace& definition) {
    check_described(definition, [&](const Value& part) {
      return ArtifactPresentation::effect_lines(part, &content);
    });
  });
  check("upgrades", [&](const ContentPlace& definition) {
    for (int64_t level = 1; level <= std::min(kLevels, definition->integer("max_level", 1));
         ++level) {
      check_described(definition, [&](const Value& part) {
        return UpgradePresentation::effect_lines(content, part, level);
      });
    }
  });
  check("skills", check_skill);
  Log::redirect(log);
  DisplayLocale::set_language(language);
}
