/*
 * Makes the functions that describe equipment, artifacts and upgrades callable by name from a line
 * of JSON. Three classes each have an effect_lines, so only the prefix before the dot tells a
 * caller's choice apart.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "services/descriptions/artifact_presentation.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/descriptions/upgrade_presentation.h"

void add_description_calls(Console& console) {
  console.add("EquipmentPresentation.value_text", &EquipmentPresentation::value_text, {false});
  console.add("EquipmentPresentation.integer_lines", &EquipmentPresentation::integer_lines,
              {false});
  console.add("EquipmentPresentation.formula_text", &EquipmentPresentation::formula_text);
  console.add("EquipmentPresentation.trigger_text", &EquipmentPresentation::trigger_text);
  console.add("EquipmentPresentation.modifier_text", &EquipmentPresentation::modifier_text);
  console.add("EquipmentPresentation.effect_lines", &EquipmentPresentation::effect_lines,
              {Object{}});
  console.add("EquipmentPresentation.skill_lines", &EquipmentPresentation::skill_lines);
  console.add("EquipmentPresentation.instance_comparison",
              &EquipmentPresentation::instance_comparison, {false});
  console.add("EquipmentPresentation.comparison", &EquipmentPresentation::comparison, {false});
  // The service takes the definition first and the content by pointer. The lambda takes a
  // reference to the content and passes its address on, so a null pointer cannot reach the service
  // from here.
  console.add(
      "ArtifactPresentation.effect_lines", +[](const ContentDB& content, const Value& definition) {
        return ArtifactPresentation::effect_lines(definition, &content);
      });
  // A call that leaves out the last argument gets 1, not 0.
  console.add("UpgradePresentation.effect_lines", &UpgradePresentation::effect_lines, {1});
}
