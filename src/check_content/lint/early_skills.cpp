#include <map>
#include <string>

#include "check_content/lint/content_lint.h"

namespace {

// Battles understand these from the third chapter on; earlier ones would be refused as a whole.
constexpr WordList kLateEffects = {"remove_status", "grant_shield"};

bool is_early(const Value& definition) {
  return definition.text("chapter") < "chapter_3";
}

// The skills that somebody has before the third chapter, each with what brings it there.
class EarlySkills {
 public:
  explicit EarlySkills(const ContentDB& content) : content_(content) {
    for (const char* category : {"skills", "encounters"}) {
      for (const Value& definition : content.get_definitions(category)) {
        if (!is_early(definition)) continue;
        if (category == std::string_view("skills"))
          add_skill(definition.text("id"), "its chapter");
        else
          add_units(definition, definition.text("id"));
      }
    }
  }

  // "" when the skill is only met later.
  const std::string& reason(const std::string& skill) const {
    static const std::string kNone;
    const auto found = reasons_.find(skill);
    return found == reasons_.end() ? kNone : found->second;
  }

 private:
  // Whoever stands, arrives or is summoned somewhere in a document brings his skills along.
  void add_units(const Value& document, const std::string& reason) {
    for (const Value& element : document) add_units(element, reason);
    for (const auto& [name, value] : document.members()) {
      if (name != "unit_id" && name != "summon_unit_id") {
        add_units(value, reason);
        continue;
      }
      for (const Value& skill :
           content_.get_definition("units", value.as_text())["skill_priority"]) {
        add_skill(skill.as_text(), reason);
      }
    }
  }

  void add_skill(const std::string& id, const std::string& reason) {
    if (reasons_.emplace(id, reason).second) {
      add_units(content_.get_definition("skills", id), reason);
    }
  }

  const ContentDB& content_;
  std::map<std::string, std::string> reasons_;
};

}  // namespace

void ContentLint::find_early_skills(const ContentDB& content, Value& errors) {
  const EarlySkills early(content);
  for_each(content, "skills", errors, [&](const ContentPlace& skill) {
    const std::string& reason = early.reason(skill->text("id"));
    if (reason.empty()) return;
    if (skill->has("max_uses_per_battle")) {
      skill["max_uses_per_battle"].fault(
          "early_skill", "Battles count uses from chapter 3 on, but %s brings it earlier.",
          {reason});
    }
    const ContentPlace effects = skill["battle_effects"];
    for (const ContentPlace& effect : effects) {
      if (!kLateEffects.contains(effect->text("type"))) continue;
      effect.fault("early_skill", "Battles know '%s' from chapter 3 on, but %s brings it earlier.",
                   {effect->text("type"), reason});
    }
  });
}
