/*
 * Turns the ids and codes of the lab's data into text for its pages. Names and descriptions are
 * looked up in the content database by category and id, and an encounter is put together from such
 * names. Fighters and results come from two small tables instead, which `text_for` searches from
 * the top.
 */
#include "ui_dev/battle_lab/lab_words.h"

#include <utility>

#include "core/text_format.h"
#include "services/descriptions/effect_names.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/documents/fighters.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"

namespace {

constexpr char kNothing[] = "text_code_ui_lab_words_484d55613910";
constexpr char kUnknown[] = "text_code_lab_battle_lab_3ab5afe9dde4";
constexpr char kEncounter[] = "text_code_ui_lab_words_f717d96a38a1";

// The line with the empty word has to stay last: the search stops there, so a line below it would
// never be reached.
constexpr std::pair<const char*, const char*> kFighters[] = {
    {Fighters::kPrince, "text_player_leonna_name"},
    {Fighters::kPartner, "text_code_ui_lab_words_178612a11fb0"},
    {Fighters::kHireling, "text_code_ui_lab_words_0d62d02512be"},
    {"", "text_code_ui_lab_words_8dd49b2272ea"}};
constexpr std::pair<const char*, const char*> kResults[] = {
    {"victory", "text_code_ui_lab_words_943874ecb6bd"},
    {"defeat", "text_code_ui_lab_words_28384d7afd2e"},
    {"", "text_code_ui_lab_words_4d066b9221fe"}};

// The text beside a word; the last line of a table may stand for all other words.
template <size_t size>
std::string text_for(const std::pair<const char*, const char*> (&table)[size],
                     const std::string& word) {
  for (const auto& [known, text] : table) {
    // An empty `known` fits any word. "defeat" passes the first line of kResults and stops at the
    // second, while a code that is not listed runs on to the third.
    if (word == known || !*known) return PlayerText::resolve(text);
  }
  // Reached only for a table without an empty word; both tables above have one.
  return "";
}

}  // namespace

std::string LabWords::name(const ContentDB& content, const std::string& category,
                           const std::string& id) {
  // No id at all reads as nothing, while an id whose name can't be found reads as unknown further
  // down.
  if (id.empty()) return PlayerText::resolve(kNothing);
  const Value definition = content.get_definition(category, id);
  const std::string name = content.get_text(definition.text("text_id"));
  if (name.empty()) return PlayerText::resolve(kUnknown);
  const std::string tier = TextFormat::uppercase(definition.text("acquisition_tier"));
  return (category == "artifacts" ? tier + "\n" : "") + PlayerText::resolve(name);
}

std::string LabWords::description(const ContentDB& content, const std::string& category,
                                  const std::string& id) {
  // Equipment is described by the lines made from its effects, one below the other; other
  // categories have a description text of their own.
  const Value definition = content.get_definition(category, id);
  return PlayerText::resolve(
      category == "equipment"
          ? TextFormat::joined(EquipmentPresentation::effect_lines(definition), "\n")
          : content.get_text(definition.text("description_text_id")));
}

std::string LabWords::encounter(const ContentDB& content, const Value& encounter) {
  const std::string name = LabWords::name(content, "encounters", encounter.text("encounter_id"));
  const std::string& room_id = encounter.text("room_id");
  // Without a room the encounter's own name stands in, so the comparison below drops the second
  // line. The same happens when both names read alike.
  const std::string room = room_id.empty() ? name : LabWords::name(content, "rooms", room_id);
  return filled_text(kEncounter, {encounter["floor"], name}) + (room == name ? "" : "\n" + room);
}

std::string LabWords::position(const Value& position) {
  const std::string row = EffectNames::find(EffectNames::ROWS, position.text("row"));
  const std::string column = EffectNames::find(EffectNames::COLUMNS, position.text("column"));
  // The column is put in lower case only after it is resolved, since the change is meant for the
  // shown text and not for its key.
  return PlayerText::resolve(row) + " " + TextFormat::lowercase(PlayerText::resolve(column));
}

std::string LabWords::health(const Value& units) {
  Value parts = Value::array();
  // Units keep the order of `members()`, each as name and health: two with 40 and 25 give "name 40
  // / name 25".
  for (const auto& [id, hp] : units.members()) {
    parts.push(text_for(kFighters, id) + " " + hp.to_text());
  }
  return TextFormat::joined(parts, " / ");
}

std::string LabWords::result(const std::string& code) {
  return text_for(kResults, code);
}
