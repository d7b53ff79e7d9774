/*
 * Turns a saved chapter into one flat, ordered list of definitions with levels: equipment by slot,
 * upgrades and artifacts sorted by id, endpoint passives sorted likewise, then demon blessings as
 * saved. The constructor does the work through gathering methods that share sources_ and error_.
 * Once a text stands in error_, the later kinds are skipped and what was added before remains, so
 * error() has to be asked before the list is used.
 */
#include "services/builds/build_sources.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/chapter1_state.h"

using std::string_view;

// Gathers one kind after the other, until something has no place.
BuildSources::BuildSources(const ContentDB& content, const Value& chapter, bool allow_lab_artifacts)
    : content_(content) {
  const Value prince = chapter["prince"];
  add_equipment(chapter);
  if (error_.empty()) add_upgrades(prince["upgrade_levels"]);
  if (error_.empty()) add_artifacts(chapter, allow_lab_artifacts);
  if (error_.empty()) add_passives(prince);
}

// What he wears, each piece as it was enhanced.
void BuildSources::add_equipment(const Value& chapter) {
  const Value prince = chapter["prince"];
  for (const std::string_view slot : Chapter1State::EQUIPMENT_SLOTS) {
    const std::string id = prince["equipment"].text(slot);
    if (id.empty()) continue;
    const Value definition = content_.get_definition("equipment", id);
    // A definition made for another slot, or one that names no slot, ends the gathering.
    if (definition.text("equipment_slot") != slot) {
      error_ = TextFormat::concat({"illegal equipped item ", id, " in ", slot});
      return;
    }
    const Value instance = RuntimeBuildResolver::find_equipment_instance(
        chapter, prince["equipped_instance_ids"].text(slot));
    const std::string& worn_in = instance.text("equipment_slot");
    // An instance that names no slot counts as fitting. One saved for another slot is passed over,
    // and the piece then counts as plainly authored.
    const bool fits = worn_in.empty() || worn_in == slot;
    add(fits ? RuntimeBuildResolver::equipment_definition_for_instance(definition, instance)
             : definition);
  }
}

// What he has chosen at his levels, in the order of the ids.
void BuildSources::add_upgrades(const Value& levels) {
  std::vector<std::pair<string_view, int64_t>> upgrades;
  for (const auto& [id, level] : levels.members()) upgrades.emplace_back(id, level.as_int());
  // The sort makes the order independent of how the levels were saved.
  std::ranges::sort(upgrades);
  for (const auto& [id, level] : upgrades) {
    const Value definition = content_.get_definition("upgrades", id);
    // With a max_level of 3, levels 0 and 4 are refused and 3 is taken.
    if (definition.text("source_kind") != "level_upgrade" || level < 1 ||
        level > definition.integer("max_level")) {
      error_ = "illegal upgrade source " + std::string(id);
      return;
    }
    add(definition, level);
  }
}

// Common artifacts count for every copy, all others once.
void BuildSources::add_artifacts(const Value& chapter, bool allow_lab_artifacts) {
  std::vector<std::string> ids;
  for (const Value& owned : {chapter["inventory"], chapter["exploration"]["pending_loot"]}) {
    for (const Value& id : owned["artifact_ids"]) ids.push_back(id.to_text());
  }
  // Equal ids become neighbours only through this sort, and the comparison with the previous id
  // below depends on that.
  std::ranges::sort(ids);
  for (size_t i = 0; i < ids.size(); ++i) {
    const bool is_copy = i > 0 && ids[i] == ids[i - 1];
    const Value definition = content_.get_definition("artifacts", ids[i]);
    if (ids[i].empty() || definition.empty() ||
        (definition.text("acquisition_status") == "lab_only" && !allow_lab_artifacts)) {
      error_ = "illegal artifact source " + ids[i];
      return;
    }
    // Two copies of a tier c artifact give two sources, two copies of another tier give one. A
    // copy that is not added has still passed the test above.
    if (!is_copy || definition.text("acquisition_tier") == "c") add(definition);
  }
}

// What waited at the end of dungeons, and what demons have granted.
void BuildSources::add_passives(const Value& prince) {
  std::vector<std::string> endpoint_ids;
  for (const Value& id : prince["endpoint_passive_ids"]) endpoint_ids.push_back(id.to_text());
  std::ranges::sort(endpoint_ids);
  for (const std::string& id : endpoint_ids) {
    const Value definition = content_.get_definition("upgrades", id);
    // Passives, blessings and level upgrades are looked up in the same table, so source_kind is
    // what keeps one from standing in for another.
    if (definition.text("source_kind") != "endpoint_passive") {
      error_ = "illegal endpoint source " + id;
      return;
    }
    add(definition);
  }
  // Blessings are not sorted, so their order in the chapter decides the order of these sources.
  for (const Value& id : prince["demon_blessing_ids"]) {
    const Value definition = content_.get_definition("upgrades", id.to_text());
    if (definition.text("source_kind") != "demon_blessing") {
      error_ = "illegal demon blessing source";
      return;
    }
    add(definition);
  }
}
