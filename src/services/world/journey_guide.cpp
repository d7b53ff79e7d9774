/*
 * Previews a lesson by trying it on a copy of the chapter. The copy gets one more point of
 * training growth, the prince is resolved with and without it, and the final stats that differ
 * become the text. Fixed notes follow for constitution, dexterity and willpower, which no
 * comparison of stats would bring up.
 */
#include "services/world/journey_guide.h"

#include <string_view>
#include <utility>

#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/text/attribute_names.h"
#include "services/text/player_text.h"

namespace {

constexpr char kStaysHurt[] = "text_code_journey_guide_stays_hurt";

// What else an attribute is good for.
constexpr std::pair<std::string_view, const char*> kUses[] = {
    {"dexterity", "text_code_journey_guide_dexterity"},
    {"willpower", "text_code_journey_guide_willpower"}};

// What a lesson can change besides its attribute.
constexpr std::pair<const char*, const char*> kStats[] = {
    {"attack", "text_code_equipment_attack"},
    {"defense", "text_code_equipment_defense"},
    {"max_hp", "text_code_equipment_max_hp"}};

}  // namespace

std::string JourneyGuide::training_preview(const ContentDB& content, const Value& chapter,
                                           const std::string& attribute) {
  const std::string name = AttributeNames::of(attribute);
  if (name.empty()) return "";
  Value trained = chapter;
  trained.set("prince", "training_growth", attribute,
              chapter["prince"]["training_growth"].integer(attribute) + 1);
  const Value now = RuntimeBuildResolver::resolve_prince(content, chapter);
  const Value then = RuntimeBuildResolver::resolve_prince(content, trained);
  // Both builds must resolve, or there is nothing to compare and the preview stays empty.
  if (!now.flag("ok") || !then.flag("ok")) return "";
  const Value before = now["profile"]["final_stats"];
  const Value after = then["profile"]["final_stats"];
  Value changes = Value::array();
  const auto compare = [&](const std::string& stat, const std::string& label) {
    // A stat that the point leaves alone is not listed; attack going from 12 to 13 reads "12 → 13"
    // after its label.
    if (before[stat] == after[stat]) return;
    changes.push(TextFormat::fill("%s %d → %d", {label, before[stat], after[stat]}));
  };
  compare(attribute, name);
  for (const auto& [stat, label] : kStats) compare(stat, PlayerText::text(label));
  if (attribute == "constitution") changes.push(PlayerText::text(kStaysHurt));
  std::string shown = TextFormat::joined(changes, "，");
  for (const auto& [used, text] : kUses) {
    if (used == attribute) shown += "\n" + PlayerText::text(text);
  }
  return shown;
}
