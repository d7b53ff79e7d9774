#include "services/descriptions/companion_outlook.h"

#include <string_view>

#include "core/text_format.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/documents/receipt_lines.h"
#include "services/text/player_text.h"

namespace {

constexpr char kWinsTrust[] = "text_answer_wins_trust";
constexpr char kMayJoin[] = "text_answer_may_join";

// Where somebody's story is kept. An effect on it brings him closer, or only one that leads to a
// certain state.
struct Story {
  std::string_view field;  // of the effect, which names the place
  std::string_view place;
  std::string_view state;  // "" for any
  const char* unit_id;
  const char* text;
};
constexpr Story kStories[] = {
    {"key", "hearn_state", "", "unit_ch1_partner_hearn", kWinsTrust},
    {"key", "ailin_state", "", "unit_ch1_partner_ailin", kWinsTrust},
    {"path", "Q.karl.state", "rescued", "unit_ch2_partner_karl", kMayJoin},
    {"path", "Q.isaac.state", "released", "unit_ch3_partner_isaac", kMayJoin}};

std::string name_of(const ContentDB& content, const std::string& unit_id) {
  return PlayerText::resolve(ReceiptLines::definition_name(content, "units", unit_id));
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

Value CompanionOutlook::lines(const ContentDB& content, const Value& effects) {
  Value lines = Value::array();
  for (const Value& effect : effects) {
    for (const Story& story : kStories) {
      if (effect[story.field] != story.place) continue;
      if (!story.state.empty() && effect["value"] != story.state) continue;
      lines.push(PlayerText::resolve(
          TextFormat::fill(PlayerText::text(story.text), {name_of(content, story.unit_id)})));
    }
    if (!effect.has("profile_id")) continue;
    for (const Value& profile : content.get_partner_profiles()) {
      if (profile["id"] == effect["profile_id"]) lines.push(lesson(content, profile));
    }
  }
  return lines;
}
