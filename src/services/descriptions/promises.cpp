#include "services/descriptions/promises.h"

#include <string>
#include <vector>

#include "core/text_format.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/documents/receipt_lines.h"
#include "services/text/player_text.h"

namespace {

constexpr char kFewerEnemies[] = "text_answer_hinders_pursuer";
constexpr char kMayJoinLater[] = "text_answer_may_join_later";
constexpr char kFightsBetter[] = "text_answer_fights_better";
constexpr char kMayJoin[] = "text_answer_may_join";

std::string name_of(const ContentDB& content, const std::string& unit_id) {
  return PlayerText::resolve(ReceiptLines::definition_name(content, "units", unit_id));
}

std::string filled(const char* text, const std::vector<Value>& words) {
  return PlayerText::resolve(TextFormat::fill(PlayerText::text(text), words));
}

// What somebody is best at in a fight.
std::string help_of(const ContentDB& content, const std::string& unit_id) {
  const Value skills = content.get_definition("units", unit_id)["skill_priority"];
  const Value skill = content.get_definition("skills", skills[0].to_text());
  return PlayerText::resolve(content.get_text(skill.text("help_text_id")));
}

// What it is worth that somebody trusts the prince more. That he joins him is told elsewhere.
std::string worth_of_trust(const ContentDB& content, const std::string& unit_id,
                           const Value& before, const Value& after) {
  const auto is_with_him = [&](const Value& state) {
    return state["party"]["recruited_partners"][unit_id].flag("recruited");
  };
  if (is_with_him(before)) return filled(kFightsBetter, {name_of(content, unit_id)});
  return is_with_him(after) ? "" : filled(kMayJoinLater, {name_of(content, unit_id)});
}

// "Karl  Defense +3  Maximum health +28"
std::string lesson(const ContentDB& content, const Value& profile) {
  std::string line = name_of(content, profile.text("unit_id"));
  for (const Value& gain : EquipmentPresentation::integer_lines(profile["integer_additions"])) {
    line += "  " + PlayerText::resolve(gain.as_text());
  }
  return line;
}

}  // namespace

Value Promises::lines(const ContentDB& content, const Value& before, const Value& after) {
  Value lines = Value::array();
  if (!before.has("trust")) return lines;  // a receipt that was begun before these were kept
  if (!before.flag("is_prepared") && after.flag("is_prepared")) {
    const int64_t evening = (after.integer("day") + 6) / 7 * 7;
    lines.push(filled(kFewerEnemies, {evening}));
  }
  for (const auto& [id, trust] : after["trust"].members()) {
    if (trust.as_int() <= before["trust"].integer(id)) continue;
    const std::string worth = worth_of_trust(content, std::string(id), before, after);
    if (!worth.empty()) lines.push(worth);
  }
  for (const Value& id : after["free_partners"]) {
    if (!before["free_partners"].contains(id)) {
      const std::string unit = id.as_text();
      lines.push(filled(kMayJoin, {name_of(content, unit), help_of(content, unit)}));
    }
  }
  for (const Value& profile : content.get_partner_profiles()) {
    if (after["lessons"].contains(profile["id"]) && !before["lessons"].contains(profile["id"])) {
      lines.push(lesson(content, profile));
    }
  }
  return lines;
}
