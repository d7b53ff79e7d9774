#include "ui_dev/inventory/equipment_detail.h"

#include "services/builds/what_if.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/descriptions/stat_limits.h"
#include "services/documents/receipt_lines.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"

namespace {

std::vector<std::string> texts(const Value& lines) {
  std::vector<std::string> texts;
  for (const Value& line : lines) {
    texts.push_back(TextTools::short_shares(line.as_text()));
  }
  return texts;
}

}  // namespace

EquipmentDetail EquipmentDetail::of(const ContentDB& content, const std::string& definition_id,
                                    const Value& instance) {
  const Value definition = content.get_definition("equipment", definition_id);
  std::string name =
      PlayerText::resolve(ReceiptLines::definition_name(content, "equipment", definition_id));
  const int64_t enhancement = instance.integer("special_enhancement");
  if (enhancement > 0 && instance.text("definition_id") == definition_id) {
    name += " +" + std::to_string(enhancement);
  }
  return {.id = definition_id,
          .name = name,
          .kind = kind_of(definition),
          .story = content.get_text(definition.text("description_text_id")),
          .effects = texts(EquipmentPresentation::effect_lines(definition, instance))};
}

void EquipmentDetail::compare(const ContentDB& content, const Value& chapter, const Value& instance,
                              bool allow_lab) {
  changes =
      texts(EquipmentPresentation::instance_comparison(content, chapter, instance, allow_lab));
  if (changes.empty()) return;
  const Value definition = content.get_definition("equipment", instance.text("definition_id"));
  const Value then = WhatIf::wears(chapter, definition, instance);
  for (const Value& limit : StatLimits::lines(content, chapter, then)) {
    changes.push_back(PlayerText::resolve(limit.as_text()));
  }
}

std::string EquipmentDetail::kind_of(const Value& definition) {
  using Words = EquipmentPresentation;
  return PlayerText::resolve(Words::find(Words::QUALITIES, definition.text("rarity"))) + " / " +
         PlayerText::resolve(Words::find(Words::SLOTS, definition.text("equipment_slot")));
}
