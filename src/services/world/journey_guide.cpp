#include "services/world/journey_guide.h"

#include <utility>

#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/text/player_text.h"

namespace {

constexpr std::pair<const char*, const char*> kStats[] = {
    {"might", "武勇"},  {"dexterity", "灵巧"}, {"constitution", "体魄"}, {"willpower", "意志"},
    {"attack", "攻击"}, {"defense", "防御"},   {"max_hp", "生命上限"}};

bool can_be_trained(const std::string& attribute) {
  return attribute == "might" || attribute == "dexterity" || attribute == "constitution" ||
         attribute == "willpower";
}

}  // namespace

std::string JourneyGuide::training_preview(const ContentDB& content, const Value& chapter,
                                           const std::string& attribute) {
  if (!can_be_trained(attribute)) return "";
  Value trained = chapter;
  trained.set("prince", "training_growth", attribute,
              chapter["prince"]["training_growth"].integer(attribute) + 1);
  const Value now = RuntimeBuildResolver::resolve_prince(content, chapter);
  const Value then = RuntimeBuildResolver::resolve_prince(content, trained);
  if (!now.flag("ok") || !then.flag("ok")) return "";
  const Value before = now["profile"]["final_stats"];
  const Value after = then["profile"]["final_stats"];
  Value changes = Value::array();
  for (const auto& [key, name] : kStats) {
    const bool is_shown = !can_be_trained(key) || key == attribute;
    if (!is_shown || before.integer(key) == after.integer(key)) continue;
    changes.push(TextFormat::fill("%s %d → %d", {name, before.integer(key), after.integer(key)}));
  }
  if (attribute == "constitution") changes.push("当前生命不恢复");
  const std::string shown = TextFormat::joined(changes, "，");
  return attribute == "dexterity" ? shown + "\n提高王子的行动速度"
         : attribute == "willpower" ? shown + "\n增强采用意志加成的魔法、治疗与召唤战技"
                                    : shown;
}
