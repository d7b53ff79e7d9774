/*
 * Answers a changed copy of the chapter, with one relic, upgrade or piece of equipment more.
 */
#include "services/builds/what_if.h"

#include <string>

Value WhatIf::has(Value chapter, const Value& definition, int64_t level) {
  const std::string& id = definition.text("id");
  const std::string& kind = definition.text("source_kind");
  // The level counts for upgrades alone; a kind not named here goes to the artifacts.
  if (kind == "level_upgrade") {
    chapter.set("prince", "upgrade_levels", id, level);
  } else if (kind == "endpoint_passive") {
    chapter.push("prince", "endpoint_passive_ids", id);
  } else if (kind == "demon_blessing") {
    chapter.push("prince", "demon_blessing_ids", id);
  } else {
    chapter.push("inventory", "artifact_ids", id);
  }
  return chapter;
}

Value WhatIf::wears(Value chapter, const Value& definition, Value piece) {
  if (piece.text("instance_id").empty()) piece.set("instance_id", "offered");
  const std::string slot = definition.text("equipment_slot");
  chapter.set("prince", "equipment", slot, definition["id"]);
  chapter.set("prince", "equipped_instance_ids", slot, piece["instance_id"]);
  chapter.push("inventory", "equipment_instances", piece);
  return chapter;
}
